import { markRaw, shallowReactive, type Component } from 'vue'
import type { Channel, Failure, Listener } from '../contract'
import { reportUncaught } from '../faults'
import { parseAddress, wholeAddress, type Address } from './address'
import { channelPair } from './channel'

export interface PageStyle {
  /** The page itself, when it comes with the app: it then stands with the first drawing. */
  component?: Component
  /** Fetches the page's file. A page without one is not there yet. */
  load?: () => Promise<{ default: Component }>
  title?: string
  pullDown?: boolean
  ownBar?: boolean
  barText?: string
  barBackground?: string
  background?: string
}

export interface TabStyle {
  route: string
  text: string
  icon: string
}

export interface HookArguments {
  ready: []
  show: []
  hide: []
  unload: []
  pullDown: []
  reachBottom: []
  pageScroll: [{ offset: number }]
  backPress: [{ by: 'user' | 'call' }]
}
export type Hook = keyof HookArguments

/** One page on the stack. `look` is what its frame draws and follows. */
export interface OpenPage extends Address {
  readonly id: number
  readonly style: PageStyle
  readonly opener: Channel
  readonly look: {
    title: string
    barText: string
    barBackground: string
    component: Component | undefined
    /** How often the page's file could not be fetched. */
    misses: number
    pulling: boolean
    /** Takes no input for now. */
    held: boolean
    /** Opened by a link it leads nowhere else. */
    alone: boolean
    top: boolean
    /** Where the page lies on the stack, -1 for a tab page that waits beside it. */
    level: number
  }
  readonly hooks: { [H in Hook]?: ((...values: HookArguments[H]) => unknown)[] }
  readonly there: Promise<void>
  arrived(): void
  mounted: boolean
  gone: boolean
  scroller?: HTMLElement
  layer?: HTMLElement
  close(): void
}

/** How long a page that was left can still reach its opener. */
const LAST_ANSWER = 60_000

const table = new Map<string, PageStyle>()
/** Pages whose file is there already: they are drawn in the same step in which they open. */
const fetched = new Map<string, Component>()
const tabs: TabStyle[] = []
let preloadRules: { [route: string]: string[] | undefined } = {}

/** The truth: the open pages, lowest first. */
export const stack = shallowReactive<OpenPage[]>([])
/** Every mounted page in the order of its making, so that no page is ever moved in the document. */
export const mountedPages = shallowReactive<OpenPage[]>([])

const guards = new Set<(address: string) => boolean | void>()
const pushFailures = new Set<(failure: Failure) => void>()
const changes = new Set<() => void>()
let appVisible = true
let lastId = 0

const addTo =
  <T>(set: Set<T>) =>
  (item: T) => {
    set.add(item)
    return () => void set.delete(item)
  }

export const beforePush = addTo(guards)
export const onPushFailed = addTo(pushFailures)
export const onStackChange = addTo(changes)

export const top = (): OpenPage | undefined => stack[stack.length - 1]
export const isTab = (route: string): boolean => tabs.some((tab) => tab.route === route)
export const tabList = (): readonly TabStyle[] => tabs

export function fillTable(
  pages: Record<string, PageStyle>,
  tabPages: TabStyle[],
  preload: { [route: string]: string[] | undefined },
) {
  for (const [route, style] of Object.entries(pages)) {
    table.set(route, style)
    if (style.component) fetched.set(route, markRaw(style.component))
  }
  tabs.push(...tabPages)
  preloadRules = preload
}

/** Runs the listeners of a hook. A page that fails must not take the app along. */
export function fire<H extends Hook>(page: OpenPage, hook: H, ...values: HookArguments[H]): unknown[] {
  return [...(page.hooks[hook] ?? [])].map((listener) => {
    try {
      const answer = listener(...values)
      if (answer instanceof Promise) answer.catch((error) => reportUncaught(error, page.route, hook))
      return answer
    } catch (error) {
      console.error(page.route, hook, error)
      return undefined
    }
  })
}

