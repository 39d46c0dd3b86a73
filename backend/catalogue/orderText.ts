import { setImmediate } from 'node:timers/promises'
import type { Database } from '../database/index.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { isAlike, type OrderedGoods } from '../shared.ts'

/** What goods are counted in. */
const UNITS = [
  ...['公斤', '千克', 'kg', '斤', '箱', '件', '瓶', '罐', '听', '包', '袋', '盒', '桶', '提', '条', '支', '根', '个'],
  ...['只', '双', '对', '套', '组', '打', '捆', '把', '台', '张', '片', '块', '枚', '粒', '卷', '板', '排', '筐'],
  ...['盘', '份', '串', '壶', '坛', '杯', '筒', '本', '扎', '顶', '棵', '朵', '扇', '节', '吨'],
].join('|')

/** How large goods are, which is part of their names: "可乐300ml", "大米 10斤". */
const MEASURES = ['ml', 'l', 'kg', 'g', '毫升', '升', '公斤', '千克', '克', '斤'].join('|')

/** With these a count is a correction, a return, or what somebody has. */
const TALK = [
  ...['退货', '不要', '不用', '不是', '不对', '取消', '还有', '还剩', '库存', '改成', '改为', '换成', '只要', '合计'],
]
/** At an end of a name these say the same: "退可乐", "可乐改", "可乐3到". Inside they are part of goods. */
const TALK_AT_ENDS = ['退', '改', '换', '剩', '各', '共', '到', '至', '或', '第']

const DIGITS = '一二三四五六七八九'
const NUMERALS = `${DIGITS}两十百千万零几半`
const NUMBER = String.raw`\d{1,6}(?:\.\d{1,3})?|[${NUMERALS}]{1,5}`

const COUNT = new RegExp(`(?<![\\d.${NUMERALS}])(?<count>${NUMBER}) ?(?<unit>${UNITS})(?<half>半?)$`, 'i')
const MEASURE = new RegExp(String.raw`(?<![\d.])\d{1,6}(?:\.\d{1,3})? ?(?:${MEASURES})(?![a-z])`, 'gi')
/** "可乐两箱雪碧" and "可乐 45元" */
const OTHER_COUNT = new RegExp(`(?:${NUMBER}) ?(?:${UNITS}|元)`, 'i')
/** A number that says nothing of the goods may be a price or another count; 7号电池 and A4纸 are names. */
const LOOSE_NUMBER = /\d(?![\d\p{L}])/u
const NAME = /^[\p{L}\d(](?:.*[\p{L})])?$/u

/** "5", "两", "十二" or "半"; nothing for what may be two numbers, as "两三" and the end of "统一两箱". */
function numberOf(text: string): number | undefined {
  if (/\d/.test(text)) return Number(text)
  if (text === '半') return 0.5
  if (text === '两') return 2
  const spoken = /^(?:([二三四五六七八九]?)十)?([一二三四五六七八九]?)$/.exec(text)
  const valueOf = (digit = '') => (digit ? DIGITS.indexOf(digit) + 1 : 0)
  return spoken ? (text.includes('十') ? 10 * (valueOf(spoken[1]) || 1) : 0) + valueOf(spoken[2]) : undefined
}

/** One part of an order: "雪碧 两箱半" is 2.5 箱 of 雪碧. What isn't plainly a name and its count stays as it stands. */
function lineOf(text: string): Omit<OrderedGoods, 'goods_id'> {
  const asWritten = { text, name: text, quantity: null, unit: '' }
  const plain = text.normalize('NFKC')
  const found = COUNT.exec(plain)
  if (!found) return asWritten
  const { count = '', unit = '', half } = found.groups!
  const name = plain.slice(0, found.index).trim()
  const quantity = numberOf(count)
  const rest = name.replace(MEASURE, '')
  const isName =
    NAME.test(name) &&
    !OTHER_COUNT.test(rest) &&
    !LOOSE_NUMBER.test(rest) &&
    !TALK.some((word) => name.includes(word)) &&
    !TALK_AT_ENDS.some((word) => name.startsWith(word) || name.endsWith(word))
  return isName && quantity ? { text, name, quantity: quantity + (half ? 0.5 : 0), unit } : asWritten
}

/** The lines of an order that was pasted from a chat or read from a photo. */
export const readOrder = (order: string): Omit<OrderedGoods, 'goods_id'>[] =>
  order
    .split(/[\n\r,，、;；。]/)
    .map((part) => part.trim())
    .filter(Boolean)
    .map(lineOf)

/** The only goods that a search finds for this name, or the only one that is called so. */
function goodsCalled(db: Database, company: string, name: string): string {
  const found = db.all<{ id: string; name: string }>(
    `select id, name from goods where company = :company and deleted = 0 and ${holds('find')}`,
    { company, ...soughtFor(name) },
  )
  const same = found.filter((goods) => isAlike(goods.name, name))
  const [only, other] = same[0] ? same : found
  return only && !other ? only.id : ''
}

/** Each line with the goods that it means, "" where that is open. */
export async function orderedGoods(db: Database, company: string, order: string): Promise<OrderedGoods[]> {
  const known = new Map<string, string>()
  const lines: OrderedGoods[] = []
  for (const line of readOrder(order)) {
    if (line.quantity !== null && !known.has(line.name)) {
      known.set(line.name, goodsCalled(db, company, line.name))
      // A long order asks a large catalogue a thousand times: others get their answers in between.
      await setImmediate()
    }
    lines.push({ ...line, goods_id: known.get(line.name) ?? '' })
  }
  return lines
}
