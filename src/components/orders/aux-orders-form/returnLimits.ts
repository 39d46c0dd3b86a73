import { yuan2cent } from '@/common/money'
import { returnLines } from '@/common/orders/lines'
import type { OrdersLine } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'

const isOf = (line: OrdersLine, row: GoodsRow) =>
  line.goods_id === row.goods_id &&
  (line.goods_spec ?? '') === (row.goods_spec ?? '') &&
  line.goods_unit === row.goods_unit

const priceOf = (row: GoodsRow) => yuan2cent(Number(row.goods_price) || 0)

/**
 * However a return comes back into its form, none of its lines takes back more than is left of the order's: free pieces
 * would be credited at the price of those beside them. `own` are the lines of this return that the order counts already.
 */
export function limitReturn(rows: GoodsRow[], orders: readonly OrdersLine[], own: readonly OrdersLine[] = []): void {
  const counted = [...own]
  const left = returnLines(
    orders.map((line) => {
      const place = counted.findIndex((one) => isOf(line, one as GoodsRow) && one.goods_price === line.goods_price)
      const [mine] = place < 0 ? [] : counted.splice(place, 1)
      return mine ? { ...line, refund_cnt: (line.refund_cnt ?? 0) - mine.goods_cnt } : line
    }),
  )
  const open = new Set(rows)
  // A price may have been lowered by hand: whoever kept his finds his line first.
  for (const fits of [(line: OrdersLine, row: GoodsRow) => line.goods_price === priceOf(row), () => true]) {
    for (const row of open) {
      const place = left.findIndex((line) => isOf(line, row) && fits(line, row))
      if (place < 0) continue
      row.__max_goods_cnt = left.splice(place, 1)[0]!.goods_cnt
      open.delete(row)
    }
  }
}
