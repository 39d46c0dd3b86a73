import { get, post } from '@/common/http'
import { tradeKinds, trades, type Trade } from '@/common/orders/kinds'
import type { Orders, OrdersData, TradeKind } from '@/records/orders'

/** Filters of a list; `pageRequest` adds the fields of paging. */
export interface OrdersQuery {
  state?: number[]
  storeId?: string
  supplierId?: string
  bizId?: string
  memberId?: string
  /** The member is who sold, not who entered the document. */
  bySeller?: boolean
  goodsId?: string
  warehouseId?: string
  ids?: readonly string[]
  /** "unsettle" asks for all documents with something open. */
  settleState?: 'unsettle' | number[]
  startDay?: number | ''
  endDay?: number | ''
  dateType?: 'day' | 'month'
  keyword?: string
  keytype?: string
  /** "settle" shows a party's documents, whoever made them. */
  viewMode?: 'settle'
  dateSort?: 'asc' | 'desc'
  orderby?: string[]
  pageNo?: number
  pageSize?: number
}

/** The document as it was seen: a step that was meant for it is refused when a colleague has changed it since. */
const seen = ({ _id: ordersId, update_time }: Orders) => ({ ordersId, update_time })

const apiOf = ({ actions }: Trade) => ({
  listOrders: (query: OrdersQuery, options?: { hideLoading?: boolean }) =>
    get<{ data: Orders[]; total: number }>(`${actions}/listOrders`, query, options),
  getOrders: (ordersId: string) => get<Orders>(`${actions}/getOrders`, { ordersId }),
  /** Answers the id; "" as id makes a new document. */
  saveOrders: (data: OrdersData, ordersId: string) =>
    post<string>(`${actions}/saveOrders`, { ordersId, data }, { saves: ordersId }),
  approvedOrders: (orders: Orders) => post(`${actions}/approvedOrders`, seen(orders)),
  /** Moves all goods that are left to move. */
  applyStockOrders: (orders: Orders, warehouseId: string) =>
    post(`${actions}/applyStockOrders`, { ...seen(orders), warehouseId }),
  completeOrders: (orders: Orders) => post(`${actions}/completeOrders`, seen(orders)),
  /** Takes one step back, or all of them; of several stock orders only the one that is named. */
  cancelOrders: (orders: Orders, type: 'stock' | 'deliver' | 'complete' | 'all', relOrdersId = '') =>
    post(`${actions}/cancelOrders`, { ...seen(orders), type, relOrdersId }),
  /** Refused, with what stands in the way, when these stock orders can't be taken back. */
  listMovedOn: (ordersId: string, relOrdersId = '') => get<[]>(`${actions}/listMovedOn`, { ordersId, relOrdersId }),
  deleteOrders: (orders: Orders) => post(`${actions}/deleteOrders`, seen(orders)),
})

/** Made once: lists tell by the function whether they ask for the same again. */
const apis = Object.fromEntries(tradeKinds.map((kind) => [kind, apiOf(trades[kind])])) as Record<
  TradeKind,
  ReturnType<typeof apiOf>
>

/** What sales, purchases and their returns have alike: `ordersApi('sales').getOrders(id)`. */
export const ordersApi = (kind: TradeKind) => apis[kind]
