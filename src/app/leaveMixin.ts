import { onBeforeUnmount, type Ref } from 'vue'
import { messages, onBackPress, usePage } from '@/host'

/** Asks before the way back drops what was typed into a form. `saving` is on from its save until it closes. */
export function askBeforeLeaving(saving: Ref<boolean>): void {
  const page = usePage()
  let isTyped = false
  const typed = () => void (isTyped ||= page.isFree())
  addEventListener('input', typed, { capture: true, passive: true })
  onBeforeUnmount(() => removeEventListener('input', typed, { capture: true }))

  async function ask(): Promise<void> {
    const question = {
      title: '尚未保存',
      content: '离开后，刚才填写的内容将丢失。',
      confirmText: '离开',
      cancelText: '继续填写',
    }
    if ((await messages.ask(question)).confirmed) page.leave()
  }
  onBackPress(({ by }) => {
    if (by !== 'user' || !isTyped || saving.value) return false
    void ask()
    return true
  })
}
