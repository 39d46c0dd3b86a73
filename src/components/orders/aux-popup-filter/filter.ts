import dayjs from 'dayjs'
import { getDateRange, periodName, type DateRange } from '@/common/dates'

/** A choice that a page hands in: what the request calls it, its words, and who lets the user choose. */
export interface FilterPicker {
  name: string
  label: string
  choose: string
  open(chosen: (choice: { name: string; value: string }) => unknown, current: string): unknown
  /** Links to a list know ids alone. */
  nameOf?(id: string): Promise<string>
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
  /** What a link has asked for and the popup has no choice for. */
  others?: object
}

export const DATES = [
  ['全部', ''],
  ['今日', 'today'],
  ['昨日', 'yesterday'],
  ['本周', 'currWeek'],
  ['本月', 'currMonth'],
  ['上月', 'prevMonth'],
  ['本年', 'currYear'],
] as const
const NAMED = DATES.map(([, name]) => name)

/** The choices that stand for a filter in force, so that what is chosen next adds to it. */
export function choicesOf(filter: Partial<ListFilter>, pickers: readonly FilterPicker[]) {
  const { settleState, startDay, endDay, dateType: _, period = '', keyword = '', keytype = '', ...rest } = filter
  const names = new Set(pickers.map(({ name }) => name))
  const entries = Object.entries(rest).filter(([, value]) => value)
  const named = NAMED.find((name) => name === period) || periodName({ startDay, endDay }, NAMED)
  return {
    dateType: named || (startDay && endDay ? 'other' : ''),
    own: startDay && endDay ? { startDay, endDay } : undefined,
    settleState: Array.isArray(settleState) ? settleState : [],
    ids: Object.fromEntries(entries.filter(([name]) => names.has(name)).map(([name, id]) => [name, String(id)])),
    keyword,
    keytype,
    others: Object.fromEntries(entries.filter(([name]) => !names.has(name))),
  }
}

const MONTH = 32 * 86_400_000

/** A named range is that of this moment: the popup may have been open since yesterday. */
export function toFilter({ dateType, own, settleState, picked, keyword, keytype, others }: FilterChoices): ListFilter {
  const range = dateType === 'other' ? own : getDateRange(dateType)
  const ids = Object.entries(picked).map(([name, { value }]) => [name, value])
  const texts = Object.entries({ ...Object.fromEntries(ids), keyword, keytype }).filter(([, text]) => text)
  return {
    ...others,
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
