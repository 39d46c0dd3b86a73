import type { Database } from '../database/index.ts'
import type { GoodsData } from '../shared.ts'
import { HAN, isWeight, MEASURES, NUMERALS } from './orderText/numbers.ts'
import { sameSigns, shortUnits } from './orderText/signs.ts'

/** "500ml", "4卷装", "5连包", "56度"; a customer may leave out the unit. "A4" is a name. */
const SIZE = new RegExp(
  `×?(?<!(?<![\\da-z])[a-z])(\\d+(?:\\.\\d+)?)((?:${MEASURES}|斤)(?![a-z])|连[包杯袋瓶]|[卷片包抽枚层罐瓶听盒支只双个袋桶条根块粒张板提]装?)?`,
  'g',
)
const WEIGHT = /^(?:k?g|斤)$/
const MEASURED = new Map([
  ['g', { of: 'g', scale: 1 }],
  ['斤', { of: 'g', scale: 500 }],
  ['kg', { of: 'g', scale: 1000 }],
  ['ml', { of: 'ml', scale: 1 }],
  ['l', { of: 'ml', scale: 1000 }],
])
/** "10斤" is "5kg". */
function isSame(one: Size, other: Size): boolean {
  const [measure, same] = [MEASURED.get(one.unit), MEASURED.get(other.unit)]
  if (!measure || measure.of !== same?.of) return one.number === other.number && one.unit === other.unit
  return Math.abs(Number(one.number) * measure.scale - Number(other.number) * same.scale) < 0.01
}
/** "24罐" may be what a box holds; "6连包" is another goods than a 五连包. */
const isPack = ({ unit }: Size) => !/^[a-z斤度寸连]/.test(unit)

/** Without blanks, and with sizes as "5kg" however they are written. */
const plain = (text: string) => shortUnits(sameSigns(text.toLowerCase()).replace(/[^\S\n]+/g, ''))

/** 高筋面粉 is 高筋粉, and 东北大米 东北米. */
const common = (text: string) => text.replace(/面(?=粉)|大(?=米)/, '')

/** What a goods is called, and its sizes. */
function partsOf(text: string) {
  const bare = common(plain(text).replace(/[()[\]{}【】]/g, ''))
  const sizes = [...bare.matchAll(SIZE)].map(([, number, unit = '']) => ({ number, unit: unit.replace('装', '') }))
  const word = bare.replace(SIZE, '')
  // "大桶5L" says the same twice.
  return { word: sizes[0] ? word.replace(/[大中小][瓶桶袋包盒罐]装?/, '') : word, sizes }
}
type Size = ReturnType<typeof partsOf>['sizes'][0]

/** What goods come in is no part of what they are called: "雪碧330ml" may be 雪碧330ml罐装. */
const PACKING =
  /(?:(?<=\d(?:ml|l|g|kg)?)[瓶罐听盒袋桶]|[瓶罐听盒袋桶箱包]装|(?:[细纸塑软整]|玻璃|塑料|易拉|利乐)[瓶罐听盒袋箱包])(?=$|\d)/i

const calledBy = (name: string) => [name, name.replace(PACKING, '')].map((each) => partsOf(each).word)

/** Words for several kinds of goods that have other names. */
const KINDS = new Map([
  ['酱油', /生抽|老抽/],
  ['白酒', /二锅头|高粱酒/],
])

/** Tells whether all signs of a word stand in a name, in their order: who says it might mean that. */
function mayMean(word: string, name: string): boolean {
  let place = -1
  return (
    Array.from(word).every((sign) => (place = name.indexOf(sign, place + 1)) >= 0) ||
    KINDS.get(word)?.test(name) === true
  )
}

/** "罐装" and "大号" alone are of whatever goods was meant. */
const KIND = new RegExp(`^(?:[${HAN}]{1,2}[装号味色]|[日夜]用)$`)

const signsOf = (word: string) => Array.from(word, (sign) => sign.replace(/[^\p{L}\p{N}]/u, String.raw`\$&`))

/** What is said in one of these may be sold in another, and anything comes in packs. */
const ALIKE = ['瓶罐听支', '包袋', '个只', '箱件提组打板排条']

/**
 * Tells whether a name with its unit means other goods that the shop lacks: "水泥5包" is no 水泥钢钉, which comes in boxes.
 */
function isOther(word: string, unit: string, own: { word: string; units: GoodsData['unit_list'] }): boolean {
  const [before = '', rest = ''] = word.length > 1 ? own.word.split(word) : []
  if (!unit || !new RegExp(`^[${HAN}]{2}`).test(rest) || before.length > 2) return false
  const [alike = unit] = ALIKE.filter((units) => units.includes(unit))
  return !alike.includes('箱') && !own.units.some((each) => alike.includes(each.unit))
}

const EDGE = `(?<![${HAN}](?=[${HAN}]))`
/**
 * A word may be left unfinished, as "雪花勇闯" for 雪花勇闯天涯, lack what comes before it, as "生抽" for 金标生抽, or
 * something inside, as "葵花油" for 葵花籽油. But one more sign in front makes other goods of it, as 鱼豆腐 of "豆腐", unless it
 * only tells how they are, as in 绵白糖; and "牛肉500g" is no 牛肉丸.
 */
