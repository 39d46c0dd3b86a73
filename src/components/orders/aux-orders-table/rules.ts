import { Decimal } from 'decimal.js'
import { piecesIn } from '@/common/exact'
import { formatPrice } from '@/common/money'
import { lineFields } from '@/common/orders/lineFields'
import { GIFT } from '@/common/orders/lines'
import type { TableColumn } from '@/common/tableColumns'
import { isSerial } from '@/common/traces'
import type { GoodsRow } from '@/records/selected'

/** Said instead of saving a document that an article is still missing from. */
export const UNDER_WAY = '商品正在加载，请稍候'

const FIELDS = lineFields('form')
export const emptyRow = (): GoodsRow => Object.fromEntries(FIELDS.map((name) => [name, '']))
export const isEmptyRow = ({ goods_name, goods_no, goods_spec }: GoodsRow): boolean =>
  !goods_name && !goods_no && !goods_spec

/** What a field counts; nothing and texts that are no number count 0. */
export const numberOf = (value: unknown): number => {
  const number = Number(value ?? 0)
  return Number.isFinite(number) ? number : 0
}

/** The rest of a box that comes back has a total of its own, which its count times its price only comes near to. */
export const keepTotal = <Line extends Pick<GoodsRow, 'goods_cnt' | 'goods_price' | 'total_money'>>(line: Line) => ({
  ...line,
  __own_cnt: line.goods_cnt,
  __own_price: line.goods_price,
  __own_money: line.total_money,
})

/** 2.5 × 1.335 is 3.338. A total of its own stands as long as count and price do. */
export function lineTotal({ goods_cnt, goods_price, __own_cnt, __own_price, __own_money }: GoodsRow): string {
  const [count, price] = [numberOf(goods_cnt), numberOf(goods_price)]
  if (__own_money !== undefined && count === numberOf(__own_cnt) && price === numberOf(__own_price)) {
    return formatPrice(__own_money)
  }
  return formatPrice(new Decimal(count).times(price).toDecimalPlaces(3).toNumber())
}

export const isTick = ({ inputType }: TableColumn): boolean => inputType === 'checkbox' || inputType === 'boolean'
export const isNumeric = ({ inputType }: TableColumn): boolean =>
  ['number', 'digit', 'amount'].includes(inputType ?? '')
/** Columns whose change works the line out anew. */
export const isTrigger = ({ name, inputTrigger }: TableColumn): boolean =>
  !!inputTrigger || name === 'goods_cnt' || name === 'goods_price'
export const isReadonly = (row: GoodsRow, { name, readonly }: TableColumn): boolean =>
  !!readonly || (name === 'goods_unit' && !!row.goods_id)
export const isCalculated = ({ valueFunc, refFieldFunc }: TableColumn): boolean => !!valueFunc || !!refFieldFunc

const QUANTITIES = ['goods_cnt', 'pack_num']
/** Goods that come back keep a quantity below 0, whatever is typed. */
export function keepSign(row: GoodsRow): void {
  if (!row.reverse) return
  for (const field of QUANTITIES) {
    if (numberOf(row[field])) row[field] = -Math.abs(numberOf(row[field]))
  }
}

/** A gift that got a price is none. */
export function settleGift(row: GoodsRow): void {
  if (!Number(row.goods_price)) return
  if (row.gift) row.gift = false
  if (row.remark === GIFT) row.remark = ''
}

/**
 * Notes what the line is worked out from. A discount still waits for that when the quantity is typed right after it, or
 * before the goods are there.
 */
export function trigger(row: GoodsRow, name: string): void {
  if (QUANTITIES.includes(name)) row.__counted = name
  if ((row.__loading || !row.goods_id) && row.__triggerField === 'goods_rate' && QUANTITIES.includes(name)) return
  row.__triggerField = name
  row.__triggerValue = row[name]
}

