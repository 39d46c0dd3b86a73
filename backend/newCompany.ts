/*
 * Founding a company is a run of inserts that share one new id and one moment. The company row
 * comes first, then its creator's member row, the units, the walk-in customer, the books and a
 * warehouse. Last, the account is pointed at the new company, and the id goes back to the caller.
 */
import { addUnits } from './catalogue/names.ts'
import { addWalkInStore } from './catalogue/parties.ts'
import { openBooks } from './ledgers/money.ts'
import { newId, type Database } from './database/index.ts'

export interface NewCompany {
  name: string
  contact: string
  telephone: string
  trade: number
}

/** Makes a company with its creator as the first member and all that a new one starts with. */
export function createCompany(db: Database, account: string, form: NewCompany, now: number): string {
  const company = newId()
  // The name has a column of its own; contact, telephone and trade go into the JSON of data, where
  // the contact stands a second time as admin_name.
  const { name, ...data } = form
  db.run(`insert into company (id, creator, name, create_time, data) values (:company, :account, :name, :now, :data)`, {
    company,
    account,
    name,
    now,
    data: JSON.stringify({ ...data, admin_name: form.contact }),
  })
  db.run(
    `insert into member (company, id, account, name, role, create_time)
     values (:company, :id, :account, :name, 'creator', :now)`,
    { company, id: newId(), account, name: form.contact, now },
  )
  addUnits(db, company, now)
  addWalkInStore(db, company, now)
  openBooks(db, company, now)
  db.run(`insert into warehouse (company, id, name, create_time) values (:company, :id, '默认仓库', :now)`, {
    company,
    id: newId(),
    now,
  })
  // This replaces whatever company the account pointed at before.
  db.run('update account set company = :company where id = :account', { company, account })
  return company
}
