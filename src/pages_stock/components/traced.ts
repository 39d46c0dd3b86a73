import { Decimal } from 'decimal.js'
import type { GoodsUnit } from '@/records/goods'
import type { GoodsRow, SelectedGoods } from '@/records/selected'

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
export const traceQuery = ({ warehouse_id = '', goods_id = '', goods_sku_id = '' }: TracedLine, keyword: string) => ({
  warehouseId: warehouse_id,
  goodsId: goods_id,
  goodsSkuId: goods_sku_id,
  keyword,
})

export const isSerial = (trace: unknown): boolean => trace === 1 || trace === 3
export const scaleOf = (units: readonly GoodsUnit[] = [], unit = ''): number =>
  units.find((entry) => entry.unit === unit)?.scale || 1

/** A picked line of goods with serial numbers counts in pieces: each of them has a number of its own. */
export function inPieces(line: GoodsRow, { unit_list = [], unit }: SelectedGoods): GoodsRow {
  const scale = scaleOf(unit_list, unit)
  if (!isSerial(line.trace_type) || scale === 1) return line
  return {
    ...line,
    goods_unit: unit_list.find((entry) => entry.scale === 1)?.unit,
    goods_cnt: new Decimal(Number(line.goods_cnt)).times(scale).toNumber(),
    goods_price: new Decimal(Number(line.goods_price)).div(scale).toDecimalPlaces(3).toNumber(),
  }
}
