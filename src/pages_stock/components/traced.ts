import { Decimal } from 'decimal.js'
import { getGoods } from '@/api/goodsv2'
import { piecesIn } from '@/common/exact'
import { isSerial } from '@/common/traces'
import { keepTotal } from '@/components/orders/aux-orders-table/rules'
import type { GoodsUnit } from '@/records/goods'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import type { BatchPick } from '@/records/stockForms'

/** Whether pieces are entered as they come in, or found among those in stock. */
export type Face = 'instock' | 'outstock'
export const wordOf = (face: Face): string => (face === 'instock' ? '入库' : '出库')

/** A line of traced goods together with the warehouse of its form. */
export type TracedLine = GoodsRow & { warehouse_id?: string; warehouse_name?: string }

/** How much the line is to move: what its document leaves, else what stands there. */
export const wantedOf = ({ __max_goods_cnt, goods_cnt }: GoodsRow): number =>
  Math.abs(Number(__max_goods_cnt) || Number(goods_cnt) || 0)
/** The most that it may move; a line of no document has no limit. */
export const mostOf = ({ __max_goods_cnt }: GoodsRow): number | undefined =>
  __max_goods_cnt === undefined ? undefined : Math.abs(Number(__max_goods_cnt))

/** What the backend needs to look a number up. */
export const traceQuery = (line: TracedLine, keyword: string) => ({
  warehouseId: line.warehouse_id ?? '',
  goodsId: line.goods_id ?? '',
  goodsSkuId: line.goods_sku_id ?? '',
  goodsSpec: line.goods_spec ?? '',
  keyword,
})

export const scaleOf = (units: readonly GoodsUnit[] = [], unit = ''): number =>
  units.find((entry) => entry.unit === unit)?.scale || 1

function divisor(one: number, other: number): number {
  return other ? divisor(other, one % other) : one
}
/** A quantity keeps three decimals: they tell the pieces of a box apart, but not those of one with 1,500. */
function stepOf(scale: number): number {
  if (scale <= 1000) return 1
  const whole = Math.round(scale * 1000)
  return whole / divisor(whole, 1_000_000)
}

/** The unit that a line can be split into, when it counts in a larger one. */
export function splitOf(units: readonly GoodsUnit[] = [], unit = ''): GoodsRow {
  const scale = scaleOf(units, unit)
  return scale === 1 ? {} : { scale, __piece: units.find((entry) => entry.scale === 1)?.unit }
}

/** What a save was refused for: goods that have got serial numbers, batches or other boxes since their lines were entered. */
export const changedGoods = ({ code, data }: { code?: string | number; data?: any }): string[] =>
  code === 'traces-changed'
    ? data.goods
    : code === 'boxes-changed'
      ? data.units.map((unit: { goods_id: string }) => unit.goods_id)
      : []
/** From now on their lines follow them. */
export async function readAgain(rows: readonly GoodsRow[], goods: readonly string[]): Promise<void> {
  for (const row of rows.filter(({ goods_id = '' }) => goods.includes(goods_id))) {
    const { trace_type, unit_list, bn_period } = (await getGoods(row.goods_id!)).data
    const scale = scaleOf(unit_list, row.goods_unit)
    Object.assign(row, { trace_type, unit_scale: scale, __period: bn_period }, row.scale && { scale })
    if (trace_type) Object.assign(row, splitOf(unit_list, row.goods_unit))
  }
}

/** Pieces as their line counts them: 11 from boxes of 12 are 0.917. */
export const boxesOf = (pieces: number, scale: number): number =>
  new Decimal(pieces).div(scale).toDecimalPlaces(3).toNumber()

/** A line in boxes as the popups read it when single pieces matter; `__boxed` turns their count back. */
export function splitLine(line: TracedLine): TracedLine {
  const scale = Number(line.scale) || 1
  if (scale === 1) return line
  const { goods_cnt, __max_goods_cnt: most, __piece } = line
  return {
    ...line,
    goods_cnt: piecesIn(scale, goods_cnt),
    ...(most !== undefined && { __max_goods_cnt: piecesIn(scale, most) }),
    __step: stepOf(scale),
    __boxed: scale,
    scale: 1,
    goods_unit: __piece,
  }
}

/** Ways to pick batches: in whole units of the line, in whole pieces, else in parts of a piece. Rolls have their decimals. */
export const waysOf = (line: TracedLine): TracedLine[] =>
  (Number(line.scale) || 1) === 1
    ? [{ ...line, __places: 3 }]
    : [line, splitLine(line), { ...splitLine(line), __places: 3 }]
const isWhole = ({ __places }: TracedLine, count: unknown): boolean => !!__places || Number.isInteger(Number(count))
/** Whether a way can show what is wanted, or what was picked before, as it is. */
export const fits = (way: TracedLine): boolean =>
  way.bnlist?.length
    ? way.bnlist.every(({ unit, quantity }: BatchPick) => unit === way.goods_unit && isWhole(way, quantity))
    : isWhole(way, wantedOf(way))

/** A picked line of goods with serial numbers counts in pieces, each has a number of its own; batches can be split. */
export function inPieces(line: GoodsRow, { unit_list = [], unit, bn_period }: SelectedGoods): GoodsRow {
  const scale = scaleOf(unit_list, unit)
  if (!line.trace_type) return line
  if (!isSerial(line.trace_type)) return { ...line, __period: bn_period, ...splitOf(unit_list, unit) }
  if (scale === 1) return line
  const total_money = new Decimal(Number(line.goods_cnt)).times(Number(line.goods_price) || 0).toNumber()
  const goods_price = new Decimal(Number(line.goods_price)).div(scale).toDecimalPlaces(3).toNumber()
  // 40.00 for a box of 24 is no price that a piece can have: together they still cost that.
  return keepTotal({
    ...line,
    goods_unit: unit_list.find((entry) => entry.scale === 1)?.unit,
    unit_scale: 1,
    goods_cnt: new Decimal(Number(line.goods_cnt)).times(scale).toNumber(),
    goods_price,
    ...(line.orders_price !== undefined && { orders_price: goods_price }),
    total_money,
  })
}
