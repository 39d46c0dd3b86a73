import { hasInjectionContext, inject, onBeforeMount, onScopeDispose, type InjectionKey } from 'vue'
import type { Channel } from '../contract'
import { Emitter } from './channel'
import {
  backFrom,
  backTaker,
  leave,
  takeBack,
  tellChange,
  top,
  type Hook,
  type HookArguments,
  type OpenPage,
} from './stack'

export const pageKey: InjectionKey<OpenPage> = Symbol('page')

/** What a page, and every component in it, may do with its own page, whichever lies on top. */
export interface PageHandle {
  readonly route: string
  readonly query: Record<string, string>
  readonly opener: Channel
  /** Element over the whole page, for popups. */
  readonly layer: HTMLElement | undefined
  setTitle(text: string): void
  setBarColours(text: string, background: string): void
  /** Shown to somebody who is no user of the app: as the first page it has no way back to its start. */
  standAlone(): void
  endPullDown(): void
  scrollTo(offset: number, duration?: number): void
  /** What a bar over the end of the page covers, in px: a field that is typed into stays above it. */
  keepFree(height: number): void
  /** While held, the page and its popups take no input; the way back stays open. */
  hold(held: boolean): void
  /** Lets an open popup of this page take the phone's back button. Answers the function that gives it back. */
  takeBack(close: () => void): () => void
  /** Whether the user looks at this page, and no popup lies over it. */
  isFree(): boolean
  isOpen(): boolean
  /** Closes this page with all above it; does nothing when it has gone already. */
  leave(): void
  /** Goes back as the user would, while he looks at this page: a form may ask him first. */
  goBack(): boolean
}

function currentPage(): OpenPage {
  const page = hasInjectionContext() && inject(pageKey, undefined)
  if (!page) throw new Error('usePage and the page hooks belong into the setup of a page')
  return page
}

export function usePage(): PageHandle {
  const page = currentPage()
  return {
    route: page.route,
    query: page.query,
    opener: page.opener,
    get layer() {
      return page.layer
    },
    setTitle(text) {
      page.look.title = text
      if (page === top()) document.title = text
    },
    setBarColours(text, background) {
      page.look.barText = text
      page.look.barBackground = background
    },
    standAlone: () => void (page.look.alone = true),
    endPullDown: () => void (page.look.pulling = false),
    scrollTo: (offset, duration = 0) => scrollPage(page.scroller, offset, duration),
    keepFree(height) {
      if (page.scroller) page.scroller.style.scrollPaddingBottom = `${height}px`
    },
    hold: (held) => void (page.look.held = held),
    takeBack: (close) => takeBack({ page, close }),
    isFree: () => top() === page && !backTaker(),
    isOpen: () => !page.gone,
    leave: () => leave(page),
    goBack: () => top() === page && backFrom(page),
  }
}

function scrollPage(scroller: HTMLElement | undefined, offset: number, duration: number): void {
  if (!scroller) return
  const start = scroller.scrollTop
  const begin = performance.now()
  const step = () => {
    const part = duration > 0 ? Math.min((performance.now() - begin) / duration, 1) : 1
    scroller.scrollTop = start + (offset - start) * part
    if (part < 1) requestAnimationFrame(step)
  }
  step()
}

const hook =
  <H extends Hook>(name: H) =>
  (listener: (...values: HookArguments[H]) => unknown): void => {
    const { hooks } = currentPage()
    const list = (hooks[name] ??= []) as ((...values: HookArguments[H]) => unknown)[]
    list.push(listener)
    // A component may go before its page does.
    onScopeDispose(() => list.splice(list.indexOf(listener), 1), true)
  }

/** Runs once, after the whole setup and before the first drawing. */
export function onLoad(listener: (query: Record<string, string>) => unknown): void {
  const { query } = currentPage()
  onBeforeMount(() => listener(query))
}
export const onReady = hook('ready')
export const onShow = hook('show')
export const onHide = hook('hide')
export const onUnload = hook('unload')
export const onPullDown = hook('pullDown')
export const onReachBottom = hook('reachBottom')
export const onPageScroll = hook('pageScroll')
export function onBackPress(listener: (...values: HookArguments['backPress']) => unknown): void {
  hook('backPress')(listener)
  tellChange()
}

/** How the app came to the front: the scene of a launch by a scanned code, and the query of its address. */
export interface Launch {
  scene: number
  query: Record<string, string>
}

export const appEvents = new Emitter()
export const onLaunch = (listener: () => void) => appEvents.on('launch', listener)
export const onAppShow = (listener: (launch: Launch) => void) => appEvents.on('show', listener)
export const onAppHide = (listener: () => void) => appEvents.on('hide', listener)
export const onTheme = (listener: (theme: 'light' | 'dark') => void) => appEvents.on('theme', listener)
