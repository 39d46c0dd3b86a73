import { get, post } from '@/common/http'
import type { Orders, PendingOrders, TradeKind } from '@/records/orders'

/** Sales orders that hold a barcode, a serial number or a batch number. */
export const queryOrdersByCode = (query: { code: string }, options?: { hideLoading?: boolean }) =>
  get<{ data: Orders[]; total: number }>('salesv2/orders/queryOrdersByCode', query, options)

/** Held documents of one kind, the newest first. */
export const listPending = ({ orderType }: { orderType: TradeKind }, options?: { hideLoading?: boolean }) =>
  get<PendingOrders[]>('salesv2/pending/listOrders', { orderType }, options)
/** Answers the id; "" as id holds another one. */
export const savePending = (data: Pick<PendingOrders, 'ordersType' | 'data' | 'remark'>, ordersId: string) =>
  post<string>('salesv2/pending/saveOrders', { data, ordersId })
export const deletePending = (ordersId: string) => post('salesv2/pending/deleteOrders', { ordersId })
