import type { Operator } from '../../operator/index.ts'
import { Refusal, refuse } from '../../refuse.ts'
import { cloudPrinterOf, type cloudPrinters, type CloudPrinterType } from '../../shared.ts'
import { feie } from './feie.ts'
import { lianke } from './lianke.ts'
import type { CloudPrinter, Device, Maker } from './maker.ts'
import { xinye } from './xinye.ts'
import { yingmei } from './yingmei.ts'

export type { CloudPrinter, Device } from './maker.ts'

type Clouds = Operator['printClouds']
type Account<Type extends CloudPrinterType> = Record<
  (typeof cloudPrinters)[Type]['account'][number] | 'address',
  string
>

const MAKERS: { [Type in CloudPrinterType]: (account: Account<Type>) => Maker } = {
  'fe-cloud-print': feie,
  'xh-cloud-print': xinye,
  'lk-cloud-print': lianke,
  'ym-cloud-print': yingmei,
}

/** Answers the maker of a printer, and nothing for printers that are reached in another way. */
export function makerOf(clouds: Clouds, { type }: CloudPrinter): Maker | undefined {
  const kind = cloudPrinterOf(type)
  if (!kind) return undefined
  const account: Record<string, string> = clouds[kind.maker]!
  // The address may be missing: makers have their own.
  const missing = kind.account.filter((field) => !account[field]).join('、')
  if (missing) refuse(`云打印尚未开通：请管理员在 operator.json 的 printClouds.${kind.maker} 中填写 ${missing}`)
  return (MAKERS[type as CloudPrinterType] as (account: Record<string, string>) => Maker)(account)
}

export function devicesOf(clouds: Clouds, printer: CloudPrinter): Promise<Device[]> {
  const maker = makerOf(clouds, printer) ?? refuse(`不支持[${printer.name}]打印`)
  return maker.devices(printer)
}

/** What its maker says of a printer that has been sent something; nothing where he doesn't, or can't be reached. */
export async function stateOf(clouds: Clouds, printer: CloudPrinter): Promise<string> {
  try {
    return (await makerOf(clouds, printer)?.state?.(printer)) ?? ''
  } catch (error) {
    if (error instanceof Refusal) return ''
    throw error
  }
}

/**
 * Makes a printer known to its maker. `keys` are those under which companies of this server have the same one already:
 * they share the operator's account, so the maker would not ask the next one for the key.
 */
export async function addToCloud(clouds: Clouds, printer: CloudPrinter, keys: readonly string[]): Promise<void> {
  const maker = makerOf(clouds, printer)
  if (!maker?.add || !maker.remove) return
  // Other signs would make a list of it.
  if (!/^\w+$/.test(printer.deviceId)) refuse('设备编号有误，请核对后重新填写')
  if (keys.length) {
    if (!printer.deviceKey || !keys.includes(printer.deviceKey)) refuse('该打印机已添加过，请核对设备密钥')
    return
  }
  try {
    await maker.add(printer)
  } catch (error) {
    if (!(error instanceof Refusal) || !/已.*(添加|绑定|存在)/.test(error.message)) throw error
    // Left from a company that has been reset. Taken out and added again, its key is checked anew.
    await maker.remove(printer).catch(() => {
      throw error
    })
    await maker.add(printer)
  }
}

/** For a printer that no other company has. One that the maker keeps does no harm. */
export async function removeFromCloud(clouds: Clouds, printer: CloudPrinter): Promise<void> {
  try {
    await makerOf(clouds, printer)?.remove?.(printer)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    console.warn(`${printer.type} ${printer.deviceId}: ${error.message}`)
  }
}

/** Waybill printers need a contract with the courier's company, which no operator can enter. */
export const refuseWaybills = (): never => refuse('菜鸟云打印服务在此不可用')
