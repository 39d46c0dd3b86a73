import { guid } from '@/common/text'
import { storage } from '@/host'
import type { OrdersData, TradeKind } from '@/records/orders'

/**
 * What was entered and not yet saved. A draft is named after what it is a draft of, which is the kind alone for a new
 * document, and after the form that writes it: two forms over each other or in two windows never share one.
 */
const KEY = 'app-local-orders'
interface Draft {
  ordersId: string
  /** The held document that it goes on with. */
  held?: string
  data: OrdersData
}
type Drafts = Record<string, Draft>

const read = (): Drafts => storage.get<Drafts | ''>(KEY) || {}
const without = (name: string, { [name]: _, ...others }: Drafts): Drafts => others

/** The drafts of one open form. */
export function openDrafts(kind: TradeKind) {
  const tab = storage.tab()
  const form = `${tab}-${guid()}`
  const close = storage.hold(form)
  const subjectOf = (origin: string) => (origin ? `${kind}/${origin}` : kind)
  const nameOf = (origin: string) => `${subjectOf(origin)}#${form}`

  /** Takes over what a form has left behind that is open no more, one of this window before all others. */
  async function find(origin: string): Promise<Draft | undefined> {
    const open = await storage.held()
    const drafts = read()
    // Whoever has begun meanwhile would lose either that or what is offered.
    if (drafts[nameOf(origin)]) return undefined
    const left = Object.keys(drafts).filter((name) => {
      const [subject, writer = ''] = name.split('#')
      return subject === subjectOf(origin) && !open.includes(writer)
    })
    const name = left.find((one) => one.includes(`#${tab}-`)) ?? left[0]
    if (!name) return undefined
    storage.set(KEY, { ...without(name, drafts), [nameOf(origin)]: drafts[name] })
    return drafts[name]
  }

  return {
    find,
    /** Without lines nothing is written: an older draft may hold more. */
    keep(origin: string, draft: Draft): void {
      if (draft.data.orders_goods?.length) storage.set(KEY, { ...read(), [nameOf(origin)]: draft })
    },
    drop: (origin: string): void => storage.set(KEY, without(nameOf(origin), read())),
    close,
  }
}
