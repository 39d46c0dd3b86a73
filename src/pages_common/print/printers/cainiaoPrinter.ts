/*
 * Prints files and waybills through a print component reached over one WebSocket. Requests go
 * through `ask`, which connects first, then sends as a job of the queue and ends when `hear` finds
 * the waiting caller by id. News of a printed task comes separately and goes to the caller's
 * `notify`, even after the print itself has been answered.
 */
import { generateUUID } from '@/common/text'
import type { Printer, PrinterDevice } from '@/records/printer'
import { CONNECTING, JobQueue } from './jobQueue'
import type { PrinterObject } from './printService'
import { WebSocketClient } from './webSocketClient'

const ANSWERING = { ms: 10_000, message: '打印组件没有应答，请重试' }

interface Options {
  /** The printer's name at the computer; the component's default one without it. */
  printer?: string
  preview?: boolean
  previewType?: string
}
interface Waybill {
  waybillCode: string
  printData: { data?: object; templateURL: string; signature?: string }
}
/** Hears how far the printer has come. */
type Notify = (news: { printer: string; status: string; details: unknown }) => void

/** The printers of a computer that runs the print component for waybills. It takes files and waybills, not orders. */
export class CainiaoPrinter implements PrinterObject {
  readonly name: string
  private readonly client: WebSocketClient
  private readonly jobs = new JobQueue()
  /**
   * By task id for a print, by request id for all else.
   */
  private readonly answers = new Map<string, (reply: any) => void>()
  private readonly notices = new Map<string, Notify>()

  constructor({ name = '', serverUrl }: Partial<Printer>) {
    this.name = name
    this.client = new WebSocketClient(String(serverUrl), (message) => this.hear(message))
  }

  async doWhenConnected(): Promise<void> {
    if (this.client.isConnected) return
    try {
      await this.jobs.add(() => this.client.connect(), CONNECTING)
    } catch (error) {
      this.client.disconnect()
      throw error
    }
  }

  private hear({ cmd, requestID, taskID, printer, taskStatus, printStatus, ...reply }: any): void {
    // News may come several times for one task, so the entry stays until 'printed'; whatever
    // follows is dropped.
    if (cmd === 'notifyPrintResult') {
      this.notices.get(taskID)?.({ printer, status: taskStatus, details: printStatus })
      if (taskStatus === 'printed') this.notices.delete(taskID)
      return
    }
    const id = cmd === 'print' ? taskID : requestID
    // `reply` lacks the fields picked out above; `status`, `msg` and `printers` are still in it.
    this.answers.get(id)?.(reply)
    this.answers.delete(id)
  }

  private async ask(cmd: string, fields: object = {}, id: string = generateUUID()): Promise<any> {
    // Connecting is a job of its own, so it must end before `send` is queued.
    await this.doWhenConnected()
    const send = () =>
      new Promise((resolve) => {
        // Set before sending, or an answer that comes during `send` would be lost.
        this.answers.set(id, resolve)
        // A print's request id is a throwaway one, as its answer is found by the task id.
        this.client.send({ requestID: cmd === 'print' ? generateUUID() : id, version: '1.0', cmd, ...fields })
      })
    return this.jobs.add(send, ANSWERING)
  }

  /**
   * Names serve as ids: with 'B' as default, `{ name: 'B' }` gets `deviceId` 'B' and `isDefault`
   * true.
   */
  async getDevices(): Promise<PrinterDevice[]> {
    const { printers = [], defaultPrinter } = await this.ask('getPrinters')
    return printers.map((device: PrinterDevice) => ({
      ...device,
      deviceId: device.name,
      isDefault: device.name === defaultPrinter,
    }))
  }
  /**
   * Any answer in time passes, even an empty list.
   */
  async test(): Promise<void> {
    await this.getDevices()
  }

  doPrint = (): Promise<never> => Promise.reject(new Error(`不支持[${this.name}]打印`))

  /** Ends when the component has taken the task. */
  private async print(documents: object[], printType: string, options: Options, notify?: Notify): Promise<void> {
    const taskID = `job_${generateUUID()}`
    if (notify) this.notices.set(taskID, notify)
    // Options replace the defaults before them, so `printer: 'A'` wins over ''; type and counts
    // come last and cannot be replaced.
    const task = {
      ...{ taskID, printer: '', preview: false, previewType: 'pdf', ...options },
      ...{ printType, firstDocumentNumber: 1, totalDocumentCount: documents.length, documents },
    }
    const { status, msg } = await this.ask('print', { task }, taskID)
    if (status !== 'success') throw new Error(msg || '打印失败')
  }
  /** A picture or a PDF, spelled as the component does. */
  private printFile = ({ url }: { url: string }, options: Options = {}): Promise<void> =>
    this.print([{ documentID: `${Date.now()}`, contents: [{ data: {}, templateURL: url }] }], 'dirctPrint', options)
  /**
   * Fields are set in order: above `printFile` these two would be undefined.
   */
  doPrintPdf = this.printFile
  doPrintImage = this.printFile
  /**
   * All waybills make one task: two give a count of 2 and share one answer.
   */
  doPrintWaybill(waybills: readonly Waybill[], options: Options = {}, notify?: Notify): Promise<void> {
    const documents = waybills.map(({ waybillCode, printData: { data = {}, templateURL, signature = '' } }) => ({
      documentID: waybillCode,
      contents: [{ data, templateURL, signature }],
    }))
    return this.print(documents, 'templatePrint', options, notify)
  }

  destroy(): void {
    // Callers whose jobs still wait hear a failure.
    this.jobs.clear()
    this.client.disconnect()
  }
}
