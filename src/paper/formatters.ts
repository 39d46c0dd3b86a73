import { cent2yuan, formatPrice, toBigMoney, yuan2cent } from '@/common/money'
import { formatDate } from '@/common/dates'
import { secrecyNumbers } from '@/common/text'
import type { PrintColumn, PrintData, PrintElement } from '@/records/print'
import { headingName } from './headingName'
import { valueAt } from './valueAt'

/** What a template may name to word a value, or to decide whether it shows. Text that names none is never run. */
type Formatter = (...values: any[]) => unknown
const registry = new Map<string, Formatter>()

export const printFormatters = {
  regiseFormatter: (name: string, formatter: Formatter): void => void registry.set(name, formatter),
  getFormatter: (name: string): Formatter | undefined => registry.get(name),
}

export const createFunction = (formatter: unknown): Formatter | undefined =>
  typeof formatter === 'function' ? (formatter as Formatter) : registry.get(String(formatter))

const FAILED = '函数执行错误'
export function callFunction(formatter: unknown, ...values: unknown[]): unknown {
  try {
    const run = createFunction(formatter)
    return run ? run(...values) : FAILED
  } catch {
    return FAILED
  }
}

// The built-in ones ---------------------------------------------------------------------------------------------------

interface Cell {
  column: PrintColumn
  row: Record<string, any>
  vdata: PrintData
}
const settingsOf = ({ printSet }: PrintData): Record<string, any> => printSet ?? {}
const has = ({ vdata }: Pick<Cell, 'vdata'>, field: string): boolean =>
  (settingsOf(vdata).fieldItems ?? []).includes(field)
/** What nobody has decided shows. */
const isOn = (data: PrintData, name: string): boolean => !(name in settingsOf(data)) || !!settingsOf(data)[name]
const phone = (data: PrintData, number: unknown): string =>
  settingsOf(data).showRecrecy ? secrecyNumbers(number) : String(number ?? '')

const values: Record<string, (value: any, data: PrintData) => unknown> = {
  ordersTitle: (value, data) => settingsOf(data).title || value,
  ordersType(value) {
    const name = headingName(value)
    return name && `(${name})`
  },
  'bizInfo.name': (_, { ordersType, bizInfo }) =>
    `${ordersType.startsWith('purchase') ? '供应商' : '客户'}：${bizInfo.name ?? ''}  `,
  'bizInfo.contactInfo': (_, data) => {
    const { contact, telephone } = data.bizInfo
    return (contact ? `联系人：${contact}  ` : '') + (telephone ? `联系电话：${phone(data, telephone)}` : '')
  },
  'bizInfo.telephone': (value, data) => phone(data, value),
  ordersSettleMoneyInfo: (_, { ordersType, ordersDetail }) => {
    const words = { sales: ['收款金额', '优惠'], 'sales-refund': ['退款金额', '扣款'] }[ordersType as string]
    if (!words) return ''
    const { settle_money, settle_discount_money: discount } = ordersDetail
    return `${words[0]}：${settle_money}  ${Number(discount) ? `  ${words[1]}：${discount}` : ''}`
  },
  toBigMoney: (value) => toBigMoney(value),
}

const cells: Record<string, (cell: Cell) => unknown> = {
  goodsTitle(cell) {
    const { $index, goods_no = '', goods_name, goods_spec } = cell.row
    return (
      (has(cell, 'table_no') ? `#${$index + 1} ` : '') +
      (has(cell, 'goods_no') && goods_no ? `${goods_no} ` : '') +
      goods_name +
      (has(cell, 'goods_spec') && goods_spec ? `(${goods_spec})` : '')
    )
  },
  goodsNumber: (cell) => `${cell.row.goods_cnt}${has(cell, 'goods_unit') ? (cell.row.goods_unit ?? '') : ''}`,
  goodsPriceFixed: ({ column, row }) => Number(column.name === 'goods_price' ? row.goods_price : row.total_money),
}

