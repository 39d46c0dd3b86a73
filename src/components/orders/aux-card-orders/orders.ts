import { Decimal } from 'decimal.js'
import { constant } from '@/common/constant'
import { getKeyValue } from '@/common/text'
import type { Orders, OrdersGoods, OrdersType } from '@/records/orders'

const cents = (value: number | undefined) => new Decimal(value || 0)

/** Nothing for those who may not know what goods were bought for. */
export const lineMoney = ({ goods_price, goods_cnt }: OrdersGoods): number | undefined =>
  goods_price === undefined ? undefined : cents(goods_price).times(cents(goods_cnt)).toNumber()

/** The state that the card names, "" for none. */
export function stateText(orders: Orders, type: OrdersType | '', mode: 'settle' | ''): string {
  if (mode === 'settle') return { 1: '未结清', 9: '已结算' }[orders.settle_state ?? 0] ?? '待结算'
  return type === 'sales' ? getKeyValue(constant.SALES_ORDERS_STATES, orders.state, 'value', 'next') : ''
}
