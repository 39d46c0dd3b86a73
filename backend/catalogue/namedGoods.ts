import type { Database } from '../database/index.ts'
import type { GoodsData } from '../shared.ts'
import { anyOf, HAN, isWeight } from './orderText/numbers.ts'
import { apart, sameSigns, shortUnits } from './orderText/signs.ts'

const SIZE = /\d+(?:\.\d+)?(?:kg|g|ml|l|斤)(?![a-z])(?:×\d+)?/g

/** Without blanks, and with sizes as "5kg" however they are written. */
const plain = (text: string) => shortUnits(sameSigns(text.toLowerCase()).replace(/[^\S\n]+/g, ''))

const EDGE = `(?<![${HAN}](?=[${HAN}]))`
/**
 * A word may be left unfinished, as "雪花勇闯" for 雪花勇闯天涯, or lack what comes before it, as "生抽" for 金标生抽. But one
 * more sign in front makes other goods of it, as 鱼豆腐 of "豆腐", unless it only tells how they are, as in 绵白糖. "酱" or
 * "大米" may be any kind.
 */
const calls = (part: string) => {
  const said = anyOf([part])
  return new RegExp(
    `${EDGE}(?:${said})|(?:${EDGE}[大绵细粗鲜纯嫩老精]|(?<=[${HAN}]{2})(?!大?[${HAN}](?![${HAN}])))(?:${said})${EDGE}`,
  )
}

/** The same for "珍珠米 5kg", "5公斤珍珠米" and "珍珠米(5kg)". */
function spelling(name: string): string {
  const bare = plain(name).replace(/[()[\]{}【】]/g, '')
  return [bare.replace(SIZE, ''), ...(bare.match(SIZE) ?? []).sort()].join(' ')
}

/**
 * The goods of a company as customers name them. `find` answers the one that is meant, as the search over goods does, but
 * for them blanks and the place of a size count for nothing, and a flavour alone is no goods. A name that fits several
 * goods and is that of none means nobody knows which.
 */
export function namedGoods(db: Database, company: string) {
  const rows = db.all<{ id: string; name: string; find: string; brand: string; units: string }>(
    `select id, name, find, coalesce(data ->> '$.brand_name', '') brand, coalesce(data ->> '$.unit_list', '[]') units
     from goods
     where company = :company and deleted = 0`,
    { company },
  )
  const goods = rows.map(({ id, name, find, brand, units }) => ({
    id,
    name: plain(name),
    words: apart(plain(name)),
    // The brand is a word of its own.
    spaced: shortUnits(sameSigns(name.toLowerCase())).replace(brand.toLowerCase(), (brand) => `${brand} `),
    what: plain(name.split(' ')[0]!),
    spelling: spelling(name),
    find: plain(find),
    brand: plain(brand),
    units: JSON.parse(units) as GoodsData['unit_list'],
  }))
  function find(name: string, unit = ''): string {
    const sought = plain(name)
    if (!sought) return ''
    // One sign is a word of its own: "盐" is no 椒盐, and "好" no 好丽友.
    const isIn = (part: string) => {
      const [sought, called] = [apart(part), calls(part)]
      return ({ words, what, spaced }: (typeof goods)[0]) =>
        part.length > 1 ? words.includes(sought) && called.test(spaced) : what === part
    }
    // The pack of "可乐330ml×24" stands in another line, that of the spec.
    const [pack = ''] = /\d[\d.]*[a-z]+×\d+/.exec(sought) ?? []
    const unpacked = sought.replace(/(?<=[a-z])×\d+[\p{L}/]*$/u, '')
    const spelt = spelling(name)
    const readings: ((one: (typeof goods)[0]) => boolean)[] = [
      (one) => one.name === sought,
      (one) => one.spelling === spelt,
      isIn(sought),
      ({ find }) => /^[a-z\d]{3,}$/.test(sought) && find.includes(sought),
      (one) => pack !== '' && isIn(unpacked)(one) && one.find.includes(pack),
      (one) => one.brand !== '' && sought.startsWith(one.brand) && isIn(sought.slice(one.brand.length))(one),
    ]
    for (const [place, fits] of readings.entries()) {
      const [one, more] = goods.filter(fits)
      if (!one) continue
      // "核桃2斤" are not the cans of 六个核桃.
      const isOther = place > 1 && isWeight({ unit }) && !one.units.some(isWeight)
      return more || isOther ? '' : one.id
    }
    return ''
  }
  return {
    names: rows.map(({ name }) => name),
    brands: [...new Set(rows.map(({ brand }) => brand))],
    units: [...new Set(goods.flatMap(({ units }) => units.map(({ unit }) => unit)))],
    find,
    /** None where nobody knows which goods is meant. */
    unitsOf(name: string): GoodsData['unit_list'] {
      const id = find(name)
      return goods.find((one) => one.id === id)?.units ?? []
    },
  }
}
