import { page } from './call.ts'
import type { Database } from './database/index.ts'
import { paging, text } from './input.ts'
import { constant } from './shared.ts'

type Table = 'store' | 'supplier'

/** The columns of customers and suppliers under their names on the wire. */
const COLUMNS: Record<Table, string> = {
  store: `id as _id, name, create_time, data, maker as create_uid, owner as create_mid,
    coalesce((select name from member where company = party.company and id = owner), '') as create_uname`,
  supplier: 'id as _id, name, create_time, data',
}

/** What customers and suppliers have in common. */
export const partyFields = { name: text(100), contact: text(50), telephone: text(50), address: text(200) }

/** How lists of them are asked for: a keyword, and the last row of the page before. */
export const partyQuery = { keyword: text(64), lastId: paging.lastId, pageSize: paging.pageSize }

interface PartyQuery {
  keyword: string
  lastId: string
  pageSize: number
}

const record = ({ data, ...columns }: Record<string, any>) => ({ ...JSON.parse(data), ...columns })

/** The text that a keyword is looked for in. */
export const searchText = ({ name, contact, telephone }: Record<'name' | 'contact' | 'telephone', string>): string =>
  [name, contact, telephone].join('\n').toLowerCase()

/** One customer or supplier, deleted ones too: documents still name them. */
export function findParty(db: Database, table: Table, company: string, id: string): Record<string, any> | undefined {
  const row = db.one(`select ${COLUMNS[table]} from ${table} party where company = :company and id = :id`, {
    company,
    id,
  })
  return row && record(row)
}

/** The newest first; the total comes with the first page only. A further condition narrows the rows. */
export function listParties(
  db: Database,
  table: Table,
  { keyword, lastId, pageSize }: PartyQuery,
  condition: string,
  parameters: Record<string, string | boolean>,
) {
  const from = `from ${table} party where company = :company and hidden = 0 and instr(find, :keyword) and ${condition}`
  const values = { ...parameters, keyword: keyword.toLowerCase() }
  const rows = db.all(
    `select ${COLUMNS[table]} ${from} and (:lastId = '' or (create_time, id) <
       (select create_time, id from ${table} where company = :company and id = :lastId))
     order by create_time desc, id desc limit :pageSize`,
    { ...values, lastId, pageSize },
  )
  const total = lastId ? 0 : db.one<{ total: number }>(`select count(*) total ${from}`, values)!.total
  return page(rows.map(record), total)
}

/** Sales without a named customer belong to this one. */
export function addWalkInStore(db: Database, company: string, now: number): void {
  db.run(
    `insert into store (company, id, name, maker, owner, create_time, find)
     values (:company, :id, '散客', '', '', :now, '散客')`,
    { company, id: constant.WALK_IN_STORE_ID, now },
  )
}
