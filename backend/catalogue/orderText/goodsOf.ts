import { kindOf } from './kinds.ts'
import { JOINT, nameIn } from './names.ts'
import { anyOf, HAN, isWeight, MEASURES, NUMBER, NUMERALS, WEIGHTS } from './numbers.ts'
import { BEFORE, BRANDS, cut, piecesIn, type Count } from './pieces.ts'
import type { ShopWords } from './shopWords.ts'

export interface Goods {
  text: string
  name: string
  counts: Count[]
}

/** "可乐2箱500ml" */
const SIZE = new RegExp(String.raw`^[ -]*(\d[\d.]* ?(?:${MEASURES}))(?![a-z])[的装]?(.*)$`, 'i')

/** "上次的可乐5箱", but "上次的可乐再来5箱" */
const EARLIER = /^ ?(?:上[次回周]|之前|[昨前]天)的?(?!.*(?:再|[要来加]个?$)|那|忘|漏|[没少]送?)/
/** "可乐5箱还没卖完" */
const SOLD = /^ ?[还都已经刚也就]{0,3}没?[卖用喝吃]完了?/

/** Between the goods of "可乐5箱 雪碧3箱" and "5箱可乐+3箱雪碧", but not in "订书钉23/13" */
const LISTING = / ?(?!(?<=\d)\/\d)[+/] ?(?=[\d\p{L}]{2})| /u
const DIGIT = new RegExp(`[\\d${NUMERALS}]`, 'g')

/** Whoever asks is no goods: "各5箱" behind him is not about him. */
const OPEN: Count = { text: '', quantity: null, unit: '' }

/** "抽纸 维达" for "抽纸维达" */
function withKind(name: string, { find }: ShopWords): string {
  if (!/^\p{Script=Han}{4,12}$/u.test(name) || find(name)) return name
  const ways = Array.from(name.slice(3), (_, place) => `${name.slice(0, place + 2)} ${name.slice(place + 2)}`)
  return ways.find((each) => find(each)) ?? name
}

/**
 * The counts that anybody sees in a text, however `piece` reads it. Weights and what a pack holds may be part of a name, and
 * notes and sums say more of a count before them.
 */
export function countsOf(unit: string, { found }: ShopWords): RegExp {
  const names = anyOf([...BRANDS, ...found])
  const count = `${NUMBER} ?(?!两|${WEIGHTS.join('|')}|块)${unit}半?`
  const told = String.raw`(?:[共计=]|${BEFORE}) ?${count}|(?<=${unit} ?)(?:× ?${count}|\([^()]*\))`
  return new RegExp(
    String.raw`(?:${names})(?!(?<=\d)\d)|${told}|(?<![\d.])(?<count>${count})(?!装|套| ?/ ?${unit}(?![${HAN}]))`,
    'gi',
  )
}

/**
 * The goods of one part of an order. Each count in it must have come to one goods: where one is lost, or has melted into the
 * name of the next goods, all of them come back without quantities.
 */
export function goodsOf(part: string, piece: RegExp, shop: ShopWords, counts: RegExp): Goods[] {
  const countsIn = (text: string) =>
    Array.from(text.matchAll(counts))
      .filter(({ groups }) => groups!.count)
      .map(({ 0: { length }, index }) => ({ at: index, end: index + length }))
  const isMelted = ({ text, name, counts: [count] }: Goods) =>
    count?.quantity != null &&
    (/\p{Script=Han}\d \p{Script=Han}{2}/u.test(name) || // "铁钉2 水桶1"
      countsIn(text).some(({ at, end }, place, { [place + 1]: next }) => {
        const between = next ? text.slice(end, next.at) : ''
        const name = nameIn(between)
        // "5米卷尺2把"
        return !/[→⇢]/.test(between) && /\p{Script=Han}{2}/u.test(name) && !shop.knows(name + text.slice(at, end))
      }))

  const found = read(part, piece, shop, counts)
  const rest = found.reduce((rest, { text }) => rest.replace(text, () => text.replace(DIGIT, ' ')), part)
  if (!countsIn(rest)[0] && !found.some(isMelted)) return found
  const all = countsIn(part)
  const isBefore = !nameIn(part.slice(0, all[0]?.at))
  const cuts = [0, ...all.map(({ at, end }) => (isBefore ? at : end)), part.length]
  const open: Goods[] = []
  for (const [place, at] of cuts.entries()) {
    const text = part.slice(at, cuts[place + 1])
    const name = nameIn(text.replace(counts, (...found) => (found.at(-1).count ? ' ' : found[0])))
    if (name) open.push(...shop.separate(name).map((name) => ({ text: text.trim(), name, counts: [OPEN] })))
    else if (open[0]) open.at(-1)!.text += text.trimEnd()
  }
  return open
}

