import { onBeforeUnmount } from 'vue'

const LONG = 500

/** The click that follows letting go would fall on the popup that the press has just opened, and close it. */
const swallow = (event: Event) => {
  event.stopPropagation()
  event.preventDefault()
}
function swallowNextClick(): void {
  addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => removeEventListener('click', swallow, { capture: true }), 200)
}

/** Listeners that tell a long press from a tap; the tap that ends a long press counts for nothing. */
export function longPress(held: () => unknown, tapped: () => unknown) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isHeld = false
  const letGo = () => clearTimeout(timer)
  onBeforeUnmount(letGo)
  return {
    onTouchstartPassive() {
      isHeld = false
      timer = setTimeout(() => {
        isHeld = true
        held()
      }, LONG)
    },
    onTouchendPassive() {
      letGo()
      if (isHeld) swallowNextClick()
    },
    onTouchmovePassive: letGo,
    onTouchcancelPassive: letGo,
    onContextmenu: (event: Event) => event.preventDefault(),
    onClick: () => void (isHeld || tapped()),
  }
}
