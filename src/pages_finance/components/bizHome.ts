import { $hasPermission } from '@/app/authorize'
import { pages } from '@/host'
import type { Party } from '@/records/settle'
import { partyKind } from './parties'

/** Opens the page of a party; none for those who may not see it. */
export function bizHome({ biz_type, biz_id }: Party): (() => unknown) | undefined {
  const kind = partyKind(biz_type)
  return kind && $hasPermission(kind.right) ? () => pages.push(kind.stats + biz_id) : undefined
}
