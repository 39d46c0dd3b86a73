/*
 * Checks ranges, intervals, remaining time and period labels against dates where calendars are
 * awkward: short months, turns of the year and Sundays. What depends on the present runs on a
 * clock that each case sets and `afterEach` gives back.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { formatDate, getDateRange, getIntervals, getResidueTime, shortPeriodText } from './dates'

afterEach(() => void vi.useRealTimers())
/**
 * A date with a time but no zone is read as local time, which is also what the ranges are cut by.
 */
const at = (text: string) => new Date(text).getTime()

test.each([
  ['2026-03-01T10:00', 'currWeek', '02-23 00:00', '03-01 23:59'], // a Sunday ends its week
  ['2026-03-02T10:00', 'currWeek', '03-02 00:00', '03-08 23:59'],
  ['2026-03-02T10:00', 'prevWeek', '02-23 00:00', '03-01 23:59'],
  ['2026-03-31T10:00', 'prevMonth', '02-01 00:00', '02-28 23:59'],
  ['2026-01-01T00:00', 'yesterday', '12-31 00:00', '12-31 23:59'],
  ['2026-01-01T00:00', 'prevYear', '01-01 00:00', '12-31 23:59'],
])('at %s, %s runs from %s to %s', (now, name, start, end) => {
  // `getDateRange` reads the clock itself, so it must be set before the call.
  vi.useFakeTimers({ now: at(now) })
  const range = getDateRange(name)!
  expect([range.startDay, range.endDay].map((time) => formatDate(time, 'MM-DD HH:mm'))).toEqual([start, end])
})

test('days end before the end; months are those of the calendar', () => {
  const days = (end: string) => getIntervals(at('2026-01-01T00:00'), at(end)).map(({ simple }) => simple)
  // The end is left out: midnight of the 31st stops at the 30th, while a millisecond before the
  // next midnight still counts the 31st.
  expect(days('2026-01-31T00:00').at(-1)).toBe('1.30')
  expect(days('2026-01-31T23:59:59.999')).toHaveLength(31)
  // Steps start from 1 January, not the 15th, so 1 March still lies before the end.
  const months = getIntervals(at('2026-01-15T00:00'), at('2026-03-05T00:00'), 'month')
  expect(months.map(({ date }) => date)).toEqual(['2026-01', '2026-02', '2026-03'])
  const years = getIntervals(at('2025-06-30T00:00'), at('2027-01-01T12:00'), 'year')
  expect(years.map(({ date }) => date)).toEqual(['2025', '2026', '2027'])
  expect(() => getIntervals(2, 1)).toThrow('参数错误')
})

// Tenths are cut, not rounded: 18 months and a day are a little over 1.5 years. Below an hour only
// full minutes count, so 30 seconds give 0.
test.each([
  ['2027-07-02T00:00', '1.5年'],
  ['2026-04-01T00:00', '3月'],
  ['2026-01-01T02:30', '2.5小时'],
  ['2026-01-01T00:00:30', '0分钟'],
  ['2025-12-31T00:00', 0],
])('until %s there is %s left', (then, left) => {
  vi.useFakeTimers({ now: at('2026-01-01T00:00') })
  expect(getResidueTime(at(then))).toBe(left)
})

test.each([
  ['2026-12-05', '2026-12-05', '2026/12/05'],
  ['2026-12-01', '2026-12-31', '2026/12'],
  ['2026-01-01', '2026-12-31', '2026'],
  ['2026-12-01', '2026-12-30', '2026/12/01 ~ 2026/12/30'],
])('%s to %s reads %s', (first, last, text) =>
  expect(shortPeriodText({ startDay: at(`${first}T00:00`), endDay: at(`${last}T23:59:59.999`) })).toBe(text),
)
