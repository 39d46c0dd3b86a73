import { getGoods } from '@/api/goodsv2'
import { leftToMove, paidPrice } from '@/common/orders/lines'
import { ordersTotals } from '@/common/orders/totals'
import type { OrdersLine } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { splitOf } from './traced'

/** What a line of a document still has to move, as a row of the stock forms; none when all has moved. */
export async function restOf(line: OrdersLine): Promise<GoodsRow[]> {
  const count = leftToMove(line)
  if (!count) return []
  const { goods_id, goods_sku_id, goods_img, goods_no, goods_name, goods_spec, goods_unit, remark, trace_type } = line
  const price = line.cost_price || paidPrice(line)
  const most = Math.abs(count)
  // Serial numbers belong to pieces, and batches are left with some, whatever the document counts in.
  const units = trace_type && goods_id ? (await getGoods(goods_id, {})).data.unit_list : []
  return [
    {
      ...{ goods_id, goods_sku_id, goods_img, goods_no, goods_name, goods_spec, goods_unit, remark, trace_type },
      goods_cnt: count,
      goods_price: price,
      total_money: ordersTotals({ lines: [{ goods_cnt: 1, total_money: count * price }] }).goods_total_money,
      ...(count < 0 && { reverse: true }),
      ...splitOf(units, goods_unit),
      __max_goods_cnt: most,
      __min_goods_cnt: Math.min(1, most),
    },
  ]
}
