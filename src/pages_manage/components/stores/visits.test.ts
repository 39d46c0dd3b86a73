/*
 * Pins down wording and tone of visitWarning around its limits.
 */
import { expect, test } from 'vitest'
import { visitWarning } from './visits'

/**
 * Noon separates 11 hours ago, still today, from 13, already one midnight back.
 */
const now = new Date(2027, 5, 20, 12).getTime()

test.each([
  [11, '刚刚拜访', 'done'],
  [13, '1天前刚拜访', 'done'],
  [3.6 * 24, '4天前刚拜访', 'done'],
  [8.4 * 24, '8天未拜访', 'late'],
  [30.6 * 24, '31天未拜访', 'wait'],
  [61 * 24, '61天未拜访', 'alarm'],
  [undefined, '至今未拜访', 'alarm'],
])('a visit %s hours before noon reads %s', (hours, text, tone) =>
  expect(visitWarning(hours && now - hours * 3_600_000, now)).toEqual({ text, tone }),
)
