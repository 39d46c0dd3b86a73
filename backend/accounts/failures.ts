import type { Database } from '../database/index.ts'

const FREE = 3
const REMEMBERED = 3_600_000

/** Whether the next login under this name must carry a captcha. */
export const isGuessed = (db: Database, name: string, now: number): boolean =>
  !!db.one('select 1 from login_failure where name = :name and count >= :free and time > :since', {
    name,
    free: FREE,
    since: now - REMEMBERED,
  })

/** After five wrong ones nobody may guess any more for an hour. */
export const isLocked = (db: Database, name: string, now: number): boolean =>
  !!db.one('select 1 from login_failure where name = :name and count >= :most and time > :since', {
    name,
    most: 5,
    since: now - REMEMBERED,
  })

export function countFailure(db: Database, name: string, now: number): void {
  db.run('delete from login_failure where time <= :since', { since: now - REMEMBERED })
  db.run(
    `insert into login_failure (name, count, time) values (:name, 1, :now)
     on conflict (name) do update set count = count + 1, time = excluded.time`,
    { name, now },
  )
}

export const forgetFailures = (db: Database, name: string): number =>
  db.run('delete from login_failure where name = :name', { name })
