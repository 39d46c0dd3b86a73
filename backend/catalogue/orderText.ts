import type { OrderedGoods } from '../shared.ts'
import { goodsOf, isCase, isWeight, type Goods } from './orderPart.ts'
import { orderPieces } from './orderPieces.ts'
import { CLOSING, CORRECTED, DOUBT, EMOJI, STREET } from './orderWords.ts'

type Line = Omit<OrderedGoods, 'goods_id'>

/** What a shop knows of its goods. */
export interface OwnGoods {
  units?: string[]
  names?: string[]
  /** How many of the small unit the big one holds; 0 when nobody knows. */
  held?(name: string, big: string, small: string): number
}

/** Longer parts are no goods. */
const LONGEST = 600

const plain = (text: string) => text.normalize('NFKC').replace(/\s/g, '').toLowerCase()

/** In "牛肉丸、鸡柳各5件" the first has its quantity from the last. */
function shareEach(list: Goods[]): Goods[] {
  let shared: Goods | undefined
  const fromLast = list.reverse().flatMap((goods) => {
    const [size, more] = goods.counts
    // "珍珠米5公斤、玉米面5公斤各5袋" has sizes, "猪肉5斤、鸡蛋、鸭蛋各2箱" has none.
    const isSized = size && !more && isWeight(size) && shared && /\d ?(?:公?斤|千克|吨|kg)各$/i.test(shared.name)
    if (size && goods.name.endsWith('各')) {
      shared = goods
      const joined = goods.name.slice(0, -1).trim()
      const names = joined.split(/(?<=.)[和跟与+](?=.)/)
      const each = names.length > 1 ? names : joined.split(/ (?=[\u4e00-\u9fff])/)
      return each.reverse().map((name) => ({ ...goods, name }))
    }
    if (shared && (!size || isSized))
      return [{ ...goods, name: goods.name + (size?.text ?? ''), counts: shared.counts }]
    shared = undefined
    return [goods]
  })
  return fromLast.reverse()
}

/**
 * Splits an order as it is pasted from a chat into goods, quantities and units: "可乐300ml 5箱" is 5 箱 of "可乐300ml".
 *
 * 1. Counts in names, sizes, prices and sums are none of the order.
 * 2. A part that begins with a name has its counts behind the names; one that begins with a count has them before.
 * 3. Two counts for one goods are its size and its quantity, or boxes and a few loose pieces.
 * 4. What can be read in two ways, or is said with a doubt, has no quantity: the user knows.
 */
export function readOrder(order: string, { units = [], names: ownNames = [], held }: OwnGoods = {}): Line[] {
  const written = plain(order)
  // With thousands of goods most are ruled out by how they begin.
  const beginnings = new Set(Array.from(written, (_, place) => written.slice(place, place + 2)))
  const isWritten = (name: string) => beginnings.has(name.slice(0, 2)) && written.includes(name)
  const pieces = orderPieces(
    units,
    ownNames.map(plain).filter((name) => /\p{L}/u.test(name) && isWritten(name)),
  )

  function linesOf({ text, name, counts }: Goods): Line[] {
    const line = (quantity: number | null, unit: string) => ({ text, name, quantity, unit })
    // "5箱 45块" and "5箱 45" have a price.
    const hasCases = counts.some(isCase)
    const [count, loose, more] = counts.filter(
      ({ quantity, unit }) => counts.length === 1 || (unit !== '块' && (unit || !hasCases || quantity! < 10)),
    )
    if (!count) return [line(null, '')]
    if (!loose) {
      const [before = ''] = (!count.unit && pieces.unitBefore.exec(name)) || []
      name = name.slice(0, name.length - before.length)
      return [line(count.quantity, count.unit || before.trim())]
    }
    if (more || !isCase(count) || isCase(loose) || isWeight(loose) || !loose.unit) return [line(null, '')]
    // "5箱120瓶" says the same twice.
    const each = (loose.quantity ?? 0) / (count.quantity || 1)
    const inCase = held?.(name, count.unit, loose.unit) ?? 0
    if (each && each === inCase) return [line(count.quantity, count.unit)]
    const isLikelySame = !inCase && each >= 6 && Number.isInteger(each)
    return [line(count.quantity, count.unit), line(isLikelySame ? null : loose.quantity, loose.unit)]
  }

  let goods: Goods[] = []
  const unsure = (one: Goods): void => void (one.counts = one.counts.map((count) => ({ ...count, quantity: null })))

  /** Later words may say how many of earlier goods are meant, or that none are. */
  function add(one: Goods, isDoubtful: boolean): void {
    const name = one.name.replace(CORRECTED, '')
    const isCorrected = name !== one.name
    const isSame = (other: Goods) => (isCorrected || isDoubtful) && other.name === name
    const earlier = name ? goods.filter(isSame) : goods.slice(-1)
    if (isCorrected) goods = goods.filter((other) => !earlier.includes(other))
    one.name = name
    if (isDoubtful) [one, ...earlier].forEach(unsure)
    if (STREET.test(name)) unsure(one)
    if (!name && earlier[0]) earlier[0].counts = [...earlier[0].counts, ...one.counts]
    else if (isDoubtful && earlier[0] && !one.counts.length) return
    else if (/\p{L}/u.test(name) || one.counts.length) goods.push(one)
  }

  const sentences = order
    .replace(/[①-⑳]|\d\uFE0F?\u20E3/gu, '\n')
    .replace(EMOJI, ' ')
    .normalize('NFKC')
    .replace(pieces.thousands, (number) => number.replaceAll(',', ''))
    .replace(pieces.takenBack, '')
    .replace(pieces.inlineNumber, '\n')
    .split('\n')
    .map((line) => line.replace(/\s+/g, ' ').replace(/^ ?\d{1,2} ?[.、)](?!\d)/, ''))
    .flatMap((line) => line.split(pieces.separator))
  for (const sentence of sentences) {
    const parts = sentence.trim().replace(CLOSING, '').replace(pieces.particles, '').split(pieces.listing)
    const found = parts
      .map((part) => part.trim())
      .flatMap((part) =>
        part.length > LONGEST ? [{ text: part, name: part, counts: [] }] : goodsOf(part, pieces.piece),
      )
    for (const one of shareEach(found)) add(one, DOUBT.test(sentence))
  }
  return goods.flatMap(linesOf)
}
