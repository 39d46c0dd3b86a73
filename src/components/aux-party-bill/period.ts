import dayjs from 'dayjs'
import type { DateRange } from '@/common/dates'
import type { PickedDate } from '../au-picker/moments'

const dayOf = ({ year, month = '01', day = '01' }: PickedDate) => dayjs(`${year}-${month}-${day}`)

export const monthOf = (time: number): DateRange => ({
  startDay: dayjs(time).startOf('month').valueOf(),
  endDay: dayjs(time).endOf('month').valueOf(),
})

/** From one picked date to another; picked as months, the last one counts in full. Turned round, it is two days. */
export function rangeOf([from, to]: PickedDate[]): DateRange {
  const start = dayOf(from!).startOf('day')
  const end = dayOf(to!).endOf(to!.day ? 'day' : 'month')
  return { startDay: start.valueOf(), endDay: (end.isBefore(start) ? start.add(1, 'day').endOf('day') : end).valueOf() }
}
