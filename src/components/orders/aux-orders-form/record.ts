import { constant } from '@/common/constant'
import { yuan2cent } from '@/common/money'
import { trades } from '@/common/orders/kinds'
import { lineRemark } from '@/common/orders/lines'
import { rateOf } from '@/common/orders/picked'
import type { OrdersLine } from '@/records/orders'
import type { OrdersFormTable } from './form'
import type { FormData } from './head'

/** What a form knows of its document, as it stands in the record. */
export function recordOf({ kind, source, remark }: OrdersFormTable, head: FormData) {
  const { party_id, party, discount, rel_orders_id, rel_orders, reason_type, reason_content, ...others } = head
  const { create_remark, ...record } = others
  const side = trades[kind].party
  return {
    ...record,
    [`${side}_id`]: party_id,
    [side]: { ...party },
    orders_discount_money: yuan2cent(Number(discount) || 0),
    ...(source && { rel_orders_id, rel_orders, reason_type, reason_content }),
    ...(remark.hasInner && { create_remark }),
  }
}

export const walkIn = { store_id: constant.WALK_IN_STORE_ID, store: { name: '散客', contact: '' } }

/** Lines of a sale with what was left open: a gift is called one. */
export const soldLines = (lines: readonly OrdersLine[], showsRate: boolean): OrdersLine[] =>
  lines.map((line) => {
    const sold = { ...line, remark: lineRemark(line) }
    // While the column is hidden nobody works it out, and the detail would show the discount of an earlier price.
    if (showsRate || !Number(line.goods_ori_price)) return sold
    const [main_price, price] = [Number(line.goods_price) || 0, Number(line.goods_ori_price)]
    return { ...sold, goods_rate: rateOf({ main_price, price, gift: line.gift }) }
  })