/**
 * One that begins with a name has its counts behind the names, one that begins with a
 * count has them before; where that leaves a doubt, nobody gets a count.
 */
function read(part: string, piece: RegExp, shop: ShopWords, counts: RegExp): Goods[] {
  const withoutCounts = (text: string) =>
    text.replace(piece, (...found) => found.at(-1).name ?? (found.at(-1).near ? found[0] : '\n'))
  // "张姐要5箱可乐", "老王 可乐5箱"
  for (const { 0: sign, index } of part.slice(0, 20).matchAll(/[要来送拿留订发配给: ]/g)) {
    const [who, asked] = [withoutCounts(part.slice(0, index)), part.slice(index + 1)]
    const goods = withoutCounts(asked)
    // "来发泡胶"
    if (sign !== ' ' && shop.knows(sign + asked.slice(0, 2))) continue
    // "王姐 5箱 可乐" may be goods, too.
    if (!who || /\n/.test(who) || (sign === ' ' && /^\n /.test(goods)) || !shop.isBeside(who, goods)) continue
    const name = sign === ' ' ? nameIn(who) : ''
    return [
      ...(/\p{L}/u.test(name) ? [{ text: who, name, counts: [OPEN] }] : []),
      ...goodsOf(asked, piece, shop, counts),
    ]
  }
  // "5箱可乐 雪碧3箱"
  const isList = LISTING.test(part) && !piecesIn(part, piece).some(({ groups }) => groups!.name?.includes(' '))
  const words = isList ? part.split(LISTING).map((word) => goodsOf(word, piece, shop, counts)) : [[]]
  if (words.every((found) => found.length && found.every(({ name, counts }) => name && counts.length)))
    return words.flat()

  const { names, runs } = cut(part, piece, shop)
  // "3箱可乐 老地方"
  const { text: asked } = names.at(-1)!
  const [where = ''] = /(?<=\S) \D{2,}$/.exec(asked) ?? []
  if (where && runs.length && !nameIn(names[0]!.text) && shop.isBeside(where, asked.slice(0, -where.length)))
    return [part.slice(0, -where.length), where].flatMap((text) => goodsOf(text, piece, shop, counts))
  for (let place = runs.length - 1; place >= 0; place--) {
    const { counts } = runs[place]!
    const next = runs[place + 1]?.counts[0]
    const { text } = names[place + 1]!
    // "福临门5公斤大米3袋", but "土豆10斤大米3袋" are two.
    if (!next || counts[1] || !isWeight(counts[0]!) || isWeight(next) || JOINT.test(text) || /[和跟+/]$/.test(text))
      continue
    const before = nameIn(names[place]!.text)
    if (before && (/^[斤两]$/.test(counts[0]!.unit) || shop.isGoods(before))) continue
    names[place]!.text += counts[0]!.text + text
    names.splice(place + 1, 1)
    runs.splice(place, 1)
  }
  // "可乐2箱500ml雪碧3箱" may mean either where the shop has both.
  for (const [place, { text }] of names.entries()) {
    const [, size, goods] = SIZE.exec(text) ?? []
    const before = names[place - 1]
    if (!size || !before || !nameIn(names[0]!.text) || SIZE.test(names[0]!.text) || (!goods && runs[place])) continue
    if (goods && !shop.knows(nameIn(before.text) + size)) continue
    names[place]!.text = ` ${goods}`
    if (!goods || !shop.knows(nameIn(goods) + size)) before.text += size
  }
  // What somebody has had is no order.
  const last = names.at(-1)!
  const left = last.text.replace(SOLD, '')
  if (runs.length && left !== last.text) {
    runs.at(-1)!.counts = []
    last.text = left
  }
  if (EARLIER.test(names[0]!.text)) {
    const next = names.findIndex(({ text }, place) => place > 0 && /^ ?(?:这次|[再来要])/.test(text))
    for (const run of runs.slice(0, next < 0 ? undefined : next)) run.counts = []
  }
  // "可乐5箱百事的", and "生抽2瓶 海天 蚝油3瓶 李锦记" where the last brand is behind its goods, too
  const isBrand = (text: string) => shop.brands.includes(text.trim())
  for (const [place, { text }] of names.entries()) {
    const [all = '', which = ''] = /^ ?(\p{L}{1,6})(?: |$)/u.exec(text) ?? []
    if (!which.endsWith('的') && !(isBrand(which) && isBrand(last.text))) continue
    const before = names[place - 1]
    const name =
      before && nameIn(names[0]!.text) && which && kindOf(nameIn(before.text), which, shop, !which.endsWith('的'))
    if (!name) continue
    before!.text = name
    names[place]!.text = text.slice(all.length)
  }
  const said = names.map(({ text }) => (/的 ?$/.test(text) ? withKind(nameIn(text), shop) : nameIn(text)))
  // In "糯米粉8箱18包手帕纸1箱" the second may belong to either.
  for (const [place, run] of runs.entries())
    if (run.counts[1] && /^[\u4e00-\u9fff]/.test(names[place + 1]!.text) && (said[0] || !run.counts[1].isMore))
      run.counts = [OPEN]

  // "可乐5箱冰的" says which, "1箱冰的" and "2箱可乐到了 再要3箱" more of what was named before.
  const [of = ''] = /(?<=^ ?).{1,4}的$/.exec(names.at(-1)!.text) ?? []
  // "怡宝3箱大瓶的" are not those of 555ml.
  if (of && said[0] && runs.length)
    said.splice(-2, 2, said.at(-2)! + (/\d|^ ?[大中小]|装/.exec(of) ? nameIn(of) : ''), '')
  else if ((of && of.length < 4) || said.some((name, place) => /了$/.test(name) && runs[place]))
    runs.forEach((run) => void (run.counts = [OPEN]))
  const [first, end] = [said[0], said.at(-1)]
  if (!runs.length) return shop.separate(first!).map((name) => ({ text: part, name, counts: [] }))
  if (runs.length === 1 && !first && !end) return [{ text: part, name: '', counts: runs[0]!.counts }]
  // "雪碧5箱 可乐", but "老李饭店 5箱 可乐 3箱 绿茶" may lack the last count.
  const before = names[0]!.text
  const isAsking = before.endsWith(' ') && said.slice(1).some((name) => shop.isBeside(before, name))
  const isApart = (JOINT.test(names.at(-1)!.text) && !isAsking) || shop.isBeside(end!, first!)
  const isClear = first ? !end || isApart : end
  const begins = first ? names : runs
  return said.slice(first ? 0 : 1).flatMap((name, place) => {
    const text = part
      .slice(begins[place]!.at, begins[place + 1]?.at)
      .replace(JOINT, '')
      .trim()
    // "1箱芬达和2箱绿茶"
    if (!first) name = name.replace(/(?<=.)[和跟]$/, '')
    const goods = name ? shop.separate(name) : []
    return goods.map((name) => ({
      text,
      name,
      counts: isClear && !goods[1] ? (runs[place]?.counts ?? []) : runs[place]?.counts.length ? [OPEN] : [],
    }))
  })
}
