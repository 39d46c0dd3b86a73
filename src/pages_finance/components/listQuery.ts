import type { ListFilter } from '@/components/orders/aux-popup-filter/filter'

/** The `filters` of a link from figures: these count approved documents alone, whoever made them. */
export const APPROVED = JSON.stringify({ state: [1], viewMode: 'settle' })

/** What other pages want to see in a list of money documents. */
export function givenFilter(query: Record<string, string | undefined>): Record<string, unknown> {
  const { settleType, accId, subjectId, startDay, endDay, filters } = query
  const days = [startDay, endDay].map((day) => (day ? Number(day) : NaN))
  return {
    ...(settleType && { settleType: Number(settleType) }),
    ...(accId && { accountId: accId }),
    ...(subjectId && { subjectId }),
    ...(days.every(Number.isFinite) && { startDay: days[0], endDay: days[1] }),
    ...givenObject(filters),
  }
}

/** Statements name the party by its kind. An unreadable wish is none. */
function givenObject(text = ''): Record<string, unknown> {
  try {
    const filter = JSON.parse(text)
    if (!filter || typeof filter !== 'object') return {}
    const { storeId, supplierId, ...others } = filter
    const bizType = filter.bizType ?? ((storeId && 1) || (supplierId && 2))
    return { ...others, bizId: filter.bizId || storeId || supplierId || '', ...(bizType && { bizType }) }
  } catch {
    return {}
  }
}

type Wanted = Record<string, unknown> & { state: number[] }

/** Whether a list is narrowed down to something beside its days and states. */
export const isNarrowed = (wanted: Wanted): boolean =>
  ['settleType', 'bizId', 'memberId', 'accountId', 'subjectId', 'keyword'].some((name) => wanted[name])

/**
 * A choice that the popup leaves out is taken back, also what a page that leads here has wanted. The states have buttons
 * of their own.
 */
export function takeFilter(wanted: Wanted, filter: ListFilter): void {
  const { state } = wanted
  for (const name of Object.keys(wanted)) delete wanted[name]
  Object.assign(wanted, filter, { state })
}