/** Somebody who types a price before the quantity means one piece. A 0 that was entered stays. */
export function startCount(row: GoodsRow, column: string): void {
  if (column !== 'goods_cnt' && (row.goods_cnt === '' || row.goods_cnt === undefined || row.goods_cnt === null)) {
    row.goods_cnt = 1
  }
}

/** Some type the quantity before they choose the goods, and a choice says one by itself. What comes back stays below 0. */
export function countFor({ goods_cnt: typed }: GoodsRow, { goods_cnt: chosen }: GoodsRow): unknown {
  if (String(typed ?? '').trim() === '' || Math.abs(numberOf(chosen)) !== 1) return chosen
  return numberOf(chosen) < 0 ? -Math.abs(numberOf(typed)) : typed
}

const NO_ARTICLE = {
  line_id: undefined,
  source_line: undefined,
  goods_id: '',
  goods_sku_id: '',
  goods_img: '',
  goods_no: '',
  goods_spec: '',
  trace_type: 0,
  // The order would tell a discount, and the trader a profit, that nobody has given or made.
  goods_ori_price: '',
  goods_rate: '',
  bid_price: '',
  goods_unit: '',
  unit_scale: undefined,
  goods_price: '',
  gift: false,
}
const isOther = (before: string, name: string): boolean => name[0] !== before[0] && name.at(-1) !== before.at(-1)
/**
 * Takes over what was typed. Whoever clears the name of a picked article, or marks all of it and types, enters another
 * one there: the old one must not leave the stock for it.
 */
export function enter(row: GoodsRow, name: string, value: string | number): void {
  const before = String(row[name] ?? '')
  row[name] = value
  if (name !== 'goods_name') return
  // Whoever types the old name again means the old article, at the price that he has entered since.
  if (row.__article?.goods_name === value) {
    const { goods_price } = row
    Object.assign(row, row.__article, goods_price !== '' && { goods_price }, { __article: undefined })
    row.total_money = lineTotal(row)
  }
  if (!row.goods_id || !isOther(before, String(value))) return
  const article = Object.fromEntries(Object.keys(NO_ARTICLE).map((field) => [field, row[field]]))
  row.__article = { ...article, snlist: row.snlist, bnlist: row.bnlist, goods_name: before }
  Object.assign(row, NO_ARTICLE, { snlist: [], bnlist: [] }, row.remark === GIFT && { remark: '' })
  row.total_money = lineTotal(row)
}

/** Before something is typed over a whole name: the next one may begin like it, 天然水 1.5L after 天然水 5L. */
export function clearMarked(row: GoodsRow, name: string, event: Event): void {
  const { value, selectionStart, selectionEnd } = event.target as HTMLInputElement
  // A keyboard that composes marks the word that it goes on with by itself.
  if (name !== 'goods_name' || !value || (event as InputEvent).isComposing) return
  if (selectionStart === 0 && selectionEnd === value.length) enter(row, name, '')
}

/**
 * The value of a numeric cell that is left: what was typed as a number of three decimals within the row's bounds, and
 * the earlier value when nothing was typed, or no number.
 */
function takeNumber(row: GoodsRow, { name, label }: TableColumn, before: unknown): { value: any; message?: string } {
  const typed = String(row[name] ?? '').trim()
  if (typed === '') return { value: before }
  if (!Number.isFinite(Number(typed))) return { value: before, message: `${label}“${typed}”不是数字，请重新填写` }
  const [least, most] = [row[`__min_${name}`], row[`__max_${name}`]]
  // Of goods that come back the bounds say how many.
  const isBack = row.reverse && QUANTITIES.includes(name)
  const value = new Decimal(isBack ? Math.abs(Number(typed)) : Number(typed)).toDecimalPlaces(3).toNumber()
  if (most !== undefined && value > most) return { value: most, message: `不能超过最大值${most}` }
  if (least !== undefined && value < least) return { value: least, message: `不能低于最小值${least}` }
  return { value }
}

