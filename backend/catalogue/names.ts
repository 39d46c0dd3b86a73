import { newId, type Database } from '../database/index.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { refuse } from '../refuse.ts'
import { constant } from '../shared.ts'
import { reorder } from './order.ts'

/** A list of names that the user orders. Goods keep the copied name. */
export interface Names {
  table: 'brand' | 'unit'
  /** What people call one of its records. */
  what: string
}

export const listNames = (db: Database, { table }: Names, company: string, keyword = '') =>
  db.all<{ _id: string; name: string }>(
    `select id as _id, name from ${table}
     where company = :company and ${holds('lower(name)')} order by sort, id`,
    { company, ...soughtFor(keyword) },
  )

/** Without an id the name is added at the end. */
export function saveName(
  db: Database,
  { table, what }: Names,
  company: string,
  id: string,
  name: string,
  now: number,
): void {
  if (!name) refuse(`请填写${what}名称`)
  // Two that read the same cannot be told apart where one is chosen, and reports would split between them.
  const same = db.one(`select 1 from ${table} where company = :company and name = :name and id <> :id`, {
    company,
    id,
    name,
  })
  if (same) refuse(`该${what}已存在`)
  if (!id) {
    db.run(
      `insert into ${table} (company, id, name, sort, create_time)
       select :company, :id, :name, coalesce(max(sort), 0) + 1, :now from ${table} where company = :company`,
      { company, id: newId(), name, now },
    )
  } else if (!db.run(`update ${table} set name = :name where company = :company and id = :id`, { company, id, name })) {
    refuse(`该${what}已删除`)
  }
}

/** The units that a company starts with, and starts afresh with. */
export function addUnits(db: Database, company: string, now: number): void {
  for (const { name } of constant.GOODS_UNITS) saveName(db, { table: 'unit', what: '单位' }, company, '', name, now)
}

export const deleteName = (db: Database, { table }: Names, company: string, id: string): void =>
  void db.run(`delete from ${table} where company = :company and id = :id`, { company, id })

export const sortNames = (db: Database, names: Names, company: string, wanted: string[]): void =>
  reorder(
    db,
    names.table,
    company,
    listNames(db, names, company).map(({ _id }) => _id),
    wanted,
  )
