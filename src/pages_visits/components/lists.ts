import type { DateRange } from '@/common/dates'
import { constant } from '@/common/constant'
import { COUNTED_STATES } from '@/common/orders/kinds'
import { routes } from '@/common/routes'
import { getParams } from '@/common/text'
import type { WorkType } from '@/records/visits'

/** Whose work of which days a figure counts. */
export interface Worked extends DateRange {
  memberId: string
  storeId?: string
}

/** The page that shows what a figure has counted: the lists leave out drafts, voided documents and money of suppliers. */
export function listOf(type: WorkType, worked: Worked): string {
  if (type === 'visit') return routes.store.logs + getParams({ ...worked, logType: type })
  const { listUrl } = constant.ORDERS_TYPES.find((kind) => kind.type === type)!
  const isMoney = type === 'receipt' || type === 'payment'
  const filters = {
    ...worked,
    viewMode: 'settle',
    ...(isMoney ? { state: [1], bizType: 1 } : { state: COUNTED_STATES }),
  }
  return listUrl + getParams({ filters: JSON.stringify(filters) })
}
