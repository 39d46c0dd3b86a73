/*
 * Exercises the arithmetic between moments and wheel positions, with the clock frozen because
 * unreadable text falls back to now. A position is an offset from the first value of its wheel, so
 * the cases pass through `turn` or `fit` to see days and years pulled back into range.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fit, positionsOf, readMoment, toPicked, turn, wheelTexts, type Unit } from './moments'

const YEARS = [2020, 2030] as const
const DATE: Unit[] = ['year', 'month', 'day']

// Months count from 0 here, so this is 31 May; a 31st also shows up any mistake with shorter
// months.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2027, 4, 31, 9, 5, 7) }))
afterEach(() => void vi.useRealTimers())

// With years from 2020, [4, 1, 30] means 2024, February and the 31st, which is cut to the 29th.
test.each([
  ['2024-01-31', [4, 1, 30], '2024-02-29'],
  ['2023-01-31', [3, 1, 30], '2023-02-28'],
  ['2024-02-29', [5, 1, 28], '2025-02-28'],
  ['2024-01-31', [4, 2, 30], '2024-03-31'],
])('%s turned to %o is %s', (from, positions, to) => {
  const { year, month, day } = toPicked(turn(readMoment(from), positions, DATE, YEARS), DATE, false)
  expect(`${year}-${month}-${day}`).toBe(to)
})

test('the result has the chosen fields, and seconds for the whole moment', () => {
  expect(toPicked(readMoment('2024-01-05'), ['year', 'month'], false)).toEqual({ year: '2024', month: '01' })
  const { timestamp } = toPicked(readMoment('2024-01-05 08:30'), ['day'], true)
  expect(timestamp).toBe(new Date(2024, 0, 5, 8, 30).getTime() / 1000)
})

// Position 1 is February while the day stays 31; unless it is cut to 28, `Date` would roll over
// into March.
test('a month without a wheel for its days never runs over into the next', () => {
  const picked = toPicked(turn(readMoment('2027-05-31'), [7, 1], ['year', 'month'], YEARS), ['year', 'month'], true)
  expect(new Date(picked.timestamp! * 1000).getMonth()).toBe(1)
})

test('what cannot be read is now; what no wheel has is the nearest that it has', () => {
  expect(readMoment('soon')).toEqual({ year: 2027, month: 5, day: 31, hour: 9, minute: 5, second: 7 })
  expect(readMoment('08:30')).toMatchObject({ day: 31, hour: 8, minute: 30 })
  const old = fit(readMoment('1999-12-24'), DATE, YEARS)
  expect([old.year, ...positionsOf(old, DATE, YEARS)]).toEqual([2020, 0, 11, 23])
  // An end before the start counts as the start, which leaves one year instead of an empty wheel.
  expect(wheelTexts('year', old, [2020, 2019], true)).toEqual(['2020年'])
})
