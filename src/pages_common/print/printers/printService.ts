import { entryOf } from '@/common/entryOf'
import { cloudPrinterOf } from '@/common/printers'
import { storage } from '@/host'
import type { OrdersType } from '@/records/orders'
import type { PrintData, RenderData } from '@/records/print'
import type { Printer, PrinterDevice } from '@/records/printer'
import { appStore } from '@/store'
import type { Template } from '../templateService'
import { bluetooth, type Progress } from './bluetooth'
import { CainiaoPrinter } from './cainiaoPrinter'
import { cloudPrinter } from './cloud'
import { commandBytes } from './commandBytes'
import { HiCloudPrinter } from './hiCloudPrinter'
import { JobQueue } from './jobQueue'

export const MTU_SIZE = '__bluetooth_mtuSize'

/** What is printed, for computers that draw the pages themselves. */
export interface PrintedDocument {
  ordersId: string
  ordersType: OrdersType
  templateSet: Template
  printData: PrintData
}

/** A printer that pages can reach, whatever its kind. */
export interface PrinterObject {
  readonly name: string
  doWhenConnected(): Promise<void>
  /** Fails with what keeps it from printing. */
  test(): Promise<void>
  /** The printers behind it, where it is not the printer itself. */
  getDevices?(): Promise<PrinterDevice[]>
  /** Ends when the last page has really gone to the printer; answers what is known then, if that is less than "printed". */
  doPrint(
    pages: readonly RenderData[],
    onProgress: (progress: Progress) => void,
    deviceId: string,
    document: PrintedDocument,
  ): Promise<string | void>
  /** Ends a line of its own. */
  destroy?(): void
}

/** The phone has one link to one printer: whoever leaves a page while it prints must not mix two documents on paper. */
const air = new JobQueue()

function bluetoothPrinter({ name = '', deviceId }: Partial<Printer>): PrinterObject {
  const connect = () => bluetooth.connect(String(deviceId))
  return {
    name,
    doWhenConnected: () => air.add(connect),
    test: () => air.add(connect),
    async doPrint(pages, onProgress) {
      // All of them before the first is sent: half a document would be on paper already.
      const commands = pages.map(({ commandData }) => commandBytes(commandData))
      return air.add(async () => {
        await connect()
        for (const bytes of commands) {
          await bluetooth.send(bytes, { mtuSize: storage.get<number | ''>(MTU_SIZE) || undefined, onProgress })
        }
      })
    },
  }
}

type Make = (printer: Partial<Printer>) => PrinterObject

/** How long a line stays open for the next print. */
const IDLE = 60_000
const lines = new Map<string, { instance: PrinterObject; timer: ReturnType<typeof setTimeout> }>()
const keepsLine =
  (make: Make): Make =>
  (printer) => {
    // A record that has been changed, or is another company's, is another printer.
    const key = JSON.stringify([printer.type, printer.serverUrl, printer.deviceId, printer.name])
    const known = lines.get(key)
    clearTimeout(known?.timer)
    const instance = known?.instance ?? make(printer)
    const end = () => {
      lines.delete(key)
      instance.destroy?.()
    }
    lines.set(key, { instance, timer: setTimeout(end, IDLE) })
    return instance
  }
const relayPrinter = keepsLine((printer) => new HiCloudPrinter(printer))

const KINDS: Record<string, Make> = {
  '': relayPrinter,
  local: relayPrinter,
  'cloud-trans': relayPrinter,
  'cn-print': keepsLine((printer) => new CainiaoPrinter(printer)),
  bluetooth: bluetoothPrinter,
}

export async function getInsPrinter(printerId: string): Promise<PrinterObject> {
  const printer = await appStore.dispatch('printSet/getPrinter', printerId)
  if (!printer) throw new Error('打印机配置不存在')
  const make = cloudPrinterOf(printer.type) ? cloudPrinter : entryOf(KINDS, printer.type ?? '')
  if (!make) throw new Error(`不支持[${printer.name ?? ''}]打印`)
  return make({ ...printer, printerId })
}
