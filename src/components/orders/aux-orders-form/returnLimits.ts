import { returnLines } from '@/common/orders/lines'
import type { OrdersLine } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'

/**
 * However a return comes back into its form, none of its lines takes back more than is left of the order's. `own` are the
 * lines of this return that the order counts already.
 */
export function limitReturn(rows: GoodsRow[], orders: readonly OrdersLine[], own: readonly OrdersLine[] = []): void {
  const left = returnLines(
    orders.map((line) => {
      const mine = own.filter(({ source_line }) => source_line === line.line_id)
      const counted = mine.reduce((all, { goods_cnt }) => all + goods_cnt, 0)
      return { ...line, refund_cnt: (line.refund_cnt ?? 0) - counted }
    }),
  )
  for (const row of rows) {
    const line = row.source_line && left.find(({ source_line }) => source_line === row.source_line)
    if (line) row.__max_goods_cnt = line.goods_cnt
  }
}
