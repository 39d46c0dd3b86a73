/*
 * Checks that picked dates grow into whole periods, from the first millisecond of the start to the
 * last of the end, and that these are grouped and labelled accordingly.
 */
import { expect, test } from 'vitest'
import { formatDate, groupingOf } from '@/common/dates'
import { labelOf, pickedRange } from './periods'

/**
 * A shorter text leaves the later parts undefined, which lets the defaults for month and day
 * apply.
 */
const day = (text: string) => {
  const [year, month, day] = text.split('-')
  return { year, month, day }
}

// The last two rows pick an end before the start: the end then comes from the day after the start,
// so 31 January runs to 1 February.
test.each([
  [day('2024-02-29'), 'day', '2024-02-29 ~ 2024-02-29'],
  [day('2024-02'), 'month', '2024-02-01 ~ 2024-02-29'],
  [day('2024'), 'year', '2024-01-01 ~ 2024-12-31'],
  [[day('2026-12-31'), day('2027-01-01')], 'day', '2026-12-31 ~ 2027-01-01'],
  [[day('2026-12'), day('2027-02')], 'month', '2026-12-01 ~ 2027-02-28'],
  [[day('2027-01-31'), day('2027-01-01')], 'day', '2027-01-31 ~ 2027-02-01'],
  [[day('2027-02'), day('2026-12')], 'month', '2027-02-01 ~ 2027-02-28'],
] as const)('%o by %s is %s', (picked, unit, period) => {
  const { startDay, endDay } = pickedRange(picked as Parameters<typeof pickedRange>[0], unit)
  expect(`${formatDate(startDay, 'YYYY-MM-DD')} ~ ${formatDate(endDay, 'YYYY-MM-DD')}`).toBe(period)
  expect(formatDate(endDay, 'HH:mm:ss.SSS')).toBe('23:59:59.999')
})

// Both ends count: 32 days are still grouped by day, 33 by month.
test.each([
  ['2027-01-01', '2027-02-01', 'day'],
  ['2027-01-01', '2027-02-02', 'month'],
])('from %s to %s is grouped by %s', (start, end, grouping) =>
  expect(groupingOf(pickedRange([day(start), day(end)], 'day'))).toBe(grouping),
)

test('a period reads by its start, or by both ends', () => {
  const range = pickedRange([day('2026-12'), day('2027-01')], 'month')
  expect([labelOf(range, 'month', false), labelOf(range, 'month', true)]).toEqual(['2026/12', '2026/12~2027/01'])
})
