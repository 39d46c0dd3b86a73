import type { Database } from '../database/index.ts'
import type { PermissionCode } from '../shared.ts'

/** An account as a member of one company, read afresh at every call. */
export interface Member {
  id: string
  name: string
  role: string
  roleIds: string[]
  roleName: string
  permissions: string[]
  isCreator: boolean
  isAdmin: boolean
}

/** One grant stands for several codes. */
const SPELLED_OUT: Record<string, string[]> = {
  'all-price': ['price', 'bid-price', 'market-price', 'min-price', 'cost-price'],
}
const MANAGER = 'manager-admin'

export function findMember(db: Database, company: string, account: string): Member | undefined {
  const row = db.one<{ id: string; name: string; role: string; role_ids: string; grants: string; creator: string }>(
    `select member.id, member.name, member.role, member.role_ids, member.grants, company.creator
     from member join company on company.id = member.company
     where member.company = :company and member.account = :account and member.enabled = 1`,
    { company, account },
  )
  if (!row) return undefined
  const roleIds: string[] = JSON.parse(row.role_ids)
  const roles = db.all<{ name: string; permissions: string }>(
    `select name, permissions from role
     where company = :company and id in (select value from json_each(:ids)) order by create_time, id`,
    { company, ids: row.role_ids },
  )
  const codes: string[] = [...roles.flatMap(({ permissions }) => JSON.parse(permissions)), ...JSON.parse(row.grants)]
  const isCreator = row.creator === account
  const names = [
    ...(isCreator ? ['创建者'] : []),
    ...(roleIds.includes(MANAGER) ? ['管理员'] : []),
    ...roles.map(({ name }) => name),
  ]
  return {
    id: row.id,
    name: row.name,
    role: row.role,
    roleIds,
    roleName: names.join('、'),
    permissions: [...new Set(codes.flatMap((code) => SPELLED_OUT[code] ?? [code]))],
    isCreator,
    isAdmin: isCreator || roleIds.includes(MANAGER),
  }
}

/** Administrators pass every test; others need one of the codes, as exact text. */
export const mayDo = (member: Member, codes: PermissionCode | readonly PermissionCode[]): boolean =>
  member.isAdmin || [codes].flat().some((code) => member.permissions.includes(code))
