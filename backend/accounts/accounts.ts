import { newId, type Database } from '../database/index.ts'

export interface NewAccount {
  username: string | null
  mobile: string | null
  /** The hash, never the password. */
  password: string
  nickname: string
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
