/*
 * Checks how the end of a period becomes both an exclusive bound for documents and a last day for
 * reports, and which inputs count as a time or as no limit.
 */
import { expect, test } from 'vitest'
import { object } from './input.ts'
import { dates, daysOf, period } from './period.ts'

/**
 * The fixed offset makes these the same moments whatever time zone the machine is in.
 */
const at = (text: string) => new Date(`${text}+08:00`).getTime()

test.each([
  ['2027-01-31T23:59:59.999', '2027-02-01T00:00:00', 20270131],
  // Whoever names the next midnight means the day before it.
  ['2027-02-01T00:00:00', '2027-02-01T00:00:00', 20270131],
  ['2027-02-01T08:00:00', '2027-02-01T08:00:00.001', 20270201],
])('a period up to %s takes documents before %s and the day %i', (end, before, last) => {
  const period = { startDay: at('2027-01-01T00:00:00'), endDay: at(end) }
  expect(dates(period).parameters.beforeDay).toBe(at(before))
  expect(daysOf(period)).toEqual({ from: 20270101, to: last })
})

test('what is no time is refused, not taken for the year 1970', () => {
  const isTaken = (startDay: unknown) => object(period).safeParse({ startDay }).success
  // Missing, empty and 0 pass as no limit; a number passes as itself or as text.
  expect([undefined, '', 0, 1_800_000_000_000, '1800000000000'].filter(isTaken)).toHaveLength(5)
  expect([[], [1_800_000_000_000], true, {}, 'x'].filter(isTaken)).toEqual([])
})
