import type { Database } from '../database/index.ts'
import type { GoodsData } from '../shared.ts'
import { sameSigns } from './orderText/signs.ts'

const SIZE = /\d+(?:\.\d+)?(?:kg|g|ml|l|斤)(?![a-z])(?:×\d+)?/g
const SHORT: Record<string, string> = { 公斤: 'kg', 千克: 'kg', 毫升: 'ml', 克: 'g', 升: 'l' }
const LONG = new RegExp(`(?<=\\d)(?:${Object.keys(SHORT).join('|')})`, 'g')

/** Without blanks, and with sizes as "5kg" however they are written. */
const plain = (text: string) =>
  sameSigns(text.toLowerCase())
    .replace(/[^\S\n]+/g, '')
    .replace(LONG, (unit) => SHORT[unit]!)

/** The same for "珍珠米 5kg", "5公斤珍珠米" and "珍珠米(5kg)". */
function spelling(name: string): string {
  const bare = plain(name).replace(/[()[\]{}【】]/g, '')
  return [bare.replace(SIZE, ''), ...(bare.match(SIZE) ?? []).sort()].join(' ')
}

/**
 * The goods of a company as customers name them. `find` answers the one that is meant, as the search over goods does, but
 * for them blanks and the place of a size count for nothing. A name that fits several goods and is that of none means
 * nobody knows which.
 */
export function namedGoods(db: Database, company: string) {
  const rows = db.all<{ id: string; name: string; find: string; brand: string }>(
    `select id, name, find, coalesce(data ->> '$.brand_name', '') brand from goods
     where company = :company and deleted = 0`,
    { company },
  )
  const goods = rows.map(({ id, name, find, brand }) => ({
    id,
    name: plain(name),
    spelling: spelling(name),
    find: plain(find),
    brand: plain(brand),
  }))
  function find(name: string): string {
    const sought = plain(name)
    if (!sought) return ''
    // The pack of "可乐330ml×24" stands in another line, that of the spec.
    const [pack = ''] = /\d[\d.]*[a-z]+×\d+/.exec(sought) ?? []
    const unpacked = sought.replace(/(?<=[a-z])×\d+[\p{L}/]*$/u, '')
    const spelt = spelling(name)
    const readings: ((one: (typeof goods)[0]) => boolean)[] = [
      (one) => one.name === sought,
      (one) => one.spelling === spelt,
      ({ find }) => find.includes(sought),
      ({ find }) => pack !== '' && find.includes(unpacked) && find.includes(pack),
      ({ find, brand }) => brand !== '' && sought.startsWith(brand) && find.includes(sought.slice(brand.length)),
    ]
    for (const fits of readings) {
      const [one, more] = goods.filter(fits)
      if (one) return more ? '' : one.id
    }
    return ''
  }
  /** None where nobody knows which goods is meant. */
  function unitsOf(name: string): GoodsData['unit_list'] {
    const id = find(name)
    const row =
      id && db.one<{ data: string }>('select data from goods where company = :company and id = :id', { company, id })
    return row ? (JSON.parse(row.data) as GoodsData).unit_list : []
  }
  return { names: [...new Set(rows.flatMap(({ name, brand }) => [name, brand]))], find, unitsOf }
}