const visibilities: Record<string, (value: any, data: PrintData, element: PrintElement) => boolean> = {
  value: (value) => (/^-?\d+\.?\d*$/.test(value) ? Number(value) !== 0 : String(value ?? '').trim() !== ''),
  ordersBizInfo: (value, data) => !!value && isOn(data, 'showBizInfo'),
  ordersQrcode: (_, data) => isOn(data, 'showWxQrcode'),
  ordersCreator: (_, data) => !!settingsOf(data).showCreator,
  // A code of nothing would print as a gap with a caption.
  visibleRef: (value, data, { type, visibleRef }) =>
    !!visibleRef && !!valueAt(data, visibleRef) && (type !== 'qrcode' || !!String(value ?? '').trim()),
  ordersRemark: (_, data) => isOn(data, 'showRemark'),
  ordersUnSettle: (_, data) => !!settingsOf(data).showUnSettleAccumulate,
  ordersSettleType: (value, data) => !!value && has({ vdata: data }, 'settle_type'),
}

for (const [name, run] of Object.entries(values)) {
  registry.set(`formatter.${name}`, (_label, value, _element, data) => run(value, data))
}
for (const [name, run] of Object.entries(cells)) registry.set(`formatter.ordersGoods.${name}`, run)
for (const [name, run] of Object.entries(visibilities)) {
  registry.set(`visibleFormatter.${name}`, (_label, value, element, data) => run(value, data, element))
}

// For formatters and the editor ----------------------------------------------------------------------------------------

/** Every property, from the outside in; what a visit takes away is not visited. */
export function deepTraverse(object: any, visit: (value: any, key: string, owner: any) => void): void {
  for (const key of Object.keys(object)) {
    const value = object[key]
    visit(value, key, object)
    if (value && typeof value === 'object') deepTraverse(value, visit)
  }
}

function formatFunction<T extends object>(object: T): T {
  deepTraverse(object, (value, key, owner) => {
    if (typeof value === 'function') owner[key] = String(value)
  })
  return object
}

const LAID_OUT = ['elId', 'content', 'contents', 'fontScale', 'stored', 'labelX', 'labelY', 'labelWidth', 'labelHeight']
const LAID_TABLE = ['children', 'rowGapHeight', 'rowHeight']

/**
 * A panel as it is stored: without what laying it out has left on its elements. A QR code's size and where a barcode's
 * number stands share their names with places in dots, and stay.
 */
function formatTemplate<T extends { elements?: PrintElement[]; hasCustomFunction?: boolean }>(panel: T): T {
  let hasCustomFunction = false
  const clean = (object: any) => {
    for (const name of LAID_OUT) delete object[name]
    for (const name of ['size', 'position']) if (object[name] && typeof object[name] === 'object') delete object[name]
    if (object.type === 'table') {
      for (const name of LAID_TABLE) delete object[name]
      for (const column of object.columns ?? []) {
        delete column.x
        if (column.checked === true) delete column.checked
      }
    }
    if (object.type === 'image') delete object.image
    for (const key of Object.keys(object).filter((name) => /formatter/i.test(name))) {
      if (typeof object[key] === 'function') object[key] = String(object[key])
      hasCustomFunction ||= String(object[key]).includes('function')
    }
  }
  for (const element of panel.elements ?? []) clean(element)
  deepTraverse(
    panel.elements ?? [],
    (value) => value && typeof value === 'object' && !Array.isArray(value) && clean(value),
  )
  panel.hasCustomFunction = hasCustomFunction
  return panel
}

export const printUtils = {
  formatDate,
  formatPrice,
  formatBigMoney: toBigMoney,
  /** As text with one decimal, unlike that of the forms. */
  yuan2cent: (value: number | string): string => yuan2cent(value).toFixed(1),
  cent2yuan,
  secrecyNumbers,
  formatTemplate,
  formatFunction,
  deepTraverse,
}
