import { get } from '@/common/http'
import type { Warehouse } from '@/records/stock'

export const listWarehouse = () => get<Warehouse[]>('stockv2/warehouse/list')
export const getWarehouseDetail = (id: string) =>
  get<Warehouse>('stockv2/warehouse/detail', { id }, { hideLoading: true })

/** Names the stock orders of a document that can still be undone. */
export const getSimpleOrdersList = (ordersIds: readonly string[]) =>
  get<{ _id: string; orders_no: string }[]>('stockv2/orders/getSimpleOrdersList', { ordersIds })
