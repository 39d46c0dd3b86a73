import { z } from 'zod'
import { dayOf } from '../exact.ts'

const EIGHT_HOURS = 28_800_000
const DAY = 86_400_000
const LAST = 99_991_231

export interface Days {
  from: number
  to: number
}

/** The days of a period. The end belongs to it, except when it is the very start of a day. */
export function daysOf({ startDay, endDay }: { startDay: number; endDay: number }): Days {
  const isStart = (endDay + EIGHT_HOURS) % DAY === 0
  return { from: dayOf(startDay), to: endDay ? dayOf(isStart ? endDay - 1 : endDay) : LAST }
}

export type DateType = 'day' | 'month' | 'year'
export const dateType = z.enum(['day', 'month', 'year']).catch('day')

/** Days, months or years as one number each: 20270131, 202701, 2027. */
export const DATES: Record<DateType, string> = { day: 'day', month: 'day / 100', year: 'day / 10000' }

/** 20270131 reads "2027-01-31", 202701 "2027-01". */
export const dateText = (date: number | string): string =>
  String(date).replace(/^(\d{4})(\d{2})?(\d{2})?$/, (_, ...parts: (string | undefined)[]) =>
    parts.slice(0, 3).filter(Boolean).join('-'),
  )
