import { onBeforeUnmount } from 'vue'

const LONG = 500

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
    onTouchendPassive: letGo,
    onTouchmovePassive: letGo,
    onTouchcancelPassive: letGo,
    onContextmenu: (event: Event) => event.preventDefault(),
    onClick: () => void (isHeld || tapped()),
  }
}
