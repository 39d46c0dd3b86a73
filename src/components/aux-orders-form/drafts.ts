import { storage } from '@/host'
import type { OrdersData, TradeKind } from '@/records/orders'

/** What was entered and not yet saved, by kind; an edit keeps a draft of its own beside that of a new document. */
const KEY = 'app-local-orders'
interface Draft {
  ordersId: string
  data: OrdersData
}
type Drafts = Record<string, Draft>

const nameOf = (kind: TradeKind, ordersId: string) => (ordersId ? `${kind}/${ordersId}` : kind)
const read = (): Drafts => storage.get<Drafts | ''>(KEY) || {}

export const findDraft = (kind: TradeKind, ordersId: string): OrdersData | undefined =>
  read()[nameOf(kind, ordersId)]?.data

/** Without lines nothing is written: an older draft may hold more. */
export function keepDraft(kind: TradeKind, ordersId: string, data: OrdersData): void {
  if (data.orders_goods?.length) storage.set(KEY, { ...read(), [nameOf(kind, ordersId)]: { ordersId, data } })
}

export function dropDraft(kind: TradeKind, ordersId: string): void {
  const { [nameOf(kind, ordersId)]: _, ...others } = read()
  storage.set(KEY, others)
}
