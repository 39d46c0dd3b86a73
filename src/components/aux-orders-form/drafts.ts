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

/** Drafts that an open form writes to. */
const taken = new Set<string>()

/** The drafts of one open form. Two new documents over each other keep one each. */
export function openDrafts(kind: TradeKind) {
  let base = ''
  let own = ''

  function close(): void {
    taken.delete(own)
    own = ''
  }
  /** One that was left behind, else the first that no other form writes to. */
  function nameFor(origin: string): string {
    const wanted = nameOf(kind, origin)
    if (own && base === wanted) return own
    close()
    base = wanted
    const isFree = (name: string) => !taken.has(name)
    const numbered = (place: number) => (place ? `${base}#${place + 1}` : base)
    own = Object.keys(read()).find((name) => name.split('#')[0] === base && isFree(name)) ?? ''
    for (let place = 0; !own; place++) if (isFree(numbered(place))) own = numbered(place)
    taken.add(own)
    return own
  }

  return {
    find: (origin: string): Draft | undefined => read()[nameFor(origin)],
    /** Without lines nothing is written: an older draft may hold more. */
    keep(origin: string, draft: Draft): void {
      if (draft.data.orders_goods?.length) storage.set(KEY, { ...read(), [nameFor(origin)]: draft })
    },
    /** Another window may have put its new document there since: only the one that is named goes. */
    drop(origin: string, newId?: string): void {
      const { [nameFor(origin)]: draft, ...others } = read()
      if (!newId || !draft?.data.new_id || draft.data.new_id === newId) storage.set(KEY, others)
    },
    close,
  }
}
