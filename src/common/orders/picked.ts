import { Decimal } from 'decimal.js'
import type { TradeKind } from '@/records/orders'
import type { Cents } from '@/records/goods'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import { scalePrice } from '../goodsUtils/prices'
import { cent2yuan } from '../money'
import { rowCalc } from '../rows/rowCalc'
import type { TableColumn } from '../tableColumns'
import { GIFT } from './lines'

export type BizType = 'return' | 'exchange' | undefined

const yuan = (cents?: number | ''): number => Number(cent2yuan(Number(cents) || 0))

/** What share of its list price goods cost, in percent; 0 for gifts and goods without one. */
export function rateOf({ gift, main_price = 0, price }: SelectedGoods): number {
  if (gift || !Number(price)) return 0
  return new Decimal(main_price).times(100).div(Number(price)).toDecimalPlaces(2).toNumber()
}

/** A picked goods as a line of a document, in yuan. */
export function pickedLine(goods: SelectedGoods): GoodsRow {
  const { goods_num, main_price, gift } = goods
  const scale = goods.unit_list?.find(({ unit }) => unit === goods.unit)?.scale
  return {
    goods_id: goods._id ?? '',
    goods_sku_id: goods.sku_id ?? '',
    goods_img: goods.img ?? '',
    goods_no: goods.code ?? '',
    goods_name: goods.name ?? '',
    goods_unit: goods.unit ?? '',
    ...(scale && { unit_scale: Number(scale) }),
    goods_spec: goods.spec ?? '',
    goods_cnt: goods_num || 1,
    goods_price: yuan(main_price),
    remark: gift ? GIFT : '',
    ...(gift && { gift }),
    ...(goods.is_priced && { __is_priced: true }),
    ...(goods.is_asked && { __is_asked: true }),
    trace_type: goods.trace_type ?? 0,
  }
}

/** The lines that one pick makes: goods that come back count below 0, and an exchange is one of each. */
function linesOf(goods: SelectedGoods, bizType: BizType, kind?: TradeKind): GoodsRow[] {
  const lineOf = (one: SelectedGoods): GoodsRow => ({
    ...pickedLine(one),
    ...(kind === 'sales' && { goods_ori_price: yuan(one.price), goods_rate: rateOf(one) }),
  })
  const line = lineOf(goods)
  const count = Math.abs(Number(line.goods_cnt))
  const back = { goods_cnt: -count, reverse: true }
  if (kind === 'sales-refund') return [{ ...line, remark: goods.gift ? '退赠品' : '' }]
  if (bizType === 'return') return [{ ...line, ...back, biz_type: 'return', remark: goods.gift ? '退赠品' : '退货' }]
  if (bizType !== 'exchange') return [line]
  const out = goods.goes_out ? { ...lineOf({ ...goods, ...goods.goes_out }), goods_cnt: line.goods_cnt } : line
  return [
    { ...line, ...back, biz_type: 'exchange', remark: '退回' },
    { ...out, biz_type: 'exchange', remark: line.remark || '换货' },
  ]
}

/** What one of the chosen unit and spec costs by the books, in cents. */
export function costOf({ cost_price, cost_prices, spec = '', unit, unit_list = [] }: SelectedGoods): Cents {
  const piece = cost_prices?.[spec] ?? cost_prices?.[''] ?? cost_price
  return piece === undefined ? '' : scalePrice(piece, unit_list.find((one) => one.unit === unit)?.scale ?? 1)
}

/** Lines with what the table's columns take over from the goods. The line's own fields count. */
export async function orderLines(
  picked: readonly SelectedGoods[],
  columns: readonly TableColumn[],
  bizType?: BizType,
  kind?: TradeKind,
): Promise<GoodsRow[]> {
  const lines: GoodsRow[] = []
  for (const goods of picked) {
    const start = await rowCalc.initRowData({ ...goods, cost_price: costOf(goods) }, columns)
    for (const line of linesOf(goods, bizType, kind))
      lines.push(await rowCalc.formatData({ ...start, ...line }, columns))
  }
  return lines
}
