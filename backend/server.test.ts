/*
 * Runs the real server on a free port over a temporary folder and checks it from outside with
 * fetch, looking into its database or folder where a reply cannot tell enough. One server, one
 * account and one picture are made before the first test and shared by the tests, so files,
 * settings and sessions that one test leaves are there for the next. Requests go through `post`;
 * `account_` and `login` wrap it for the login endpoint, and several tests build their own `ask`
 * or `upload` on it with a token from a fresh login. Two tests start a second server on a folder
 * beside the shared one and clear it away themselves.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import sharp from 'sharp'
import { createAccount } from './accounts/accounts.ts'
import { hashPassword } from './accounts/passwords.ts'
import { backup } from './database/backup.ts'
import { signUp } from './caller.ts'
import { keepSheet } from './files/sheets.ts'
import { playMakers } from './printing/clouds/makerTesting.ts'
import { startServer } from './server.ts'
import { form } from './shopTesting.ts'

/**
 * Other folders are named after this one with an ending such as "-copy". They lie beside it and
 * not in it, so `afterAll` does not remove them.
 */
const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
let server: Awaited<ReturnType<typeof startServer>>
let account: string
let picture: Buffer

beforeAll(async () => {
  // Port 0 lets the system choose a free port. The chosen one is known only from `server.address`,
  // so requests must be built on that.
  server = await startServer({ port: 0, dataFolder })
  // The width of 300 matters: a reply that is 140 wide can then only come from resizing.
  picture = await sharp({ create: { width: 300, height: 200, channels: 3, background: 'red' } })
    .png()
    .toBuffer()
  const password = await hashPassword('', 'right1')
  // Written straight into the database, so no test depends on signing up through the server. The
  // id that comes back is part of the upload paths below.
  account = createAccount(server.db, { username: 'Owner', mobile: '13800138000', password, nickname: '' }, Date.now())
})
afterAll(async () => {
  // Stopping closes the database, so it has to end before the folder under it is removed.
  await server.stop()
  rmSync(dataFolder, { recursive: true, force: true })
})

/**
 * The body goes out untouched, which lets tests send broken JSON and raw picture bytes through the
 * same helper.
 */
const post = (path: string, body: BodyInit, headers: Record<string, string> = {}) =>
  fetch(server.address + path, { method: 'POST', body, headers })
const account_ = async (action: string, data: object, headers = {}) =>
  (await post('/call/uni-id-co', JSON.stringify({ action, data }), headers)).json()
/**
 * Two calls with the same `requestId` count as one request sent twice. The parameter hides the
 * imported `form` here.
 */
const login = (form: object, requestId = '') => account_('login', form, { 'x-request-id': requestId })

test('login by name in any letter case or by number; unknown names and wrong passwords read the same', async () => {
  expect(await login({ username: 'owner', password: 'right1' })).toMatchObject({
    errCode: 0,
    token: expect.any(String),
  })
  expect(await login({ mobile: '13800138000', password: 'right1' })).toMatchObject({ errCode: 0 })
  const wrong = await login({ username: 'owner', password: 'wrong' })
  expect(wrong).toMatchObject({ errCode: 'refused', errMsg: '用户名或密码错误' })
  // The whole reply is compared, not just the code: any field that differed would tell which names
  // exist.
  expect(await login({ username: 'nobody', password: 'wrong' })).toEqual(wrong)
})

test('a login whose reply was lost opens one session, and no token is stored readable', async () => {
  const { token } = await login({ username: 'owner', password: 'right1' }, 'same')
  expect((await login({ username: 'owner', password: 'right1' }, 'same')).token).toBe(token)
  // Both tables are searched as text, because the reply kept for a repeated request could hold the
  // token just as the session could.
  const rows = JSON.stringify([server.db.all('select * from session'), server.db.all('select * from reply')])
  expect(rows).not.toContain(token)
  await account_('logout', {}, { authorization: token })
  const reply = await post('/call/tessel', JSON.stringify({ action: 'user/getUserInfo' }), { authorization: token })
  expect(await reply.json()).toMatchObject({ code: 'uni-id-check-token-failed' })
})

