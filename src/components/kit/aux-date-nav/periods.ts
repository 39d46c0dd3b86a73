/*
 * Turns what a date picker returns into a range of timestamps and writes such a range as a label.
 * The unit decides how far both ends are widened, the granularity how much of the date is shown.
 */
import dayjs from 'dayjs'
import { constant } from '@/common/constant'
import { formatDate, type DateRange } from '@/common/dates'
import type { PickedDate } from '../au-picker/moments'

export type Period = (typeof constant.DATE_RANGES)[number]
export type PeriodName = Period['value']
export type Granularity = Period['dateType']

export const GRANULARITIES: { value: Granularity; name: string; format: string }[] = [
  { value: 'day', name: '按日', format: 'YYYY/MM/DD' },
  { value: 'week', name: '按周', format: 'YYYY/MM/DD' },
  { value: 'month', name: '按月', format: 'YYYY/MM' },
  { value: 'year', name: '按年', format: 'YYYY' },
]

/**
 * A pick by month or year lacks the smaller parts; "01" completes the text to a full date for
 * parsing.
 */
const dateOf = ({ year, month = '01', day = '01' }: PickedDate) => dayjs(`${year}-${month}-${day}`)

/** What was picked as whole days, months or years: "2027", "02" by month is the whole of February. */
export function pickedRange(picked: PickedDate | PickedDate[], unit: 'day' | 'month' | 'year'): DateRange {
  // A single pick serves as both ends, so one month gives that whole month.
  const [first, last = first] = [picked].flat()
  const start = dateOf(first!).startOf(unit)
  let end = dateOf(last!).endOf(unit)
  // Keeps the end from lying before the start: February 2027 to December 2026 by month ends on 28
  // February 2027.
  if (end.isBefore(start)) end = start.add(1, 'day').endOf(unit)
  return { startDay: start.valueOf(), endDay: end.valueOf() }
}

export function labelOf({ startDay, endDay }: DateRange, granularity: Granularity, both: boolean): string {
  const { format } = GRANULARITIES.find(({ value }) => value === granularity)!
  return (both ? [startDay, endDay] : [startDay]).map((time) => formatDate(time, format)).join('~')
}
