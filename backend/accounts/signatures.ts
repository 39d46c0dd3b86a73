/*
 * Keeps the signature pictures of an account, one of them marked as the default, and pages through
 * them. Every query is bound to the account, so nobody reaches the signature of another by its id.
 */
import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'

/** The newest first. */
export function listSignatures(db: Database, account: string, lastId: string, pageSize: number) {
  const rows = db.all(
    `select id as _id, url as sign_url, is_default, create_time from signature
     where account = :account and (:lastId = '' or (create_time, id) <
       (select create_time, id from signature where account = :account and id = :lastId))
     order by create_time desc, id desc limit :pageSize`,
    { account, lastId, pageSize },
  )
  // The total counts all signatures of the account, whatever `lastId` is.
  return {
    rows,
    total: db.one<{ total: number }>('select count(*) total from signature where account = :account', { account })!
      .total,
  }
}

/** The first one becomes the default. A picture that was sent again, since the reply got lost, is one signature. */
export const addSignature = (db: Database, account: string, url: string, now: number): void =>
  void db.run(
    `insert into signature (account, id, url, is_default, create_time)
     select :account, :id, :url, not exists (select 1 from signature where account = :account), :now
     where not exists (select 1 from signature where account = :account and url = :url)`,
    { account, id: newId(), url, now },
  )

export function setDefaultSignature(db: Database, account: string, id: string): void {
  // Has to come before the update, which touches all rows of the account: an unknown id would
  // leave none of them as default.
  if (!db.one('select 1 from signature where account = :account and id = :id', { account, id })) refuse('该签名已删除')
  // `id = :id` is 1 for the chosen row and 0 for the others, so one statement moves the mark.
  db.run('update signature set is_default = id = :id where account = :account', { account, id })
}

/** Its picture stays: documents may show it. */
export const deleteSignature = (db: Database, account: string, id: string): void =>
  void db.run('delete from signature where account = :account and id = :id', { account, id })