test('a shop that is open is copied whole, and starts from the copy; strangers on the machine read neither', async () => {
  const target = `${dataFolder}-copy`
  backup(dataFolder, target)
  const copy = await startServer({ port: 0, dataFolder: target })
  const count = 'select count(*) accounts from account'
  expect(copy.db.one(count)).toEqual(server.db.one(count))
  // The mask keeps the rights of group and others: 0o600 gives 0, while 0o644 would give 0o044 and
  // fail.
  expect(statSync(join(target, 'quovix.db')).mode & 0o077).toBe(0)
  expect(statSync(join(dataFolder, 'quovix.db')).mode & 0o077).toBe(0)
  await copy.stop()
  // The target now holds the first copy, and a second backup must not write over it.
  expect(() => backup(dataFolder, target)).toThrow('不是空目录')
  rmSync(target, { recursive: true, force: true })
})

test('a server goes on when nobody reads its log any more', async () => {
  // A process of its own is needed, since the test closes the server's output. The module is named
  // by its full address because code given with `-e` does not lie beside this file.
  const script = `import { startServer } from ${JSON.stringify(new URL('./server.ts', import.meta.url).href)}
    console.log((await startServer({ port: 0, dataFolder: ${JSON.stringify(`${dataFolder}-log`)} })).address)`
  const other = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script])
  // The first thing the script prints must be the address; it is trimmed later because
  // `console.log` ends it with a line break.
  const [address] = await once(other.stdout, 'data')
  // With the reading ends closed, the next log line fails in the other process. An error event
  // that nobody listens to would end it there.
  other.stdout.destroy()
  other.stderr.destroy()
  // Each of them is noted in the log.
  const body = JSON.stringify({ action: 'login', data: { username: 'x'.repeat(100) } })
  const odd = () => fetch(`${String(address).trim()}/call/uni-id-co`, { method: 'POST', body })
  // A failed write may show only after the reply that caused it, so later requests have to prove
  // that the process still lives.
  for (let asked = 0; asked < 3; asked++) expect((await odd()).status).toBe(200)
  other.kill('SIGKILL')
  await once(other, 'exit')
  rmSync(`${dataFolder}-log`, { recursive: true, force: true })
})

test('one request holds nobody up, and odd objects are refused like other odd values', async () => {
  const begun = Date.now()
  // Just under the 64 KB that a guest may send, so the name reaches the check of its form and is
  // not refused for size. A long run of spaces that does not end the text is slow for a pattern
  // that backtracks, which the time limit below would reveal.
  const username = `a${' '.repeat(60_000)}b`
  expect(await login({ username, password: 'x' })).toMatchObject({ errCode: 'bad-data' })
  expect(Date.now() - begun).toBeLessThan(1000)
  // The object's own `toString` is no function, so turning it into text or a number throws. That
  // must end as a 400 and not as a 500.
  const odd = await post('/call/tessel', '{"action": "app/mp/home", "data": {"pageNo": {"toString": 1}}}')
  expect([odd.status, await odd.json()]).toMatchObject([400, { code: 'bad-data' }])
})

