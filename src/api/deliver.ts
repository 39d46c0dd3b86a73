/*
 * Reads go through `get` and changes through `post`; replies come back as they are.
 */
import { get, post } from '@/common/http'
import type { CourierTrace, DeliveryForm, ExpressCompany } from '@/records/deliver'

export const getExpressCompanys = () => get<ExpressCompany[]>('deliver/common/getExpressCompanys', {})

/** With an id it changes that parcel, else it adds one. */
export const saveDelivery = (data: DeliveryForm) =>
  post('deliver/orders/saveOrders', { data }, { saves: data.id ? '' : 'new' })
/**
 * The id travels bare here, not inside `data` as when saving, and no `saves` is given.
 */
export const deleteDelivery = (ordersId: string) => post('deliver/orders/deleteOrders', { ordersId })
export const getTrace = (ordersId: string) => get<CourierTrace>('deliver/orders/getOrdersTraces', { ordersId })
