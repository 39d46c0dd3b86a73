import { get } from '@/common/http'
import type { Orders } from '@/records/orders'

/** Sales orders that hold a barcode, a serial number or a batch number. */
export const queryOrdersByCode = (query: { code: string }, options?: { hideLoading?: boolean }) =>
  get<{ data: Orders[]; total: number }>('salesv2/orders/queryOrdersByCode', query, options)
