import type { OrderedGoods } from '../../shared.ts'
import { asWritten } from './asWritten.ts'
import { countsOf, goodsOf, type Goods } from './goodsOf.ts'
import { nextKind } from './kinds.ts'
import { isTalk } from './names.ts'
import { anyUnit, NUMBER, NUMERALS } from './numbers.ts'
import { orderList, unsure } from './orderList.ts'
import { pieceOf } from './pieces.ts'
import { quantitiesOf, type Unit } from './quantities.ts'
import { sentencesIn } from './sentences.ts'
import { shopWords } from './shopWords.ts'
import { sameSigns } from './signs.ts'

type Line = Omit<OrderedGoods, 'goods_id'>

/** What a shop knows of its goods. */
export interface OwnGoods {
  units?: string[]
  names?: string[]
  brands?: string[]
  /** In what a goods comes; nothing when nobody knows. */
  unitsOf?(name: string): Unit[]
  /** The goods that is meant by a name; "" when nobody knows. */
  find?(name: string): string
  /** All that this goods is called; "" when nobody knows. */
  fullName?(name: string): string
}

const HEADING = new RegExp(String.raw`^ *([^\s\d:]{2,8}) ?: ?(?![\d${NUMERALS}])`)
/** Below it stands what somebody doesn't order. */
const HAD = /库存|剩|^退|不要|里还?有/

/** Longer parts are no goods. */
const LONGEST = 600

/**
 * Splits an order as it is pasted from a chat into goods, quantities and units: "可乐300ml 5箱" is 5 箱 of "可乐300ml".
 *
 * 1. `sentences`: each adds goods or, by a sign, corrects those before it: "改成4箱" the last, "可乐改成4箱" those named.
 * 2. `pieces`: names and the counts between them. Sizes, prices, sums and what somebody has or had are no counts.
 * 3. `goodsOf`: who begins with a name has the counts behind the names; who begins with a count has them before.
 *    Where a count comes to no goods, or to those of another, none of that part has a quantity.
 * 4. `orderList`: what is ordered once all is said.
 *
 * What can be read in two ways, or is said with a doubt, has no quantity: the user knows.
 */
export function readOrder(order: string, own: OwnGoods = {}): Line[] {
  const { units = [], names = [], brands = [], unitsOf = () => [], find = () => '', fullName = () => '' } = own
  const shop = shopWords(order, names, brands, find)
  const unit = anyUnit(units)
  const piece = pieceOf(unit, shop)
  const counts = countsOf(unit, shop)
  const written = asWritten(order)

  const linesOf = ({ text, name, counts }: Goods): Line[] =>
    quantitiesOf(counts, () => unitsOf(name)).map((one) => ({
      text: text.split('\n').map(written).join(' '),
      name,
      ...one,
    }))

  /** "5箱 / 可乐 / 2箱 / 绿茶" on lines of their own, also below the name of who orders */
  function isCountedAbove(found: Goods[]): boolean {
    const told = found.filter(({ name, counts }) => name || counts.length)
    const place = told.findIndex(({ counts }) => counts.length)
    const last = told.at(-1)
    if (place < 0 || told[place]!.name) return false
    return (
      !place ||
      (!last!.counts.length && told[place - 1]!.text.endsWith(':') && shop.isBeside(told[place - 1]!.name, last!.name))
    )
  }

  /** What stands before a colon is about all of its line: "统一：绿茶3箱，冰红茶2箱" are no others' teas. */
  let heading = ''
  const said = sentencesIn(shop.clear(unit), unit, shop.found).map((sentence) => {
    const found = sentence.parts.flatMap((part) =>
      part.length > LONGEST ? { text: part, name: part, counts: [] } : goodsOf(part, piece, shop, counts),
    )
    const [, head = ''] = HEADING.exec(sentence.parts[0]!) ?? []
    if (head || sentence.isLine) heading = shop.plain(head)
    if (HAD.test(heading)) found.forEach(unsure)
    const isTheirs = (name: string) => shop.plain(fullName(name) || name).includes(heading)
    if (heading && shop.names.some((name) => name.startsWith(heading)))
      for (const one of found) if (one.name && !isTheirs(one.name)) one.name = heading + one.name
    return { ...sentence, found }
  })
  const isAbove = isCountedAbove(said.flatMap(({ found }) => found))
  const goods = orderList(isAbove ? said.reverse() : said, shop, fullName)
  // "已收到：红牛2箱", "红牛2箱的发票开一下"
  const isReport = new RegExp(
    `(?:[收到]货|对账):|收到(?:的|[^\\s,。!;了]*(?::|${NUMBER}))|${unit}(?:的发票|什么时候|已经?签收)`,
  ).test(sameSigns(order))
  // Where one count is above no goods the others may be shifted, too.
  if (isReport || (isAbove && goods.some(({ name }) => !name))) goods.forEach(unsure)
  const isOrdered = ({ name, counts: [count] }: Goods) =>
    count?.unit || count?.quantity || !isTalk(name) || (name[1] && shop.knows(name))
  const ordered = (isAbove ? goods.reverse() : goods).filter(isOrdered)
  for (const [place, one] of ordered.entries()) {
    const last = ordered[place - 1]
    if (last?.counts[0]?.text) one.name = nextKind(one.name, fullName(last.name) || last.name, shop)
  }
  return ordered.flatMap(linesOf)
}
