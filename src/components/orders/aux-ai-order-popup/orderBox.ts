import { nextTick, ref, type Ref } from 'vue'
import { common } from '@/common/common'

const PAUSE = 1000

/** The box into which people write an order, and in which they then read what was found. */
export function orderBox(field: Readonly<Ref<HTMLTextAreaElement | null>>) {
  const content = ref('')
  /** What was found is no order: that is what else stands there. */
  let answers: string[] = []
  const written = () => answers.reduce((text, one) => text.replace(one, ''), content.value).trim()

  let typedAt = -PAUSE
  let isComposing = false
  const typed = () => void (typedAt = performance.now())
  function compose(on: boolean): void {
    isComposing = on
    typed()
  }
  /** Text that changes under the fingers tears words and moves the cursor. */
  async function pause(): Promise<void> {
    while (isComposing || performance.now() - typedAt < PAUSE) await common.promiseDelay(100)
  }

  /** What was found takes the place of `order`. Where people have written something else meanwhile, it stands below that. */
  async function answer(order: string, found: string): Promise<void> {
    const earlier = answers.filter((one) => content.value.includes(one))
    const { selectionStart = 0, selectionEnd = 0 } = field.value ?? {}
    content.value = (written() === order ? [found, ...earlier] : [content.value, found]).join('\n')
    answers = [found, ...earlier]
    await nextTick()
    field.value?.setSelectionRange(selectionStart, selectionEnd)
  }

  return { content, written, typed, compose, pause, answer }
}
