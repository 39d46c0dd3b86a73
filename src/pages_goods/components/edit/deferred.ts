import { onBeforeUnmount } from 'vue'

/** Work that waits until typing has paused, one timer for each name. `flush` does at once what still waits. */
export function deferred(wait: number) {
  const waiting = new Map<string, { timer: ReturnType<typeof setTimeout>; run: () => void }>()

  function finish(name: string) {
    const { timer, run } = waiting.get(name)!
    clearTimeout(timer)
    waiting.delete(name)
    run()
  }
  function later(name: string, run: () => void) {
    clearTimeout(waiting.get(name)?.timer)
    waiting.set(name, { timer: setTimeout(() => finish(name), wait), run })
  }
  function cancel() {
    for (const { timer } of waiting.values()) clearTimeout(timer)
    waiting.clear()
  }
  onBeforeUnmount(cancel)
  return { later, cancel, flush: () => [...waiting.keys()].forEach(finish) }
}
