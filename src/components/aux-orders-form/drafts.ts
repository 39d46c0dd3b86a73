import { storage } from '@/host'
import type { OrdersData, TradeKind } from '@/records/orders'

/**
 * What was entered and not yet saved, by kind. An edit, a copy and what is made from another document keep drafts of
 * their own beside that of a new document.
 */
const KEY = 'app-local-orders'
interface Draft {
  ordersId: string
  /** The held document that it goes on with. */
  held?: string
  data: OrdersData
}
type Drafts = Record<string, Draft>

const nameOf = (kind: TradeKind, origin: string) => (origin ? `${kind}/${origin}` : kind)
const read = (): Drafts => storage.get<Drafts | ''>(KEY) || {}

export const findDraft = (kind: TradeKind, origin: string): Draft | undefined => read()[nameOf(kind, origin)]

/** Without lines nothing is written: an older draft may hold more. */
export function keepDraft(kind: TradeKind, origin: string, draft: Draft): void {
  if (draft.data.orders_goods?.length) storage.set(KEY, { ...read(), [nameOf(kind, origin)]: draft })
}

export function dropDraft(kind: TradeKind, origin: string): void {
  const { [nameOf(kind, origin)]: _, ...others } = read()
  storage.set(KEY, others)
}
