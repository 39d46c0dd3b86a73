import type { OrderedGoods } from '../shared.ts'
import { leadingWords } from './orderLead.ts'
import { orderList } from './orderList.ts'
import { goodsOf, isCase, isWeight, type Count, type Goods } from './orderPart.ts'
import { orderPieces } from './orderPieces.ts'
import { plainOrder, sameSigns } from './orderSigns.ts'
import { ASKED_FOR, DOUBT, OWN_BRANDS, PACKS } from './orderWords.ts'

type Line = Omit<OrderedGoods, 'goods_id'>

/** What a shop knows of its goods. */
export interface OwnGoods {
  units?: string[]
  names?: string[]
  /** In what a goods comes; nothing when nobody knows. */
  unitsOf?(name: string): { unit: string; scale: number }[]
}

/** Longer parts are no goods. */
const LONGEST = 600

const plain = (text: string) => sameSigns(text).replace(/\s/g, '').toLowerCase()

const rank = (count: Count) => (isCase(count) ? 2 : PACKS.includes(count.unit) ? 1 : 0)

/**
 * Splits an order as it is pasted from a chat into goods, quantities and units: "可乐300ml 5箱" is 5 箱 of "可乐300ml".
 *
 * 1. Counts in names, sizes, prices and sums are none of the order.
 * 2. A part that begins with a name has its counts behind the names; one that begins with a count has them before.
 *    What names none of the shop's goods before a count only leads to it: "张姐要5箱可乐". The same
 *    holds for lines of their own: "5箱 / 可乐 / 2箱 / 绿茶".
 * 3. Two counts for one goods are its size and its quantity, or boxes and a few loose pieces.
 * 4. Later words correct earlier goods: "改成4箱" the last, "可乐改成4箱" those named, "都改成4箱" all.
 * 5. What can be read in two ways, or is said with a doubt, has no quantity: the user knows.
 */
export function readOrder(
  order: string,
  { units = [], names: ownNames = [], unitsOf = () => [] }: OwnGoods = {},
): Line[] {
  const written = plain(order)
  // With thousands of goods most are ruled out by how they begin.
  const beginnings = new Set(Array.from(written, (_, place) => written.slice(place, place + 2)))
  const isWritten = (name: string) => beginnings.has(name.slice(0, 2)) && written.includes(name)
  const names = ownNames.map(plain)
  const isLeading = leadingWords(names)
  const brands = OWN_BRANDS.filter((brand) => names.some((name) => name.includes(brand)))
  const pieces = orderPieces(units, [...brands, ...names.filter((name) => /\p{L}/u.test(name) && isWritten(name))])

  function linesOf({ text, name, counts }: Goods): Line[] {
    const [, who, asked] = ASKED_FOR.exec(name) ?? []
    if (asked && isLeading(who!, asked)) name = asked
    const scales = () => new Map(unitsOf(name).map(({ unit, scale }) => [unit, scale]))
    /** "10kg×5袋" are five bags unless the shop has boxes of five. */
    const isPack = ({ quantity, unit, isTimes }: Count) => {
      if (!isTimes) return false
      const own = scales()
      return !own.size || [...own.values()].includes(quantity! * (own.get(unit) ?? 1))
    }
    const line = (quantity: number | null, unit: string) => ({ text, name, quantity, unit })
    // "5箱 45块" and "5箱 45" have a price.
    const hasCases = counts.some(isCase)
    const [count, loose, more] = counts
      .filter(({ quantity, unit }) => counts.length === 1 || (unit !== '块' && (unit || !hasCases || quantity! < 10)))
      .map((count) => (isPack(count) ? { ...count, quantity: null } : count))
    if (!count) return [line(null, '')]
    if (!loose) {
      const [before = ''] = (!count.unit && pieces.unitBefore.exec(name)) || []
      name = name.slice(0, name.length - before.length)
      return [line(count.quantity, count.unit || before.trim())]
    }
    if (more || rank(count) <= rank(loose) || isWeight(loose) || !loose.unit) return [line(null, '')]
    // "5箱120瓶" says the same twice.
    const each = (loose.quantity ?? 0) / (count.quantity || 1)
    const own = scales()
    const inCase = own.get(count.unit)! / own.get(loose.unit)! || 0
    if (each && each === inCase && !loose.isMore) return [line(count.quantity, count.unit)]
    const isLikelySame = !loose.isMore && !inCase && each >= 6 && Number.isInteger(each)
    return [line(count.quantity, count.unit), line(isLikelySame ? null : loose.quantity, loose.unit)]
  }

  const sentences = pieces.corrections
    .reduce((text, [pattern, sign]) => text.replace(pattern, sign), plainOrder(order))
    .replace(pieces.thousands, (number) => number.replaceAll(',', ''))
    .replace(pieces.inlineNumber, '\n')
    .split('\n')
    .flatMap((line) => line.split(pieces.separator))
    .filter((sentence) => sentence.trim())

  /** "5箱 / 可乐 / 2箱 / 绿茶" on lines of their own, also below the name of who orders */
  function isCountedAbove(found: Goods[]): boolean {
    const told = found.filter(({ name, counts }) => name || counts.length)
    const place = told.findIndex(({ counts }) => counts.length)
    const last = told.at(-1)
    if (place < 0 || told[place]!.name) return false
    return !place || (!last!.counts.length && isLeading(told[place - 1]!.name, last!.name))
  }

  const said = sentences.map((sentence) => {
    const [, sign = '', text = ''] = /^ *([→⇢]?)(.*)/.exec(sentence)!
    const found = text
      .split(pieces.listing)
      .map((part) => part.trim())
      .flatMap((part) =>
        part.length > LONGEST ? { text: part, name: part, counts: [] } : goodsOf(part, pieces.piece, isLeading),
      )
    return {
      isDoubtful: DOUBT.test(sentence),
      isOther: sign === '→',
      found: found.map((one) => ({ ...one, sign: sign || /[→⇢]/.exec(one.text)?.[0] })),
    }
  })
  const { goods, add, all } = orderList(isCountedAbove(said.flatMap(({ found }) => found)))
  for (const { found, ...how } of said) {
    const begun = goods.length
    for (const one of found) add(one, { ...how, begun })
  }
  return all().flatMap(linesOf)
}
