import { ref } from 'vue'
import { UNKNOWN } from '@/common/money'
import { newestOnly } from '@/common/once'

/**
 * What a page reads, and whether it is there: `state` says what stands in its place. Of several requests only the newest
 * counts: an older reply that comes late would show another period's figures. `ask` answers nothing for a reply that is
 * out of date or for a failure, which the request layer has told.
 * Asked `again`, the same figures stay in sight until the new ones are there. `known` writes "--" in the place of a
 * figure that could not be read.
 */
export function newestReply() {
  const begin = newestOnly()
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  async function ask<T>(request: Promise<T>, again = false): Promise<T | undefined> {
    const isNewest = begin()
    const stays = again && state.value === 'ready'
    if (!stays) state.value = 'loading'
    const reply = await request.catch(() => undefined)
    if (!isNewest()) return undefined
    if (!stays) state.value = reply ? 'ready' : 'failed'
    return reply
  }
  const known = <T>(figure: T): T | string => (state.value === 'failed' ? UNKNOWN : figure)
  return { state, ask, known }
}
