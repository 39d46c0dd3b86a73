import { get } from '@/common/http'
import { tradeKinds, trades } from '@/common/orders/kinds'
import type { OrdersType, TradeKind } from '@/records/orders'
import type { OrdersViewData } from '@/records/print'

/** The user looks at a waiting mark, and one tap asks again: without a connection he hears of it soon. */
const SOON = { retry: 1 }

type Fetch = (ordersId: string, options?: object) => ReturnType<typeof get<OrdersViewData>>
const goods = (kind: TradeKind): Fetch => {
  const address = `${trades[kind].actions}/getOrdersView`
  return (ordersId, options) => get<OrdersViewData>(address, { ordersId, ...options }, SOON)
}
const money = (kind: string): Fetch => {
  return (ordersId) => get<OrdersViewData>(`finance/${kind}/getOrdersView`, { ordersId }, SOON)
}

/** Documents as paper and pictures show them. */
export const ordersViewApi: Partial<Record<OrdersType, Fetch>> = {
  ...Object.fromEntries(tradeKinds.map((kind) => [kind, goods(kind)])),
  receipt: money('receipt'),
  payment: money('payment'),
  dailyacc: money('dailyacc'),
}

export async function fetchOrdersViewData(ordersType: OrdersType, ordersId: string): Promise<OrdersViewData> {
  const fetch = ordersViewApi[ordersType]
  if (!fetch) throw new Error(`这种单据不能打印：${ordersType}`)
  return (await fetch(ordersId, { vtype: 'build' })).data
}
