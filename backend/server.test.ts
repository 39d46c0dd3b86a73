import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import sharp from 'sharp'
import { createAccount } from './accounts/accounts.ts'
import { hashPassword } from './accounts/passwords.ts'
import { startServer } from './server.ts'

const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
let server: Awaited<ReturnType<typeof startServer>>
let account: string

beforeAll(async () => {
  server = await startServer({ port: 0, dataFolder })
  const password = await hashPassword('right1')
  account = createAccount(server.db, { username: 'Owner', mobile: '13800138000', password, nickname: '' }, Date.now())
})
afterAll(async () => {
  await server.stop()
  rmSync(dataFolder, { recursive: true, force: true })
})

const post = (path: string, body: BodyInit, headers: Record<string, string> = {}) =>
  fetch(server.address + path, { method: 'POST', body, headers })
const account_ = async (action: string, data: object, headers = {}) =>
  (await post('/call/uni-id-co', JSON.stringify({ action, data }), headers)).json()
const login = (form: object, requestId = '') => account_('login', form, { 'x-request-id': requestId })

test('login by name in any letter case or by number; unknown names and wrong passwords read the same', async () => {
  expect(await login({ username: 'owner', password: 'right1' })).toMatchObject({
    errCode: 0,
    token: expect.any(String),
  })
  expect(await login({ mobile: '13800138000', password: 'right1' })).toMatchObject({ errCode: 0 })
  const wrong = await login({ username: 'owner', password: 'wrong' })
  expect(wrong).toMatchObject({ errCode: 'refused', errMsg: '用户名或密码错误' })
  expect(await login({ username: 'nobody', password: 'wrong' })).toEqual(wrong)
})

test('a login whose reply was lost opens one session, and no token is stored readable', async () => {
  const { token } = await login({ username: 'owner', password: 'right1' }, 'same')
  expect((await login({ username: 'owner', password: 'right1' }, 'same')).token).toBe(token)
  const rows = JSON.stringify([server.db.all('select * from session'), server.db.all('select * from reply')])
  expect(rows).not.toContain(token)
  await account_('logout', {}, { authorization: token })
  const reply = await post('/call/tessel', JSON.stringify({ action: 'user/getUserInfo' }), { authorization: token })
  expect(await reply.json()).toMatchObject({ code: 'uni-id-check-token-failed' })
})

test('odd requests get a plain refusal and the server goes on', async () => {
  const { token: authorization } = await login({ username: 'owner', password: 'right1' })
  const picture = await sharp({ create: { width: 300, height: 200, channels: 3, background: 'red' } })
    .png()
    .toBuffer()
  const month = 'temp-cloud-file/202601'
  const upload = async (path: string, body: BodyInit = new Uint8Array(picture), headers: object = { authorization }) =>
    (await post(`/upload/${path}`, body, headers as Record<string, string>)).json()

  expect(await upload(`${month}/%2e%2e%2f%2e%2e%2fquovix.db`)).toMatchObject({ code: 'bad-data' })
  expect(await upload('cloud-file/another-company/a.png')).toMatchObject({ code: 'no-permission' })
  expect(await upload('elsewhere/a.png')).toMatchObject({ code: 'no-permission' })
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

  const { fileID } = await upload(`cloud-user-file/${account}/头像.html`)
  const small = await fetch(`${fileID}?x-oss-process=image/resize,w_140`)
  expect((await sharp(Buffer.from(await small.arrayBuffer())).metadata()).width).toBe(140)
  const full = await fetch(`${fileID}?anything=1`)
  expect([full.headers.get('content-type'), full.headers.get('x-content-type-options')]).toEqual([
    'image/png',
    'nosniff',
  ])
})

test('addresses of files are stored without the host and go out with it', async () => {
  const { token: authorization } = await login({ username: 'owner', password: 'right1' })
  const ask = async (action: string, data = {}) =>
    (await post('/call/tessel', JSON.stringify({ action, data }), { authorization })).json()
  const url = `${server.address}/file/cloud-user-file/a.png`
  await ask('user/updateUserInfo', { avatar_file: { extname: 'png', name: 'a', url } })
  expect(server.db.one('select data from account')!.data).not.toContain('http')
  expect((await ask('user/getUserInfo')).data.avatar).toBe(url)
})
