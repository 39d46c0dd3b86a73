import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'

/** As many as a sentence can name. */
const MOST_NAMED = 3

/**
 * A scanned code finds one goods only: whoever gives one of another's codes to this goods, or to one of its specs, hears
 * which has it. Codes that it has already are no news.
 */
export function refuseSharedCodes(db: Database, company: string, id: string, codes: readonly string[]): void {
  const owners = db.all<{ code: string; name: string }>(
    `select code, min(name) name from goods_code join goods on goods.company = goods_code.company and goods.id = goods
     where goods_code.company = :company and code in (select value from json_each(:codes)) and code <> ''
       and goods <> :id and deleted = 0
       and code not in (select code from goods_code where company = :company and goods = :id)
     group by code limit :most`,
    { company, id, codes: JSON.stringify(codes), most: MOST_NAMED },
  )
  if (owners.length) refuse(owners.map(({ code, name }) => `“${name}”已使用编号${code}`).join('，'), 'code-taken')
}
