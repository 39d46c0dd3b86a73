import { getGoods } from '@/api/goodsv2'
import { exact, piecesIn } from '@/common/exact'
import { cent2yuan } from '@/common/money'
import { leftToMove, paidPrice } from '@/common/orders/lines'
import type { Trade } from '@/common/orders/kinds'
import { pickedLine } from '@/common/orders/picked'
import { keepTotal } from '@/components/orders/aux-orders-table/rules'
import type { GoodsUnit } from '@/records/goods'
import type { OrdersLine } from '@/records/orders'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import { scaleOf, splitOf } from './traced'

/** The popups know the boxes of today alone: those of a document that held more or less are picked in pieces. */
function pickedIn({ goods_unit, unit_scale }: OrdersLine, units: readonly GoodsUnit[]) {
  const isResized = units.length && unit_scale && unit_scale !== scaleOf(units, goods_unit)
  return isResized
    ? { goods_unit: units.find(({ scale }) => scale === 1)?.unit, size: unit_scale }
    : { goods_unit, size: 1 }
}

/**
 * What one unit of a line costs, in cents. A cost that the member may not see is none of 0, and the price of the sale is no
 * cost.
 */
function costOf(line: OrdersLine, party: Trade['party']): number | undefined {
  const isHidden = line.cost_price === undefined && (party === 'store' || line.total_money === undefined)
  return isHidden ? undefined : line.cost_price || paidPrice(line)
}

/** Combinations are told apart by their names. Any other goods are the same, whatever their spec says by now. */
export const isLineOf = ({ goods_id, goods_spec }: OrdersLine, { _id, sku_name }: SelectedGoods): boolean =>
  goods_id === _id && (!sku_name || goods_spec === sku_name)

/** Goods that were picked are those of their document and cost what it says, in whatever unit they come. */
export function atItsPrice(goods: SelectedGoods, lines: readonly OrdersLine[], party: Trade['party']): GoodsRow {
  const same = lines.filter((line) => isLineOf(line, goods))
  const open = same.filter(leftToMove)
  const line = open.find(({ goods_unit }) => goods_unit === goods.unit) ?? open[0] ?? same[0]!
  const picked = pickedLine(goods)
  // A box is what it was when it was ordered, like those above it. Traced goods are picked from the boxes of today.
  const { unit_scale } = line.goods_unit === picked.goods_unit && !picked.trace_type ? line : picked
  const row: GoodsRow = { ...picked, goods_spec: line.goods_spec, unit_scale }
  const cost = costOf(line, party)
  if (cost === undefined || row.gift || row.__is_priced) return row
  const size = exact(unit_scale || 1).div(line.unit_scale || 1)
  const price = Number(cent2yuan(exact(cost).times(size).toDecimalPlaces(1).toNumber()))
  // Free goods that somebody adds may come on top of those of the document.
  return { ...row, goods_price: price, ...(price && { orders_price: price }) }
}

/** What a line of a document still has to move, as a row of the stock forms; none when all has moved. */
export async function restOf(line: OrdersLine, party: Trade['party']): Promise<GoodsRow[]> {
  const left = leftToMove(line)
  if (!left) return []
  const { goods_id, goods_sku_id, goods_img, goods_no, goods_name, goods_spec, remark, trace_type } = line
  const { line_id, bn_list, sn_list } = line
  // Serial numbers belong to pieces, and batches are left with some, whatever the document counts in.
  const goods = trace_type && goods_id ? (await getGoods(goods_id, {})).data : undefined
  const units = goods?.unit_list ?? []
  const { goods_unit, size } = pickedIn(line, units)
  const count = piecesIn(size, left)
  const cost = costOf(line, party)
  const price = cost === undefined ? '' : exact(cost).div(size).toDecimalPlaces(1).toNumber()
  const most = Math.abs(count)
  return [
    keepTotal({
      line_id,
      ...{ goods_id, goods_sku_id, goods_img, goods_no, goods_name, goods_spec, goods_unit, remark, trace_type },
      goods_cnt: count,
      goods_price: price,
      // As long as nobody changes it, the goods cost what the document says when they are booked.
      orders_price: price,
      // 50.00 for a box of 24 is no price that a bottle can have: together they still cost that.
      total_money: exact(cost).times(left).toDecimalPlaces(1).toNumber(),
      // An order may hold boxes of two sizes.
      ...(size === 1 && line.unit_scale && { unit_scale: line.unit_scale }),
      ...(count < 0 && { reverse: true }),
      ...splitOf(units, goods_unit),
      ...(goods?.bn_period && { __period: goods.bn_period }),
      ...(bn_list && { __sold: bn_list.map((batch) => ({ ...batch, goods: { unit_list: units } })) }),
      ...(sn_list?.length && { __soldNumbers: sn_list }),
      __max_goods_cnt: most,
      __min_goods_cnt: Math.min(1, most),
    }),
  ]
}

const SUMS = ['goods_cnt', 'total_money', '__max_goods_cnt', '__own_cnt', '__own_money']
/**
 * Lines that read the same are one for whoever counts what has come. It names none of them: the first that has room is
 * meant.
 */
export function joinAlike(rows: readonly GoodsRow[]): GoodsRow[] {
  const joined = new Map<string, GoodsRow>()
  for (const row of rows) {
    const looks = Object.entries(row).filter(([name]) => ![...SUMS, '__min_goods_cnt', 'line_id'].includes(name))
    const key = JSON.stringify(looks)
    const same = joined.get(key)
    if (!same) joined.set(key, { ...row })
    else {
      for (const name of SUMS) same[name] = exact(same[name]).plus(exact(row[name])).toNumber()
      delete same.line_id
    }
  }
  return [...joined.values()]
}
