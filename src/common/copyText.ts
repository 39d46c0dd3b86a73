import { device, messages } from '@/host'
import { common } from './common'

/** Copies a text, or shows it to be selected where the browser copies nothing. */
export async function copyText(text: string, said = '复制成功'): Promise<boolean> {
  try {
    await device.copy(text)
    common.msg(said)
    return true
  } catch {
    await messages.ask({ title: '请长按文字选择复制', content: text, confirmText: '知道了', showCancel: false })
    return false
  }
}
