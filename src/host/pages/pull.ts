import type { Directive, Ref } from 'vue'
import { fire, type OpenPage } from './stack'

export interface Pull {
  offset: number
  /** Far enough: letting go refreshes. */
  ready: boolean
}

const ENOUGH = 56
const NEAR_END = 50

/** Tells when the end of what scrolls comes near, once for each of its lengths and again with each new swipe there. */
function followEnd(scroller: HTMLElement, reached: () => void): void {
  const passive = { passive: true }
  let start = 0
  let told = 0 // its length when the end was last reported

  const left = () => scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop

  function reach(): void {
    if (left() > NEAR_END) {
      told = 0
    } else if (told !== scroller.scrollHeight) {
      told = scroller.scrollHeight
      reached()
    }
  }
  scroller.addEventListener('scroll', reach, passive)

  // What is shorter than the screen never scrolls: there a turn of the wheel says the same.
  const short = () => scroller.scrollHeight <= scroller.clientHeight + 1
  scroller.addEventListener('wheel', ({ deltaY }) => void (deltaY > 0 && short() && reach()), passive)

  scroller.addEventListener(
    'touchstart',
    ({ touches }) => {
      start = touches[0]!.clientY
      told = 0 // a new swipe at the end asks again for what could not be loaded
    },
    passive,
  )
  scroller.addEventListener('touchmove', ({ touches }) => void (touches[0]!.clientY < start - 30 && reach()), passive)
}

/** For a list that scrolls by itself, what `onReachBottom` is for the page. */
export const vReachEnd: Directive<HTMLElement, () => unknown> = {
  mounted: (scroller, { value }) => followEnd(scroller, value),
}

/** Pull-down, reaching the end and scrolling of one page. */
export function followFinger(page: OpenPage, pull: Ref<Pull>): void {
  const scroller = page.scroller!
  let start: { y: number; atTop: boolean } | undefined

  scroller.addEventListener('scroll', () => void fire(page, 'pageScroll', { offset: scroller.scrollTop }), {
    passive: true,
  })
  followEnd(scroller, () => void fire(page, 'reachBottom'))

  scroller.addEventListener(
    'touchstart',
    ({ touches }) => void (start = { y: touches[0]!.clientY, atTop: scroller.scrollTop <= 0 }),
    { passive: true },
  )
  scroller.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (!start) return
      const way = touches[0]!.clientY - start.y
      if (!page.style.pullDown || page.look.pulling || !start.atTop) return
      const offset = scroller.scrollTop > 0 ? 0 : Math.max(0, Math.min(way * 0.5, ENOUGH * 1.5))
      pull.value = { offset, ready: offset >= ENOUGH }
    },
    { passive: true },
  )
  const end = () => {
    if (pull.value.ready) {
      page.look.pulling = true
      fire(page, 'pullDown')
    }
    start = undefined
    pull.value = { offset: 0, ready: false }
  }
  scroller.addEventListener('touchend', end, { passive: true })
  scroller.addEventListener('touchcancel', end, { passive: true })
}
