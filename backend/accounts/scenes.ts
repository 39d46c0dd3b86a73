import { createHash, randomBytes } from 'node:crypto'
import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { openSession } from './sessions.ts'

const MINUTE = 60_000
const DAY = 1440 * MINUTE

/** How long each kind can be answered. */
const LIFETIMES = { mbjoin: 3 * DAY, mbbind: 3 * DAY, pclogin: 5 * MINUTE, local: 10 * MINUTE }
export type SceneKind = keyof typeof LIFETIMES
export const sceneKinds = Object.keys(LIFETIMES) as SceneKind[]

export interface Scene {
  id: string
  kind: SceneKind
  company: string
  multiple: number
  state: number
  ends: number
  data: string
}

const hash = (secret: string) => createHash('sha256').update(secret).digest('base64url')

interface NewScene {
  kind: SceneKind
  company?: string
  /** Many may answer, else one. */
  multiple?: boolean
  data?: object
}

/** Makes a scene. Its id goes into the code that others scan; the secret stays with the party that asks. */
export function makeScene(
  db: Database,
  { kind, company = '', multiple = false, data = {} }: NewScene,
  now: number,
): { id: string; secret: string } {
  const id = newId()
  const secret = randomBytes(32).toString('base64url')
  db.run('delete from scene where ends < :since', { since: now - DAY })
  db.run(
    `insert into scene (id, kind, company, secret, multiple, ends, data)
     values (:id, :kind, :company, :secret, :multiple, :ends, :data)`,
    { id, kind, company, secret: hash(secret), multiple, ends: now + LIFETIMES[kind], data: JSON.stringify(data) },
  )
  return { id, secret }
}

/** Why a scene cannot be answered, "" when it can. */
function faultOf(scene: Scene | undefined, kind: string, now: number): string {
  if (!scene || scene.kind !== kind) return '二维码无效，请核对后重试'
  if (scene.state === 9) return '该二维码已被使用，请重新获取'
  return scene.state < 0 || scene.ends <= now ? '二维码已过期，请重新获取' : ''
}

const find = (db: Database, id: string) => db.one<Scene>('select * from scene where id = :id', { id })

/** What the phone sees after a scan. The answer of a scene is never shown. */
export function lookAtScene(db: Database, id: string, kind: string, now: number) {
  const fault = faultOf(find(db, id), kind, now)
  if (!fault) db.run('update scene set state = 1 where id = :id and state = 0', { id })
  return { sceneId: id, scene: kind, state: fault ? -1 : 1, message: fault }
}

/** A scene that can still be answered; otherwise the user is told why not. */
export function openScene(db: Database, id: string, kind: SceneKind, now: number): Scene {
  const scene = find(db, id)
  const fault = faultOf(scene, kind, now)
  if (fault) refuse(fault)
  return scene!
}

/**
 * Ends the invitations that are under way, which is said: somebody may be waiting to use one. Whoever was let go has them in
 * his chats, or has made them himself, and could come back by them with a new account.
 */
export function endInvitations(db: Database, company: string, now: number, tell: (text: string) => void): void {
  const open = db.one<{ count: number }>(
    `select count(*) count from scene where company = :company and kind = 'mbjoin' and state in (0, 1) and ends > :now`,
    { company, now },
  )!
  if (open.count) tell('尚未使用的邀请已失效，需要时请重新邀请')
  db.run(`update scene set state = -1 where company = :company and kind = 'mbjoin' and state in (0, 1)`, { company })
}

/** Uses a scene up, in the transaction of what it is good for; one for many stays. */
export function useScene(db: Database, { id, multiple }: Scene, answer: object = {}): void {
  if (multiple) return
  const used = db.run(
    'update scene set state = 9, data = json_patch(data, :answer) where id = :id and state in (0, 1)',
    {
      id,
      answer: JSON.stringify({ answer }),
    },
  )
  if (!used) refuse('该二维码已被使用，请重新获取')
}

/**
 * What the asking party collects, once: the answer, and for the login of an office computer a session of its own.
 * Nothing while nobody has answered.
 */
export function collectAnswer(db: Database, id: string, secret: string, now: number): Record<string, any> | undefined {
  const scene = db.one<Scene>('select * from scene where id = :id and secret = :secret and state = 9 and ends > :now', {
    id,
    secret: hash(secret),
    now,
  })
  if (!scene || !db.run('update scene set state = -1 where id = :id and state = 9', { id })) return undefined
  const { answer } = JSON.parse(scene.data)
  return scene.kind === 'pclogin' ? openSession(db, answer.account, now) : answer
}
