import { nextTick } from 'vue'
import { parseAddress, writeAddress } from './address'
import { backTaker, onStackChange, relaunch, stack, top, userBack } from './stack'

/** The part of the Navigation API that is used here; older browsers have none of it. */
interface Navigation {
  readonly currentEntry: { readonly key: string } | null
  traverseTo(key: string): { committed: Promise<unknown>; finished: Promise<unknown> }
}

interface Entry {
  page: number
  key: string | undefined
}

/**
 * Keeps one entry of the browser's history for each open page. The stack is the truth: after each change
 * the known entries are compared with it, and the first that differs is replaced. One traversal at a time.
 */
export function followStack(): void {
  const navigation = (window as { navigation?: Navigation }).navigation
  let mark = newMark()
  let known: Entry[] = []
  let at = -1
  let travel: { to: number; timer: ReturnType<typeof setTimeout> } | undefined

  /**
   * The pages by their ids. On the only page an open popup, or a form that asks before it closes, has an entry too, its
   * page's id below zero, else the back button would leave the app.
   */
  function wanted(): number[] {
    const ids = stack.map(({ id }) => id)
    return ids.length === 1 && (backTaker() || top()!.hooks.backPress?.length) ? [...ids, -ids[0]!] : ids
  }

  const currentKey = () => navigation?.currentEntry?.key

  function write(place: number): void {
    const page = wanted()[place]!
    const state = { mark, place }
    const address = '#' + writeAddress(stack[place] ?? top()!)
    if (place === at) {
      history.replaceState(state, '', address)
      known[place] = { page, key: currentKey() }
    } else {
      history.pushState(state, '', address)
      known = [...known.slice(0, place), { page, key: currentKey() }]
      at = place
    }
  }

  function compare(): void {
    if (travel) return
    const entries = wanted()
    let same = 0
    while (same < entries.length && known[same]?.page === entries[same]) same++
    const place = same === entries.length ? same - 1 : Math.min(same, known.length - 1)
    if (place !== at) return go(place)
    for (let next = same; next < entries.length; next++) write(next)
    document.title = top()!.look.title || document.title
  }

  function go(place: number): void {
    const { key } = known[place]!
    const steps = place - at
    if (key && navigation) {
      const { committed, finished } = navigation.traverseTo(key)
      committed.catch(() => {})
      finished.catch(() => {})
    } else {
      history.go(steps)
    }
    // A page that held a frame may have added entries of the frame: the step then ends on one of those.
    travel = { to: place, timer: setTimeout(() => ((travel = undefined), compare()), 1000) }
  }

  /** A typed link, or an entry older than the last reload: its address opens as the only page. */
  function openForeign(): void {
    mark = newMark()
    known = [{ page: -1, key: currentKey() }]
    at = 0
    openFromBar()
  }

  window.addEventListener('popstate', ({ state }: PopStateEvent) => {
    const asked = travel
    clearTimeout(asked?.timer)
    travel = undefined
    if (state?.mark !== mark) return openForeign()
    at = state.place as number
    if (asked?.to !== at) {
      for (let steps = wanted().length - 1 - at; steps > 0; steps--) if (!userBack()) break
    }
    // A popup that was closed lets go with the next drawing.
    void nextTick(compare)
  })

  onStackChange(compare)
  openForeign()
}

const newMark = () => Math.random().toString(36).slice(2)

let home = ''

/** Opens the page that the address bar names, or the home page when it names none. */
function openFromBar(): void {
  const address = window.location.hash.slice(1)
  relaunch(address || home).catch(() => relaunch(home))
}

export function startAt(homePage: string): void {
  home = '/' + parseAddress(homePage).route
  followStack()
}
