import { onBeforeUnmount, onMounted } from 'vue'
import { common } from '@/common/common'
import { events } from '@/host'
import type { GoodsRow } from '@/records/selected'

const HOLD = 450
/** How long after a long press the page may still hear of it: some browsers send a click, the form tells of a tap. */
const ECHO = 300

interface Page {
  isOn(): boolean
  rowAt(clientY: number): GoodsRow | undefined
  show(clientY: number): void
  hide(): unknown
}

/** A long press on a row opens its menu. What that press sets off besides does nothing. */
export function rowMenu({ isOn, rowAt, show, hide }: Page) {
  let holding: ReturnType<typeof setTimeout> | undefined
  let ending: ReturnType<typeof setTimeout> | undefined
  /** From the opening of the menu until its long press is over. */
  let isHeld = false
  let pressed: GoodsRow | undefined

  const letGo = (): void => clearTimeout(holding)
  function lift(): void {
    letGo()
    clearTimeout(ending)
    if (isHeld) ending = setTimeout(() => (isHeld = false), ECHO)
  }
  function open(row: GoodsRow | undefined, clientY: number): void {
    if (!row) return
    clearTimeout(ending)
    isHeld = true
    pressed = row
    show(clientY)
    common.vibrateShort()
  }
  function hold(event: TouchEvent, row?: GoodsRow): void {
    letGo()
    const { clientY } = event.touches[0]!
    // There a long press marks what has been typed.
    const isTyped = !!(event.target as Element).closest('input')
    if (isOn() && !isTyped) holding = setTimeout(() => open(row ?? rowAt(clientY), clientY), HOLD)
  }

  const close = () => !isHeld && hide()
  /** Also a touch outside the form: the menu would act on the next order. */
  const touched = ({ target }: Event) => !(target as Element).closest?.('.menu-popper') && close()
  onMounted(() => {
    events.on('PageBodyTap', close)
    addEventListener('pointerdown', touched, { capture: true, passive: true })
  })
  onBeforeUnmount(() => {
    events.off('PageBodyTap', close)
    removeEventListener('pointerdown', touched, { capture: true })
    letGo()
  })

  return {
    hold,
    letGo,
    lift,
    dropEcho: (event: Event): void => void (isHeld && event.stopPropagation()),
    /** The row whose menu is open. */
    pressed: (): GoodsRow | undefined => pressed,
    forget: (): void => void (pressed = undefined),
  }
}
