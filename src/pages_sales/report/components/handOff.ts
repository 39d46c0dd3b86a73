import { storage } from '@/host'
import type { SalesStatsRow } from '@/records/reports'

type Target = 'store' | 'member' | 'goods'
const keyOf = (target: Target) => `temp-sales-${target}-report`

/** The report hands the tapped row to the page that shows it in detail. */
export const handOver = (target: Target, row: SalesStatsRow): void => storage.set(keyOf(target), row)
export const forget = (target: Target): void => storage.remove(keyOf(target))

/** The row that was handed over, unless it is that of another page further down. */
export function takeOver(target: Target, id: string, type: string): SalesStatsRow | undefined {
  const row = storage.get<SalesStatsRow | ''>(keyOf(target))
  if (!row) return undefined
  const isSum = type === 'category' || type === 'brand'
  if (isSum) return !row.goods_id && `${type}_name` in row ? row : undefined
  if (target === 'goods' && !id) return row.unknown ? row : undefined
  return ((target === 'goods' ? row.goods_id : row.biz_id) ?? '') === id ? row : undefined
}
