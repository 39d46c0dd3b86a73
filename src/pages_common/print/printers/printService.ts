import { storage } from '@/host'
import type { RenderData } from '@/records/print'
import type { Printer, PrinterDevice } from '@/records/printer'
import { appStore } from '@/store'
import { bluetooth, type Progress } from './bluetooth'
import { cloudPrinter } from './cloud'
import { commandBytes } from './commandBytes'

export const MTU_SIZE = '__bluetooth_mtuSize'

/** A printer that pages can reach, whatever its kind. */
export interface PrinterObject {
  readonly name: string
  doWhenConnected(): Promise<void>
  /** Fails with what keeps it from printing. */
  test(): Promise<void>
  /** The printers behind it, where it is not the printer itself. */
  getDevices?(): Promise<PrinterDevice[]>
  /** Ends when the last page has really gone to the printer. */
  doPrint(pages: readonly RenderData[], onProgress: (progress: Progress) => void, deviceId?: string): Promise<void>
}

/** The phone has one link to one printer: whoever leaves a page while it prints must not mix two documents on paper. */
let busy: Promise<unknown> = Promise.resolve()
function inTurn<T>(run: () => Promise<T>): Promise<T> {
  const turn = busy.then(run)
  busy = turn.catch(() => {}) // told by whoever has asked for it
  return turn
}

function bluetoothPrinter({ name = '', deviceId }: Partial<Printer>): PrinterObject {
  const connect = () => bluetooth.connect(String(deviceId))
  return {
    name,
    doWhenConnected: () => inTurn(connect),
    test: () => inTurn(connect),
    async doPrint(pages, onProgress) {
      // All of them before the first is sent: half a document would be on paper already.
      const commands = pages.map(({ commandData }) => commandBytes(commandData))
      return inTurn(async () => {
        await connect()
        for (const bytes of commands) {
          await bluetooth.send(bytes, { mtuSize: storage.get<number | ''>(MTU_SIZE) || undefined, onProgress })
        }
      })
    },
  }
}

const KINDS: Record<string, (printer: Partial<Printer>) => PrinterObject> = {
  bluetooth: bluetoothPrinter,
  'lk-cloud-print': cloudPrinter,
  'ym-cloud-print': cloudPrinter,
  'fe-cloud-print': cloudPrinter,
  'xh-cloud-print': cloudPrinter,
}

export async function getInsPrinter(printerId: string): Promise<PrinterObject> {
  const printer = await appStore.dispatch('printSet/getPrinter', printerId)
  if (!printer) throw new Error('打印机配置不存在')
  const make = KINDS[printer.type ?? '']
  if (!make) throw new Error(`不支持[${printer.name ?? ''}]打印`)
  return make({ ...printer, printerId })
}
