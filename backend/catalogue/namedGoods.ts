import type { Database } from '../database/index.ts'
import { isIn, soughtFor } from '../database/keyword.ts'

const withoutBlanks = (text: string) => text.replace(/[^\S\n]+/g, '')

/**
 * Finds the goods that a customer means, as the search over goods does, but for him blanks count for nothing. A name that
 * fits several goods and is that of none means nobody knows which.
 */
export function goodsFinder(db: Database, company: string): (name: string) => string {
  const goods = db
    .all<{ id: string; name: string; find: string }>(
      'select id, name, find from goods where company = :company and deleted = 0',
      { company },
    )
    .map(({ id, name, find }) => ({ id, name: withoutBlanks(name.toLowerCase()), find: withoutBlanks(find) }))
  return (name) => {
    const sought = soughtFor(withoutBlanks(name))
    if (!sought.keyword) return ''
    const same = goods.filter((one) => one.name === sought.keyword)
    const found = same.length ? same : goods.filter(({ find }) => isIn(find, sought))
    return found.length === 1 ? found[0]!.id : ''
  }
}
