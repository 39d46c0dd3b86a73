import type { OrderedGoods } from '../shared.ts'
import { goodsOf, isCase, isWeight, type Count, type Goods } from './orderPart.ts'
import { orderPieces } from './orderPieces.ts'
import { plainOrder, sameSigns } from './orderSigns.ts'
import { DOUBT, PACKS, STREET } from './orderWords.ts'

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

const plain = (text: string) => sameSigns(text).replace(/\s/g, '').toLowerCase()

const rank = (count: Count) => (isCase(count) ? 2 : PACKS.includes(count.unit) ? 1 : 0)

/** The goods of "可乐和雪碧" and "绿茶 红茶". */
function namesIn(joined: string): string[] {
  const names = joined.split(/(?<=.)[和跟与+](?=.)/)
  return names.length > 1 ? names : joined.split(/ (?=[\u4e00-\u9fff])/)
}

/**
 * Splits an order as it is pasted from a chat into goods, quantities and units: "可乐300ml 5箱" is 5 箱 of "可乐300ml".
 *
 * 1. Counts in names, sizes, prices and sums are none of the order.
 * 2. A part that begins with a name has its counts behind the names; one that begins with a count has them before.
 * 3. Two counts for one goods are its size and its quantity, or boxes and a few loose pieces.
 * 4. Later words correct earlier goods: "改成4箱" the last, "可乐改成4箱" those named, "都改成4箱" all.
 * 5. What can be read in two ways, or is said with a doubt, has no quantity: the user knows.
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
    if (more || rank(count) <= rank(loose) || isWeight(loose) || !loose.unit) return [line(null, '')]
    // "5箱120瓶" says the same twice.
    const each = (loose.quantity ?? 0) / (count.quantity || 1)
    const inCase = held?.(name, count.unit, loose.unit) ?? 0
    if (each && each === inCase) return [line(count.quantity, count.unit)]
    const isLikelySame = !inCase && each >= 6 && Number.isInteger(each)
    return [line(count.quantity, count.unit), line(isLikelySame ? null : loose.quantity, loose.unit)]
  }

  const goods: Goods[] = []
  const unsure = (one: Goods): void => void (one.counts = one.counts.map((count) => ({ ...count, quantity: null })))

  /** In "牛肉丸、鸡柳各5件" the first has its quantity from the last; a line "各5件" is about all before it. */
  function share(one: Goods, begun: number): void {
    const joined = one.name.slice(0, -1).trim()
    // "珍珠米5公斤、玉米面5公斤各5袋" has sizes, "猪肉5斤、鸡蛋、鸭蛋各2箱" has none.
    const isSized = /\d ?(?:公?斤|千克|吨|kg)$/i.test(joined)
    let place = goods.length
    for (; place > (joined ? begun : 0); place--) {
      const other = goods[place - 1]!
      const [size, more] = other.counts
      if (size && (more || !isSized || !isWeight(size))) break
      other.name += size?.text ?? ''
      other.counts = one.counts
    }
    if (joined) goods.push(...namesIn(joined).map((name) => ({ ...one, name })))
    else if (place === goods.length) goods.forEach(unsure)
  }

  /** The earlier goods that "可乐改成3箱" or "可乐不要了" is about, also where "可乐330ml" stands there; all for "". */
  function meantBy(name: string): Goods[] {
    const same = goods.filter((other) => other.name === name)
    const short = name.replaceAll(' ', '')
    const isAlike = (other: string) => other.includes(short) || short.includes(other)
    return same.length ? same : goods.filter((other) => isAlike(other.name.replaceAll(' ', '')))
  }

  function add(one: Goods, isDoubtful: boolean, begun: number): void {
    const name = one.name.replace(/^改成 | ?改成$/g, '')
    const isCorrected = name !== one.name
    const isOther = one.name.startsWith('改成 ')
    one.name = name
    if (isDoubtful || STREET.test(name)) unsure(one)
    if (name.endsWith('各') && one.counts.length && !isCorrected) return share(one, begun)
    one.name = name.replace(/(?<=.)各$/, '')
    const isAll = name === '各'
    const names = name.endsWith('各') ? namesIn(name.slice(0, -1).trim()) : [name]
    const isLater = isCorrected || isDoubtful
    const earlier = name ? names.filter(() => isLater).flatMap(meantBy) : goods.slice(-1)
    // "不对，雪碧5箱" takes back what was said before.
    if (isOther && !earlier.length) goods.slice(-1).forEach(unsure)
    for (const other of earlier)
      if (isDoubtful || (earlier.length > names.length && !isAll)) unsure(other)
      else if (!isCorrected) other.counts = [...other.counts, ...one.counts]
      else other.counts = one.counts.map((count) => ({ ...count, unit: count.unit || (other.counts[0]?.unit ?? '') }))
    const isNew = !earlier.length || (name && isDoubtful && one.counts.length)
    if (isNew && (/\p{L}/u.test(name) || one.counts.length)) goods.push(one)
  }

  const sentences = plainOrder(order)
    .replace(pieces.thousands, (number) => number.replaceAll(',', ''))
    .replace(pieces.corrected, '改成')
    .replace(pieces.replaced, '不要\n')
    .replace(pieces.wrong, '\n改成 ')
    .replace(pieces.inlineNumber, '\n')
    .split('\n')
    .flatMap((line) => line.split(pieces.separator))
    .filter((sentence) => sentence.trim())
  for (const sentence of sentences) {
    const parts = sentence.split(pieces.listing)
    const begun = goods.length
    const isDoubtful = DOUBT.test(sentence)
    for (const part of parts.map((part) => part.trim())) {
      const found = part.length > LONGEST ? [{ text: part, name: part, counts: [] }] : goodsOf(part, pieces.piece)
      for (const one of found) add(one, isDoubtful, begun)
    }
  }
  return goods.flatMap(linesOf)
}
