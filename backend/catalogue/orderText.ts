import type { OrderedGoods } from '../shared.ts'
import {
  CASES,
  CLOSING,
  COMMON_UNITS,
  EMOJI,
  JOINT,
  LIKE_A_COUNT,
  NUMBER,
  numberOf,
  OF_A_SIZE,
  OPENING,
  RANGE,
  VERBS,
  WEIGHTS,
} from './orderWords.ts'

type Line = Omit<OrderedGoods, 'goods_id'>

/** Longer parts are no goods. */
const LONGEST = 200

const isWeight = (unit: string) => WEIGHTS.includes(unit.toLowerCase())
const withoutOpening = (text: string) => text.replace(OPENING, '') || text

/** "牛肉丸和鸡柳各5件" are two goods. */
const eachOf = (name: string): string[] =>
  name.endsWith('各') ? name.slice(0, -1).split(/(?<=.)[和跟与+](?=.)/) : [name]

/**
 * Splits an order as it is pasted from a chat into goods, quantities and units: "可乐300ml 5箱" is 5 箱 of "可乐300ml".
 * Sizes such as "300ml" stay with the name, unless the shop itself counts in them.
 */
export function readOrder(order: string, ownUnits: string[] = []): Line[] {
  const units = [...new Set([...ownUnits, ...COMMON_UNITS])]
    .sort((one, other) => other.length - one.length)
    .map((unit) => unit.replace(/[^\w\u4e00-\u9fff]/g, String.raw`\$&`))
    .join('|')
  const counted = `((?:(?:${NUMBER}) ?${RANGE} ?)?(?:${NUMBER})) ?(${units})(半?)`
  const counts = new RegExp(counted, 'gi')
  const after = new RegExp(String.raw`^(.*?)(?: ?[*×:] ?|(?<![a-z]) ?x ?| ?)${counted}$`, 'i')
  const before = new RegExp(String.raw`^[${VERBS}]{0,2} ?${counted}的? ?(.+)$`, 'i')
  const bare = /^(.+?)(?: | ?[*×] ?|(?<![a-z]) ?x ?|(?<=各))(\d{1,7}(?:\.\d{1,3})?)$/i
  const each = new RegExp(`.各 ?(?:${NUMBER})`)
  // "珍珠米5公斤、玉米面5公斤各5袋" has sizes, "猪肉5斤、鸡蛋、鸭蛋各2箱" has none.
  const eachOfSize = new RegExp(String.raw`\d ?(?:${WEIGHTS.join('|')}) ?各 ?(?:${NUMBER})`, 'i')
  // "可乐5,200袋大米" are two goods.
  const thousands = new RegExp(
    String.raw`(?<![\d.,，])[1-9]\d{0,2}(?:[,，]\d{3})+(?= ?(?:${units})(?![a-z\u4e00-\u9fff])|$)`,
    'gim',
  )
  // "50只/包"
  const perUnit = new RegExp(String.raw`^/ ?(?:${units})(?![\u4e00-\u9fff])`, 'i')
  const particles = new RegExp(`(?<=${units})[吧哦啊呢哈呀啦了]{1,3}$`, 'i')
  const noName = new RegExp(`^[${VERBS} ]*$`)

  /** "可乐两箱 雪碧3瓶" and "可乐两箱雪碧3瓶" are two, "大米 10斤 5袋" and "5箱 可乐" are one. */
  function goodsOf(part: string): string[] {
    const found = [...part.matchAll(counts)]
    const last = found.at(-1)
    const endsCounted = last && last.index + last[0].length === part.length
    const isInWeight = last && isWeight(last[2]!)
    const goods: string[] = []
    let begin = 0
    for (const [place, count] of found.entries()) {
      const end = count.index + count[0].length
      const rest = part.slice(end)
      const next = found[place + 1]
      const isNamed = !noName.test(part.slice(begin, count.index).replace(OPENING, ''))
      const isFollowedByCount = next && /^ ?[零加又和送+]? ?$/.test(part.slice(end, next.index))
      if (!rest || !isNamed || isFollowedByCount) continue
      const isSize = isWeight(count[2]!) && !isInWeight
      const isApart = /^[ /+]/.test(rest) && !perUnit.test(rest) && !(isSize && eachOfSize.test(rest))
      const isGlued =
        endsCounted &&
        /^[\p{L}\d]/u.test(rest) &&
        !OF_A_SIZE.test(rest) &&
        !isSize &&
        !LIKE_A_COUNT.test(part.slice(Math.max(begin, count.index - 1), end + 2))
      if (!isApart && !isGlued) continue
      goods.push(part.slice(begin, end))
      begin = end + (JOINT.exec(rest)?.[0].length ?? 0)
    }
    return [...goods, part.slice(begin)]
  }

  function read(text: string, whole = text): Line[] {
    const said = (name: string, number: string, unit = '', half = '') => {
      const quantity = numberOf(number)
      return eachOf(name.trim()).map((name) => ({
        text: whole,
        name,
        quantity: quantity === null ? null : quantity + (half ? 0.5 : 0),
        unit,
      }))
    }
    if (text.length <= LONGEST) {
      const last = after.exec(text)
      if (last?.[1]) {
        const cases = after.exec(last[1].replace(/ ?[零加又和+]$/, ''))
        const isMore = cases?.[1] && CASES.includes(cases[3]!) && !CASES.includes(last[3]!) && !isWeight(last[3]!)
        if (isMore) return [cases, last].flatMap((count) => said(cases[1]!, count[2]!, count[3], count[4]))
        return said(last[1].replace(/(?<=.) ?再?[加要]$/, ''), last[2]!, last[3], last[4])
      }
      const first = before.exec(text)
      if (first) return said(first[4]!, first[1]!, first[2], first[3])
      const number = bare.exec(text)
      if (number) return said(number[1]!, number[2]!)
      // "酱油3瓶(急)", but not "可乐(330ml)".
      const plain = text.replace(/ ?\([^()]*\)$/, '')
      const found = plain !== text && plain ? read(plain, whole) : []
      if (found.some(({ quantity }) => quantity !== null)) return found
    }
    return [{ text: whole, name: text, quantity: null, unit: '' }]
  }

  /** In "牛肉丸、鸡柳各5件" the first has its quantity from the last. */
  function readList(list: string): Line[] {
    const lines: Line[] = []
    let shared: Line | undefined
    for (const part of list.split('、').reverse()) {
      const pieces = (part.length <= LONGEST ? goodsOf(part.trim()) : [part])
        .map((piece) => piece.replace(/^[\s:]+|[\s:.]+$/g, ''))
        .filter(Boolean)
      const found = pieces.flatMap((piece) => read(withoutOpening(piece), piece))
      const [first] = found
      if (!first) continue
      const isOpen = first.quantity === null && !first.unit
      const isSize = shared && isWeight(first.unit) && eachOfSize.test(shared.text)
      if (shared && found.length === 1 && (isOpen || isSize))
        found[0] = { ...shared, text: first.text, name: withoutOpening(first.text) }
      else shared = each.test(pieces[0]!) ? first : undefined
      lines.unshift(...found)
    }
    return lines
  }

  return order
    .replace(thousands, (number) => number.replace(/[,，]/g, ''))
    .replace(/[①-⑳]|\d\uFE0F?\u20E3/gu, '\n')
    .replace(EMOJI, ' ')
    .normalize('NFKC')
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').replace(/^ ?\d{1,2} ?[.、)](?!\d)/, ''))
    .flatMap((line) => line.split(/[,;。!]/))
    .map((list) => list.trim().replace(CLOSING, '').replace(particles, ''))
    .flatMap(readList)
}
