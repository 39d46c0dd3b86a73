import dayjs from 'dayjs'
import { getDateRange, type DateRange } from '@/common/dates'

/** A choice that a page hands in: what the request calls it, its words, and who lets the user choose. */
export interface FilterPicker {
  name: string
  label: string
  choose: string
  open(chosen: (choice: { name: string; value: string }) => unknown, current: string): unknown
}

export interface KeyType {
  name: string
  value: string
  placeholder: string
}

/** What a list is asked for; absent keys filter nothing. */
export interface ListFilter {
  settleState?: number[]
  startDay: number | ''
  endDay: number | ''
  dateType?: 'day' | 'month'
  /** The name of the chosen range: its days change while the list stands open. */
  period?: string
  keyword?: string
  keytype?: string
  /** Ids by the names of the pickers. */
  [picker: string]: unknown
}

export interface FilterChoices {
  /** "" for all dates, the name of a range, or "other" for the user's own. */
  dateType: string
  own: DateRange
  settleState: readonly number[]
  picked: Readonly<Record<string, { value: string }>>
  keyword: string
  keytype: string
}

const MONTH = 32 * 86_400_000

/** A named range is that of this moment: the popup may have been open since yesterday. */
export function toFilter({ dateType, own, settleState, picked, keyword, keytype }: FilterChoices): ListFilter {
  const range = dateType === 'other' ? own : getDateRange(dateType)
  const ids = Object.entries(picked).map(([name, { value }]) => [name, value])
  const texts = Object.entries({ ...Object.fromEntries(ids), keyword, keytype }).filter(([, text]) => text)
  return {
    ...Object.fromEntries(texts),
    ...(settleState.length && { settleState: [...settleState] }),
    startDay: range?.startDay ?? '',
    endDay: range?.endDay ?? '',
    ...(dateType && dateType !== 'other' && { period: dateType }),
    ...(range && { dateType: range.endDay - range.startDay > MONTH ? 'month' : 'day' }),
  }
}

interface Day {
  year: string
  month?: string
  day?: string
}
const dayOf = ({ year, month = '1', day = '1' }: Day) => dayjs(new Date(Number(year), Number(month) - 1, Number(day)))

/** Whole days from the first to the last; a last day before the first gives two days. */
export function ownRange(first: Day, last: Day): DateRange {
  const start = dayOf(first)
  const end = dayOf(last)
  return {
    startDay: start.valueOf(),
    endDay: (end.isBefore(start) ? start.add(1, 'day') : end).endOf('day').valueOf(),
  }
}
