import type { Socket } from 'socket.io-client'
import { getRelay } from '@/api/system'
import { common } from '@/common/common'
import { OLD_TEMPLATE_IDS } from '@/paper/old/oldTemplate'
import type { RenderData } from '@/records/print'
import type { Printer, PrinterDevice } from '@/records/printer'
import { printTemplateService, type Template } from '../templateService'
import type { Progress } from './bluetooth'
import { chosenDevice } from './chosenDevice'
import { InDoubt } from './inDoubt'
import { CONNECTING, JobQueue } from './jobQueue'
import type { PrintedDocument, PrinterObject } from './printService'

const LISTING = { ms: 2000, message: '电脑上的打印助手没有应答，请确认它在运行，并核对设备编号' }
/** Nobody confirms a print; within this time the relay may still say that something went wrong. */
const DOUBT = 3000

/** Sheets and the older layouts are no data: the computer knows them by their ids. */
const hasData = ({ templateId, templateType }: Template) =>
  templateType !== 'standard' && !OLD_TEMPLATE_IDS.includes(templateId)

const connected = (socket: Socket): Promise<void> =>
  new Promise((resolve, reject) => {
    socket.once('connect', resolve)
    // Only a relay that has been reached closes it for good.
    const message = () => (socket.active ? CONNECTING.message : '中转服务拒绝了连接，请核对设备编号')
    socket.once('connect_error', () => reject(new Error(message())))
  })
const failed = (socket: Socket): Promise<never> =>
  new Promise((_, reject) => {
    socket.once('error', (reason) => reject(new Error((typeof reason === 'string' && reason) || '打印失败')))
    socket.once('disconnect', () => reject(new InDoubt('与电脑的连接已断开，请先查看是否已打印')))
  })

/** A printer at a computer in the shop. A relay hands on what is asked of the computer, which draws the pages itself. */
export class HiCloudPrinter implements PrinterObject {
  readonly name: string
  private socket?: Promise<Socket>
  private readonly jobs = new JobQueue()

  constructor(private readonly printer: Partial<Printer>) {
    this.name = printer.name ?? ''
  }

  private async open(): Promise<Socket> {
    const { serverUrl = '', deviceId = '' } = this.printer
    const address = String(serverUrl).replace(/^(?!\w+:\/\/)/, 'wss://')
    const [{ io }, { data: relay }] = await Promise.all([import('socket.io-client'), getRelay()])
    const query = { client: 'webapp', token: `${relay.token}${deviceId}`, test: false }
    const socket = io(address, { query, transports: ['websocket'], reconnection: false, forceNew: true })
    try {
      await this.jobs.add(() => connected(socket), CONNECTING)
      return socket
    } catch (error) {
      socket.disconnect()
      // Browsers open no plain line from a page that came over https, and don't say why.
      const isPlain = location.protocol === 'https:' && /^(ws|http):/.test(address)
      throw isPlain ? new Error('连接失败，请使用以 wss:// 开头的服务地址', { cause: error }) : error
    }
  }
  /** The line that is open, or a new one: what broke is never mended. */
  private line(): Promise<Socket> {
    if (this.socket) return this.socket
    const line = this.open()
    const forget = () => void (this.socket === line && (this.socket = undefined))
    line.then((socket) => socket.on('disconnect', forget), forget)
    return (this.socket = line)
  }
  private hangUp(): void {
    void this.socket?.then((socket) => socket.disconnect()).catch(() => {}) // told by whoever has opened it
    this.socket = undefined
  }

  async doWhenConnected(): Promise<void> {
    await this.line()
  }

  /** The computer has to answer as well: a relay alone prints nothing. */
  async test(): Promise<void> {
    if (!(await this.getDevices()).length) throw new Error('未找到打印设备')
  }

  async getDevices(): Promise<PrinterDevice[]> {
    const socket = await this.line()
    const ask = () =>
      new Promise<unknown>((resolve) => {
        socket.once('printerList', resolve)
        socket.emit('getPrinterList')
      })
    const list = await this.jobs.add(ask, LISTING).catch((error: unknown) => {
      this.hangUp() // it may be dead without knowing it
      throw error
    })
    const devices = Array.isArray(list) ? (list as PrinterDevice[]) : []
    return devices.map((device) => ({ ...device, deviceId: device.name, isDefault: !!device.isDefault }))
  }

  async doPrint(
    _: readonly RenderData[],
    onProgress: (progress: Progress) => void,
    deviceId = '',
    { templateSet, ...document }: PrintedDocument,
  ): Promise<string> {
    if (this.printer.type !== 'cloud-trans') throw new Error(`不支持[${this.name}]打印`)
    onProgress({ message: '连接设备中～' })
    const device = chosenDevice(await this.getDevices(), deviceId, this.printer.deviceId)
    const { templateId } = templateSet
    const templateData = hasData(templateSet) ? await printTemplateService.getTemplate(templateSet) : undefined
    const socket = await this.line()
    onProgress({ message: '发送打印文档' })
    const news = { title: `${Date.now()}.pdf`, printer: device.deviceId, imgToBase64: true, html: '' }
    await this.jobs.add(async () => {
      const failure = failed(socket)
      socket.emit('news', { ...news, ...document, templateId, templateData })
      await Promise.race([failure, common.promiseDelay(DOUBT)])
    })
    return '已发送到电脑'
  }

  destroy(): void {
    this.jobs.clear()
    this.hangUp()
  }
}
