import { constant } from '@/common/constant'
import { formatDate } from '@/common/dates'
import { sumOf } from '@/common/shopPrices'
import { events } from '@/host'
import type { CartLine, DeliverType, ShopOrdersForm } from '@/records/shop'
import type { DeliverAddress } from './shopStore'

export interface Wishes {
  telephone: string
  orders_remark: string
}

/** Why an order cannot be sent yet, "" when it can. */
export function problemOf(
  lines: readonly CartLine[],
  type: DeliverType,
  addr: DeliverAddress,
  { telephone }: Wishes,
): string {
  if (!lines.length) return '商品清单为空'
  if (type !== 'takeself') return addr.name ? '' : '请选择收货地址'
  return /^1[3-9]\d{9}$/.test(telephone) ? '' : '请填写预留电话'
}

type Unnumbered = Omit<ShopOrdersForm, 'orders_no' | 'orders_date'>

export function ordersOf(
  lines: CartLine[],
  type: DeliverType,
  { _id, ...addr }: DeliverAddress,
  wishes: Wishes,
): Unnumbered {
  const total = sumOf(lines)
  const isFetched = type === 'takeself'
  return {
    deliver_type: type,
    store_id: isFetched ? constant.WALK_IN_STORE_ID : '',
    store: isFetched
      ? { name: '散客', contact: wishes.telephone }
      : { ...addr, name: addr.name ?? '', contact: addr.name },
    orders_goods: lines,
    orders_remark: wishes.orders_remark,
    telephone: isFetched ? wishes.telephone : '',
    goods_total_count: 0,
    goods_total_money: total,
    goods_original_money: total,
    goods_discount_money: 0,
    orders_discount_money: 0,
    orders_extend_fee: 0,
    orders_total_money: total,
  }
}

/** The number under which an order is being sent, by its shop. */
const numbers = new Map<string, Pick<ShopOrdersForm, 'orders_no' | 'orders_date'>>()
events.on('uni-id-pages-logout', () => numbers.clear())

/**
 * An order keeps its number until one is known to have arrived: the reply to an earlier try may only have been lost, and
 * whatever has been changed since then, it must not become a second order.
 */
export function numbered(shop: string, orders: Unnumbered): ShopOrdersForm {
  const now = Date.now()
  const number = numbers.get(shop) ?? {
    orders_no: 'YDD' + formatDate(now, 'YYYYMMDDHHmmssSSS'),
    orders_date: now,
  }
  numbers.set(shop, number)
  return { ...orders, ...number }
}
export const hasArrived = (shop: string): void => void numbers.delete(shop)
