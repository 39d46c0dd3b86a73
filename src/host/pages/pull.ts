import type { Ref } from 'vue'
import { fire, type OpenPage } from './stack'

export interface Pull {
  offset: number
  /** Far enough: letting go refreshes. */
  ready: boolean
}

const ENOUGH = 56
const NEAR_END = 50

/** Pull-down, reaching the end and scrolling of one page. */
export function followFinger(page: OpenPage, pull: Ref<Pull>): void {
  const scroller = page.scroller!
  let start: { y: number; atTop: boolean } | undefined
  let told = 0 // length of the page when its end was last reported

  const left = () => scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop

  function reach(): void {
    if (left() > NEAR_END) {
      told = 0
    } else if (told !== scroller.scrollHeight) {
      told = scroller.scrollHeight
      fire(page, 'reachBottom')
    }
  }

  scroller.addEventListener(
    'scroll',
    () => {
      fire(page, 'pageScroll', { offset: scroller.scrollTop })
      reach()
    },
    { passive: true },
  )

  // A page shorter than the screen never scrolls: there a turn of the wheel says the same.
  const short = () => scroller.scrollHeight <= scroller.clientHeight + 1
  scroller.addEventListener('wheel', ({ deltaY }) => void (deltaY > 0 && short() && reach()), { passive: true })

  scroller.addEventListener(
    'touchstart',
    ({ touches }) => {
      start = { y: touches[0]!.clientY, atTop: scroller.scrollTop <= 0 }
      told = 0 // a new swipe at the end asks again for what could not be loaded
    },
    { passive: true },
  )
  scroller.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (!start) return
      const way = touches[0]!.clientY - start.y
      if (way < -30) reach()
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