function open({ route, query }: Address, events: Record<string, Listener> = {}): { page: OpenPage; channel: Channel } {
  const style = table.get(route)!
  const { near, far, close } = channelPair()
  for (const [name, listener] of Object.entries(events)) near.on(name, listener)
  let arrived = () => {}
  const page: OpenPage = {
    id: ++lastId,
    route,
    query,
    style,
    opener: far,
    look: shallowReactive({
      title: style.title ?? '',
      barText: style.barText ?? '',
      barBackground: style.barBackground ?? '',
      component: fetched.get(route),
      misses: 0,
      pulling: false,
      held: false,
      alone: false,
      top: false,
      level: -1,
    }),
    hooks: {},
    there: new Promise<void>((resolve) => (arrived = resolve)),
    arrived: () => arrived(),
    mounted: false,
    gone: false,
    close,
  }
  if (!page.look.component) fetchFile(page)
  return { page, channel: near }
}

async function fetchPage(route: string): Promise<Component> {
  const file = await table.get(route)!.load!()
  fetched.set(route, markRaw(file.default))
  return file.default
}

/**
 * Some browsers remember a failed import for good: then only a reload, which opens this very page, helps. WebKit keeps
 * the failed file even then, until it was fetched past its memory.
 */
async function startAnew(): Promise<void> {
  const links = document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload], link[rel=stylesheet]')
  await Promise.all([...links].map(({ href }) => fetch(href, { cache: 'reload' })))
  window.location.reload()
}

/** Fetches the page's file. */
export function fetchFile(page: OpenPage): void {
  // Without a line the app would be lost as well.
  if (page.look.misses > 1) return void startAnew().catch(() => page.look.misses++)
  fetchPage(page.route).then(
    (component) => {
      page.look.component = component
      page.look.misses = 0
    },
    (error) => {
      console.error(page.route, error)
      page.look.misses++
    },
  )
}

/** Puts another list of pages in place of the present one, all in one step. */
function change(next: OpenPage[], keepTabs: boolean): void {
  const leaving = mountedPages.filter((page) => !next.includes(page) && !(keepTabs && isTab(page.route)))
  for (const page of leaving.reverse()) {
    page.gone = true
    fire(page, 'unload')
    // A page may still answer its opener, when a save that it had started is heard of at last.
    setTimeout(page.close, LAST_ANSWER)
  }
  const staying = mountedPages.filter((page) => !page.gone)
  const added = next.filter((page) => !staying.includes(page))
  mountedPages.splice(0, mountedPages.length, ...staying, ...added)
  stack.splice(0, stack.length, ...next)
  for (const page of mountedPages) page.look.level = stack.indexOf(page)
  settle()
  tellChange()
}

export function tellChange(): void {
  for (const listener of changes) listener()
}

/** Tells the pages which of them is seen now: first the one that is covered, then the new top. */
export function settle(): void {
  const seen = appVisible ? top() : undefined
  for (const page of mountedPages) {
    if (page === seen || !page.look.top) continue
    page.look.top = false
    fire(page, 'hide')
  }
  if (seen?.mounted && !seen.look.top) {
    seen.look.top = true
    fire(seen, 'show')
  }
}

export function setAppVisible(visible: boolean): void {
  appVisible = visible
  settle()
}

export function pageMounted(page: OpenPage): void {
  page.mounted = true
  fire(page, 'ready')
  settle()
  page.arrived()
  const folders = preloadRules[page.route]
  if (!folders) return
  setTimeout(async () => {
    for (const folder of folders) await preload(folder).catch(() => {})
  }, 300)
}

/** Fetches the files of all pages in a folder, one after the other: a page that opens meanwhile must not wait for all. */
export async function preload(folder: string): Promise<void> {
  const routes = [...table.keys()].filter((route) => table.get(route)!.load && route.startsWith(folder + '/'))
  for (const route of routes) await fetchPage(route)
}

