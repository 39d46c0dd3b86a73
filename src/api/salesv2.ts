import { get, post } from '@/common/http'
import type { Orders, OrdersUpdateItem, PendingOrders, TradeKind } from '@/records/orders'

/** Sales orders that hold a barcode, a serial number or a batch number. */
export const queryOrdersByCode = (query: { code: string }, options?: { hideLoading?: boolean }) =>
  get<{ data: Orders[]; total: number }>('salesv2/orders/queryOrdersByCode', query, options)

/** Marks an order as shipped. */
export const deliverOrders = (ordersId: string) => post('salesv2/orders/deliverOrders', { ordersId })
/** Adds to an order whose goods have left. */
export const updateOrders = (ordersId: string, upDatas: readonly OrdersUpdateItem[]) =>
  post('salesv2/orders/updateOrders', { ordersId, upDatas })

/** Held documents of one kind, the newest first. */
export const listPending = ({ orderType }: { orderType: TradeKind }, options?: { hideLoading?: boolean }) =>
  get<PendingOrders[]>('salesv2/pending/listOrders', { orderType }, options)
/** Answers the id; "" as id holds another one. */
export const savePending = (data: Pick<PendingOrders, 'ordersType' | 'data' | 'remark'>, ordersId: string) =>
  post<string>('salesv2/pending/saveOrders', { data, ordersId })
export const deletePending = (ordersId: string) => post('salesv2/pending/deleteOrders', { ordersId })
