import { expect, test } from 'vitest'
import { visitWarning } from './visits'

const DAY = 86_400_000
const now = Date.now()

test.each([
  [10 / 24, '刚刚拜访', 'done'],
  [3.6, '4天前刚拜访', 'done'],
  [8.4, '8天未拜访', 'late'],
  [30.5, '31天未拜访', 'wait'],
  [61, '61天未拜访', 'alarm'],
  [undefined, '至今未拜访', 'alarm'],
])('a visit %s days ago reads %s', (days, text, tone) =>
  expect(visitWarning(days && now - days * DAY, now)).toEqual({ text, tone }),
)
