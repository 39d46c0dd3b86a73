import { newId, type Database } from '../database/index.ts'
import { checkSuccessors } from './members.ts'
import { endSessions } from './sessions.ts'

export interface NewAccount {
  username: string | null
  mobile: string | null
  /** The hash, never the password; "" for none. */
  password: string
  nickname: string
}

export interface Account {
  id: string
  username: string | null
  mobile: string | null
  password: string
}

export function createAccount(db: Database, { username, mobile, password, nickname }: NewAccount, now: number): string {
  const id = newId()
  db.run(
    `insert into account (id, username, mobile, password, create_time, data)
     values (:id, :username, :mobile, :password, :now, :data)`,
    { id, username, mobile, password, now, data: JSON.stringify({ nickname }) },
  )
  return id
}

export const findAccount = (db: Database, by: 'id' | 'username' | 'mobile', value: string): Account | undefined =>
  db.one(`select id, username, mobile, password from account where ${by} = :value`, { value })

/** Nobody who knew the old password stays signed in, but for the session that made the change. */
export function changePassword(db: Database, account: string, password: string, token = ''): void {
  db.run('update account set password = :password where id = :account', { account, password })
  endSessions(db, account, token)
}

/**
 * Closes an account for good. The empty row stays, since documents and companies name it; name and number are free
 * for others, and a company that it made goes on with its other administrators. Of its files only the avatar goes:
 * goods pictures belong to the company, and signatures stand on documents.
 */
export function closeAccount(db: Database, account: string): void {
  checkSuccessors(db, account)
  endSessions(db, account)
  db.run('delete from address where account = :account', { account })
  db.run('update member set enabled = 0 where account = :account', { account })
  // Whoever signs up again and proves the same number finds his record, and is let in by switching it on.
  db.run(
    `update member set account = null, data = json_set(data, '$.left_account', account), update_time = update_time + 1
     where account = :account and role = ''`,
    { account },
  )
  db.run(
    `update account set username = null, mobile = null, password = '', company = '', data = '{}' where id = :account`,
    { account },
  )
}
