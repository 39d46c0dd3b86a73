import { doPrinterPrint, getPrinterDevices } from '@/api/system'
import { cloudPrinterOf } from '@/common/printers'
import { generateUUID } from '@/common/text'
import type { CommandData, RenderData } from '@/records/print'
import type { Printer } from '@/records/printer'
import type { Progress } from './bluetooth'
import { chosenDevice } from './chosenDevice'
import { commandBytes } from './commandBytes'
import { InDoubt } from './inDoubt'

const base64 = (bytes: ArrayLike<number>): string =>
  btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
const textBytes = (text: string) => new TextEncoder().encode(text)
const joined = ({ data }: CommandData): string => [data].flat().join('')

/** Labels are text for the backend to encode, unless there are pictures among the lines. */
function label(command: CommandData): string {
  const lines = command.data as unknown[]
  const isText = lines.every((line) => typeof line === 'string')
  return base64(isText ? textBytes(lines.map((line) => `${line}\r\n`).join('')) : commandBytes(command))
}
const markup = (command: CommandData): string => base64(textBytes(joined(command)))

/** How each language travels. Whether the printer speaks it, its maker's side says. */
const CONTENTS: Record<CommandData['type'], (command: CommandData) => string> = {
  esc: ({ data }) => base64(data as number[]),
  cpcl: label,
  tspl: label,
  'ym-html': joined,
  'fe-tk': joined,
  'fe-tag': joined,
  'xh-tk': markup,
  'xh-tag': markup,
  image: joined,
}
export const documentOf = (command: CommandData) => ({
  documentId: Date.now(),
  documentType: command.type,
  content: CONTENTS[command.type](command),
})

/** Full sheets travel as addresses of their pictures. */
function jobOf(type: string | undefined, pages: readonly RenderData[]) {
  const documents = pages.map(({ commandData }) => documentOf(commandData))
  const counts = { firstDocumentNumber: 1, totalDocumentCount: documents.length }
  if (documents[0]?.documentType !== 'image') return { printType: 'commandPrint', ...counts, documents }
  if (!cloudPrinterOf(type)?.isBox) return { printType: 'filePrint', ...counts, documents }
  return { printType: 'imagePrint', ...counts, documents: documents.map(({ documentType: _, ...each }) => each) }
}

/** Jobs whose answer was lost, by their pages: whoever taps again must not get them twice. */
const unheard = new WeakMap<readonly RenderData[], string>()

/** What makers say of a printer that is ready; some say nothing. */
const READY = /^(在线(，工作状态正常。)?)?$/

/** A printer that its maker's cloud reaches, through the backend. */
export function cloudPrinter({ printerId = '', name = '', type, deviceId: number }: Partial<Printer>) {
  const getDevices = async () => (await getPrinterDevices(printerId)).data

  async function portOf(deviceId: string): Promise<string> {
    if (!cloudPrinterOf(type)?.isBox) return ''
    return chosenDevice(await getDevices(), deviceId, number).port ?? ''
  }

  return {
    name,
    getDevices,
    /** The backend is asked with each job. */
    doWhenConnected: async () => {},
    async test() {
      const fault = (await getDevices()).find(({ status = '' }) => !READY.test(status))
      if (fault) throw new Error(fault.status)
    },
    async doPrint(pages: readonly RenderData[], onProgress: (progress: Progress) => void, deviceId = '') {
      onProgress({ message: '正在发送文档～', percent: 0 })
      const options = { deviceId, devicePort: await portOf(deviceId) }
      const taskId = unheard.get(pages) ?? `job-${generateUUID()}`
      const job = { taskId, ...jobOf(type, pages), ...{ printerId, deviceId, options } }
      unheard.set(pages, taskId)
      const told = new AbortController()
      try {
        const { data } = await doPrinterPrint(printerId, job, told.signal)
        unheard.delete(pages)
        return ['已发送', data.state && `打印机${data.state.replace(/。$/, '')}`].filter(Boolean).join('，')
      } catch (error) {
        told.abort() // by the page
        const { code, message } = error as { code?: unknown; message: string }
        if (!code) throw new InDoubt('网络中断，没有收到打印结果，可能已经打印，请先查看打印机', { cause: error })
        unheard.delete(pages)
        throw code === 'unsure' ? new InDoubt(message) : error
      }
    },
  }
}
