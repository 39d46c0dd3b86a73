import { formatDate } from '@/common/dates'
import { toBigMoney } from '@/common/money'
import { isTradeKind, trades } from '@/common/orders/kinds'
import { secrecyNumbers } from '@/common/text'
import type { PainterColumn } from '@/records/board'
import type { PrintData } from '@/records/print'
import { summaryRows } from './summary'

type Formatter = (...values: any[]) => unknown
const registry = new Map<string, Formatter>()

/** What a picture's template may name to word a value. Text that names none is never run. */
export const painterFormatters = {
  regiseFormatter: (name: string, formatter: Formatter): void => void registry.set(name, formatter),
  getFormatter: (name: string): Formatter | undefined => registry.get(name),
}

const createFunction = (formatter: unknown): Formatter | undefined =>
  typeof formatter === 'function' ? (formatter as Formatter) : registry.get(String(formatter))

export const painterHelpers = {
  createFunction,
  /** What the formatter makes of the values; where there is none, the caller keeps what it had. */
  callFunction<T>(formatter: unknown, kept: T, ...values: unknown[]): T {
    const run = createFunction(formatter)
    try {
      return run ? (run(...values) as T) : kept
    } catch {
      return '函数执行错误' as T
    }
  },
}

const settingsOf = ({ themeSet }: PrintData): Record<string, any> => themeSet ?? {}
const phone = (data: PrintData, number: unknown): string =>
  settingsOf(data).showRecrecy ? secrecyNumbers(number) : String(number ?? '')

/** The columns that a company wants to show, in their order. */
export const shownColumns = (columns: PainterColumn[], wanted?: string[]): PainterColumn[] =>
  columns.filter(({ name, visible }) => name === '$index' || visible || !wanted || wanted.includes(name))

const MONEY: Record<string, string> = { receipt: '(收款单)', payment: '(付款单)' }

const values: Record<string, (value: any, data: PrintData, element: any) => unknown> = {
  ordersTitle: (value, data) => settingsOf(data).title || value,
  ordersType: (value) => (isTradeKind(value) ? `(${trades[value].printed})` : (MONEY[value] ?? '')),
  ordersDate: (value, _, { formatterArgs }) => formatDate(value, formatterArgs),
  'bizInfo.contactInfo': (_, data) => {
    const { contact, telephone } = data.bizInfo
    return (contact ? `联系人：${contact}  ` : '') + (telephone ? `联系电话：${phone(data, telephone)}` : '')
  },
  'bizInfo.telephone': (value, data) => phone(data, value),
  toBigMoney: (value) => toBigMoney(value),
}
for (const [name, run] of Object.entries(values)) {
  registry.set(`formatter.${name}`, (_label, value, element, data) => run(value, data, element ?? {}))
}

const isOn = (data: PrintData, name: string): boolean => settingsOf(data)[name] ?? true
const visibilities: Record<string, (value: any, data: PrintData) => boolean> = {
  value: (value) => (/^-?\d+\.?\d*$/.test(value) ? Number(value) !== 0 : String(value ?? '').trim() !== ''),
  ordersBizInfo: (value, data) => !!value && isOn(data, 'showBizInfo'),
  ordersQrcode: (_, data) => isOn(data, 'showWxQrcode'),
  ordersCreator: (_, data) => !!settingsOf(data).showCreator,
  ordersRemark: (_, data) => isOn(data, 'showRemark'),
}
for (const [name, run] of Object.entries(visibilities)) {
  registry.set(`visibleFormatter.${name}`, (_label, value, _element, data) => run(value, data))
}

registry.set('tableFormatter.columns', ({ columns, data }: { columns: PainterColumn[]; data: PrintData }) =>
  shownColumns(columns, settingsOf(data).tableItems),
)
registry.set('tableFormatter.footer', ({ colLen, data }: { colLen: number; data: PrintData }) =>
  summaryRows(colLen, data, settingsOf(data)),
)
