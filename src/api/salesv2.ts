import { get, post } from '@/common/http'
import type { Delivery } from '@/records/deliver'
import type { Orders, OrdersUpdateItem, PendingOrders, TradeKind } from '@/records/orders'
import type { ShopOrders } from '@/records/shop'

/** Sales orders that hold a barcode, a serial number or a batch number. */
export const queryOrdersByCode = (query: { code: string }, options?: { hideLoading?: boolean }) =>
  get<{ data: Orders[]; total: number }>('salesv2/orders/queryOrdersByCode', query, options)

/** Marks an order as shipped. */
export const deliverOrders = ({ _id: ordersId, update_time }: Orders) =>
  post('salesv2/orders/deliverOrders', { ordersId, update_time })
/** Adds to an order whose goods have left. */
export const updateOrders = ({ _id, update_time }: Orders, upDatas: readonly OrdersUpdateItem[]) =>
  post('salesv2/orders/updateOrders', { ordersId: _id, upDatas, update_time })

/** Held documents of one kind, the newest first. */
export const listPending = ({ orderType }: { orderType: TradeKind }, options?: { hideLoading?: boolean }) =>
  get<PendingOrders[]>('salesv2/pending/listOrders', { orderType }, options)
/** Answers the id. One that is new holds another document, and so does "". */
export const savePending = (
  data: Pick<PendingOrders, 'ordersType' | 'data' | 'remark'>,
  ordersId: string,
  heldAt?: number,
) => post<string>('salesv2/pending/saveOrders', { data, ordersId, heldAt })
/** `heldAt` says which version was taken up. */
export const deletePending = (ordersId: string, heldAt?: number) =>
  post('salesv2/pending/deleteOrders', { ordersId, heldAt })

/** An order as its customer sees it; nobody needs to be signed in. */
export const getOrdersWithShare = (ordersId: string) => get<Orders>('salesv2/orders/getOrdersWithShare', { ordersId })
/** The customer has taken the goods over as he sees them: the uploaded picture is his signature. */
export const signOrders = ({ _id: ordersId, version }: Orders, signUrl: string) =>
  post('salesv2/orders/signOrders', { ordersId, signUrl, version })

/** An order's parcels, with what their page says of the order itself. */
export const getOrdersDelivers = (ordersId: string) =>
  get<{ orders: Orders; deliver_orders: Delivery[] }>('salesv2/orders/getOrdersDelivers', { ordersId })

/** What customers have ordered in the company's shops. */
export const listReceivedOrders = (query: object) => get<ShopOrders[]>('salesv2/shops/listOrders', query)
export const acceptShopOrders = (ordersId: string) => post('salesv2/shops/approvedOrders', ordersId)
