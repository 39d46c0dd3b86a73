import type { Failure, Share, ShareLink } from '../contract'
import { messages } from '../messages/state'
import { device } from './device'
import { fileName } from './pictures'

/** Opens the system's share sheet; answers false where there is none. */
async function openSheet(content: ShareData): Promise<boolean> {
  if (!navigator.share || (content.files && !navigator.canShare?.(content))) return false
  try {
    await navigator.share(content)
    return true
  } catch (error) {
    if ((error as Error).name === 'AbortError') throw { message: 'share:fail cancel' } satisfies Failure
    // Refused, for instance too long after the tap.
    return false
  }
}

/** The system's share sheet; where there is none, the link goes to the clipboard. */
async function system({ title, link, summary }: ShareLink): Promise<void> {
  const url = new URL(link, window.location.origin + window.location.pathname).href
  const text = [title, summary !== title && summary].filter(Boolean).join('\n')
  if (await openSheet({ title, text, url })) return
  const isCopied = await device.copy(url).then(
    () => true,
    () => false,
  )
  if (isCopied) return messages.toast('链接已复制，请粘贴发送', { duration: 3000 })
  await messages.ask({ title: '请长按链接复制后发送', content: url, confirmText: '知道了', showCancel: false })
}

/** The picture itself, else the link to it. */
async function picture(path: string): Promise<void> {
  const content = await (await fetch(path)).blob()
  const file = new File([content], fileName(path), { type: content.type })
  if (!(await openSheet({ files: [file] }))) await system({ title: '图片', link: path })
}

/** A browser knows no cards of a chat app: the link opens the same page. */
export const share: Share = { card: system, system, picture }