test('odd requests get a plain refusal and the server goes on', async () => {
  const { token: authorization } = await login({ username: 'owner', password: 'right1' })
  const month = 'temp-cloud-file/202601'
  // Passing `undefined` as the body still sends the picture, and `{}` as the headers leaves the
  // login out.
  const upload = async (path: string, body: BodyInit = new Uint8Array(picture), headers: object = { authorization }) =>
    (await post(`/upload/${path}`, body, headers as Record<string, string>)).json()

  // To fetch this is one segment, so it is sent as written. Only the server's decoding makes it
  // "temp-cloud-file/202601/../../quovix.db", which would lead out of the month's folder.
  expect(await upload(`${month}/%2e%2e%2f%2e%2e%2fquovix.db`)).toMatchObject({ code: 'bad-data' })
  expect(await upload('cloud-file/another-company/a.png')).toMatchObject({ code: 'no-permission' })
  expect(await upload('elsewhere/a.png')).toMatchObject({ code: 'no-permission' })
  // The path is a permitted one; it is the content that gets refused.
  expect(await upload(`${month}/a.png`, '<script>alert(1)</script>')).toMatchObject({ code: 'bad-data' })
  expect(await upload(`${month}/a.png`, undefined, {})).toMatchObject({ code: 'uni-id-check-token-failed' })
  expect((await post('/call/tessel', '{')).status).toBe(400)
  // The server may close the line on a body that it does not want.
  const huge = await post('/call/tessel', Buffer.alloc(100 * 1024 * 1024, 'x')).then(
    ({ status }) => status,
    () => 413,
  )
  expect(huge).toBe(413)
  expect((await fetch(`${server.address}/file/..%2fquovix.db`)).status).toBe(404)

  // The name claims a web page but the bytes are a PNG. The type sent back below has to follow the
  // bytes, or a browser would open an upload as a page.
  const { fileID } = await upload(`cloud-user-file/${account}/头像.html`)
  const small = await fetch(`${fileID}?x-oss-process=image/resize,w_140`)
  expect((await sharp(Buffer.from(await small.arrayBuffer())).metadata()).width).toBe(140)
  const full = await fetch(`${fileID}?anything=1`)
  expect([full.headers.get('content-type'), full.headers.get('x-content-type-options')]).toEqual([
    'image/png',
    'nosniff',
  ])
})

test('addresses of files are stored without the host and go out with it; typed texts stay what they are', async () => {
  const { token: authorization } = await login({ username: 'owner', password: 'right1' })
  const ask = async (action: string, data = {}, companyId = '') =>
    (await post('/call/tessel', JSON.stringify({ action, data, companyId }), { authorization })).json()
  // Path and bytes are the same at each call, yet the address is new each time: further down
  // `first.url` is gone while the later picture stays.
  const avatar = async () => {
    const path = `/upload/cloud-file/user/${account}/avatar/a`
    const { fileID: url } = await (await post(path, new Uint8Array(picture), { authorization })).json()
    return { extname: 'png', name: 'a', url }
  }
  const first = await avatar()
  // Asking for a small size leaves a second file on the disk, which is why two are counted below.
  await fetch(`${first.url}?x-oss-process=image/resize,w_140`)
  expect(await ask('user/updateUserInfo', { avatar_file: first })).toMatchObject({ code: 0 })
  // The query names no account, so it relies on the owner being the only one until a later test
  // signs up another.
  expect(server.db.one('select data from account')!.data).not.toContain('http')
  expect((await ask('user/getUserInfo')).data.avatar).toBe(first.url)
  const foreign = { ...first, url: 'https://example.com/a.png' }
  expect(await ask('user/updateUserInfo', { avatar_file: foreign })).toMatchObject({ code: 'bad-data' })

  // Only pictures that were taken for it become an avatar, and the same one again is no change.
  const signature = await (
    await post('/upload/temp-sign-file/202701/a', new Uint8Array(picture), { authorization })
  ).json()
  expect(await ask('user/updateUserInfo', { avatar_file: { ...first, url: signature.fileID } })).toMatchObject({
    code: 'bad-data',
  })
  await ask('user/updateUserInfo', { avatar_file: first })
  expect((await fetch(first.url)).status).toBe(200)

  // A picture that nobody shows any more leaves the disk.
  const files = () =>
    readdirSync(dataFolder, { recursive: true, encoding: 'utf8' }).filter((f) => f.includes('avatar/'))
  expect(files()).toHaveLength(2)
  await ask('user/updateUserInfo', { avatar_file: await avatar() })
  // Polled, because the old files may go only after the reply has come.
  await expect.poll(() => files()).toHaveLength(1)
  // The width of 600 was not asked for before, so this also shows that no new size can be made
  // from a removed picture.
  for (const size of ['', '?x-oss-process=image/resize,w_600']) {
    expect((await fetch(first.url + size)).status).toBe(404)
  }

  const { id } = (await ask('company/createCompany', { name: '测试商行', contact: '老板', trade: 10 })).data
  // A text that begins like a file's path is still only a text and must come back without a host
  // before it.
  await ask('supplierv2/index/saveSupplier', { data: { name: '/file/报价' } }, id)
  expect((await ask('supplierv2/index/listSupplier', {}, id)).data.data[0].name).toBe('/file/报价')
})

