import { countText } from '@/common/orders/texts'
import type { Orders } from '@/records/orders'

/** A document as lines of plain text, to paste into a chat. */
export function orderLines(orders: Orders): string[] {
  const { name = '', contact = '', telephone = '' } = orders.store ?? orders.supplier ?? {}
  const remark = orders.remark || orders.orders_remark
  return [
    orders.orders_no,
    name,
    ...(contact || telephone ? [`${contact} ${telephone}`] : []),
    ...(remark ? [`备注:${remark}`] : []),
    '-'.repeat(28),
    ...(orders.orders_goods ?? []).map(
      ({ goods_name, goods_spec = '', goods_cnt, goods_unit = '' }, index) =>
        `#${index + 1} ${goods_name}${goods_spec && `(${goods_spec})`} ${countText(goods_cnt, goods_unit)}`,
    ),
  ]
}
