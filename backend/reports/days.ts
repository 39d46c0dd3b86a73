/*
 * Lets reports group by day, month or year, with SQL for the grouping and readable text for the
 * result.
 */
import { z } from 'zod'

export type DateType = 'day' | 'month' | 'year'
/**
 * A missing or unknown value becomes 'day' instead of failing.
 */
export const dateType = z.enum(['day', 'month', 'year']).catch('day')

/** Days, months or years as one number each: 20270131, 202701, 2027. */
export const DATES: Record<DateType, string> = { day: 'day', month: 'day / 100', year: 'day / 10000' }

/** 20270131 reads "2027-01-31", 202701 "2027-01". */
export const dateText = (date: number | string): string =>
  String(date).replace(/^(\d{4})(\d{2})?(\d{2})?$/, (_, ...parts: (string | undefined)[]) =>
    parts.slice(0, 3).filter(Boolean).join('-'),
  )
