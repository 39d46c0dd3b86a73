/*
 * Prints through a box that several printers hang on. `devices` lists them with a port each, the
 * chosen port comes back with the job as `devicePort`, and `print` looks it up in the same list
 * for the driver's name before it posts the page as a file. Every request goes through `call`,
 * which refuses when the code in the answer is not 200.
 */
import { isUtf8 } from 'node:buffer'
import sharp from 'sharp'
import { refuse } from '../../refuse.ts'
import { encode, SHEETS } from '../../shared.ts'
import { ask, declined, type CloudPrinter, type Maker, type Page } from './maker.ts'

const NAME = '链科云'
const ADDRESS = 'https://cloud.liankenet.com/api'
const A4 = { dmPaperSize: '9' }

/** A job doesn't name its paper, but a page has the proportions of its sheet. */
async function paperOf(content: Buffer): Promise<Record<string, string>> {
  const { width, height } = await sharp(content).metadata()
  // Zero for equal proportions. Because of the logarithm, a page twice as wide as the sheet's
  // shape misses by as much as one half as wide: 0.69 both ways.
  const miss = (sheet: { width: number; height: number }) =>
    Math.abs(Math.log((width / height) * (sheet.height / sheet.width)))
  const sheet = Object.values(SHEETS).reduce((best, each) => (miss(each) < miss(best) ? each : best))
  if (sheet === SHEETS.a4) return A4
  return { dmPaperSize: '0', dmPaperWidth: String(sheet.width * 10), dmPaperLength: String(sheet.height * 10) }
}

/** Printers read Chinese in an encoding of their own; commands with pictures among them are in it already. */
function commandsOf({ type, content }: Page): Uint8Array<ArrayBuffer> {
  if (!['esc', 'cpcl', 'tspl'].includes(type)) refuse('链科云打印机请用小票、标签或标准单模板')
  const bytes = Buffer.from(content, 'base64')
  return Uint8Array.from(type === 'esc' || !isUtf8(bytes) ? bytes : encode(bytes.toString()))
}

interface Row {
  driver_name: string
  port: string | number
}

export function lianke({ key, address }: { key: string; address: string }): Maker {
  async function call(path: string, body?: FormData): Promise<any> {
    // Without a body this is a GET, whose failure `ask` counts as sure. With one, a lost answer
    // leaves the job in doubt.
    const request = { headers: { ApiKey: key }, ...(body && { method: 'POST', body }) }
    const { code, msg, data } = await ask(NAME, (address || ADDRESS) + path, request)
    if (code !== 200) declined(NAME, msg)
    return data
  }

  // Kept as long as this Maker, whichever printer is asked about, so one Maker must serve one box.
  // A failed request is kept too.
  let rows: Promise<Row[]> | undefined
  /** What hangs on the box. Asked for once in a job, however many pages it has. */
  const printersOf = ({ deviceId, deviceKey }: CloudPrinter): Promise<Row[]> =>
    (rows ??= call(`/external_api/printer_list?${new URLSearchParams({ deviceId, deviceKey, printerType: '3' })}`).then(
      (data) => data?.row ?? [],
    ))

  return {
    async devices(printer) {
      const found = await printersOf(printer)
      if (!found.length) refuse('云盒上没有打印机，请检查连接和电源')
      return found.map(({ driver_name, port }, place) => ({
        name: driver_name,
        deviceId: `${printer.deviceId}-${port}`,
        isDefault: !place,
        port: String(port),
        status: '',
      }))
    },
    async print(printer, page, _, devicePort) {
      // The maker gives ports as numbers or text, jobs carry text: port 0 is found by "0".
      const model = (await printersOf(printer)).find(({ port }) => String(port) === devicePort)
      if (!model) refuse('未找到打印设备')
      const { picture } = page
      const job = new FormData()
      const fields = {
        deviceId: printer.deviceId,
        deviceKey: printer.deviceKey,
        devicePort,
        printerModel: model.driver_name,
        ...(picture ? await paperOf(picture.content) : A4),
      }
      for (const [name, value] of Object.entries(fields)) job.set(name, value)
      const file = picture ? Uint8Array.from(picture.content) : commandsOf(page)
      // A picture's suffix brings its own dot.
      job.set('jobFile', new Blob([file]), `job${picture?.suffix ?? '.prn'}`)
      await call('/print/job', job)
    },
  }
}
