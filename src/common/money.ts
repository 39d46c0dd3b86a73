import { Decimal } from 'decimal.js'

type Amount = number | string | null | undefined

const amount = (value: Amount): Decimal => new Decimal(Number(value ?? 0))

/** With three decimals, the last of which is left out when it is 0. */
const short = (value: Decimal): string => {
  const text = value.toFixed(3)
  return text.endsWith('0') ? value.toFixed(2) : text
}

/** Names the typed amount that is no number, such as "12,5": it would count 0. */
export function amountsFault(fields: readonly (readonly [label: string, typed: unknown])[]): string {
  const wrong = fields.find(([, typed]) => !Number.isFinite(Number(typed ?? 0)))
  return wrong ? `“${wrong[0]}”不是数字，请检查` : ''
}

/** "12.345" yuan are 1234.5 cents. */
export const yuan2cent = (yuan: Amount): number => Number(amount(yuan).times(100).toFixed(1))

/** 1234.5 cents are "12.345" yuan, 1230 are "12.30". */
export const cent2yuan = (cents: Amount): string => short(amount(cents).div(100))

/** Stands for a figure until it is known: a 0 would be believed. */
export const UNKNOWN = '--'
export const knownYuan = (cents: Amount): string => (cents === undefined ? UNKNOWN : cent2yuan(cents))

export const knownRate = (percent: number | undefined): string => (percent === undefined ? UNKNOWN : `${percent}%`)

/** 12.5 reads "12.50", 12.3456 reads "12.346". */
export function formatPrice(value: Amount, digits = 3): string {
  const text = Number(value ?? 0).toFixed(digits)
  return text.endsWith('0') ? Number(value ?? 0).toFixed(2) : text
}

/** Cut off, never rounded: 2.789 gives "2.78". */
export function toFixed(value: Amount, digits = 2): string {
  const number = Number(value ?? NaN)
  if (!Number.isFinite(number)) return '0'
  return new Decimal(number).toFixed(Math.max(0, Math.trunc(digits)), Decimal.ROUND_DOWN)
}

const NUMERALS = '零壹贰叁肆伍陆柒捌玖'
const PLACES = ['', '拾', '佰', '仟']
const GROUPS = ['元', '万', '亿']

function groupText(digits: string): string {
  const texts = [...digits].map((digit, index) => NUMERALS[Number(digit)] + PLACES[digits.length - 1 - index]!)
  while (texts.at(-1)?.startsWith('零')) texts.pop()
  return texts.join('') || '零'
}

/** An amount in the words of Chinese bookkeeping: 10010 is "壹万零壹拾元整". */
export function toBigMoney(yuan: Amount): string {
  const value = amount(yuan)
  const [whole = '0', decimals = ''] = value.abs().toFixed().split('.')
  let text = ['角', '分', '厘']
    .map((unit, index) => (Number(decimals[index] ?? 0) ? NUMERALS[Number(decimals[index])]! + unit : ''))
    .join('')
  text ||= '整'
  for (let group = 0, left = whole === '0' ? '' : whole; left && group < GROUPS.length; group++) {
    text = groupText(left.slice(-4)) + GROUPS[group] + text
    left = left.slice(0, -4)
  }
  text = text.replace(/(零[拾佰仟元万亿])*零元/, '元').replace(/(零[拾佰仟元万亿])+/g, '零')
  if (text === '整') text = '零元整'
  return (value.isNegative() && !value.isZero() ? '欠' : '') + text
}

/** Converts every field whose name ends in price, money or amount, in place. */
export function mapMoneyFields<T>(data: T, converter?: (value: any) => unknown): T {
  if (!converter || !data || typeof data !== 'object') return data
  if (Array.isArray(data)) {
    for (const item of data) mapMoneyFields(item, converter)
    return data
  }
  const record = data as Record<string, unknown>
  for (const key of Object.keys(record)) if (/(price|money|amount)$/.test(key)) record[key] = converter(record[key])
  return data
}
