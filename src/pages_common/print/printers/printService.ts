import { storage } from '@/host'
import type { RenderData } from '@/records/print'
import type { Printer } from '@/records/printer'
import { appStore } from '@/store'
import { bluetooth, type Progress } from './bluetooth'
import { commandBytes } from './commandBytes'

export const MTU_SIZE = '__bluetooth_mtuSize'

/** A printer that pages can reach, whatever its kind. */
export interface PrinterObject {
  readonly name: string
  doWhenConnected(): Promise<void>
  /** Ends when the last page has really gone to the printer. */
  doPrint(pages: readonly RenderData[], onProgress: (progress: Progress) => void): Promise<void>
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

const KINDS: Record<string, (printer: Partial<Printer>) => PrinterObject> = { bluetooth: bluetoothPrinter }

export async function getInsPrinter(printerId: string): Promise<PrinterObject> {
  const printer = await appStore.dispatch('printSet/getPrinter', printerId)
  if (!printer) throw new Error('打印机配置不存在')
  const make = KINDS[printer.type ?? '']
  if (!make) throw new Error(`不支持[${printer.name ?? ''}]打印`)
  return make(printer)
}
