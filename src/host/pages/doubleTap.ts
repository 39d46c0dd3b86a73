import { backTaker, onStackChange, top } from './stack'

/** A second tap this near, in px, belongs to the first when it comes this soon after it, in ms. */
const NEAR = 30
const DOUBLE = 400
/** Nobody means what has come under his finger so lately, in ms. */
const UNSEEN = 200
/** What only takes the focus does no harm, and is often meant: a search field, a cell to type into. */
const FIELDS = 'input:not([type=checkbox], [type=radio], [type=file]), textarea, [role=gridcell]'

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
  shield.addEventListener('click', ({ clientX, clientY }) => {
    const [, below] = document.elementsFromPoint(clientX, clientY)
    const field = below?.closest<HTMLElement>(FIELDS)
    field?.focus()
    field?.click()
  })

  let last = { x: 0, y: 0, time: -Infinity, page: top(), over: backTaker() }
  let timer: ReturnType<typeof setTimeout> | undefined
  document.addEventListener(
    'pointerdown',
    ({ clientX: x, clientY: y, target }) => {
      if (target !== shield) last = { x, y, time: performance.now(), page: top(), over: backTaker() }
    },
    true,
  )
  onStackChange(() => {
    clearTimeout(timer)
    shield.remove()
    // After a scan, or a wait, the same button lies there again.
    const isSame = last.page === top() && last.over === backTaker()
    if (isSame || last.time < 0) return
    Object.assign(shield.style, { left: `${last.x - NEAR}px`, top: `${last.y - NEAR}px` })
    document.body.append(shield)
    timer = setTimeout(() => shield.remove(), Math.max(UNSEEN, last.time + DOUBLE - performance.now()))
  })
}