function whole(address: string): { text: string; address: Address } {
  const text = wholeAddress(address, top()?.route)
  return { text, address: parseAddress(text) }
}

function missing({ route }: Address): Failure | undefined {
  return table.get(route)?.load ? undefined : { message: `page "/${route}" is not found` }
}

/** Many callers push a page and go on; their refusals are no news to anybody. */
function refused(failure: Failure): Promise<never> {
  const answer = Promise.reject(failure)
  answer.catch(() => {})
  return answer
}

export function push(address: string, events?: Record<string, Listener>): Promise<Channel> {
  const target = whole(address)
  for (const guard of guards) {
    if (guard(target.text) === false) return refused({ message: 'refused by a guard' })
  }
  const failure =
    missing(target.address) ??
    (isTab(target.address.route) ? { message: `"/${target.address.route}" is a tab page` } : undefined)
  if (failure) {
    for (const listener of pushFailures) listener(failure)
    return refused(failure)
  }
  const { page, channel } = open(target.address, events)
  change([...stack, page], true)
  return page.there.then(() => channel)
}

export function replace(address: string): Promise<void> {
  const target = whole(address).address
  const failure = missing(target) ?? (isTab(target.route) ? { message: `"/${target.route}" is a tab page` } : undefined)
  if (failure) return refused(failure)
  change([...stack.slice(0, -1), open(target).page], true)
  return Promise.resolve()
}

export function relaunch(address: string): Promise<void> {
  const target = whole(address).address
  const failure = missing(target)
  if (failure) return refused(failure)
  change([open(target).page], false)
  return Promise.resolve()
}

export function openTab(address: string): Promise<void> {
  const target = whole(address).address
  if (!isTab(target.route)) return refused({ message: `"/${target.route}" is no tab page` })
  const waiting = mountedPages.find((page) => page.route === target.route)
  if (waiting && waiting === top()) return Promise.resolve()
  change([waiting ?? open(target).page], true)
  return Promise.resolve()
}

export function back(steps = 1): Promise<void> {
  if (stack.length < 2) return refused({ message: 'this is the only page' })
  const leaving = stack.slice(-Math.min(steps, stack.length - 1))
  for (const page of leaving.reverse()) fire(page, 'backPress', { by: 'call' })
  change(stack.slice(0, stack.length - leaving.length), true)
  return Promise.resolve()
}

/** Closes a page with all above it. The only page makes way for the home tab. */
export function leave(page: OpenPage): void {
  const level = stack.indexOf(page)
  if (level < 0) return
  if (level === 0) void openTab(tabs[0]!.route)
  else change(stack.slice(0, level), true)
}

interface BackTaker {
  /** The page whose popup this is; none for views over the whole screen. */
  page?: OpenPage
  close(): void
}
const takers = new Set<BackTaker>()

/** Lets an open popup or full-screen view take the phone's back button. Answers the function that gives it back. */
export function takeBack(taker: BackTaker): () => void {
  takers.add(taker)
  tellChange()
  return () => {
    if (takers.delete(taker)) tellChange()
  }
}

/** What the back button closes before the page: the newest full-screen view, else the newest popup of the page. */
export function backTaker(): BackTaker | undefined {
  const open = [...takers].reverse()
  return open.find(({ page }) => !page) ?? open.find(({ page }) => page === top())
}

/** The phone's back button or the arrow of the bar. Answers whether the page has gone. */
export function userBack(): boolean {
  const taker = backTaker()
  if (taker) {
    taker.close()
    return false
  }
  return backFrom(top()!)
}

/** Leaves a page as its user does: a form may ask first. Answers whether the page has gone. */
export function backFrom(page: OpenPage): boolean {
  if (fire(page, 'backPress', { by: 'user' }).includes(true) || page.gone) return false
  leave(page)
  return true
}
