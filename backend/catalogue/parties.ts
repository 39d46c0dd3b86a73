import { newId, type Database } from '../database/index.ts'
import { holds, holdsNumber } from '../database/keyword.ts'
import { paging, phone, text, time } from '../input.ts'
import { refuse } from '../refuse.ts'
import { constant } from '../shared.ts'
import { initialsOf } from './initials.ts'

/** Customers and suppliers are kept in the same way. */
export type PartyTable = 'store' | 'supplier'

const WHAT: Record<PartyTable, string> = { store: '客户', supplier: '供应商' }

/** What customers and suppliers have in common. */
export const partyFields = {
  name: text(100),
  contact: text(50),
  telephone: phone,
  address: text(200),
  /** The change that the form has loaded. */
  update_time: time.optional(),
}

/** When a stored party was last changed. */
export const UPDATE_TIME = "coalesce(data ->> '$.update_time', create_time)"
/** Set with a change that was not made in the form: one that is open on another phone would take it back. */
export const CHANGED = `data = json_set(data, '$.update_time', max(:now, ${UPDATE_TIME} + 1))`

/** How lists of them are asked for: a keyword, and which page. */
export const partyQuery = { ...paging, keyword: text(64) }

export const isFound = `(${holds('find')} or ${holdsNumber('find')})`

export type PartyData = Record<'name' | 'contact' | 'telephone', string> & {
  update_time?: number
  [field: string]: unknown
}

/** Stores a new party with the given columns of its own, or lays the data over a stored one. Answers its id. */
export function saveParty(
  db: Database,
  table: PartyTable,
  company: string,
  id: string,
  { name, update_time, ...data }: PartyData,
  now: number,
  columns: Record<string, string> = {},
): string {
  if (!name) refuse(`请填写${WHAT[table]}名称`)
  const find = [name, data.contact, data.telephone, initialsOf(name)].join('\n').toLowerCase()
  const values = { company, name, find, data: JSON.stringify(data) }
  if (id) {
    const before = db.one<{ changed: number }>(
      `select ${UPDATE_TIME} changed from ${table} where company = :company and id = :id and hidden = 0`,
      { company, id },
    )
    if (!before) refuse(`该${WHAT[table]}已删除`)
    if (update_time && update_time !== before.changed) refuse(`${WHAT[table]}已被他人修改，请重新打开`)
    db.run(
      `update ${table} set name = :name, find = :find,
         data = json_set(json_patch(data, :data), '$.update_time', max(:now, :changed + 1))
       where company = :company and id = :id`,
      { ...values, id, now, changed: before.changed },
    )
    return id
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
     values (:company, :id, '散客', '', '', :now, '散客\nsk')`,
    { company, id: constant.WALK_IN_STORE_ID, now },
  )
}
