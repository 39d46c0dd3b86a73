import { getGoodsSkuStockData } from '@/api/stockv2'
import { common } from '@/common/common'
import type { Worth } from '@/common/goodsUtils'
import { pickedLine } from '@/common/orders/picked'
import { $hasPermission } from '@/app/authorize'
import { isSerial } from '@/common/traces'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import type { SkuStock } from '@/records/stockGoods'
import { scaleOf } from './traced'

/** What the books say of goods in a warehouse. */
export interface Book {
  /** In base units. */
  book: number
  /** What they cost, as far as the member may know. */
  cost?: Worth
}
export interface BookedLine extends Book {
  line: GoodsRow
  /** Base units in the unit of the line. */
  scale: number
}

/** The stock of some goods by spec. */
async function readStocks(ids: readonly (string | undefined)[], warehouse: string) {
  const known = [...new Set(ids.map((id = '') => id))]
  const replies = await Promise.all(known.map((id) => getGoodsSkuStockData({ goodsId: id, warehouseId: warehouse })))
  return new Map(known.map((id, place) => [id, replies[place]!.data]))
}
/** Goods without specs may still describe themselves in words. */
function bookOf(rows: readonly SkuStock[] = [], spec = ''): Book {
  const found = rows.find(({ sku_name }) => sku_name === spec) ?? rows.find(({ sku_name }) => !sku_name)
  return { book: found?.remain_count ?? 0, cost: found?.cost }
}

/** What the books say now of lines that stand in a form. */
export async function readBooks(rows: readonly GoodsRow[], warehouse: string): Promise<Book[]> {
  const stock = await readStocks(
    rows.map(({ goods_id }) => goods_id),
    warehouse,
  )
  return rows.map(({ goods_id = '', goods_spec }) => bookOf(stock.get(goods_id), goods_spec))
}

/** Picked goods as lines, with what the books say of each in a warehouse. Pieces with numbers of their own stay out. */
export async function withBookStock(
  picked: readonly SelectedGoods[],
  warehouse: string,
  mustLie = false,
): Promise<BookedLine[]> {
  const serials = picked.filter(({ trace_type }) => isSerial(trace_type)).map(({ name }) => `“${name}”`)
  const way = $hasPermission('stock-out') ? '请在入库单、出库单中办理' : '请联系管理员办理'
  const goods = picked.filter(({ trace_type }) => !isSerial(trace_type))
  const stock = await readStocks(
    goods.map(({ _id }) => _id),
    warehouse,
  )
  const found = goods.map((one) => ({
    line: pickedLine(one),
    isOneOf: !!one.skus?.length,
    scale: scaleOf(one.unit_list, one.unit),
    ...bookOf(stock.get(one._id ?? ''), one.spec),
  }))
  const missing = found.filter(({ book, scale }) => mustLie && book < scale)
  const names = missing.map(({ line, isOneOf }) => line.goods_name + (isOneOf ? `(${line.goods_spec})` : ''))
  // All that is left out, in one message: a second one would hide the first.
  const told = [
    serials.length && `${[...new Set(serials)].join('、')}按序列号管理，${way}`,
    names.length && `商品库存不足【${names.join('、')}】`,
  ]
    .filter(Boolean)
    .join('；')
  // A long one would go before it is read.
  if (told.length > 40 || told.includes('；')) void common.alert(told)
  else common.msg(told, 2500)
  return found.filter((one) => !missing.includes(one))
}
