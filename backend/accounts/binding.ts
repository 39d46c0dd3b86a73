import type { Database } from '../database/index.ts'
import { mobileOf } from '../shared.ts'

/** The columns that name members. */
export const NAMING_MEMBERS: Record<string, readonly string[]> = {
  store: ['owner'],
  star: ['member'],
  visit: ['member'],
  billdoc: ['member'],
  trade: ['member', 'seller'],
  trade_line: ['seller'],
  stock_order: ['member'],
  money_order: ['member', 'party'],
  money_transfer: ['member'],
}
const namingColumns = Object.entries(NAMING_MEMBERS).flatMap(([table, columns]) =>
  columns.map((column) => ({ table, column })),
)

/** Whether he has made anything here; customers and sales are given to a member by others, too. */
export const hasWorked = (db: Database, company: string, id: string): boolean =>
  namingColumns
    .filter(({ table, column }) => column === 'member' && table !== 'star')
    .some(({ table }) =>
      db.one(`select 1 from ${table} where company = :company and member = :id limit 1`, { company, id }),
    )

/** The tables that name the account which has made a record. */
const madeTables = (db: Database): string[] =>
  db
    .all<{ name: string }>(
      `select tables.name from sqlite_master tables join pragma_table_info(tables.name) columns
       where tables.type = 'table' and columns.name = 'maker'`,
    )
    .map(({ name }) => name)

/** Old documents still name who has left; his account is free to join again. */
export const LEAVES = `deleted = 1, enabled = 0, account = null, mobile = '',
  data = json_set(data, '$.left_account', coalesce(account, data ->> 'left_account'), '$.left_time', :now)`

/**
 * The record that somebody had when he left. Whoever comes back goes on with it, or his customers and sales would stay with
 * a stranger of the same name. The telephone of the shop passes on to his successor, who is another person.
 */
export const formerRecord = (
  db: Database,
  company: string,
  who: { account?: string; mobile?: string; name?: string },
): string | undefined =>
  db
    .all<{ id: string; name: string; telephone: string; account: string }>(
      `select id, name, telephone, data ->> 'left_account' account from member where company = :company and deleted = 1
       order by data ->> 'left_time' desc`,
      { company },
    )
    .find(
      ({ name, telephone, account }) =>
        (who.account && account === who.account) ||
        (who.mobile && mobileOf(telephone) === who.mobile && name === who.name),
    )?.id

interface Bound {
  id: string
  account: string | null
  /** The account that works, or has worked, as this member. */
  former: string | null
  role: string
  enabled: number
  role_ids: string
  grants: string
}

/**
 * Gives a record that waits for its person to an account. What else he has been in the company comes along: he was let go
 * and entered anew under another number, or has joined by a link while this record was waiting. The rights that he works
 * with stay then, unless nobody has given him any.
 */
export function bindRecord(db: Database, company: string, id: string, account: string, sceneId?: string): boolean {
  const columns = `id, coalesce(account, data ->> 'left_account') former, account, role, enabled, role_ids, grants`
  const waiting = db.one<Bound>(
    `select ${columns} from member where company = :company and id = :id and account is null and deleted = 0`,
    { company, id },
  )
  if (!waiting) return false
  const others = db.all<Bound>(
    `select ${columns} from member where company = :company and id <> :id
       and (account = :account or (deleted = 1 and data ->> 'left_account' = :account))`,
    { company, id, account },
  )
  const present = others.find((other) => other.account)
  // Whoever was disabled does not come back by a second record, and the creator needs none.
  if (present && (present.role || !present.enabled || !waiting.enabled)) return false
  for (const { id: other } of others) {
    for (const { table, column } of namingColumns) {
      db.run(`update or ignore ${table} set ${column} = :id where company = :company and ${column} = :other`, {
        company,
        id,
        other,
      })
    }
    db.run('delete from member where company = :company and id = :other', { company, other })
  }
  // What he has made under another account stays his own.
  for (const former of new Set([waiting, ...others].map((one) => one.former))) {
    const isHere = db.one('select 1 from member where company = :company and account = :former', { company, former })
    if (!former || former === account || isHere) continue
    for (const table of madeTables(db)) {
      db.run(`update ${table} set maker = :account where company = :company and maker = :former`, {
        company,
        account,
        former,
      })
    }
  }
  const { role_ids, grants } = present && present.role_ids !== '[]' ? present : waiting
  db.run(
    `update member set account = :account, role_ids = :role_ids, grants = :grants, data = json_patch(data, :data),
       update_time = update_time + 1
     where company = :company and id = :id`,
    { company, id, account, role_ids, grants, data: JSON.stringify({ invitation: sceneId, unproved: null }) },
  )
  return true
}

/**
 * A number was verified: whoever was entered with it in any company is this account now. So is who has joined with it, or
 * has taken the place of somebody else, while the place still belongs to an account that never proved the number.
 */
export function bindMembers(db: Database, account: string, mobile: string): void {
  // From now on the number is proved: whoever gets it after him has no part in this. A shop's telephone can be that of two.
  db.run(
    `update member set account = iif(account = :account, account, null),
       data = json_set(json_remove(data, '$.unproved'), '$.left_account', account)
     where mobile = :mobile and role = '' and deleted = 0 and data ->> 'unproved' = 1
       and not exists (select 1 from member own where own.company = member.company and own.account = :account
         and own.id <> member.id)`,
    { account, mobile },
  )
  const entered = db.all<{ company: string; id: string }>(
    `select company, id from member
     where mobile = :mobile and account is null and deleted = 0 and data ->> 'auto_user_bind' = 1`,
    { mobile },
  )
  for (const { company, id } of entered) bindRecord(db, company, id, account)
}

/** Makes a record, or puts one that was left in its place anew: what he was granted then does not count any more. */
export function addMember(
  db: Database,
  values: Record<'company' | 'id' | 'name' | 'telephone' | 'mobile' | 'role_ids' | 'grants' | 'data', string> & {
    account: string | null
    enabled: boolean
    now: number
  },
): void {
  db.run(
    `insert into member (company, id, account, name, telephone, mobile, enabled, role_ids, grants, create_time, data)
     values (:company, :id, :account, :name, :telephone, :mobile, :enabled, :role_ids, :grants, :now, :data)
     on conflict (company, id) do update set account = :account, name = :name, telephone = :telephone, mobile = :mobile,
       enabled = :enabled, role_ids = :role_ids, grants = :grants, deleted = 0,
       data = json_set(:data, '$.left_account', data ->> 'left_account'),
       update_time = max(:now, update_time + 1)`,
    values,
  )
}
