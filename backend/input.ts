import { z } from 'zod'

/**
 * Field types of requests. An object names every field that an action takes; all others are dropped, because the
 * phone sends whole records back. An absent or null field counts as "" or takes its default.
 */
const blank = (value: unknown) => (value === null || value === undefined ? '' : value)

/** An id, or "" for none. */
export const id = z.preprocess(blank, z.string().max(64))
export const text = (max: number) =>
  z.preprocess(
    (value) => (typeof value === 'number' ? String(value) : blank(value)),
    z.string().trim().max(max, `内容过长，最多${max}个字`),
  )
/** Cents with at most one decimal, or "" for an empty price. */
export const money = z.union([z.literal(''), z.number().refine(tenths, '金额格式有误')])
/** A quantity with up to three decimals. */
export const count = z.coerce
  .number()
  .refine((value) => Math.abs(value * 1000 - Math.round(value * 1000)) < 1e-6, '数字最多保留三位小数')
/** A quantity that may have been left empty. */
export const optionalCount = z.preprocess((value) => (blank(value) === '' ? undefined : value), count.optional())
export const time = z.coerce.number().int()
export const flag = z.preprocess((value) => value === true || value === 'true' || value === 1, z.boolean())
export const list = <T extends z.ZodType>(item: T, max = 5000) => z.array(item).max(max)
export const object = z.object
/** Which page of a list: the one after the row `lastId`, or counted off by its number. */
export const paging = {
  pageNo: z.coerce.number().int().min(1).default(1),
  pageSize: z.coerce.number().int().min(1).max(100).default(15),
  totalCount: z.coerce.number().default(0),
  lastId: id,
}
export const oneOf = z.enum
/** A record that is only kept and handed back. */
export const record = z.record(z.string(), z.unknown())
/** A number or short text that is only kept and handed back. */
export const kept = z.union([z.number(), z.string().max(100)]).optional()

function tenths(value: number): boolean {
  return Number.isFinite(value) && Math.abs(value * 10 - Math.round(value * 10)) < 1e-6
}
