import type { Failure, Share, ShareLink } from '../contract'
import { messages } from '../messages/state'
import { device } from './device'

/** The system's share sheet; where there is none, the link goes to the clipboard. */
async function system({ title, link, summary }: ShareLink): Promise<void> {
  const url = new URL(link, window.location.origin + window.location.pathname).href
  if (navigator.share) {
    try {
      return await navigator.share({ title, text: [title, summary].filter(Boolean).join('\n'), url })
    } catch (error) {
      if ((error as Error).name === 'AbortError') throw { message: 'share:fail cancel' } satisfies Failure
      // Refused, for instance too long after the tap.
    }
  }
  await device.copy(url)
  messages.toast('链接已复制，请粘贴发送', { duration: 3000 })
}

/** A browser knows no cards of a chat app: the link opens the same page. */
export const share: Share = { card: system, system }
