import { expect, test } from 'vitest'
import { formatDate } from '@/common/dates'
import { monthOf, rangeOf } from './period'

const texts = ({ startDay, endDay }: { startDay: number; endDay: number }) =>
  [startDay, endDay].map((time) => formatDate(time))

test('a month runs to its last moment, also in a leap year', () =>
  expect(texts(monthOf(new Date(2028, 1, 10).getTime()))).toEqual(['2028-02-01 00:00:00', '2028-02-29 23:59:59']))

test.each([
  ['2027-03-05', '2027-03-10', '2027-03-05 00:00:00', '2027-03-10 23:59:59'],
  ['2027-03-10', '2027-03-05', '2027-03-10 00:00:00', '2027-03-11 23:59:59'],
  ['2027-01', '2027-02', '2027-01-01 00:00:00', '2027-02-28 23:59:59'],
])('from %s to %s', (from, to, start, end) => {
  const picked = [from, to].map((text) => {
    const [year, month, day] = text.split('-')
    return { year, month, day }
  })
  expect(texts(rangeOf(picked))).toEqual([start, end])
})
