import { onBeforeUnmount, ref, watch } from 'vue'
import { common } from '@/common/common'
import { createAsr } from '@/common/openai/asr'
import { onHide, onShow } from '@/host'

/** Listens after a tap until the next one, or for as long as the button is held. */
export function speechInput(isShown: () => boolean) {
  const recording = ref(false)
  let asr: ReturnType<typeof prepare> | undefined

  /** There is one for the whole app: whoever opens the assistant last hears of it. */
  function prepare() {
    const asr = createAsr({ type: 'AliyunShortAsr' })
    asr.onStart = () => (recording.value = true)
    asr.onStop = ({ message }) => {
      recording.value = false
      common.msg(message)
    }
    asr.onError = ({ message }) => {
      recording.value = false
      common.msg(message, 2000)
    }
    return asr
  }

  function speak() {
    recording.value = true
    void asr?.start()
  }
  function end() {
    if (!recording.value) return
    recording.value = false
    void asr?.stop()
  }
  /** Nobody sees any more that the microphone is on, or wants to hear what was said. */
  function drop() {
    recording.value = false
    void asr?.discard()
  }

  let isHeld = false
  function hold() {
    if (recording.value) return end()
    isHeld = true
    speak()
  }
  function letGo() {
    if (isHeld) end()
    isHeld = false
  }

  watch(
    isShown,
    (isOpen) => {
      if (isOpen) asr = prepare()
      else drop()
    },
    { immediate: true },
  )
  let isInterrupted = false
  onHide(() => {
    isInterrupted = recording.value
    drop()
  })
  onShow(() => {
    if (isInterrupted) common.msg('录音被中断，请重试', 2000)
    isInterrupted = false
  })
  onBeforeUnmount(drop)

  return { recording, toggle: () => (recording.value ? end() : speak()), hold, letGo, drop }
}
