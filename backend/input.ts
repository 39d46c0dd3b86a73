import { z } from 'zod'
import { FILE_PREFIX } from './envelope.ts'

/**
 * Field types of requests. An object names every field that an action takes; all others are dropped, because the
 * phone sends whole records back. An absent or null field counts as "" or takes its default.
 */
const blank = (value: unknown) => (value === null || value === undefined ? '' : value)

/** An id, or "" for none. */
export const id = z.preprocess(blank, z.string().max(64))
/** The id that the phone has given to a new document. Sent again, it is known by that. */
export const givenId = z
  .string()
  .regex(/^[0-9a-f]{32}$/)
  .optional()
const UNSEEN = /[\s\u200b-\u200f\u2060\ufeff]/
/**
 * What is pasted may begin or end with signs that nobody sees, and a name of nothing else would leave an empty row. Sign by
 * sign from both ends: a pattern for the whole would try again at every blank in between, and hold up everybody else.
 */
function trimmed(value: string): string {
  let [from, to] = [0, value.length]
  while (from < to && UNSEEN.test(value[from]!)) from++
  while (to > from && UNSEEN.test(value[to - 1]!)) to--
  return value.slice(from, to)
}
export const text = (max: number) =>
  z.preprocess(
    (value) => (typeof value === 'string' ? trimmed(value) : typeof value === 'number' ? String(value) : blank(value)),
    z.string().max(max, `内容过长，最多${max}个字`),
  )
/** A phone number. A Chinese keyboard may type it wide, and then nobody could find or dial it. */
export const phone = text(50).transform((value) => value.normalize('NFKC'))
/** Ten thousand million yuan: more than any shop turns over, and exact in every sum. */
export const MOST_MONEY = 1e12
const MOST_COUNT = 1e9
/** The year 2100. */
const LATEST = 4_102_444_800_000

const isExact = (value: number, parts: number): boolean =>
  Math.abs(value * parts - Math.round(value * parts)) <= 1e-6 * Math.max(1, Math.abs(value))

/** Cents with at most one decimal. */
export const amount = z
  .number()
  .min(-MOST_MONEY, '金额过大')
  .max(MOST_MONEY, '金额过大')
  .refine((value) => isExact(value, 10), '金额格式有误')
/** The same, or "" for an empty price. */
export const money = z.unknown().transform((value, context): number | '' => {
  if (value === '') return ''
  const { success, data, error } = amount.safeParse(value)
  if (success) return data
  context.addIssue({ code: 'custom', message: error.issues[0]!.message })
  return z.NEVER
})
/** How much somebody may owe; "" and 0 set no limit. */
export const creditLimit = z
  .unknown()
  .refine((value): boolean => value !== null, '信用额度有误，请填写数字')
  .pipe(money)
  .refine((value) => !(Number(value) < 0), '额度不能小于零')
/** A quantity with up to three decimals. */
export const count = z.coerce
  .number()
  .min(-MOST_COUNT, '数字过大')
  .max(MOST_COUNT, '数字过大')
  .refine((value) => isExact(value, 1000), '数字最多保留三位小数')
/** A quantity that must not be missing: a calculation gone wrong arrives as null, and that is no count of 0. */
export const counted = z
  .unknown()
  .refine((value) => typeof value === 'number' || (typeof value === 'string' && value.trim()), '请填写数量')
  .pipe(count)
/** A quantity that may have been left empty. */
export const optionalCount = z.preprocess((value) => (blank(value) === '' ? undefined : value), count.optional())
export const time = z.coerce.number().int().min(-LATEST).max(LATEST)
/** The year 2000. What is before it was no date but an empty field, or a year in place of a time. */
const EARLIEST = 946_656_000_000
/** When something happened, as a document tells it. */
export const date = time.min(EARLIEST, '日期有误，请重新选择')
/** A place on earth, in degrees. */
export const place = { longitude: z.coerce.number().min(-180).max(180), latitude: z.coerce.number().min(-90).max(90) }
/** A draft may have been written when the server had another address. */
const FILE = /^(?:https?:\/\/[^/]+)?\/file\/(?=.)/
/** A picture that was uploaded here, or "" for none: an address elsewhere would tell that server who looks at it. */
export const picture = text(1000)
  .transform((address) => address.replace(FILE, FILE_PREFIX))
  .refine((address) => !address || address.startsWith(FILE_PREFIX), '图片有误，请重新上传')
/**
 * What a line of a document shows of its goods. A picture from elsewhere is left out, not refused: older documents that have
 * one can still be saved.
 */
export const shownGoods = { goods_img: picture.catch(''), goods_no: text(100) }
export const flag = z.preprocess((value) => value === true || value === 'true' || value === 1, z.boolean())
export const list = <T extends z.ZodType>(item: T, max = 5000) => z.array(item).max(max, `一次最多${max}条，请分开提交`)
export const object = z.object
/** Which page of a list: the one after the row `lastId`, or counted off by its number. */
export const paging = {
  pageNo: z.coerce.number().int().min(1).max(MOST_COUNT).default(1),
  pageSize: z.coerce.number().int().min(1).max(100).default(15),
  totalCount: z.coerce.number().min(0).max(MOST_COUNT).default(0),
  lastId: id,
}
/** One state or several; none asks for all. */
export const states = z.preprocess(
  (value) => (Array.isArray(value) ? value : typeof value === 'number' ? [value] : []),
  list(z.coerce.number().int(), 20),
)
export const oneOf = z.enum
/** A record that is only kept and handed back. */
const recordUpTo = (most: number) =>
  z.record(z.string(), z.unknown()).refine((value) => JSON.stringify(value).length <= most, '内容过多，请精简后再保存')
export const record = recordUpTo(100_000)
/** The same with all lines of a document. */
export const longRecord = recordUpTo(2_000_000)
/** A number or short text that is only kept and handed back. */
export const kept = z.union([z.number().min(-MOST_COUNT).max(MOST_COUNT), z.string().max(100)]).optional()
