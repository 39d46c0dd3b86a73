/*
 * Turns trade documents, receipts, payments and daily expenses into one row shape, `MonthOrder`,
 * for the list under a month. Each exported loader reads its documents through `allRows` and maps
 * them with `tradeOrder` or `listOf`. Trades and money each come from two requests run side by
 * side, which `newestFirst` merges; if one fails, the whole list fails. Amounts are negated while
 * still in cents and leave here as text in yuan.
 */
import { settleApi, dailyApi } from '@/api/finance'
import { ordersApi, type OrdersQuery } from '@/api/orders'
import { $hasPermission } from '@/app/authorize'
import { constant } from '@/common/constant'
import { formatDate, type DateRange } from '@/common/dates'
import { cent2yuan } from '@/common/money'
import { COUNTED_STATES, trades } from '@/common/orders/kinds'
import type { PermissionCode } from '@/common/permissions'
import { routes } from '@/common/routes'
import { getTypeName } from '@/common/text'
import type { Orders, TradeKind } from '@/records/orders'
import type { DailyAccount, SettleOrders } from '@/records/settle'
import { allRows } from './allRows'

/** One document under its month. */
export interface MonthOrder {
  id: string
  /**
   * The `orders_date` of the document: `newestFirst` sorts by it.
   */
  time: number
  title: string
  text: string
  /** Of a trade document: how far it is settled. */
  state?: string
  maker: string
  pending: boolean
  /**
   * Empty for a trade document with nothing left to settle; the caption then says so.
   */
  amount: string
  caption: string
  discount?: string
  /** "" for who may know of it, but not open it. */
  page: string
}

/**
 * State 0 is still waiting for approval. It is asked for along with the counted states, and the
 * row is marked `pending`.
 */
const LIVE = [0, ...COUNTED_STATES]

/**
 * `flat` makes a new array, so sorting leaves the given lists as they were. Rows of equal time
 * keep the order of the lists.
 */
const newestFirst = (lists: MonthOrder[][]): MonthOrder[] => lists.flat().sort((one, other) => other.time - one.time)

/** Returns are taken off the month, as its figures do it. */
function tradeOrder(kind: TradeKind, title: string, order: Orders): MonthOrder {
  const { isRefund, detailUrl } = trades[kind]
  // A missing amount counts as 0. For a return, 500 cents are formatted as -500.
  const yuan = (cents = 0) => cent2yuan(isRefund ? -cents : cents)
  const isOpen = !!order.unsettle_money
  // `discount` is left out unless it is above 0. That check sees the cents before the sign is
  // turned, so a return with a discount of 300 still shows one, as a negative amount.
  return {
    id: order._id,
    time: order.orders_date,
    title,
    text: `商品 x${order.goods_total_count ?? 1} 、合计 ${yuan(order.orders_total_money)}`,
    state: getTypeName(constant.SETTLE_STATES, order.settle_state ?? 0),
    maker: order.create_uname ?? '',
    pending: order.state === 0,
    amount: isOpen ? yuan(order.unsettle_money) : '',
    caption: isOpen ? '未结' : '已结清',
    ...((order.settle_discount_money ?? 0) > 0 && { discount: yuan(order.settle_discount_money) }),
    page: `${detailUrl}?id=${order._id}`,
  }
}

/** A party's orders and returns. */
export async function listTrades(side: 'sales' | 'purchase', bizId: string, month: DateRange): Promise<MonthOrder[]> {
  const list = async (kind: TradeKind, title: string) => {
    const query: OrdersQuery = { bizId, ...month, state: LIVE }
    const found = await allRows(ordersApi(kind).listOrders, query)
    return found.map((order) => tradeOrder(kind, title, order))
  }
  return newestFirst(
    await Promise.all([list(side, side === 'sales' ? '销售单' : '采购单'), list(`${side}-refund`, '退货单')]),
  )
}

interface MoneyList {
  listOrders(query: object): Promise<{ data: { data: (SettleOrders | DailyAccount)[] } }>
}
/** Where a document opens, for whom. */
type Detail = readonly [url: string, right: PermissionCode]
/**
 * `sign` is -1 for money that went back. `listOrders` is taken out of its api object here, so it
 * has to work without `this`.
 */
async function listOf({ listOrders }: MoneyList, query: object, [url, right]: Detail, sign = 1): Promise<MonthOrder[]> {
  const found = await allRows(listOrders, query)
  return found.map((order) => ({
    id: order._id,
    time: order.orders_date,
    title: getTypeName(constant.SETTLE_TYPES, order.settle_type),
    text: order.account_name ?? '',
    maker: order.create_uname ?? '',
    pending: order.state === 0,
    amount: cent2yuan(sign * (order.actual_money ?? 0)),
    caption: '金额',
    page: $hasPermission(right) ? `${url}?ordersId=${order._id}` : '',
  }))
}

const { finance } = routes
/**
 * `as const` keeps each entry a fixed pair with literal rights, which is what `Detail` accepts.
 */
const details = {
  receipt: [finance.receiptDetail, 'receipt-orders-query'],
  payment: [finance.paymentDetail, 'payment-orders-query'],
  daily: [finance.dailyaccDetail, 'incpay-orders-query'],
} as const

/** Money in a party's usual direction, and what went back. */
export async function listMoney(own: 'receipt' | 'payment', query: object): Promise<MonthOrder[]> {
  // For a customer, receipts are the usual direction and payments went back: a receipt of 700
  // cents stays 700, a payment of 200 becomes -200.
  const back = own === 'receipt' ? 'payment' : 'receipt'
  return newestFirst(
    await Promise.all([listOf(settleApi(own), query, details[own]), listOf(settleApi(back), query, details[back], -1)]),
  )
}

/** What was paid out for a member. */
export const listExpenses = (memberId: string, month: DateRange): Promise<MonthOrder[]> =>
  listOf(dailyApi, { type: 'expense', bizId: memberId, bizType: 3, ...month }, details.daily)

/** When a document was made out, as its row shows it. */
export const dayText = (time: number): [day: string, hour: string] => [
  formatDate(time, 'MM/DD'),
  formatDate(time, 'HH:mm'),
]
