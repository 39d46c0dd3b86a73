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
  pageSize?: number
}

const apiOf = ({ actions }: Trade) => ({
  listOrders: (query: OrdersQuery, options?: { hideLoading?: boolean }) =>
    get<{ data: Orders[]; total: number }>(`${actions}/listOrders`, query, options),
  getOrders: (ordersId: string) => get<Orders>(`${actions}/getOrders`, { ordersId }),
  /** Answers the id; "" as id makes a new document. */
  saveOrders: (data: OrdersData, ordersId: string) =>
    post<string>(`${actions}/saveOrders`, { ordersId, data }, { saves: ordersId }),
  approvedOrders: (ordersId: string) => post(`${actions}/approvedOrders`, { ordersId }),
  /** Moves all goods that are left to move. */
  applyStockOrders: (ordersId: string, warehouseId: string) =>
    post(`${actions}/applyStockOrders`, { ordersId, warehouseId }),
  completeOrders: (ordersId: string) => post(`${actions}/completeOrders`, { ordersId }),
  /** Takes one step back; of several stock orders only the one that is named. */
  cancelOrders: (ordersId: string, type: 'stock' | 'deliver' | 'complete', relOrdersId = '') =>
    post(`${actions}/cancelOrders`, { ordersId, type, relOrdersId }),
  deleteOrders: (ordersId: string) => post(`${actions}/deleteOrders`, { ordersId }),
})

/** Made once: lists tell by the function whether they ask for the same again. */
const apis = Object.fromEntries(tradeKinds.map((kind) => [kind, apiOf(trades[kind])])) as Record<
  TradeKind,
  ReturnType<typeof apiOf>
>

/** What sales, purchases and their returns have alike: `ordersApi('sales').getOrders(id)`. */
export const ordersApi = (kind: TradeKind) => apis[kind]
