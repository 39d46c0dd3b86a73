/*
 * Registers the formatters that printed templates can name, and prepares templates for storage.
 * The registry combines the shared formatters with those given here, and both read their switches
 * from the printSet of the record. Formatters for goods cells are registered separately, because
 * they receive a single cell object instead of a list of values. The second half walks through
 * panels to remove layout results and turn functions into text.
 */
import { cent2yuan, formatPrice, toBigMoney, yuan2cent } from '@/common/money'
import { formatDate } from '@/common/dates'
import { countText } from '@/common/orders/texts'
import { secrecyNumbers } from '@/common/text'
import type { PrintColumn, PrintData, PrintElement } from '@/records/print'
import { FAILED, formatterRegistry, isSomething } from './formatterRegistry'
import { headingName } from './headingName'
import { settledParts } from './settled'
import { valueAt } from './valueAt'

const settingsOf = ({ printSet }: PrintData): Record<string, any> => printSet ?? {}
const has = (data: PrintData, field: string): boolean => (settingsOf(data).fieldItems ?? []).includes(field)

/**
 * Captions by kind of document: first for the amount paid, then for what was let off. A kind
 * without an entry gets an empty settlement line.
 */
const SETTLED: Partial<Record<string, [paid: string, letOff: string]>> = {
  sales: ['收款金额', '优惠'],
  'sales-refund': ['退款金额', '扣款'],
  purchase: ['付款金额', '优惠'],
  'purchase-refund': ['退款金额', '扣款'],
}

/**
 * Entries here win over shared ones of the same name, so visibleFormatter.value replaces the plain
 * isSomething test.
 */
export const { formatters: printFormatters, helpers } = formatterRegistry(settingsOf, {
  'formatter.ordersType'(value, _, { text }) {
    const name = headingName(value)
    // A heading of the template's own is no kind of document.
    return name ? `(${name})` : value === text ? value : ''
  },
  'formatter.bizInfo.name': (_, { ordersType, bizInfo }) =>
    `${ordersType.startsWith('purchase') ? '供应商' : '客户'}：${bizInfo.name ?? ''}  `,
  'formatter.ordersSettleMoneyInfo'(_, data) {
    const words = SETTLED[data.ordersType]
    if (!words) return ''
    // The first part is the amount paid, and any others follow after four spaces: "收款金额：100.00
    // 优惠：5.00".
    const [paid, ...more] = settledParts(data, words).map((part) => part.join('：'))
    return `${paid}  ${more.map((part) => `  ${part}`).join('')}`
  },
  // An order that an advance has paid needs its line, though no money came.
  'visibleFormatter.value': (value, data, { formatter }: PrintElement) =>
    isSomething(value) || (formatter === 'formatter.ordersSettleMoneyInfo' && settledParts(data, ['', '']).length > 1),
  // A code of nothing would print as a gap with a caption.
  'visibleFormatter.visibleRef': (value, data, { type, visibleRef }: PrintElement) =>
    !!visibleRef && !!valueAt(data, visibleRef) && (type !== 'qrcode' || !!String(value ?? '').trim()),
  'visibleFormatter.ordersUnSettle': (_, data) => !!settingsOf(data).showUnSettleAccumulate,
  'visibleFormatter.ordersSettleType': (value, data) => !!value && has(data, 'settle_type'),
})

export const { createFunction } = helpers
/**
 * FAILED is passed as the value to keep, so an unknown name gives the same text as a formatter
 * that throws.
 */
export const callFunction = (formatter: unknown, ...values: unknown[]): unknown =>
  helpers.callFunction<unknown>(formatter, FAILED, ...values)

interface Cell {
  column: PrintColumn
  row: Record<string, any>
  vdata: PrintData
}
const cells: Record<string, (cell: Cell) => unknown> = {
  goodsTitle({ row, vdata }) {
    // $index counts from 0, so the first row shows #1. With all three fields switched on, a row
    // may read "#1 A1 Tea(500g)"; a missing number or specification leaves no gap or empty
    // brackets.
    const { $index, goods_no = '', goods_name, goods_spec } = row
    return (
      (has(vdata, 'table_no') ? `#${$index + 1} ` : '') +
      (has(vdata, 'goods_no') && goods_no ? `${goods_no} ` : '') +
      goods_name +
      (has(vdata, 'goods_spec') && goods_spec ? `(${goods_spec})` : '')
    )
  },
  goodsNumber: ({ row, vdata }) => countText(row.goods_cnt, has(vdata, 'goods_unit') ? row.goods_unit : ''),
  // Every column other than goods_price gets the row's total. Number drops trailing zeros, so
  // "12.50" becomes 12.5.
  goodsPriceFixed: ({ column, row }) => Number(column.name === 'goods_price' ? row.goods_price : row.total_money),
}
// These are stored as they are, without the wrapper the registry puts around its own entries, so
// they must be called with one object holding column, row and vdata.
for (const [name, run] of Object.entries(cells)) printFormatters.regiseFormatter(`formatter.ordersGoods.${name}`, run)

// For formatters and the editor ----------------------------------------------------------------------------------------

/** Every property, from the outside in; what a visit takes away is not visited. */
export function deepTraverse(object: any, visit: (value: any, key: string, owner: any) => void): void {
  for (const key of Object.keys(object)) {
    const value = object[key]
    // The visit comes before the descent, so the keys of value are listed only after the visitor
    // has changed it. The object must not contain itself, or the recursion would not end.
    visit(value, key, object)
    if (value && typeof value === 'object') deepTraverse(value, visit)
  }
}

function formatFunction<T extends object>(object: T): T {
  // Works on the object passed in. JSON would drop a function, whereas its source text can be
  // stored.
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
  // The panel is changed in place and returned, so a caller that still needs its layout has to
  // pass a copy.
  let hasCustomFunction = false
  const clean = (object: any) => {
    for (const name of LAID_OUT) delete object[name]
    // Only objects go, as they are places left by the layout. A QR code's size of 6 or a barcode's
    // position "below" stays.
    for (const name of ['size', 'position']) if (object[name] && typeof object[name] === 'object') delete object[name]
    if (object.type === 'table') {
      for (const name of LAID_TABLE) delete object[name]
      for (const column of object.columns ?? []) {
        delete column.x
        // Only true is removed; a column that was switched off keeps its false.
        if (column.checked === true) delete column.checked
      }
    }
    if (object.type === 'image') delete object.image
    // The pattern also matches names such as visibleFormatter. Functions become text first, and
    // the text is then searched for "function". A registered name such as "formatter.toBigMoney"
    // does not contain it and leaves the flag as it was.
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
