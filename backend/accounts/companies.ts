import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { findMember, markOf } from './members.ts'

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
    rights: markOf(member),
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

export interface CompanyData {
  name: string
  contact: string
  telephone: string
  address: string
  logoUrl: string
  trade: number
  admin_name: string
  /** As the form has read it. */
  update_time?: number
}

/** The record of a company, for all its members. */
export function findCompany(db: Database, company: string) {
  const { data, ...row } = db.one<{ _id: string; name: string; create_time: number; data: string }>(
    'select id as _id, name, create_time, data from company where id = :company',
    { company },
  )!
  return { address: '', logoUrl: '', signUrl: '', update_time: 0, ...JSON.parse(data), ...row }
}

export function saveCompany(db: Database, company: string, form: CompanyData, now: number): void {
  const { name, update_time, ...data } = form
  const before: number = findCompany(db, company).update_time
  if (update_time !== undefined && update_time !== before) refuse('商户信息已被他人修改，请重新打开')
  db.run('update company set name = :name, data = json_patch(data, :data) where id = :company', {
    company,
    name,
    data: JSON.stringify({ ...data, update_time: Math.max(now, before + 1) }),
  })
}
