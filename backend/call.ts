import { readdirSync } from 'node:fs'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { z } from 'zod'
import { findMember, hasWork, markOf, mayDo, type Member } from './accounts/members.ts'
import { findSession, isLive } from './accounts/sessions.ts'
import { findShop, isOpenShop, type Shop } from './accounts/shops.ts'
import { KeptRefusal, type Access, type Action, type Context } from './action.ts'
import type { Database } from './database/index.ts'
import type { Envelope } from './envelope.ts'
import { unknownOperator, type Operator } from './operator/index.ts'
import type { Message } from './outbox/index.ts'
import { Page } from './page.ts'
import { Refusal, refuse } from './refuse.ts'
import { masked, TRANSIENT_WORDS } from './shared.ts'

/** How the text begins that is too long, as a form has many fields: “张三李四王五赵六周七…”. Secrets stay covered. */
function quoted({ code, path }: z.core.$ZodIssue, data: unknown): string {
  const value = path.reduce<any>((part, name) => part?.[name], masked(data))
  return code === 'too_big' && typeof value === 'string' && value.length > 10 ? `“${value.trim().slice(0, 10)}…”` : ''
}

export interface CallRequest {
  name: string
  envelope: Envelope
  token: string
  requestId: string
  /** Calls of the same form whose replies were lost. */
  earlier?: string[]
  origin?: string
  address?: string
}

export interface Reply {
  body: Record<string, any>
  /** The body as the reader has written it: thousands of rows would hold others up here. `body` is empty then. */
  text?: string
  /** When the session has been given more time. */
  ends?: number
  /** Changes with what the caller may do in his company: his phone then reads his rights again. */
  rights?: string
  /** What the reader has made ready for the rest of the action. Nobody has been answered yet. */
  prepared?: unknown
}
type Outcome = Omit<Reply, 'ends'>

const DAY = 86_400_000
const TOKEN_REPLY_LIFETIME = 600_000
const MAIN = 'tessel'
const folder = new URL('./actions/', import.meta.url)

/** The path of an action names its file and export; what is not in this table cannot be called. */
export async function readActions(): Promise<Map<string, Action>> {
  const table = new Map<string, Action>()
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) =>
    /(?<!\.test)\.ts$/.test(file),
  )
  for (const file of files) {
    const path = file.replaceAll('\\', '/').slice(0, -'.ts'.length)
    const module = await import(pathToFileURL(fileURLToPath(new URL(file, folder))).href)
    for (const [name, definition] of Object.entries(module)) table.set(`${path}/${name}`, definition as Action)
  }
  return table
}

/** What these answer stands beside the code, not within `data`. */
const FLAT = ['uni-id-co', 'tessel-painter']
/** Files of these names answer functions and objects of their own; all others belong to the main function. */
const OWN_FUNCTIONS = ['ziruzu', 'tessel-common', 'tessel-printer', 'tessel-painter', 'uni-id-co']

function keyOf(name: string, action: unknown): string {
  const path = String(action)
  if (name === MAIN) return OWN_FUNCTIONS.includes(path.split('/')[0]!) ? '' : path
  return OWN_FUNCTIONS.includes(name) ? `${name}/${path}` : ''
}

// The phone repeats a failure whose text holds one of these words, and goods may well be called 网络交换机.
const words = new RegExp(TRANSIENT_WORDS.map((word) => word.replace(/[^\w\u4e00-\u9fff]/g, '\\$&')).join('|'), 'gi')
const plain = (text: string) => text.replace(words, (word) => `${word[0]}\u200b${word.slice(1)}`)

const failure = (code: string, message: string, data?: object) => {
  const text = plain(message)
  return { code, message: text, errCode: code, errMsg: text, ...(data && { data }) }
}

function success(result: unknown): Record<string, any> {
  if (result instanceof Page) {
    return { code: 0, message: '', data: { data: result.rows, total: result.total }, totalCount: result.total }
  }
  return { code: 0, message: '', data: result ?? null }
}