function calls(word: string, isWeighed: boolean): RegExp {
  const signs = signsOf(word)
  const isShort = signs.length < 3
  const begun = `${EDGE}(?:[大绵细粗鲜纯嫩老精黑白干])?`
  // 牛肉丸 and 果汁软糖 are made of it, and 面盆龙头 belongs to it; but "五孔" are 五孔插座.
  const unfinished = isShort
    ? isWeighed
      ? EDGE
      : `(?!(?:[${HAN}]?[丸糖饼酱粉面醋钉]|油|夹心|(?<![${NUMERALS}].)(?:龙头|插座))${EDGE})`
    : ''
  const behind = `(?<=[${HAN}]{2})`
  const whole = signs.join(' *')
  return new RegExp(
    [
      `${begun}${whole}${unfinished}`,
      `${behind}${whole}${isShort ? EDGE : ''}`,
      `(?:${begun}|${behind})${signs.join(`[${HAN} ]{0,${isShort ? 1 : 3}}?`)}${EDGE}`,
    ].join('|'),
  )
}

/**
 * The goods of a company as customers name them. `find` answers the one that is meant: a size must be that of the goods, and
 * of the goods in that size the name may fit one only. Blanks and the place of a size count for nothing, and a flavour alone
 * is no goods.
 */
export function namedGoods(db: Database, company: string) {
  const rows = db.all<{ id: string; name: string; find: string; brand: string; spec: string; units: string }>(
    `select id, name, find, coalesce(data ->> '$.brand_name', '') brand, coalesce(data ->> '$.spec', '') spec,
       coalesce(data ->> '$.unit_list', '[]') units
     from goods
     where company = :company and deleted = 0`,
    { company },
  )
  const goods = rows.map(({ id, name, find, brand, spec, units }) => ({
    id,
    name: plain(name),
    fullName: (name.includes(brand) ? '' : brand) + name,
    ...partsOf(name),
    called: calledBy(name.trim().split(' ')[0]!),
    // The brand is a word of its own.
    spaced: common(sameSigns(name.toLowerCase()))
      .replace(brand.toLowerCase(), (brand) => `${brand} `)
      .replace(SIZE, ' '),
    packs: partsOf(spec).sizes,
    find: plain(find),
    brand: plain(brand),
    units: JSON.parse(units) as GoodsData['unit_list'],
  }))
  type One = (typeof goods)[0]

  function has(size: Size, { sizes, packs, units }: One): boolean {
    // A box with 24 of "手帕纸 18包" is no "手帕纸 24包".
    const isTold = isPack(size) && size.unit !== '' && sizes.some(({ unit }) => unit === size.unit)
    const boxes = packs[0]
      ? packs
      : units.filter(({ scale }) => scale > 1).map(({ scale }) => ({ number: String(scale), unit: '' }))
    return [...sizes, ...(isTold ? [] : boxes)].some(
      (own) => isSame(own, size) || (own.number === size.number && (!size.unit || (!own.unit && isPack(size)))),
    )
  }

  // An order asks for the same names again and again.
  const asked = new Map<string, One[]>()
  /** All that may be meant. */
  function meant(name: string): One[] {
    if (!asked.has(name)) asked.set(name, likelyGoods(name))
    return asked.get(name)!
  }
  function likelyGoods(name: string): One[] {
    const sought = plain(name)
    const same = goods.filter((one) => one.name === sought)
    if (same[0]) return same
    const coded = /^[a-z\d]{3,}$/.test(sought) ? goods.filter(({ find }) => find.includes(sought)) : []
    if (coded[0]) return coded

    const { word, sizes } = partsOf(name)
    // One sign is a word of its own: "盐" is no 椒盐, and "好" no 好丽友.
    if (word.length === 1)
      return goods.filter((one) => one.called.includes(word) && sizes.every((size) => has(size, one)))
    /** The brand may stand before it, or alone before a size. */
    const wordFor = ({ brand }: One) => (brand && word.startsWith(brand) ? word.slice(brand.length) : word)
    const isWeighed = sizes.some(({ unit }) => WEIGHT.test(unit))
    // 花生油 and 花生糖 are made of what "花生500g" may be.
    const made = isWeighed && word.length === 2 ? new RegExp(`${signsOf(word).join('')}[${HAN}]`) : /(?!)/
    const called = sizes[0] ? goods.filter((one) => word && one.called.includes(wordFor(one))) : []
    const isOfSize = (one: One) => sizes.every((size) => has(size, one))
    if (called[0]) return called.filter(isOfSize)
    const likely = goods
      .filter((one) => isOfSize(one) || made.test(one.spaced))
      .filter((one) => mayMean(wordFor(one), one.word))
    // A brand alone may mean any of its goods, and is the name of none.
    return likely.length > 1
      ? likely
      : likely.filter(
          (one) => (wordFor(one) || sizes[0]) && isOfSize(one) && calls(wordFor(one), isWeighed).test(one.spaced),
        )
  }
  function theOne(name: string, unit = ''): One | undefined {
    if (KIND.test(name)) return
    const [one, more] = meant(name)
    // "核桃2斤" are not the cans of 六个核桃.
    const isUnweighed = isWeight({ unit }) && !one?.units.some(isWeight)
    return more || isUnweighed || (one && isOther(partsOf(name).word, unit, one)) ? undefined : one
  }
  return {
    names: rows.map(({ name }) => name),
    /** Each with its brand, also where the name lacks it. */
    branded: rows.map(({ name, brand }) => ({ name, brand })),
    brands: [...new Set(rows.map(({ brand }) => brand))],
    units: [...new Set(goods.flatMap(({ units }) => units.map(({ unit }) => unit)))],
    // Where nobody knows which goods is meant these answer nothing.
    find: (name: string, unit?: string): string => theOne(name, unit)?.id ?? '',
    /** "福临门丝苗米5kg" for "丝苗米5kg" */
    fullName: (name: string): string => theOne(name)?.fullName ?? '',
    unitsOf: (name: string): GoodsData['unit_list'] => theOne(name)?.units ?? [],
  }
}
