import dayjs from 'dayjs'

/** From the start of the first day to the end of the last, in ms. */
export interface DateRange {
  startDay: number
  endDay: number
}

const MOST_DAYS = 32 * 86_400_000
/** Statistics over more than 32 days are grouped by month. */
export const groupingOf = ({ startDay, endDay }: DateRange): 'day' | 'month' =>
  endDay - startDay > MOST_DAYS ? 'month' : 'day'

/** How many midnights have passed since: last night is 1 day ago, however late it was. */
export const daysSince = (time: number, now = Date.now()): number =>
  dayjs(now).startOf('day').diff(dayjs(time).startOf('day'), 'day')

/** The value in the given format, "" for an absent, zero or empty one. */
export const formatDate = (value: number | string | Date | null | undefined, format = 'YYYY-MM-DD HH:mm:ss'): string =>
  value ? dayjs(value).format(format) : ''

const whole = (day: dayjs.Dayjs, unit: 'day' | 'month' | 'year'): DateRange => ({
  startDay: day.startOf(unit).valueOf(),
  endDay: day.endOf(unit).valueOf(),
})

/** "2027/01/01 ~ 2027/01/31" */
export const periodText = ({ startDay, endDay }: DateRange): string =>
  [startDay, endDay].map((day) => formatDate(day, 'YYYY/MM/DD')).join(' ~ ')

const WHOLE = { day: 'YYYY/MM/DD', month: 'YYYY/MM', year: 'YYYY' } as const
/** As the period switch says it: a whole month is "2027/01", a whole year "2027"; others have both their days. */
export function shortPeriodText(range: DateRange): string {
  const isWhole = (unit: keyof typeof WHOLE) => {
    const { startDay, endDay } = whole(dayjs(range.startDay), unit)
    return startDay === range.startDay && endDay === range.endDay
  }
  const unit = (['day', 'month', 'year'] as const).find(isWhole)
  return unit ? formatDate(range.startDay, WHOLE[unit]) : periodText(range)
}

/** The named period around now; weeks run from Monday to Sunday. Other names have no range. */
export function getDateRange(name: string): DateRange | undefined {
  const now = dayjs()
  const monday = now.subtract((now.day() + 6) % 7, 'day').startOf('day')
  const week = (first: dayjs.Dayjs): DateRange => ({
    startDay: first.valueOf(),
    endDay: first.add(6, 'day').endOf('day').valueOf(),
  })
  switch (name) {
    case 'all': // reports read this as no limit
      return { startDay: 0, endDay: 0 }
    case 'today':
      return whole(now, 'day')
    case 'yesterday':
      return whole(now.subtract(1, 'day'), 'day')
    case 'currWeek':
      return week(monday)
    case 'prevWeek':
      return week(monday.subtract(7, 'day'))
    case 'currMonth':
      return whole(now, 'month')
    case 'prevMonth':
      return whole(now.subtract(1, 'month'), 'month')
    case 'currYear':
      return whole(now, 'year')
    case 'prevYear':
      return whole(now.subtract(1, 'year'), 'year')
  }
}

/** Which of these periods the days are just now; none for other days. */
export const periodName = <Name extends string>(
  { startDay, endDay }: { startDay?: unknown; endDay?: unknown },
  names: readonly Name[],
): Name | undefined =>
  names.find((name) => {
    const range = getDateRange(name)
    return range && range.startDay === startDay && range.endDay === endDay
  })

export interface Interval {
  date: string
  time: number
  simple: string
}

const FORMATS = { day: ['YYYY-MM-DD', 'M.DD'], month: ['YYYY-MM', 'YY/MM'], year: ['YYYY', 'YYYY'] } as const

/** The days, calendar months or years from start up to, but without, the end. */
export function getIntervals(start: number | string, end: number | string, unit: string = 'day'): Interval[] {
  const last = Number(end)
  if (Number(start) > last) throw new Error('参数错误')
  const size = unit === 'month' || unit === 'year' ? unit : 'day'
  const [date, simple] = FORMATS[size]
  const intervals: Interval[] = []
  let step = dayjs(Number(start))
  // From the 31st a month later would skip the short months.
  if (size !== 'day') step = step.startOf(size)
  for (; step.valueOf() < last; step = step.add(1, size)) {
    intervals.push({ date: step.format(date), time: step.valueOf(), simple: step.format(simple) })
  }
  return intervals
}

const REST_UNITS = [
  ['year', '年'],
  ['month', '月'],
  ['day', '天'],
  ['hour', '小时'],
] as const

/** The time left until then in its largest unit, "1.5年" or "12分钟"; 0 when it has come. */
export function getResidueTime(timestamp: number): string | 0 {
  const now = dayjs()
  const then = dayjs(timestamp)
  if (!now.isBefore(then)) return 0
  for (const [unit, text] of REST_UNITS) {
    const left = then.diff(now, unit, true)
    if (left >= 1) return Math.floor(left * 10) / 10 + text
  }
  return then.diff(now, 'minute') + '分钟'
}
