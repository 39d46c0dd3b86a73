import { onStackChange } from './stack'

/** A second tap this near, in px, belongs to the first when it comes this soon after it, or after what has changed, in ms. */
const NEAR = 30
const AFTER_TAP = 600
const AFTER_CHANGE = 400

/**
 * The second tap of a double tap is meant for what the first has hit. Where a page, a popup or a question has come or gone
 * since, something else lies under the finger: an order would be sent, or a choice made, that nobody wanted.
 */
export function shieldSecondTaps(): void {
  const shield = document.createElement('div')
  Object.assign(shield.style, {
    position: 'fixed',
    zIndex: '2147483647',
    width: `${2 * NEAR}px`,
    height: `${2 * NEAR}px`,
  })
  // The field that is typed into keeps its keys.
  shield.addEventListener('mousedown', (event) => event.preventDefault())

  let last = { x: 0, y: 0, time: -Infinity }
  let timer: ReturnType<typeof setTimeout> | undefined
  document.addEventListener(
    'pointerdown',
    ({ clientX: x, clientY: y, target }) => {
      if (target !== shield) last = { x, y, time: performance.now() }
    },
    true,
  )
  onStackChange(() => {
    if (last.time < 0) return
    clearTimeout(timer)
    Object.assign(shield.style, { left: `${last.x - NEAR}px`, top: `${last.y - NEAR}px` })
    document.body.append(shield)
    timer = setTimeout(() => shield.remove(), Math.max(AFTER_CHANGE, last.time + AFTER_TAP - performance.now()))
  })
}
