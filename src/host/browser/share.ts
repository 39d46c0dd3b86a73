import type { Share, ShareLink } from '../contract'
import { messages } from '../messages/state'
import { device } from './device'
import { fileName } from './pictures'
import { openSheet, openSheetFor } from './shareSheet'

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
  if (!(await openSheetFor(path, fileName(path)))) await system({ title: '图片', link: path })
}

/** A browser knows no cards of a chat app: the link opens the same page. */
export const share: Share = { card: system, system, picture }
