import { storage } from '@/host'
import { guid } from './text'

/**
 * What was entered and not yet saved. A draft is named after the company in which it was begun, after what it is a draft
 * of, which is the kind alone for a new document, and after the form that writes it: two forms over each other or in two
 * windows never share one.
 */
const KEY = 'app-local-orders'
export interface Lines {
  orders_goods?: readonly unknown[]
}
export interface Draft<T extends Lines = Lines> {
  ordersId: string
  /** The held document that it goes on with. */
  held?: string
  /** Which version of that. */
  heldAt?: number
  data: T
}
type Drafts = Record<string, Draft<any>>

const read = (): Drafts => storage.get<Drafts | ''>(KEY) || {}
const without = (name: string, { [name]: _, ...others }: Drafts): Drafts => others

/** Throws away what was begun in one company, or everywhere. */
export function clearDrafts(company = ''): void {
  // Those of earlier versions name no company: they are of the present one.
  const isOthers = (name: string) => name.includes('|') && !name.startsWith(`${company}|`)
  const left = Object.entries(read()).filter(([name]) => company && isOthers(name))
  if (left.length) storage.set(KEY, Object.fromEntries(left))
  else storage.remove(KEY)
}

const companyOf = (name: string): string => (name.includes('|') ? name.split('|')[0]! : '')
/** The companies in which something was begun. */
export const draftCompanies = (): string[] => [...new Set(Object.keys(read()).map(companyOf).filter(Boolean))]

/** Throws away what was begun in companies that one has left. */
export function keepDraftsOf(companies: readonly string[]): void {
  const left = Object.entries(read()).filter(([name]) => !companyOf(name) || companies.includes(companyOf(name)))
  storage.set(KEY, Object.fromEntries(left))
}

/** The drafts of one open form. */
export function openDrafts<T extends Lines>(kind: string, company = '') {
  const tab = storage.tab()
  const form = `${tab}-${guid()}`
  const close = storage.hold(form)
  const plainOf = (origin: string) => (origin ? `${kind}/${origin}` : kind)
  const subjectOf = (origin: string) => (company ? `${company}|${plainOf(origin)}` : plainOf(origin))
  const nameOf = (origin: string) => `${subjectOf(origin)}#${form}`

  /** Takes over what a form has left behind that is open no more, one of this window before all others. */
  async function find(origin: string): Promise<Draft<T> | undefined> {
    const open = await storage.held()
    const drafts = read()
    // Whoever has begun meanwhile would lose either that or what is offered.
    if (drafts[nameOf(origin)]) return undefined
    const left = Object.keys(drafts).filter((name) => {
      const [subject = '', writer = ''] = name.split('#')
      // Those of earlier versions name no company: they are of the present one.
      return [subjectOf(origin), plainOf(origin)].includes(subject) && !open.includes(writer)
    })
    const name = left.find((one) => one.includes(`#${tab}-`)) ?? left[0]
    if (!name) return undefined
    storage.set(KEY, { ...without(name, drafts), [nameOf(origin)]: drafts[name] })
    return drafts[name]
  }

  return {
    find,
    /** Whoever has taken out all lines has nothing left to go on with. */
    keep(origin: string, draft: Draft<T>): void {
      const others = without(nameOf(origin), read())
      storage.set(KEY, draft.data.orders_goods?.length ? { ...others, [nameOf(origin)]: draft } : others)
    },
    /**
     * Takes it out of the way of what this form goes on with, under a name that no other form finds it by until it is
     * given back, or the window has gone.
     */
    setAside(origin: string, draft: Draft<T>) {
      const writer = `${tab}-${guid()}`
      const name = `${subjectOf(origin)}#${writer}`
      const giveBack = storage.hold(writer)
      storage.set(KEY, { ...without(nameOf(origin), read()), [name]: draft })
      const drop = (): void => {
        storage.set(KEY, without(name, read()))
        giveBack()
      }
      return { giveBack, drop }
    },
    drop: (origin: string): void => storage.set(KEY, without(nameOf(origin), read())),
    close,
  }
}
