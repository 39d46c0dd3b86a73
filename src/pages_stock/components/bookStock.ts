import { getGoodsSkuStockData } from '@/api/stockv2'
import { common } from '@/common/common'
import { pickedLine } from '@/common/orders/picked'
import { $hasPermission } from '@/common/plugin/authorize'
import { isSerial } from '@/common/traces'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import { scaleOf } from './traced'

export interface BookedLine {
  line: GoodsRow
  /** Base units in the unit of the line. */
  scale: number
  /** What lies in the warehouse of this spec, in base units. */
  book: number
}

/** Picked goods as lines, with what the books say of each in a warehouse. Pieces with numbers of their own stay out. */
export async function withBookStock(picked: readonly SelectedGoods[], warehouse: string): Promise<BookedLine[]> {
  const serial = picked.find(({ trace_type }) => isSerial(trace_type))
  const way = $hasPermission('stock-out') ? '请在入库单、出库单中办理' : '请联系管理员办理'
  if (serial) common.msg(`“${serial.name}”按序列号管理，${way}`, 2500)
  const goods = picked.filter(({ trace_type }) => !isSerial(trace_type))
  const ids = [...new Set(goods.map(({ _id = '' }) => _id))]
  const replies = await Promise.all(ids.map((id) => getGoodsSkuStockData({ goodsId: id, warehouseId: warehouse })))
  const stock = new Map(ids.map((id, place) => [id, replies[place]!.data]))
  return goods.map((one) => {
    const rows = stock.get(one._id ?? '')!
    // Goods without specs may still describe themselves in words.
    const row = rows.find(({ sku_name }) => sku_name === one.spec) ?? rows.find(({ sku_name }) => !sku_name)
    return { line: pickedLine(one), scale: scaleOf(one.unit_list, one.unit), book: row?.remain_count ?? 0 }
  })
}
