import { onBeforeUnmount, type Ref } from 'vue'
import { messages, onBackPress, usePage } from '@/host'

/** Whether what was entered may be dropped. */
export const askToDrop = async (): Promise<boolean> =>
  (
    await messages.ask({
      title: '尚未保存',
      content: '离开后，刚才填写的内容将丢失。',
      confirmText: '离开',
      cancelText: '继续填写',
    })
  ).confirmed

/**
 * Asks before the way back drops what was entered into a form. `saving` is on from its save until it closes. With `record`,
 * which answers what the form holds once it is loaded, everything counts that differs, also what was chosen by taps; else
 * what was typed.
 */
export function askBeforeLeaving(saving: Ref<boolean>, record?: () => unknown): void {
  const page = usePage()
  const read = () => JSON.stringify(record?.() || undefined)
  let isTyped = false
  /** Until somebody touches it, a form fills itself. */
  let untouched: string | undefined
  const touched = () => void (untouched ??= read())
  function typed() {
    touched()
    isTyped ||= page.isFree()
  }
  addEventListener('pointerdown', touched, { capture: true, passive: true })
  addEventListener('input', typed, { capture: true, passive: true })
  onBeforeUnmount(() => {
    removeEventListener('pointerdown', touched, { capture: true })
    removeEventListener('input', typed, { capture: true })
  })

  const isChanged = () => (record ? untouched !== undefined && read() !== untouched : isTyped)
  onBackPress(({ by }) => {
    if (by !== 'user' || saving.value || !isChanged()) return false
    void askToDrop().then((drops) => drops && page.leave())
    return true
  })
}