/** Puts that value into the line, and tells whether the line has to be worked out anew. */
export function settleNumber(row: GoodsRow, column: TableColumn, before: unknown) {
  const { name } = column
  const typed = row[name]
  const { value, message } = takeNumber(row, column, before)
  row[name] = value
  keepSign(row)
  // What was deleted, or is no number, says nothing about the goods.
  const isNumber = String(typed ?? '').trim() !== '' && Number.isFinite(Number(typed))
  if (!isNumber) row.__typed = row.__typed?.filter((field) => field !== name)
  return { message, isOther: isTrigger(column) && Number(typed || NaN) !== Number(row[name]) }
}

/** A gift costs nothing, and its price comes back when it is none after all. */
export function tick(row: GoodsRow, name: string, on: boolean): void {
  row[name] = on
  if (name !== 'gift') return
  // A discount that was typed before must not put a price back on the gift.
  row.__triggerField = 'gift'
  if (on) {
    row.__goods_price = row.goods_price
    row.goods_price = 0
  } else {
    // A saved gift has forgotten its own price; for free it would leave unseen.
    row.goods_price = row.__goods_price ?? (row.goods_ori_price || 0)
    delete row.__goods_price
  }
}

/** A line as it stands, without what only the screen knows. */
export function plainRow(row: GoodsRow): GoodsRow {
  const plain = (record: object) =>
    Object.fromEntries(Object.entries(record).filter(([name]) => !name.startsWith('__')))
  const copy: GoodsRow = JSON.parse(JSON.stringify(plain(row)))
  for (const list of ['snlist', 'bnlist']) if (Array.isArray(copy[list])) copy[list] = copy[list].map(plain)
  return copy
}

/** Why a line cannot be saved; "" when it can. */
export function traceFault(row: GoodsRow): string {
  const count = Math.abs(numberOf(row.goods_cnt))
  if (!count) return '行：数量必须大于0，请检查'
  // Each piece in a box has a number.
  if (isSerial(row.trace_type) && (row.snlist?.length ?? 0) !== piecesIn(row.scale || 1, count))
    return '行：序列号数量不匹配，请检查'
  if (row.trace_type === 2 && !row.bnlist?.length) return '行, 批次数量不能为空，请检查'
  return ''
}

/** Lines without a name are not saved, and count for nothing. */
export const sumOf = (rows: readonly GoodsRow[], name: string): number =>
  Number(
    formatPrice(
      rows
        .filter((row) => !isEmptyRow(row))
        .reduce((all, row) => all.plus(numberOf(row[name])), new Decimal(0))
        .toNumber(),
    ),
  )

const isMoney = ({ name }: TableColumn): boolean => /(price|money|amount)$/.test(name)
export const isFigure = ({ valueType, inputType }: TableColumn): boolean =>
  ['number', 'amount', 'money', 'digit'].includes(valueType || inputType || '')

/** A cell as it reads while nobody types into it. */
export function cellText(row: GoodsRow, column: TableColumn): string {
  const value = row[column.name]
  if (column.name === 'total_money' && row.goods_price === '') return ''
  if (column.signed && Number(value) > 0) return `+${value}`
  if (isMoney(column) && value !== '' && Number.isFinite(Number(value ?? NaN))) return formatPrice(value)
  if (column.valueType === 'array') return value?.length ? `${value.length}个` : ''
  // 500ml×12 goes over to the next line before its sign, not within the 12.
  if (column.name === 'goods_spec') return String(value ?? '').replaceAll('×', '\u200b×')
  return String(value ?? '')
}
/** What a column comes to: money with its cents, quantities as they are. */
export function sumText(rows: readonly GoodsRow[], column: TableColumn): string {
  const filled = rows.filter((row) => !isEmptyRow(row))
  if (filled.length && !filled.some((row) => cellText(row, column))) return ''
  const sum = sumOf(rows, column.name)
  return isMoney(column) ? formatPrice(sum) : String(sum)
}
