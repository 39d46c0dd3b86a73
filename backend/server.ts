// Days, months and document numbers are those of the shops. Before anything asks for the time.
process.env.TZ = 'Asia/Shanghai'

import { createReadStream } from 'node:fs'
import { createServer as createSecureServer } from 'node:https'
import { resolve } from 'node:path'
import { ReadableStream } from 'node:stream/web'
import type { Http2Bindings, HttpBindings } from '@hono/node-server'
import { serve } from '@hono/node-server'
import { getConnInfo } from '@hono/node-server/conninfo'
import { Hono, type Context, type MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { findSession, isLive } from './accounts/sessions.ts'
import { callActions, readActions } from './call.ts'
import { networkAddresses, ownCertificate } from './certificate.ts'
import { StartFault } from './database/index.ts'
import { hasManySignatures, orderToSign } from './documents/trade/sales.ts'
import { readEnvelope } from './envelope.ts'
import { FILE_PATH, FILE_PREFIX, openFiles, type Found } from './files/index.ts'
import { findSheet, SHEETS } from './files/sheets.ts'
import { failed, openGate } from './gate.ts'
import { openRecords } from './open.ts'
import { openOperator, OPERATOR_PREFIX } from './operator/index.ts'
import { openOutbox } from './outbox/index.ts'
import { paintRoutes } from './printing/paint/routes.ts'
import { openStudio } from './printing/paint/studio.ts'
import { sheetRoutes } from './printing/sheets/routes.ts'
import { openReader } from './reader.ts'
import { Refusal, refuse } from './refuse.ts'
import { openSite } from './site.ts'

// A full disk, or a reader that has gone, takes the log and nothing else.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {})

export interface ServerOptions {
  port?: number
  host?: string
  dataFolder: string
  /** Folder of the built app; without it only the backend answers. */
  site?: string
  /** The address under which phones reach the server, when a proxy stands before it. */
  address?: string
}

const KB = 1024
/** Without a login only small forms come. */
const MOST_GUEST_ENVELOPE = 64 * KB
const MOST_ENVELOPE = 4096 * KB
const MOST_UPLOAD = 40 * 1024 * KB
const MOST_SIGNATURE = 1024 * KB
const MOST_AT_ONCE = 6
/** How long a request may take to arrive: a picture over a slow line, but not for ever. */
const PATIENCE = 120_000

/** Stored addresses as they stand in JSON, where the mark is written as an escape. */
const STORED = JSON.stringify(FILE_PREFIX).slice(0, -1)

const tooBig = (context: Context) => context.json(failed('bad-data', '内容过大'), 413)

/** What a phone sends, as it comes. Whoever stops in between can go on later. */
async function* arriving(context: Context, most = MOST_UPLOAD): AsyncGenerator<Uint8Array> {
  let size = 0
  for await (const part of context.req.raw.body?.values({ preventCancel: true }) ?? []) {
    if ((size += part.length) > most) refuse('内容过大', 'bad-data')
    yield part
  }
}
/** A phone hears an answer only once it has sent everything. */
async function swallow(context: Context): Promise<void> {
  try {
    for await (const _ of arriving(context));
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}
/** Read as fast as a phone takes it: many slow ones at a large video would fill the memory. */
async function* contentOf({ path }: Found): AsyncGenerator<Uint8Array> {
  yield* createReadStream(path)
}
async function signedOut(context: Context): Promise<Response> {
  await swallow(context)
  return context.json(failed('uni-id-check-token-failed', '您的登录已失效，请重新登录'))
}

interface Types {
  Bindings: HttpBindings | Http2Bindings
  /** Who uploads: "" for a guest. */
  Variables: { account: string }
}

/** A path as it was before it became part of an address; nothing when it never was one. */
function decoded(path: string): string | undefined {
  try {
    return decodeURIComponent(path)
  } catch {
    return undefined
  }
}

/** Starts app and backend; answers the address and the way to stop. */
export async function startServer({ port = 8260, host = 'localhost', dataFolder, site, address }: ServerOptions) {
  const folder = resolve(dataFolder)
  const db = openRecords(folder)
  const files = openFiles(db, folder)
  const operator = openOperator(folder)
  // A fault in the operator's file is told at the start.
  operator.settings()
  const reader = openReader(folder)
  const call = callActions({
    db,
    readApart: reader.read,
    removeFile: files.remove,
    async readOwn(path) {
      const reply = await app.request(path)
      return reply.ok ? Buffer.from(await reply.arrayBuffer()) : undefined
    },
    send: openOutbox(folder),
    actions: await readActions(),
    operator: operator.settings,
  })
  const readSite = site ? openSite(resolve(site)) : undefined
  const app = new Hono<Types>()

  const originOf = (context: Context) => address ?? new URL(context.req.url).origin
  const tokenOf = (context: Context) => context.req.header('authorization') ?? ''
  const isSignedIn = (context: Context) => isLive(findSession(db, tokenOf(context), Date.now()))
  /** The phone's own address; a proxy adds the one that it has seen at the end. */
  const clientOf = (context: Context) =>
    (address && context.req.header('x-forwarded-for')?.split(',').pop()?.trim()) ||
    (getConnInfo(context).remote.address ?? '')

  const gate = openGate(clientOf)

  /** The login is looked at before the body is read, so that strangers cannot fill the memory. */
  const limited: MiddlewareHandler = (context, next) => {
    if (isSignedIn(context)) return bodyLimit({ maxSize: MOST_ENVELOPE, onError: tooBig })(context, next)
    const isLarge = Number(context.req.header('content-length')) > MOST_GUEST_ENVELOPE
    return isLarge && tokenOf(context) ? signedOut(context) : gate(MOST_GUEST_ENVELOPE)(context, next)
  }

  app.post('/call/:name', limited, async (context) => {
    const own = `"${originOf(context)}${FILE_PATH}`
    // Stored addresses carry no host, so that they survive a new port or network.
    const envelope = readEnvelope((await context.req.text()).replaceAll(own, STORED))
    if (!envelope) return context.json({ code: 'bad-data', message: '提交的数据有误' }, 400)
    const reply = await call({
      name: context.req.param('name'),
      envelope,
      token: tokenOf(context),
      requestId: (context.req.header('x-request-id') ?? '').slice(0, 64),
      earlier: (context.req.header('x-earlier-requests') ?? '').slice(0, 320).split(',').filter(Boolean),
      origin: originOf(context),
      address: clientOf(context),
    })
    const { text = JSON.stringify(reply.body), ends, rights } = reply
    if (ends) context.header('x-session-ends', String(ends))
    if (rights) context.header('x-rights', rights)
    context.header('content-type', 'application/json; charset=utf-8')
    return context.body(text.replaceAll(STORED, own))
  })

  /** How many uploads of each account are on their way. */
  const uploading = new Map<string, number>()
  const uploadPath = (context: Context) => decoded(context.req.path.slice('/upload/'.length))
  const mayUpload: MiddlewareHandler<Types> = async (context, next) => {
    const session = findSession(db, tokenOf(context), Date.now())
    const account = isLive(session) ? session.account : ''
    // A customer signs the order that was shared with him without any login.
    const order = orderToSign(db, uploadPath(context) ?? '')
    const uploader = account || order.id
    if (!uploader) return signedOut(context)
    const fault = account ? '' : order.fault || (hasManySignatures(db, order.id) && '签名提交次数过多，请联系商家处理')
    if (fault) {
      await swallow(context)
      return context.json(failed('refused', fault))
    }
    const open = uploading.get(uploader) ?? 0
    if (open >= MOST_AT_ONCE) {
      await swallow(context)
      return context.json(failed('refused', '正在上传的图片过多，请稍后再试'))
    }
    context.set('account', account)
    uploading.set(uploader, open + 1)
    try {
      return await next()
    } finally {
      const left = uploading.get(uploader)! - 1
      if (left) uploading.set(uploader, left)
      else uploading.delete(uploader)
    }
  }

  const signature = gate(MOST_SIGNATURE)
  const small: MiddlewareHandler<Types> = (context, next) =>
    context.get('account') ? next() : signature(context, next)

  app.post('/upload/*', mayUpload, small, async (context) => {
    const path = uploadPath(context)
    if (path === undefined) return context.json({ code: 'bad-data', message: '文件路径有误' }, 400)
    try {
      const fileID = await files.save(context.get('account'), path, arriving(context), Date.now())
      return context.json({ fileID: originOf(context) + fileID })
    } catch (error) {
      if (error instanceof Refusal) {
        await swallow(context)
        return context.json({ code: error.code, message: error.message })
      }
      console.error('upload', error)
      return context.json({ code: 'failed', message: '上传失败，请稍后再试' })
    }
  })

  app.get(`${FILE_PATH}${SHEETS}/:id/:name`, (context) => {
    const sheet = findSheet(db, context.req.param('id'), Date.now())
    if (!sheet) return context.text('not found', 404)
    return context.body(sheet.content, 200, {
      'content-type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(sheet.name)}`,
      'content-length': String(sheet.content.byteLength),
      'x-content-type-options': 'nosniff',
      'cache-control': 'no-store',
    })
  })

  app.get(`${FILE_PATH}*`, async (context) => {
    const path = decoded(context.req.path.slice(FILE_PATH.length))
    const file = path && (await files.find(path, context.req.query('x-oss-process')))
    if (!file) return context.text('not found', 404)
    return context.body(ReadableStream.from(contentOf(file)) as globalThis.ReadableStream, 200, {
      'content-type': file.type,
      'content-length': String(file.size),
      'x-content-type-options': 'nosniff',
      'cache-control': 'public, max-age=31536000, immutable',
      // Document pictures are drawn on canvases of other addresses too.
      'access-control-allow-origin': '*',
    })
  })

  const draw = openStudio(folder)
  app.route('/api/paint', paintRoutes({ folder, draw, gate, findFile: files.find, originOf, clientOf }))
  app.route('/api/print', sheetRoutes({ folder, draw, gate, originOf, clientOf }))

  app.get(`${OPERATOR_PREFIX}:name`, async (context) => {
    const file = await operator.file(context.req.param('name'))
    if (!file) return context.text('not found', 404)
    return context.body(new Uint8Array(file.content), 200, {
      'content-type': file.type,
      'x-content-type-options': 'nosniff',
      'cache-control': 'max-age=600',
    })
  })

  /**
   * The app begins with the home page's data, which it would else ask for as its first step. Shared links lead to it
   * under "/app/".
   */
  app.on('GET', ['/', '/app/'], async (context, next) => {
    const file = readSite?.('/')
    if (!file) return next()
    const envelope = { action: 'app/mp/home' }
    const { body } = await call({ name: 'tessel', envelope, token: '', requestId: '', address: '' })
    // "<" would end the script.
    const home = JSON.stringify(body.data).replaceAll('<', '\\u003c')
    const page = file.body
      .toString()
      .replace('<!--home-->', () => `<script id="home" type="application/json">${home}</script>`)
    return context.body(page, 200, file.headers)
  })

  app.get('*', (context) => {
    const file = readSite?.(context.req.path, context.req.header('accept-encoding'))
    return file ? context.body(new Uint8Array(file.body), 200, file.headers) : context.text('not found', 404)
  })

  app.onError((error, context) => {
    console.error(context.req.path, error)
    return context.json({ code: 'failed', message: '操作失败，请稍后再试' }, 500)
  })

  const local = ['localhost', '127.0.0.1', '::1'].includes(host)
  const secure = local ? {} : { createServer: createSecureServer, serverOptions: await ownCertificate(folder) }
  const server = await new Promise<ReturnType<typeof serve>>((ready, refused) => {
    const starting = serve({ fetch: app.fetch, port, hostname: host, ...secure } as Parameters<typeof serve>[0], () =>
      ready(starting),
    )
    starting.on('error', refused)
  }).catch(({ code }: NodeJS.ErrnoException) => {
    if (code === 'EADDRINUSE') throw new StartFault(`端口 ${port} 已被占用，请用 PORT 另选一个。`)
    if (code === 'ERR_SOCKET_BAD_PORT') throw new StartFault('PORT 应是 0 到 65535 之间的整数。')
    throw new StartFault(`无法在 ${host} 的端口 ${port} 上启动（${code}），请检查 HOST 和 PORT。`)
  })
  if ('requestTimeout' in server) Object.assign(server, { requestTimeout: PATIENCE, headersTimeout: 20_000 })
  const bound = (server.address() as { port: number }).port
  // "All addresses" is none that a phone could open.
  const reachable = /^(0\.0\.0\.0|::)$/.test(host) ? (networkAddresses()[0] ?? 'localhost') : host
  return {
    address: `${local ? 'http' : 'https'}://${reachable}:${bound}`,
    db,
    async stop(): Promise<void> {
      const closed = new Promise((done) => server.close(done))
      if ('closeAllConnections' in server) server.closeAllConnections()
      await closed
      await reader.stop()
      db.close()
    },
  }
}
