import { createHash, randomBytes } from 'node:crypto'
import type { Database } from '../database/index.ts'

const LIFETIME = 30 * 86_400_000
const RENEW_AFTER = 86_400_000

const hash = (token: string) => createHash('sha256').update(token).digest('base64url')

export interface Session {
  account: string
  /** Set when the session has just been given more time. */
  renewed?: number
}

/** Opens a session; the reply that carries the token is the only place where it ever stands. */
export function openSession(db: Database, account: string, now: number): { token: string; ends: number } {
  const token = randomBytes(32).toString('base64url')
  const ends = now + LIFETIME
  db.run('delete from session where ends < :now', { now })
  db.run('insert into session (token, account, ends, create_time) values (:token, :account, :ends, :now)', {
    token: hash(token),
    account,
    ends,
    now,
  })
  return { token, ends }
}

/** The session of a token; it ends after 30 days without use. */
export function findSession(db: Database, token: string, now: number): Session | 'ended' | undefined {
  if (!token) return undefined
  const key = hash(token)
  const session = db.one<{ account: string; ends: number }>('select account, ends from session where token = :key', {
    key,
  })
  if (!session) return undefined
  if (session.ends <= now) return 'ended'
  const ends = now + LIFETIME
  if (ends - session.ends < RENEW_AFTER) return { account: session.account }
  try {
    db.run('update session set ends = :ends where token = :key', { ends, key })
  } catch (error) {
    // On a full disk people can still look up what they have.
    console.warn('session', (error as Error).message)
    return { account: session.account }
  }
  return { account: session.account, renewed: ends }
}

export const isLive = (session: ReturnType<typeof findSession>): session is Session => typeof session === 'object'

export const endSession = (db: Database, token: string): number =>
  db.run('delete from session where token = :key', { key: hash(token) })

/** Ends an account's sessions, all but the one of the given token. */
export const endSessions = (db: Database, account: string, token = ''): number =>
  db.run('delete from session where account = :account and token <> :key', { account, key: hash(token) })
