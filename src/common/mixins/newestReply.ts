import { ref } from 'vue'

/**
 * Of several requests only the newest counts: an older reply that comes late would show another period's figures.
 * `ask` answers nothing for a reply that is out of date or for a failure, which the request layer has told.
 */
export function newestReply() {
  let newest = 0
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  async function ask<T>(request: Promise<T>): Promise<T | undefined> {
    const own = ++newest
    state.value = 'loading'
    const reply = await request.catch(() => undefined)
    if (own !== newest) return undefined
    state.value = reply ? 'ready' : 'failed'
    return reply
  }
  return { state, ask }
}
