import { noted } from './kinds.ts'
import { nameIn } from './names.ts'
import {
  WEIGHTS,
  anyOf,
  CASES,
  HAN,
  isKilo,
  isSize,
  isWeight,
  MEASURES,
  NUMBER,
  numberOf,
  PLACE,
  TYPOS,
} from './numbers.ts'
import { HERE } from './sentences.ts'
import type { ShopWords } from './shopWords.ts'

/** Goods that begin like a count. */
export const BRANDS = ['六个核桃', '三只松鼠', '四个圈', '五个农民', '半亩花田', '半天妖']
/** "上次拿了5箱" */
export const BEFORE = '(?:上[次回周]|上个月|[昨前]天|之前)[拿要来送订买进]?[了过的是]?'

export interface Count {
  text: string
  /** Null when nobody can know: "3-5箱". */
  quantity: number | null
  /** "" for a bare number. */
  unit: string
  /** Comes on top: "1箱零6瓶". */
  isMore?: boolean
  /** "330ml×24" may say how many are in a box. */
  isTimes?: boolean
}

/**
 * The pattern by which counts are known. What is counted in one of the shop's names is none of the order, nor are the numbers
 * that goods are called by.
 */
export function pieceOf(unit: string, { found, numbers }: ShopWords): RegExp {
  const names = anyOf([...BRANDS, ...found])
  const count = `${NUMBER} ?${unit}半?`
  const pieces = `${NUMBER} ?(?!${CASES.join('|')})${unit}`
  const weight = `(?:${WEIGHTS.join('|')})`
  const money = String.raw`¥?\d{1,6}(?:\.\d{1,2})?(?![\d.])`
  const coins = ' ?(?:元|块钱?)'
  // What somebody has is mostly told without a unit: "库存3 要5"
  const told = String.raw`(?:${count}|\d{1,4}(?![\d.]| ?(?:${MEASURES}|[年月天]|${unit})))`
  const perUnit = `(?: ?/ ?${unit}|[一每]${unit})`
  const timesSize = '(?<=[a-z克升] ?× ?)'
  const size = [
    String.raw`${count}(?:提?装|套|(?<!块) ?/ ?${unit}(?![${HAN}]))`, // "24瓶装", "50只/包"
    `${NUMBER} ?连[包装杯袋瓶]`, // "5连包"
    `${pieces}(?<!块)(?=的[来要]? ?${NUMBER} ?${unit})`, // "12卷的5提"
    `${NUMBER} ?${weight}(?=[ ×的]*(?!${names})${NUMBER} ?(?!${weight}|块)${unit})|${pieces}(?<!块(?=[一每]))(?=[ ×]*${NUMBER} ?(?:${CASES.join('|')}))`, // "10斤 5袋", "24瓶 2箱"
    String.raw`${timesSize}\d{1,3}(?= ?× ?${count})`, // "550ml*24*10箱"
    `整[箱件] ?${pieces}|每${unit} ?${count}|一${unit} ?${pieces}(?<!块)(?=的?[来要]? ?${count})`, // "整箱24瓶", "一箱24瓶 3箱", "一箱24瓶的来3箱"
  ].join('|')
  const called = String.raw`(?<![\d.])(?:${anyOf(numbers) || '(?!)'})(?![\d.]| ?${unit})`
  const aside = [
    `(?:[@¥]|每${unit}) ?${money}(?:${coins})?${perUnit}?(?! ?${unit})`, // "¥45", "每箱45"
    `(?:[一每]${unit})?[价格现在是]*(?:多少钱|几块钱?|什么价[格钱]?|怎么卖)${perUnit}?`, // "多少钱一箱"
    `${money}(?:${coins}(?<!块)${perUnit}?|块${perUnit})|(?<![×\\d.])${money}${perUnit}`, // "45元", "45块/箱", "45一箱", but not "4×50一盒"
    String.raw`\((?:1 ?× ?)?\d+ ?(?!公?斤|千克|kg)${unit}?(?:/ ?${unit})?\)(?= ?${count})`, // "(1*24) 5箱"
    `(?<=${CASES.join('|')}) ?× ?${pieces}`, // "5箱*24瓶"
    `(?<=${unit}) ?× ?${money}(?:${coins}| ?= ?${money})`, // "5箱*45=225"
    // "5箱=120瓶", "共120瓶", "单价45"
    `(?:(?<=[\\d元块]|${unit}) ?=|[单总]价|金额|合计|[一总]?共计?|一起|小计) ?:? ?(?:${count}|${money}(?:${coins})?)`,
    String.raw`(?<=${unit})\d{3,5}(?=$| )`, // "5箱650"
    `\\d+块(?=的)`, // "25块的"
    `(?:[还只就]?剩下?|库存|其中|便宜|${BEFORE}) ?${told}[了吗]?`, // "还剩2箱"
    `${HERE}(?:[还只就]?有|[还只就]?剩下?) ?${told}`, // "店里还有2箱可乐"
    `${count}(?=的(?:钱|货?款|账))`, // "可乐5箱的钱转你了"
    // "可乐还有2箱，再来5箱" and "可乐还有2箱没卖完", but not "可乐还有2箱绿茶"
    `(?<=\\S ?)(?<!${unit}(?<!kg|公斤|千克) ?)[还只就]有 ?${told}[了吗]?(?! ?(?![再补先送来要给没])[\\d${HAN}])`,
  ].join('|')
  const perShop = `${NUMBER} ?(?:[个家间]? ?[店人] ?各?|[个家间] ?各)|每[个家间]? ?[店人]` // "2个店各5箱"
  // "3-5箱", "5,6箱", "5+1箱", but not "螺丝4×30、3箱"
  const range = String.raw`(?<!\d ?×)(?:${NUMBER} ?(?:(?!kg)${unit})? ?[-~—–到至或,、]|(?<![\d.])\d{1,2} ?[+×/])`
  const unsure = `(?:(?<unsure>(?:${perShop}|${range}) ?)|(?<packed>${timesSize}(?=${pieces})|(?<=\\()(?=${pieces}\\)))|)`
  return new RegExp(
    [
      `(?<name>${PLACE}|${names}|${size}|${called})`,
      `(?<aside>\\((?:${aside})\\)|${aside})`,
      // "可乐(5箱)" has its count there.
      String.raw`(?<note>(?:(?<=${unit} ?)(?<!kg ?)|(?!\(${NUMBER} ?${unit}\)|\(\d{1,2}\)))\([^()]*\))`,
      `${unsure}(?<number>${NUMBER}) ?[大小]??(?<unit>${unit})(?<half>(?!${names})半|)(?: ?左右)?`,
      // "可乐 5", but not "可乐 2 L" and "抽纸 3 层"
      String.raw`(?<=[^\s×] |${unit}|[→⇢]|[a-z${HAN})]: ?|(?<![a-z\d克升] ?)× ?|各)(?<bare>\d{1,2})(?![\d.]| ?(?:${MEASURES})(?![a-z]))(?=$| (?:\d|\S{2}))`,
      // "可乐330ml×5" and "可乐330×5" may be packs.
      String.raw`(?<=[a-z克升] ?|[${HAN}]\d{3})× ?(?<open>\d{1,3})(?=$| [${HAN}]{2})(?! ${count})`,
      // "可乐2", "可乐(2)" and "可乐x2雪碧x3" where the shop knows them
      String.raw`(?<=[${HAN}])(?<!${unit})(?!×\d+(?:$| ))[×(=-]?(?<near>\d{1,2})\)?(?=$|[ ${HAN}])(?![ ×]*(?:${MEASURES}|${unit}))`,
    ].join('|'),
    'gi',
  )
}