export interface CallOptions {
  db: Database
  send(message: Message): void
  actions: Map<string, Action>
  operator?(): Operator
  removeFile?(path: string): Promise<void>
  readOwn?: Context['readOwn']
  /** Has the reader do its part of a long action; answers nothing when it can't. */
  readApart?(request: CallRequest): Promise<Reply | undefined>
  /** This is the reader: it stores nothing. */
  isReader?: boolean
}

/** The one way in: every action passes the same checks in the same order. */
export function callActions({
  db,
  send,
  actions,
  operator = () => unknownOperator,
  removeFile = async () => {},
  readOwn = async () => undefined,
  readApart = async () => undefined,
  isReader = false,
}: CallOptions) {
  const running = new Map<string, Promise<Outcome>>()
  /** Replies that carry a login token never reach the disk. By their id alone: a repeat may come with the new token. */
  const tokenReplies = new Map<string, { body: Record<string, any>; time: number }>()

  function stored(account: string, id: string, now: number): Record<string, any> | undefined {
    const login = tokenReplies.get(id)
    if (login && now - login.time < TOKEN_REPLY_LIFETIME && isLive(findSession(db, login.body.token, now))) {
      return login.body
    }
    const row = db.one<{ body: string }>(
      'select body from reply where account = :account and id = :id and time > :since',
      {
        account,
        id,
        since: now - DAY,
      },
    )
    return row && JSON.parse(row.body)
  }

  function store(account: string, id: string, now: number, body: Record<string, any>): void {
    if (body.token) {
      for (const [key, { time }] of tokenReplies) if (now - time > TOKEN_REPLY_LIFETIME) tokenReplies.delete(key)
      tokenReplies.set(id, { body, time: now })
      return
    }
    db.run('delete from reply where time < :since', { since: now - DAY })
    db.run('insert into reply (account, id, time, body) values (:account, :id, :now, :body)', {
      account,
      id,
      now,
      body: JSON.stringify(body),
    })
  }

  /** A form that was changed after a lost reply goes on from the version that its earlier try has made. */
  function goOn(account: string, earlier: string[], { data }: Envelope): void {
    const { time, made } = db.one<{ time: number | null; made: string | null }>(
      `select max(time) time, body ->> '$.data' made from reply
       where account = :account and id in (select value from json_each(:earlier))`,
      { account, earlier: JSON.stringify(earlier) },
    )!
    if (!time) return
    type Form = { update_time?: number; new_id?: string }
    const sent = data as (Form & { data?: Form }) | undefined
    const form = sent?.data ?? sent
    if (form?.update_time === undefined) {
      // The action knows its own document by the id that the form brings.
      if (made && made === form?.new_id) return
      refuse('刚才的提交已保存成功，请先在列表中核对。如需另存一份，请再次提交。', 'saved-earlier')
    }
    form.update_time = time
  }

  /** The caller's membership where the action needs one, and his right. */
  function admit(access: Access, company: string, account: string): Member | undefined {
    if (access === 'none' || access === 'login') return undefined
    const member = company ? findMember(db, company, account) : undefined
    if (!member) refuse('您不是该商户的成员，请切换商户', 'uni-id-company-auth-failed')
    if (access === 'joined') return member
    if (!hasWork(member)) refuse('您还没有分配角色，请联系管理员', 'no-permission')
    const allowed =
      access === 'member' ||
      (access === 'admin' && member.isAdmin) ||
      (access === 'creator' && member.isCreator) ||
      (access !== 'admin' && access !== 'creator' && mayDo(member, access))
    if (!allowed) refuse('无操作权限', 'no-permission')
    return member
  }

  function openShop(id: unknown): Shop {
    const shop = findShop(db, id)
    return isOpenShop(operator().openShops, shop.id) ? shop : refuse('该店铺暂未营业', 'shop-closed')
  }

  async function perform(definition: Action, request: CallRequest, account: string, now: number): Promise<Outcome> {
    const { data = {}, companyId, spsId } = request.envelope
    const member = admit(definition.access, String(companyId ?? ''), account)
    const shop = definition.buyers ? openShop(spsId) : undefined
    const messages: Message[] = []
    const told: string[] = []
    const goneFiles: string[] = []
    const context: Context = {
      db,
      now,
      account,
      company: shop?.company ?? (member ? String(companyId) : ''),
      named: { company: String(companyId ?? ''), shop: String(spsId ?? '') },
      get shop() {
        if (!shop) throw new Error('this action is not for buyers')
        return shop
      },
      get member() {
        if (!member) throw new Error('this action is not for members')
        return member
      },
      token: request.token,
      get operator() {
        return operator()
      },
      origin: request.origin ?? '',
      address: request.address ?? '',
      tell: (text) => void told.push(text),
      send: (message) => void messages.push(message),
      readOwn,
      removeFile: (path) => void goneFiles.push(path),
    }
    const checked = definition.input?.safeParse(data ?? {})
    if (checked && !checked.success) {
      const [issue] = checked.error.issues
      console.warn(
        request.name,
        request.envelope.action,
        checked.error.issues.map(({ path, code }) => `${path.join('.')}: ${code}`),
      )
      const isForUser = /[\u4e00-\u9fff]/.test(issue!.message)
      refuse(isForUser ? quoted(issue!, data) + issue!.message : '提交的数据有误，请检查后重试', 'bad-data')
    }
    const input = checked?.data
    // Whoever is refused has heard so by now, without standing in line.
    const read = definition.long && (await readApart({ ...request, requestId: '' }))
    if (read && read.text !== undefined) return read
    const prepared = read ? read.prepared : await definition.before?.(context, input)
    if (isReader && definition.before) return { body: {}, prepared }
    const body = db.transaction(() => {
      const result: unknown = definition.run(context, input, prepared)
      if (result instanceof KeptRefusal) return failure(result.code, result.text)
      const isFlat = FLAT.includes(request.name) && isPlain(result)
      const reply = isFlat ? { errCode: 0, ...result } : success(result)
      if (told.length) reply.message = [...new Set(told)].join('\n')
      if (definition.writes && request.requestId) store(account, request.requestId, now, reply)
      return reply
    })
    messages.forEach(send)
    // An unnamed file does no harm: its removal may fail.
    for (const path of goneFiles) removeFile(path).catch((error) => console.warn('file', path, error))
    return { body, ...(member && { rights: markOf(member) }) }
  }

  return async function call(request: CallRequest): Promise<Reply> {
    const now = Date.now()
    let ends: number | undefined
    try {
      const definition = actions.get(keyOf(request.name, request.envelope.action))
      if (!definition) refuse('该功能尚未开放', 'not-found')
      const session = findSession(db, request.token, now)
      if (definition.access !== 'none') {
        if (!session) refuse('您的登录已失效，请重新登录', 'uni-id-check-token-failed')
        if (session === 'ended') refuse('您的登录已过期，请重新登录', 'uni-id-token-expired')
      }
      const account = isLive(session) ? session.account : ''
      if (isLive(session)) ends = session.renewed
      if (!definition.writes || !request.requestId)
        return { ...(await perform(definition, request, account, now)), ends }

      const known = stored(account, request.requestId, now)
      if (known) return { body: known, ends }
      if (request.earlier?.length) goOn(account, request.earlier, request.envelope)
      const key = `${account} ${request.requestId}`
      let first = running.get(key)
      if (!first) {
        first = perform(definition, request, account, now).finally(() => running.delete(key))
        running.set(key, first)
      }
      return { ...(await first), ends }
    } catch (error) {
      if (error instanceof Refusal) return { body: failure(error.code, error.message, error.data), ends }
      // Secrets are masked by the names of their fields, which a bare text does not have.
      const { data, ...envelope } = request.envelope
      console.error(request.name, masked({ ...envelope, data: typeof data === 'string' ? '…' : data }), error)
      return { body: failure('failed', '操作失败，请稍后再试'), ends }
    }
  }
}

const isPlain = (value: unknown): value is object => !!value && typeof value === 'object' && !Array.isArray(value)
