import { ref } from 'vue'

/**
 * Of several requests only the newest counts: an older reply that comes late would show another period's figures.
 * `ask` answers nothing for a reply that is out of date or for a failure, which the request layer has told.
 * Asked `again`, the same figures stay in sight until the new ones are there.
 */
export function newestReply() {
  let newest = 0
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  async function ask<T>(request: Promise<T>, again = false): Promise<T | undefined> {
    const own = ++newest
    const stays = again && state.value === 'ready'
    if (!stays) state.value = 'loading'
    const reply = await request.catch(() => undefined)
    if (own !== newest) return undefined
    if (!stays) state.value = reply ? 'ready' : 'failed'
    return reply
  }
  return { state, ask }
}
