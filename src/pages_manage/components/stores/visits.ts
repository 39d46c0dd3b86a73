import { daysSince } from '@/common/dates'

/** How pressing a visit is, as the colour says it. */
export type VisitTone = 'alarm' | 'wait' | 'late' | 'done'

/** Tells how long ago a customer was visited: 8 midnights ago reads "8天未拜访". */
export function visitWarning(lastVisit: number | undefined, now = Date.now()): { text: string; tone: VisitTone } {
  if (!lastVisit) return { text: '至今未拜访', tone: 'alarm' }
  const days = daysSince(lastVisit, now)
  if (days < 1) return { text: '刚刚拜访', tone: 'done' }
  if (days <= 7) return { text: `${days}天前刚拜访`, tone: 'done' }
  return { text: `${days}天未拜访`, tone: days > 60 ? 'alarm' : days > 30 ? 'wait' : 'late' }
}
