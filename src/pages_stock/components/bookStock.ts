import { getGoodsSkuStockData } from '@/api/stockv2'
import { common } from '@/common/common'
import { boughtAt, type Bought } from '@/common/goodsUtils'
import { pickedLine } from '@/common/orders/picked'
import { $hasPermission } from '@/app/authorize'
import { isSerial } from '@/common/traces'
import type { GoodsData } from '@/records/goods'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import type { SkuStock } from '@/records/stockGoods'
import { scaleOf } from './traced'

export interface BookedLine {
  line: GoodsRow
  /** Base units in the unit of the line. */
  scale: number
  /** What lies in the warehouse of this spec, in base units. */
  book: number
  /** What the goods are bought for, as far as the member may know. */
  bought?: Bought
}

/** The stock of some goods by spec. */
async function readStocks(ids: readonly (string | undefined)[], warehouse: string) {
  const known = [...new Set(ids.map((id = '') => id))]
  const replies = await Promise.all(known.map((id) => getGoodsSkuStockData({ goodsId: id, warehouseId: warehouse })))
  return new Map(known.map((id, place) => [id, replies[place]!.data]))
}
/** Goods without specs may still describe themselves in words. */
const bookOf = (rows: readonly SkuStock[] = [], spec = ''): number =>
  (rows.find(({ sku_name }) => sku_name === spec) ?? rows.find(({ sku_name }) => !sku_name))?.remain_count ?? 0

/** What the books say now of lines that stand in a form. */
export async function readBooks(rows: readonly GoodsRow[], warehouse: string): Promise<number[]> {
  const stock = await readStocks(
    rows.map(({ goods_id }) => goods_id),
    warehouse,
  )
  return rows.map(({ goods_id = '', goods_spec }) => bookOf(stock.get(goods_id), goods_spec))
}

/** Picked goods as lines, with what the books say of each in a warehouse. Pieces with numbers of their own stay out. */
export async function withBookStock(picked: readonly SelectedGoods[], warehouse: string): Promise<BookedLine[]> {
  const serials = picked.filter(({ trace_type }) => isSerial(trace_type)).map(({ name }) => `“${name}”`)
  const way = $hasPermission('stock-out') ? '请在入库单、出库单中办理' : '请联系管理员办理'
  if (serials.length) common.msg(`${[...new Set(serials)].join('、')}按序列号管理，${way}`, 2500)
  const goods = picked.filter(({ trace_type }) => !isSerial(trace_type))
  const stock = await readStocks(
    goods.map(({ _id }) => _id),
    warehouse,
  )
  return goods.map((one) => {
    const { sku_datas } = one as Partial<GoodsData>
    return {
      line: pickedLine(one),
      scale: scaleOf(one.unit_list, one.unit),
      book: bookOf(stock.get(one._id ?? ''), one.spec),
      ...(sku_datas &&
        $hasPermission('bid-price') && { bought: boughtAt({ ...(one as GoodsData), sku_datas }, one.spec ?? '') }),
    }
  })
}
