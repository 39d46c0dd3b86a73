/*
 * Drives one button through two phases: the server builds the sheet, then the file is downloaded
 * and opened. The two refs decide both the text on the button and whether another click is
 * accepted.
 */
import { computed, ref } from 'vue'
import { common } from '@/common/common'
import { toldByRequestLayer, type ApiReply } from '@/common/http'
import { log } from '@/common/log'
import { files, net } from '@/host'
import type { SheetFile } from '@/records/statement'

/** The button that has a spreadsheet made, fetches it and opens it. */
export function sheetDownload(build: () => Promise<ApiReply<SheetFile>>, idle: string) {
  const building = ref(false)
  /** In percent; 0 while nothing is on its way. */
  const progress = ref(0)
  const text = computed(() => {
    if (building.value) return '正在生成账单~'
    return progress.value ? `进度(${progress.value}%)` : idle
  })

  async function download() {
    if (building.value || progress.value) return
    building.value = true
    // The flag falls on failure as well. An empty reply ends the run here without a message.
    const reply = await toldByRequestLayer(build()).finally(() => (building.value = false))
    if (!reply) return
    progress.value = 1
    try {
      // Kept at 1 or more: 0.3 percent would round to 0, which shows the idle text and lets a
      // second download start.
      const onProgress = (percent: number) => (progress.value = Math.max(1, Math.round(percent)))
      const { path, status } = await net.download(reply.data.fileUrl, { onProgress })
      if (status !== 200) throw new Error(`status ${status}`)
      await files.open(path, 'xlsx')
    } catch (failure) {
      log('warn', 'statement', failure)
      common.msg('下载失败，请重试')
    }
    progress.value = 0
  }
  return { building, text, download }
}
