import { groupBy } from '@/common/groupBy'
import type { SalesStatsRow } from '@/records/reports'

type Figure = 'total_amount' | 'total_count' | 'total_cost_amount' | 'total_rate'
export interface SortField {
  label: string
  value: string
}
export interface SortChange extends SortField {
  direction: 'up' | 'down'
}

/** Cost is for administrators: others would sort zeros. */
export const sortFields = (isAdmin: boolean): SortField[] => [
  { label: '金额', value: 'total_amount' },
  { label: '销量', value: 'total_count' },
  ...(isAdmin ? [{ label: '成本', value: 'total_cost_amount' }] : []),
  { label: '占比', value: 'total_rate' },
]

/** Equal rows keep their order. */
export function sorted<T extends SalesStatsRow>(rows: readonly T[], { value, direction }: SortChange): T[] {
  const sign = direction === 'down' ? -1 : 1
  return [...rows].sort((one, other) => sign * (Number(one[value as Figure]) - Number(other[value as Figure])))
}

/** The first row of a category carries its heading. */
export interface GroupedRow {
  row: SalesStatsRow
  heading?: string
}

/** Puts goods of one category together, in the order of the first of each. */
export function grouped(rows: readonly SalesStatsRow[]): GroupedRow[] {
  const groups = groupBy(rows, ({ category_id }) => category_id ?? '')
  return [...groups.values()].flatMap((group) =>
    group.map((row, place) => (place ? { row } : { row, heading: `${row.category_name || '其他'} (${group.length})` })),
  )
}

/** 3.50 reads "3.5", 2 reads "2". */
export const countText = (count: number): string => String(Number(count.toFixed(2)))
