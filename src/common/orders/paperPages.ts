import type { OrdersType } from '@/records/orders'
import { routes } from '../routes'
import { getParams } from '../text'

/** The page that prints a document, or makes a picture of it. Both take sales orders for granted. */
export const paperPage = (way: 'print' | 'picture', ordersType: OrdersType, ordersId: string): string =>
  (way === 'print' ? routes.common.ordersPrint : routes.common.ordersView) +
  getParams(ordersType === 'sales' ? { ordersId } : { ordersType, ordersId })