test('a picture that this server shows can be printed, and none from elsewhere', async () => {
  const makers = await playMakers()
  // The server is already running, so the settings must be read again when a call needs them.
  writeFileSync(join(dataFolder, 'operator.json'), JSON.stringify({ printClouds: makers.clouds }))
  const { token: authorization } = await login({ username: 'owner', password: 'right1' })
  const ask = async (action: string, data: object, companyId = '') =>
    (await post('/call/tessel', JSON.stringify({ action, data, companyId }), { authorization })).json()
  const { id: company } = (
    await ask('company/createCompany', { name: '测试商行', contact: '老板', telephone: '', trade: 10 })
  ).data
  const data = { type: 'lk-cloud-print', name: '云盒', deviceId: 'box1', deviceKey: 'right' }
  await ask('system/printer/savePrinter', { data }, company)
  const [{ _id: printerId }] = (await ask('system/printer/listPrinter', {}, company)).data

  const { fileID } = await (
    await post('/upload/temp-cloud-file/202701/a', new Uint8Array(picture), { authorization })
  ).json()
  const print = (taskId: string, content: string) => {
    const job = { taskId, documents: [{ documentId: 1, content }], options: { devicePort: '1' } }
    return ask('system/printer/doPrint', { printerId, data: job }, company)
  }
  expect(await print('job-1', fileID)).toMatchObject({ code: 0 })
  // Path and port stay the same and only the host differs, so a check of the path alone would let
  // this through.
  expect(await print('job-2', fileID.replace('localhost', 'example.com'))).toMatchObject({ code: 'refused' })
  // Exactly one printed file, equal to the upload, also proves that the refused job never reached
  // the maker.
  const files = await Promise.all(makers.printed.map(({ jobFile }) => (jobFile as File).bytes()))
  expect(files).toEqual([new Uint8Array(picture)])
  makers.stop()
})

test('a spreadsheet names its true size: phones wait for the end of the connection otherwise', async () => {
  const content = new Uint8Array([80, 75, 3, 4])
  const { fileUrl } = keepSheet(server.db, '对账单.xlsx', content, Date.now())
  const reply = await fetch(new URL(fileUrl, server.address))
  expect(reply.headers.get('content-length')).toBe('4')
  expect(new Uint8Array(await reply.arrayBuffer())).toEqual(content)
})

test('strangers get little room, and nobody may nest deeper than any form', async () => {
  const { token: authorization } = await login({ username: 'owner', password: 'right1' })
  const form = (text: string) => JSON.stringify({ action: 'user/getUserInfo', data: { text } })
  expect((await post('/call/tessel', form('x'.repeat(100_000)))).status).toBe(413)
  // The same size passes with a login, where the limit is 4 MB. The brackets stand inside a text,
  // so they must not count as nesting.
  expect((await post('/call/tessel', form('['.repeat(100_000)), { authorization })).status).toBe(200)
  // Who was signed in hears that he must sign in again, however much he sent.
  const ended = await post('/call/tessel', form('x'.repeat(100_000)), { authorization: 'ended' })
  expect(await ended.json()).toMatchObject({ code: 'uni-id-check-token-failed' })
  const start = Date.now()
  // About 4,000,000 characters, below the 4,194,304 allowed with a login, so the 400 comes from
  // the depth and not from the size.
  const nested = `{"data":${'['.repeat(2_000_000)}${']'.repeat(2_000_000)}}`
  expect((await post('/call/tessel', nested, { authorization })).status).toBe(400)
  expect(Date.now() - start).toBeLessThan(5000)
  // All of these are valid JSON. The last is the trickiest: a list with one text turns into that
  // very text when used as a key. The body is part of the comparison so that a failure names it.
  for (const body of ['null', '[]', '"x"', '1', '{"action":{}}', '{"action":["user/getUserInfo"]}']) {
    expect([body, (await post('/call/tessel', body, { authorization })).status]).toEqual([body, 400])
  }
  // A lone "%" or a cut sequence makes `decodeURIComponent` throw, which must end as a 404 and not
  // as a 500.
  for (const path of ['/file/%', '/file/%E0%A4%A', '/%', '/qv-app/%', '/file/']) {
    expect([path, (await fetch(server.address + path)).status]).toEqual([path, 404])
  }
})

