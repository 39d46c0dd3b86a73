import { exact } from '../exact'
import type { Orders, OrdersLine } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { lineFields } from './lineFields'

/** What a line still has to move: ordered, less returned, less moved, and never past 0. */
export function leftToMove({ goods_cnt, refund_cnt, stock_cnt }: OrdersLine): number {
  const left = exact(goods_cnt).minus(exact(refund_cnt)).minus(exact(stock_cnt))
  return left.isNegative() === exact(goods_cnt).isNegative() ? left.toNumber() : 0
}

/** Whether a document still has goods to move, but not all that it names: whoever moves the rest must see how much it is. */
export const isPartlyMoved = ({ state = 0, stock_state = 0, orders_goods = [] }: Orders): boolean =>
  state > 0 && stock_state < 9 && orders_goods.some((line) => line.goods_id && leftToMove(line) !== line.goods_cnt)

/** What a document still has to move, whatever the units. */
export const leftInAll = ({ orders_goods = [] }: Orders): number =>
  orders_goods
    .filter(({ goods_id }) => goods_id)
    .reduce((all, line) => all.plus(leftToMove(line)), exact(0))
    .toNumber()

const OWN = [...lineFields('progress'), ...lineFields('id')]
/** What a document has gone through stays with it: a copy starts without, and its lines are others. */
export const freshLines = (lines: readonly OrdersLine[] = []): OrdersLine[] =>
  lines.map((line) => {
    const fresh = Object.fromEntries(Object.entries(line).filter(([name]) => !OWN.includes(name))) as OrdersLine
    return line.today_unit ? { ...fresh, goods_unit: line.today_unit } : fresh
  })

/** Money of a line for one of its units. */
const UNIT_PRICES = ['goods_price', 'goods_ori_price', 'bid_price', 'last_bid_price'] as const

export const isResized = ({ unit_scale, today_scale }: OrdersLine): boolean =>
  !!unit_scale && !!today_scale && unit_scale !== today_scale
export const resizedText = ({ goods_name, goods_unit, unit_scale, today_scale }: OrdersLine): string =>
  `“${goods_name}”下单时每${goods_unit}装${unit_scale}，现在装${today_scale}`

/**
 * Lines as they would be written today: a box that holds 20 bottles by now, and 24 then, costs what 20 of those did.
 * Counts stay.
 */
export const inTodaysBoxes = (lines: readonly OrdersLine[] = []): OrdersLine[] =>
  lines.map((line) => {
    if (!isResized(line)) return line
    const { unit_scale, today_scale } = line
    const today = (cents: unknown) => exact(cents).times(today_scale!).div(unit_scale!).toDecimalPlaces(1).toNumber()
    const priced = UNIT_PRICES.filter((name) => Number(line[name]))
    return {
      ...line,
      unit_scale: today_scale,
      ...Object.fromEntries(priced.map((name) => [name, today(line[name])])),
      total_money: today(line.total_money),
    }
  })

/** The remark of every line that costs nothing; goods that were chosen as a gift have a flag as well. */
export const GIFT = '赠品'

/** What a sold line says, or the mark of what it is. The mark of one that got its price later goes again. */
export function lineRemark({ remark, goods_cnt, goods_price, gift }: GoodsRow): string {
  const isFree = !Number(goods_price)
  if (remark && (remark !== GIFT || isFree || gift)) return remark
  if (Number(goods_cnt) < 0) return '退货'
  return isFree ? GIFT : ''
}

/** What was paid for one unit: a column of the company's own may have made another total than count times price. */
export function paidPrice({ goods_cnt, goods_price, total_money }: OrdersLine): number {
  const difference = exact(goods_cnt).times(exact(goods_price)).minus(exact(total_money))
  const isUsual = difference.abs().lessThanOrEqualTo(0.5)
  return isUsual ? goods_price : exact(total_money).div(exact(goods_cnt)).toDecimalPlaces(1).toNumber()
}

const RETURNED = lineFields('return')
/** The lines of an order as they can be taken back: only what is left of each, at the price that was paid. */
export const returnLines = (lines: readonly OrdersLine[] = []): OrdersLine[] =>
  lines.flatMap((line) => {
    const left = exact(line.goods_cnt).minus(exact(line.refund_cnt))
    if (!left.greaterThan(0)) return []
    const kept = Object.fromEntries(RETURNED.map((name) => [name, line[name]]))
    const share = left.times(exact(line.total_money)).div(exact(line.goods_cnt)).toDecimalPlaces(1).toNumber()
    return [
      {
        ...kept,
        source_line: line.line_id,
        goods_cnt: left.toNumber(),
        goods_price: paidPrice(line),
        total_money: line.left_money ?? share,
        remark: '',
      } as OrdersLine,
    ]
  })
