import type { Orders, TradeKind } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { constant } from '../constant'
import { cent2yuan } from '../money'
import type { TableColumn } from '../tableColumns'
import { getKeyValue } from '../text'
import { lineFields } from './lineFields'
import { GIFT } from './lines'

/** The words that a document says of itself, wherever it stands: on cards, pages, paper and pictures. */

/** Why a line is no ordinary sale. */
export const lineMark = ({ biz_type, gift }: GoodsRow): '退货' | '换货' | typeof GIFT | '' =>
  biz_type === 'return' ? '退货' : biz_type === 'exchange' ? '换货' : gift ? GIFT : ''

/** "3箱"; a unit that begins with a figure would make another number of the count: "1×10斤装". */
export const countText = (count: number | string = '', unit?: string | null, gap = ''): string =>
  `${count}${/^[\p{N}.]/u.test(unit ?? '') ? '×' : gap}${unit ?? ''}`

/** The name of a field, as the company calls it. */
export const captionOf = (columns: readonly TableColumn[], name: string, usual = ''): string =>
  columns.find((column) => column.name === name)?.label ?? usual

/** A value as people read it; a tick is a word. */
const textOf = (value: unknown): string => (value === true ? '是' : String(value || value === 0 ? value : ''))
const isTick = ({ inputType }: TableColumn): boolean => inputType === 'checkbox' || inputType === 'boolean'
export const cellText = (line: GoodsRow, column: TableColumn): string =>
  textOf(isTick(column) ? !!line[column.name] : line[column.name])

/** What stands below the name: two sizes of one goods would look alike where specs have no column of their own. */
export const specBelow = (line: GoodsRow, { name }: TableColumn, columns: readonly TableColumn[]): string =>
  name === 'goods_name' && line.goods_name && !columns.some((column) => column.name === 'goods_spec')
    ? (line.goods_spec ?? '')
    : ''

const PLACED = lineFields('detail')
/** All that is to be told of one line: [["单价", "52.80 / 袋"], ["数量", "x20"]]. */
export function lineDetails(
  line: GoodsRow,
  items: readonly string[],
  columns: readonly TableColumn[],
): [caption: string, text: string][] {
  const field = (name: string, usual = '', text: unknown = line[name]): [string, string] =>
    items.includes(name) ? [captionOf(columns, name, usual), textOf(text)] : ['', '']
  const unit = items.includes('goods_unit') && line.goods_unit ? ` / ${line.goods_unit}` : ''
  const rows = [
    ['编号', field('goods_no')[1]],
    ['规格', field('goods_spec')[1]],
    field('goods_price', '单价', `${line.goods_price ?? ''}${unit}`),
    field('goods_cnt', '数量', `x${line.goods_cnt}`),
    field('bh_size_cnt', '码数'),
    field('total_money', '金额'),
    ['退货', line.refund_cnt ? `退货 -${line.refund_cnt}` : ''],
    ['备注', field('remark')[1]],
    ...Object.keys(line)
      .filter((name) => !PLACED.includes(name))
      .map((name) => field(name)),
  ] as [string, string][]
  return rows.filter(([, text]) => text)
}

const STATES = {
  sales: constant.SALES_ORDERS_STATES,
  'sales-refund': constant.SALES_REFUND_STATES,
  purchase: constant.PURCHASE_ORDERS_STATES,
  'purchase-refund': constant.PURCHASE_REFUND_STATES,
}
/** The step that a document waits for, else the one that it has reached: "待出库", "已废弃". */
export const formatStateText = (kind: TradeKind, state = 0): string =>
  getKeyValue(STATES[kind], state, 'value', 'next') || getKeyValue(STATES[kind], state)

/** What has been settled of a document, in yuan: [["已收款", "4700.00"], ["优惠", "20.00"]]. */
export function settledFigures(
  kind: TradeKind,
  { settle_state, settle_money = 0, settle_discount_money = 0, settle_chargeoff_money = 0 }: Orders,
): [label: string, yuan: string][] {
  if (!settle_state) return []
  const isSale = kind === 'sales' && settle_money > 0
  const figures: [string, number][] =
    kind === 'purchase'
      ? [
          ['优惠', settle_discount_money],
          ['已核销', settle_chargeoff_money],
        ]
      : [
          [isSale ? '已收款' : '已退款', settle_money],
          ['优惠', settle_discount_money],
          ['已核销', settle_chargeoff_money],
        ]
  const some = figures.filter(([, cents]) => cents)
  // What was paid to a supplier is said even when it is nothing yet.
  if (kind === 'purchase') some.unshift(['已付款', settle_money])
  return some.map(([label, cents]) => [label, cent2yuan(cents)])
}
