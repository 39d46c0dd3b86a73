import dayjs from 'dayjs'

export const UNITS = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const
export type Unit = (typeof UNITS)[number]

/** Date and time as the wheels hold them; months count from 1. */
export type Moment = Record<Unit, number>

/** A confirmed date: "2027", "01", "31"; `timestamp` in seconds. */
export type PickedDate = { [U in Unit]?: string } & { timestamp?: number }

const MARKS: Record<Unit, string> = { year: '年', month: '月', day: '日', hour: '时', minute: '分', second: '秒' }

/** Reads "2027-01-31" or "08:30"; what is missing or cannot be read is now. */
export function readMoment(text = ''): Moment {
  let when = dayjs(text || undefined)
  if (!when.isValid()) when = dayjs(`${dayjs().format('YYYY-MM-DD')} ${text}`)
  if (!when.isValid()) when = dayjs()
  return {
    year: when.year(),
    month: when.month() + 1,
    day: when.date(),
    hour: when.hour(),
    minute: when.minute(),
    second: when.second(),
  }
}

const daysIn = ({ year, month }: Moment): number => new Date(year, month, 0).getDate()

/** First and last value of a wheel. */
function span(unit: Unit, moment: Moment, years: readonly [number, number]): [number, number] {
  if (unit === 'year') return [years[0], Math.max(...years)]
  if (unit === 'month') return [1, 12]
  if (unit === 'day') return [1, daysIn(moment)]
  return [0, unit === 'hour' ? 23 : 59]
}

const lists = new Map<string, string[]>()

/** The texts of one wheel. The same span gives the same list, so that the wheel is not drawn anew. */
export function wheelTexts(unit: Unit, moment: Moment, years: readonly [number, number], marked: boolean): string[] {
  const [first, last] = span(unit, moment, years)
  const mark = marked ? MARKS[unit] : ''
  const key = `${first}-${last}${mark}`
  const list =
    lists.get(key) ??
    Array.from({ length: last - first + 1 }, (_, index) => String(first + index).padStart(2, '0') + mark)
  lists.set(key, list)
  return list
}

/** Where the wheels of these units stand. */
export const positionsOf = (moment: Moment, units: readonly Unit[], years: readonly [number, number]): number[] =>
  units.map((unit) => moment[unit] - span(unit, moment, years)[0])

/** Moves values that a wheel does not have onto it: the 31st of a shorter month becomes its last day. */
export function fit(moment: Moment, units: readonly Unit[], years: readonly [number, number]): Moment {
  const fitted = { ...moment }
  for (const unit of new Set([...units, 'day'] as const)) {
    const [first, last] = span(unit, fitted, years)
    fitted[unit] = Math.min(Math.max(fitted[unit], first), last)
  }
  return fitted
}

/** The moment after the wheels were turned to these positions. */
export function turn(
  moment: Moment,
  positions: readonly number[],
  units: readonly Unit[],
  years: readonly [number, number],
): Moment {
  const turned = { ...moment }
  for (const [wheel, unit] of units.entries()) turned[unit] = span(unit, moment, years)[0] + (positions[wheel] ?? 0)
  return fit(turned, units, years)
}

export function toPicked(moment: Moment, units: readonly Unit[], withTimestamp: boolean): PickedDate {
  const picked: PickedDate = {}
  for (const unit of units) picked[unit] = String(moment[unit]).padStart(2, '0')
  if (withTimestamp) {
    const { year, month, day, hour, minute, second } = moment
    picked.timestamp = Math.floor(new Date(year, month - 1, day, hour, minute, second).getTime() / 1000)
  }
  return picked
}
