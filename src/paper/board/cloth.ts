import type { PrintData } from '@/records/print'

/** Cloth is sold in pieces: each length of a line gets a column, and rolls and yards are added up. */
export function fillPieces(data: PrintData): PrintData {
  let rolls = 0
  let yards = 0
  const lines = (data.ordersDetail.orders_goods ?? []).map((line: Record<string, any>) => {
    const pieces: unknown[] = line.goods_cnt_items ?? []
    rolls += pieces.filter(Number).length
    yards += Number(line.bh_size_cnt ?? 0)
    return { ...line, ...Object.fromEntries(pieces.map((piece, place) => [`goods_cnt_${place}`, piece])) }
  })
  const ordersDetail = { ...data.ordersDetail, orders_goods: lines as PrintData['ordersDetail']['orders_goods'] }
  const sums = { goodsSubItemsTotalCount: rolls, goodsBhSizeCount: Number(yards.toFixed(2)) }
  return { ...data, ordersDetail, ...sums }
}
