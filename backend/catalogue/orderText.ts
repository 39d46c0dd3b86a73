import type { OrderedGoods } from '../shared.ts'

type Line = Omit<OrderedGoods, 'goods_id'>

/** What people count goods in, also where the shop's own list lacks it. */
const COMMON_UNITS = [
  ...'箱件瓶罐听包袋盒桶提条支根个只双对套组打捆把台张片块枚粒斤吨卷板排筐盘份串壶坛',
  '公斤',
  '千克',
]

const DIGITS = '零一二三四五六七八九'
const NUMERALS = '零一二两三四五六七八九十百千半'
const NUMBER = String.raw`\d{1,7}(?:\.\d{1,3})?|[${NUMERALS}]{1,8}`
/** Longer parts are no goods. */
const LONGEST = 200

/** "两" is 2, "十二" 12, "一百二" 120 and "半" 0.5. */
function numberOf(text: string): number {
  if (/^\d/.test(text)) return Number(text)
  let [sum, digit, scale] = [0, 0, 1]
  for (const letter of text) {
    const next = { 十: 10, 百: 100, 千: 1000 }[letter]
    if (next) {
      sum += (digit || 1) * next
      scale = next / 10
      digit = 0
    } else if (letter === '半') sum += 0.5
    else if (letter === '零') scale = 1
    else digit = letter === '两' ? 2 : DIGITS.indexOf(letter)
  }
  return sum + digit * scale
}

/** "牛肉丸和鸡柳各5件" are two goods. */
const eachOf = (name: string): string[] =>
  name.endsWith('各') ? name.slice(0, -1).split(/(?<=.)[和跟与](?=.)/) : [name]

/**
 * Splits an order as it is pasted from a chat into goods, quantities and units: "可乐300ml 5箱" is 5 箱 of "可乐300ml".
 * Sizes such as "300ml" stay with the name, unless the shop itself counts in them.
 */
export function readOrder(order: string, ownUnits: string[] = []): Line[] {
  const units = [...new Set([...ownUnits, ...COMMON_UNITS])]
    .sort((one, other) => other.length - one.length)
    .map((unit) => unit.replace(/[^\w\u4e00-\u9fff]/g, String.raw`\$&`))
    .join('|')
  const counted = `(${NUMBER}) ?(${units})(半?)`
  const after = new RegExp(String.raw`^(.*?)(?: ?[*×:] ?|(?<![a-z]) ?x ?| ?)${counted}$`, 'i')
  const before = new RegExp(String.raw`^(?:再|要|来|拿){0,2} ?${counted}的? ?(.+)$`, 'i')
  const bare = /^(.+?)(?: | ?[*×] ?|(?<![a-z]) ?x ?)(\d{1,7}(?:\.\d{1,3})?)$/i
  // "可乐两箱 雪碧3瓶" are two, "大米 10斤 5袋" and "5箱 可乐" are one.
  const nextGoods = new RegExp(
    `(?<=[^\\d.${NUMERALS} ] ?(?:${NUMBER}) ?(?:${units})半?) (?!(?:${NUMBER}) ?(?:${units}))`,
    'i',
  )

  function read(text: string, whole = text): Line[] {
    const said = (name: string, number: string, unit = '', half = '') =>
      eachOf(name.trim()).map((name) => ({ text: whole, name, quantity: numberOf(number) + (half ? 0.5 : 0), unit }))
    if (text.length <= LONGEST) {
      const last = after.exec(text)
      if (last?.[1]) return said(last[1], last[2]!, last[3], last[4])
      const first = before.exec(text)
      if (first) return said(first[4]!, first[1]!, first[2], first[3])
      const number = bare.exec(text)
      if (number) return said(number[1]!, number[2]!)
      // "酱油3瓶(急)", but not "可乐(330ml)".
      const plain = text.replace(/ ?\([^()]*\)$/, '')
      const found = plain !== text && plain ? read(plain, text) : []
      if (found.some(({ quantity }) => quantity !== null)) return found
    }
    return [{ text: whole, name: text, quantity: null, unit: '' }]
  }

  return order
    .replace(/[①-⑳]/g, '\n')
    .normalize('NFKC')
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').replace(/^ ?\d{1,2} ?[.、)](?!\d)/, ''))
    .flatMap((line) => line.split(/[,;。、!]/))
    .flatMap((part) => (part.length <= LONGEST ? part.trim().split(nextGoods) : part))
    .map((part) => part.replace(/^[\s:]+|[\s:.]+$/g, ''))
    .filter(Boolean)
    .flatMap((part) => read(part))
}
