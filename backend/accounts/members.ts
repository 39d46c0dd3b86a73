import { createHash } from 'node:crypto'
import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { ADMINISTRATOR, entryOf, giveWork, type PermissionCode } from '../shared.ts'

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
  // The ready-made roles call it so.
  'store-query-all': ['store-query-all', 'query-store-all'],
  'all-price': ['price', 'bid-price', 'market-price', 'min-price', 'cost-price'],
}

interface RoleRow {
  id: string
  name: string
  permissions: string
}
const rolesOf = (db: Database, company: string, ids: string): RoleRow[] =>
  db.all(
    `select id, name, permissions from role
     where company = :company and id in (select value from json_each(:ids)) order by create_time, id`,
    { company, ids },
  )

/** Those of the roles that are still there. */
export const liveRoles = (db: Database, company: string, ids: string[]): string[] => {
  const live = new Set([ADMINISTRATOR, ...rolesOf(db, company, JSON.stringify(ids)).map(({ id }) => id)])
  return [...new Set(ids)].filter((id) => live.has(id))
}

const namesOf = (isCreator: boolean, ids: string[], roles: RoleRow[]): string[] => [
  ...(isCreator ? ['创建者'] : []),
  ...(ids.includes(ADMINISTRATOR) ? ['管理员'] : []),
  ...roles.map(({ name }) => name),
]

/** What a member is called by his roles. */
export const roleNames = (db: Database, company: string, isCreator: boolean, ids: string[]): string[] =>
  namesOf(isCreator, ids, rolesOf(db, company, JSON.stringify(ids)))

/** A grant for all warehouses holds for those that are opened later, too. */
const warehouseCodes = (db: Database, company: string): string[] =>
  db
    .all<{ id: string }>('select id from warehouse where company = :company and deleted = 0', { company })
    .map(({ id }) => `wh-${id}`)

export function findMember(db: Database, company: string, account: string): Member | undefined {
  const row = db.one<{ id: string; name: string; role: string; role_ids: string; grants: string; creator: string }>(
    `select member.id, member.name, member.role, member.role_ids, member.grants, company.creator
     from member join company on company.id = member.company
     where member.company = :company and member.account = :account and member.enabled = 1 and member.deleted = 0`,
    { company, account },
  )
  if (!row) return undefined
  const roleIds: string[] = JSON.parse(row.role_ids)
  const roles = rolesOf(db, company, row.role_ids)
  const codes: string[] = [...roles.flatMap(({ permissions }) => JSON.parse(permissions)), ...JSON.parse(row.grants)]
  const isCreator = row.creator === account
  return {
    id: row.id,
    name: row.name,
    role: row.role,
    roleIds,
    roleName: namesOf(isCreator, roleIds, roles).join('、'),
    permissions: [
      ...new Set([
        ...codes.flatMap((code) => entryOf(SPELLED_OUT, code) ?? [code]),
        ...(codes.includes('all-wh') ? warehouseCodes(db, company) : []),
      ]),
    ],
    isCreator,
    isAdmin: isCreator || roleIds.includes(ADMINISTRATOR),
  }
}

/** A short mark that changes with what a member may do. */
export const markOf = ({ isAdmin, roleIds, permissions }: Member): string =>
  createHash('sha256')
    .update(JSON.stringify([isAdmin, roleIds, permissions]))
    .digest('base64url')
    .slice(0, 12)

/** Whether somebody has given a member anything to do. Until then the company is none of his business. */
export const hasWork = ({ isAdmin, roleIds, permissions }: Member): boolean => isAdmin || giveWork(roleIds, permissions)

const usesAllWarehouses = ({ isAdmin, permissions }: Member): boolean => isAdmin || permissions.includes('all-wh')

/** A member works in the warehouses that he was granted, an administrator in all. */
export const mayUseWarehouse = (member: Member, id: string): boolean =>
  usesAllWarehouses(member) || member.permissions.includes(`wh-${id}`)

/**
 * The warehouses that a member looks into, as a list for a query: the one that he has chosen, else all that he was
 * granted. Null stands for every warehouse there is or was.
 */
export function seenWarehouses(member: Member, chosen = ''): string | null {
  if (chosen) return JSON.stringify(mayUseWarehouse(member, chosen) ? [chosen] : [])
  if (usesAllWarehouses(member)) return null
  return JSON.stringify(member.permissions.filter((code) => code.startsWith('wh-')).map((code) => code.slice(3)))
}

/** The condition for rows of these warehouses; the query takes the list as `seen`. */
export const isSeen = (seen: string | null, column = 'warehouse'): string =>
  seen === null ? 'true' : `${column} in (select value from json_each(:seen))`

/** Administrators pass every test; others need one of the codes, as exact text. */
export const mayDo = (member: Member, codes: PermissionCode | readonly PermissionCode[]): boolean =>
  member.isAdmin || [codes].flat().some((code) => member.permissions.includes(code))

/** Those who can work in a company now, and who of them is in charge. A record that waits for its person can't. */
const peopleOf = (db: Database, company: string) =>
  db.all<{ account: string; name: string; isAdmin: number }>(
    `select member.account, member.name, (company.creator = member.account
       or exists (select 1 from json_each(member.role_ids) where value = :administrator)) isAdmin
     from member join company on company.id = member.company
     where member.company = :company and member.account is not null and member.enabled = 1 and member.deleted = 0
     order by member.create_time, member.id`,
    { company, administrator: ADMINISTRATOR },
  )

/** Undoes a change after which nobody could give anybody a right any more. */
export function checkInCharge(db: Database, company: string): void {
  const people = peopleOf(db, company)
  if (people.length && !people.some(({ isAdmin }) => isAdmin)) refuse('商户至少要有一位管理员，请先设置其他管理员')
}

/** Whoever is alone in charge of others goes only after he has put one of them in his place. */
export function checkSuccessors(db: Database, account: string): void {
  const companies = db.all<{ id: string; name: string }>(
    'select id, name from company where id in (select company from member where account = :account)',
    { account },
  )
  for (const { id, name } of companies) {
    const people = peopleOf(db, id)
    const others = people.filter((one) => one.account !== account)
    if (others.length === people.length || !others.length || others.some(({ isAdmin }) => isAdmin)) continue
    const names = others.slice(0, 5).map((one) => one.name)
    const who = names.join('、') + (others.length > names.length ? `等${others.length}人` : '')
    refuse(`“${name}”只有您一位管理员，请先在${who}中选一位设为管理员，再注销账号`)
  }
}
