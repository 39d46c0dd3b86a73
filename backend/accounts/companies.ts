import { newId, type Database } from '../database/index.ts'
import { addWalkInStore } from '../parties.ts'
import { constant } from '../shared.ts'
import { findMember } from './members.ts'

export interface NewCompany {
  name: string
  contact: string
  telephone: string
  trade: number
}

/** Makes a company with its creator as the first member and all that a new one starts with. */
export function createCompany(db: Database, account: string, form: NewCompany, now: number): string {
  const company = newId()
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
  for (const [sort, unit] of constant.GOODS_UNITS.entries()) {
    db.run('insert into unit (company, id, name, sort, create_time) values (:company, :id, :name, :sort, :now)', {
      company,
      id: newId(),
      name: unit.name,
      sort: sort + 1,
      now,
    })
  }
  addWalkInStore(db, company, now)
  db.run(`insert into warehouse (company, id, name, create_time) values (:company, :id, '默认仓库', :now)`, {
    company,
    id: newId(),
    now,
  })
  db.run('update account set company = :company where id = :account', { company, account })
  return company
}

/** A company as one of its members sees it; nothing when he is no enabled member. */
export function companyInfo(db: Database, company: string, account: string) {
  const member = findMember(db, company, account)
  if (!member) return undefined
  const row = db.one<{ creator: string; name: string; app_mode: string; logoUrl: string | null }>(
    `select creator, name, app_mode, data ->> 'logoUrl' as logoUrl from company where id = :company`,
    { company },
  )!
  return {
    _id: company,
    name: row.name,
    logoUrl: row.logoUrl ?? '',
    create_uid: row.creator,
    member_id: member.id,
    member_name: member.name,
    role: member.role,
    role_ids: member.roleIds,
    role_name: member.roleName,
    permissions: member.permissions,
    app_mode: row.app_mode,
  }
}

/** The company that an account opens with: its default, or when that membership has ended another live one. */
export function defaultCompany(db: Database, account: string): string {
  const row = db.one<{ company: string }>(
    `select member.company from member join account on account.id = member.account
     where member.account = :account and member.enabled = 1
     order by member.company = account.company desc, member.create_time limit 1`,
    { account },
  )
  return row?.company ?? ''
}
