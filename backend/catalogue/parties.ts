import { newId, type Database } from '../database/index.ts'
import { paging, text } from '../input.ts'
import { page } from '../page.ts'
import { refuse } from '../refuse.ts'
import { constant } from '../shared.ts'

/** Customers and suppliers are kept in the same way. */
export type PartyTable = 'store' | 'supplier'

/** The columns under their names on the wire. */
const COLUMNS: Record<PartyTable, string> = {
  store: `id as _id, name, create_time, data, maker as create_uid, owner as create_mid,
    coalesce((select name from member where company = party.company and id = owner), '') as create_uname`,
  supplier: 'id as _id, name, create_time, data',
}
const WHAT: Record<PartyTable, string> = { store: '客户', supplier: '供应商' }

/** What customers and suppliers have in common. */
export const partyFields = { name: text(100), contact: text(50), telephone: text(50), address: text(200) }

/** How lists of them are asked for: a keyword, and the last row of the page before. */
export const partyQuery = { keyword: text(64), lastId: paging.lastId, pageSize: paging.pageSize }

interface PartyQuery {
  keyword: string
  lastId: string
  pageSize: number
}

export type PartyData = Record<'name' | 'contact' | 'telephone', string> & Record<string, unknown>

const record = ({ data, ...columns }: Record<string, any>) => ({ ...JSON.parse(data), ...columns })

/** One customer or supplier, deleted ones too: documents still name them. */
export function findParty(db: Database, table: PartyTable, company: string, id: string): Record<string, any> {
  const row = db.one(`select ${COLUMNS[table]} from ${table} party where company = :company and id = :id`, {
    company,
    id,
  })
  return row ? record(row) : refuse(`没有找到该${WHAT[table]}`)
}

/** The newest first; the total comes with the first page only. A further condition narrows the rows. */
export function listParties(
  db: Database,
  table: PartyTable,
  company: string,
  { keyword, lastId, pageSize }: PartyQuery,
  condition = 'true',
  parameters: Record<string, string | boolean> = {},
) {
  const from = `from ${table} party where company = :company and hidden = 0 and instr(find, :keyword) and ${condition}`
  const values = { ...parameters, company, keyword: keyword.toLowerCase() }
  const rows = db.all(
    `select ${COLUMNS[table]} ${from} and (:lastId = '' or (create_time, id) <
       (select create_time, id from ${table} where company = :company and id = :lastId))
     order by create_time desc, id desc limit :pageSize`,
    { ...values, lastId, pageSize },
  )
  const total = lastId ? 0 : db.one<{ total: number }>(`select count(*) total ${from}`, values)!.total
  return page(rows.map(record), total)
}

/** Stores a new party with the given columns of its own, or lays the data over a stored one. Answers its id. */
export function saveParty(
  db: Database,
  table: PartyTable,
  company: string,
  id: string,
  { name, ...data }: PartyData,
  now: number,
  columns: Record<string, string> = {},
): string {
  if (!name) refuse(`请填写${WHAT[table]}名称`)
  const find = [name, data.contact, data.telephone].join('\n').toLowerCase()
  const values = { company, name, find, data: JSON.stringify(data) }
  if (id) {
    const changed = db.run(
      `update ${table} set name = :name, find = :find, data = json_patch(data, :data)
       where company = :company and id = :id and hidden = 0`,
      { ...values, id },
    )
    return changed ? id : refuse(`该${WHAT[table]}已删除`)
  }
  const record = { ...values, id: newId(), create_time: now, ...columns }
  const names = Object.keys(record)
  db.run(`insert into ${table} (${names}) values (${names.map((name) => `:${name}`)})`, record)
  return record.id
}

/** Sales without a named customer belong to this one. */
export function addWalkInStore(db: Database, company: string, now: number): void {
  db.run(
    `insert into store (company, id, name, maker, owner, create_time, find)
     values (:company, :id, '散客', '', '', :now, '散客')`,
    { company, id: constant.WALK_IN_STORE_ID, now },
  )
}