/** `matchAll` copies its pattern each time, and this one is long. */
export function piecesIn(part: string, piece: RegExp): RegExpExecArray[] {
  const found = []
  piece.lastIndex = 0
  for (let one = piece.exec(part); one?.[0]; one = piece.exec(part)) found.push(one)
  return found
}

/** Tells whether "红牛2" are two. "可乐500" is a size, and so may be "可乐2" in a shop that has it in 2L. */
const isCount = ({ knows }: ShopWords, name: string, number: string, behind: string) =>
  knows(name) &&
  !knows(name + number) &&
  (!/^\p{L}/u.test(behind) || (/^\p{L}{2}/u.test(behind) && knows(behind.slice(0, 2))))

/** Behind "5kg" it tells of a size, but "土豆10kg白菜20kg" are two goods. */
const GOES_ON = /^(?: ?[(×)]| ?-(?! ?[\d.]+ ?kg)|(?!\p{Script=Han}+[\d.]+ ?kg)\p{Script=Han})/iu

const NEXT_COUNT = new RegExp(`^ ?${NUMBER}`)
const NEXT_GOODS = new RegExp(`^([${HAN}]{2,8}?) ?${NUMBER}`)

/** Cuts a part into names and the counts between them: there is always one name more. */
export function cut(part: string, piece: RegExp, shop: ShopWords) {
  const names = [{ at: 0, text: '' }]
  const runs: { at: number; counts: Count[] }[] = []
  let end = 0
  for (const { 0: text, index, groups = {} } of piecesIn(part, piece)) {
    const name = names.at(-1)!
    name.text += part.slice(end, index)
    end = index + text.length
    const isSameGoods = runs.length > 0 && !nameIn(name.text)
    const { unit = '', near, number = near ?? groups.bare ?? groups.open } = groups
    const rest = part.slice(end)
    const said = nameIn(name.text)
    const [begun] = nameIn(names[0]!.text) ? [] : (runs[0]?.counts ?? [])
    const before = isSameGoods ? runs.at(-1)!.counts[0] : begun
    const [, behind = ''] = /^(?: |的)?(\p{Script=Han}*)/u.exec(rest) ?? []
    const called = said || behind
    // "2袋5kg绿豆", "2袋绿豆5kg", "绿豆5kg袋装2袋", "绿豆2袋，5kg"
    const isKiloSize = isKilo({ unit }) && (before ? !isWeight(before) : !called || (said !== '' && GOES_ON.test(rest)))
    // "十袋大米二十五公斤的"
    const isWhich = begun && !isWeight(begun) && said !== '' && isWeight({ unit }) && /^ ?的(?:$|[ 再还和])/.test(rest)
    // "鸡精1公斤" is a bag of it, and so is "1公斤鸡精".
    const [, next = ''] = said ? [] : (NEXT_GOODS.exec(rest) ?? [])
    const isBag =
      isKiloSize ||
      isWhich ||
      (next !== '' && shop.knows(next + text)) || // "5米卷尺2把"
      (called !== '' && (isWeight({ unit }) || NEXT_COUNT.test(rest)) && shop.knows(called + text))
    const isNear = near === undefined || (!isSameGoods && isCount(shop, said, near, rest))
    if (!number || !isNear || isBag) {
      const of = isSameGoods && nameIn(names.at(-2)!.text) ? names.at(-2)! : name
      if (groups.name || near || isBag || (groups.note && !isSameGoods)) name.text += text
      else if (groups.note) of.text = noted(of.text, text, shop)
      continue
    }
    // "百岁山5703箱" and "七喜330 箱" begin with a size.
    const isSized = said !== '' && /^\d{3}/.test(number) && shop.knows(said + number.slice(0, 3))
    const quantity = groups.unsure === undefined && !isSized ? numberOf(number) : null
    const count = {
      text,
      quantity: quantity ? quantity + (groups.half ? 0.5 : 0) : null,
      unit: TYPOS[unit] ?? unit,
      isMore: isSameGoods && /^(?:[零又和]|外?加)/.test((name.text + text).trim()),
      isTimes: (groups.packed ?? groups.open) !== undefined,
    }
    if (isSameGoods) {
      const run = runs.at(-1)!
      if (isSize(run.counts, count)) names.at(-2)!.text += run.counts.pop()!.text
      run.counts.push(count)
      names.pop()
    } else runs.push({ at: index, counts: [count] })
    names.push({ at: end, text: '' })
  }
  names.at(-1)!.text += part.slice(end)
  return { names, runs }
}
