import { z } from 'zod'
import { dayOf } from './exact.ts'
import { time } from './input.ts'

// As numbers an empty list is 0 and "true" is 1: the reply would be that to another question.
const isTime = (value: unknown): boolean => typeof value === 'number' || typeof value === 'string'
const limit = z.preprocess((value) => (!value ? 0 : isTime(value) ? value : NaN), time)
/** The days that a list or report asks for; a missing one sets no limit. */
export const period = { startDay: limit, endDay: limit }
export type Period = z.infer<z.ZodObject<typeof period>>

/** The first moment after a period. Its end belongs to it, except when that is the very start of a day. */
const after = (end: number): number => (dayOf(end) === dayOf(end - 1) ? end + 1 : end)

/** A period as a query asks documents for it. */
export function dates({ startDay, endDay }: Period) {
  const beforeDay = endDay && after(endDay)
  const limits = [startDay && 'orders_date >= :startDay', beforeDay && 'orders_date < :beforeDay']
  return { condition: limits.filter(Boolean).join(' and ') || 'true', parameters: { startDay, beforeDay } }
}

/** First and last day, 20270131. */
export interface Days {
  from: number
  to: number
}
const LAST = 99_991_231
export const daysOf = ({ startDay, endDay }: Period): Days => ({
  from: dayOf(startDay),
  to: endDay ? dayOf(after(endDay) - 1) : LAST,
})