test('a customer signs his order without a login, once, with a picture taken for it', async () => {
  const owner = await signUp(server.db, { username: 'seller', password: 'right1', nickname: '' })
  owner.company = (await owner.call('company/createCompany', { name: '测试商行', contact: '老板', trade: 10 })).id
  const { call } = owner
  const data = form([{ goods: '', count: 1, price: 1 }], { store_id: 'walkin' })
  const draft = (): Promise<string> => call('salesv2/orders/saveOrders', { data })
  // Nothing of it comes from the stock, so it is ready to go at once.
  const approved = async (id?: string) => {
    // Without an id a new order is made, so such a call gives one with no signatures sent for it
    // yet.
    const ordersId = id ?? (await draft())
    await call('salesv2/orders/approvedOrders', { ordersId })
    return ordersId
  }
  const ordersId = await draft()
  // No login is sent: the order's id within the path is what admits the customer.
  const upload = async (path: string, body: BodyInit = new Uint8Array(picture)) =>
    (await post(`/upload/${path}`, body)).json()
  const file = (id: string) => `temp-sign-file/202701/${id}-3059.png`
  const ask = async (action: string, data: object) =>
    (await post('/call/tessel', JSON.stringify({ action: `salesv2/orders/${action}`, data }))).json()
  // A `version` left undefined drops out of the JSON, so the order is then signed without naming
  // the state that was seen.
  const sign = (signUrl: string, version?: string) => ask('signOrders', { ordersId, signUrl, version })
  const refused = (reason: string) => ({ code: 'refused', message: expect.stringContaining(reason) })

  expect(await upload(file(ordersId))).toMatchObject(refused('尚未出库'))
  await approved(ordersId)
  expect(await upload(file('nobody'))).toMatchObject(refused('不存在'))
  const elsewhere = `temp-cloud-file/202701/${ordersId}-3059.png`
  expect(await upload(elsewhere)).toMatchObject({ code: 'uni-id-check-token-failed' })
  expect(await upload(file(ordersId), Buffer.from('1a45dfa3', 'hex'))).toMatchObject({ code: 'bad-data' })

  // An order of its own, because the 20 uploads use up what one order accepts and `ordersId` still
  // has to be signed.
  const often = await approved()
  for (let sent = 0; sent < 20; sent++) expect(await upload(file(often))).toHaveProperty('fileID')
  expect(await upload(file(often))).toMatchObject({ code: 'refused', message: expect.stringContaining('次数过多') })

  const { fileID } = await upload(file(ordersId))
  // A proper signature picture, but taken for another order, so it must not sign this one.
  const foreign = await upload(file(await approved()))
  for (const address of ['https://example.com/a.png', foreign.fileID, '']) {
    expect(await sign(address)).toMatchObject({ code: 'bad-data' })
  }
  const { version: seen } = (await ask('getOrdersWithShare', { ordersId })).data
  // The refused attempts so far must leave the order unsigned, or the right version could not
  // succeed next.
  expect(await sign(fileID, 'earlier')).toMatchObject(refused('已变更'))
  expect(await sign(fileID, seen)).toMatchObject({ code: 0 })
  expect((await ask('getOrdersWithShare', { ordersId })).data).toMatchObject({ state: 4, signature_url: fileID })
  expect(await sign(fileID)).toMatchObject(refused('已签收'))
  expect(await upload(file(ordersId))).toMatchObject(refused('已签收'))
  // 2,000,000 bytes exceed the 1,048,576 allowed for a signature. The order is new and approved,
  // so nothing but the size can be the reason.
  expect((await post(`/upload/${file(await approved())}`, Buffer.alloc(2_000_000))).status).toBe(413)
})
