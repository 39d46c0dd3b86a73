import type { Database } from '../database/index.ts'
import { isIn, soughtFor } from '../database/keyword.ts'
import type { GoodsData } from '../shared.ts'

const withoutBlanks = (text: string) => text.replace(/[^\S\n]+/g, '')

const SIZE = /\d+(?:\.\d+)?(?:kg|g|ml|l|斤)(?![a-z])(?:\*\d+)?/g
const SHORT = { 公斤: 'kg', 千克: 'kg', 毫升: 'ml', 克: 'g', 升: 'l' }

/** The same for "珍珠米 5kg", "5公斤珍珠米" and "珍珠米(5kg)". */
function spelling(name: string): string {
  let plain = withoutBlanks(name.normalize('NFKC').toLowerCase()).replace(/[()[\]{}【】]/g, '')
  for (const [long, short] of Object.entries(SHORT)) plain = plain.replaceAll(long, short)
  return [plain.replace(SIZE, ''), ...(plain.match(SIZE) ?? []).sort()].join(' ')
}

/**
 * The goods of a company as customers name them. `find` answers the one that is meant, as the search over goods does, but
 * for them blanks and the place of a size count for nothing. A name that fits several goods and is that of none means
 * nobody knows which.
 */
export function namedGoods(db: Database, company: string) {
  const rows = db.all<{ id: string; name: string; find: string }>(
    'select id, name, find from goods where company = :company and deleted = 0',
    { company },
  )
  const goods = rows.map(({ id, name, find }) => ({
    id,
    name: withoutBlanks(name.toLowerCase()),
    spelling: spelling(name),
    find: withoutBlanks(find),
  }))
  function find(name: string): string {
    const sought = soughtFor(withoutBlanks(name))
    if (!sought.keyword) return ''
    const same = goods.filter((one) => one.name === sought.keyword)
    const spelt = spelling(name)
    const alike = same.length ? same : goods.filter((one) => one.spelling === spelt)
    const found = alike.length ? alike : goods.filter(({ find }) => isIn(find, sought))
    return found.length === 1 ? found[0]!.id : ''
  }
  /** How many of the small unit the big one holds; 0 when nobody knows. */
  function held(name: string, big: string, small: string): number {
    const id = find(name)
    const row =
      id && db.one<{ data: string }>('select data from goods where company = :company and id = :id', { company, id })
    const { unit_list }: Pick<GoodsData, 'unit_list'> = row ? JSON.parse(row.data) : { unit_list: [] }
    const [one, other] = [big, small].map((name) => unit_list.find(({ unit }) => unit === name)?.scale)
    return one && other ? one / other : 0
  }
  return { names: rows.map(({ name }) => name), find, held }
}
