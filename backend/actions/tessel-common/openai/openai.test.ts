import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { signUp, type Caller } from '../../../caller.ts'
import { startServer } from '../../../server.ts'

const KEY = 'sk-0123456789abcdef'
const PICTURE = Buffer.concat([Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'), Buffer.from('an order')])

/** Plays both services; what they were asked stands in `asked`. */
const asked: string[] = []
let answer = {}
const services = createServer(async (request, reply) => {
  const { authorization, 'content-type': type } = request.headers
  asked.push(`${request.method} ${request.url} ${authorization ?? type} ${(await buffer(request)).length}`)
  reply.end(JSON.stringify(answer))
})

const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
let server: Awaited<ReturnType<typeof startServer>>
let owner: Caller
let stranger: Caller
let address: string
let changes = 0

const operator = (settings: object) =>
  writeFileSync(join(dataFolder, 'operator.json'), JSON.stringify({ telephone: String(++changes), ...settings }))

async function call({ token, company }: Partial<Caller>, action: string, data: object = {}) {
  const reply = await fetch(`${server.address}/call/tessel-common`, {
    method: 'POST',
    headers: { authorization: token ?? '' },
    body: JSON.stringify({ action: `openai/${action}`, data, companyId: company }),
  })
  return reply.json()
}
async function upload({ token }: Caller): Promise<string> {
  const path = `${server.address}/upload/temp-cloud-file/202701/order.png`
  const reply = await fetch(path, { method: 'POST', headers: { authorization: token }, body: PICTURE })
  return (await reply.json()).fileID
}

beforeAll(async () => {
  await new Promise<void>((listening) => services.listen(0, '127.0.0.1', listening))
  address = `http://127.0.0.1:${(services.address() as AddressInfo).port}`
  server = await startServer({ port: 0, dataFolder })
  ;[owner, stranger] = (await Promise.all(
    ['owner', 'stranger'].map(async (username) => {
      const person = await signUp(server.db, { username, password: 'right1', nickname: '' })
      const form = { name: username, contact: '老板', telephone: '', trade: 10 }
      person.company = (await person.call('company/createCompany', form)).id
      return person
    }),
  )) as [Caller, Caller]
})
beforeEach(() => void (asked.length = 0))
afterAll(async () => {
  services.close()
  await server.stop()
  rmSync(dataFolder, { recursive: true, force: true })
})

test('members get a short token for the speech service, and the key stays on the server', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await call(owner, 'aliyun/getApiTempToken')).toMatchObject({
    message: expect.stringContaining('语音识别尚未开通'),
  })
  operator({ speech: { key: KEY, tokenUrl: `${address}/tokens` } })
  answer = { token: 'st-1', expires_at: 1 }
  const reply = await call(owner, 'aliyun/getApiTempToken')
  expect(reply.data).toEqual({ token: 'st-1', apiKey: '', url: expect.stringMatching(/^wss:/) })
  expect(asked).toEqual([`POST /tokens?expire_in_seconds=600 Bearer ${KEY} 0`])
  for (const nobody of [{}, { ...stranger, company: owner.company }]) {
    expect((await call(nobody, 'aliyun/getApiTempToken')).code).toMatch(/^uni-id/)
  }
  answer = { message: `wrong key ${KEY}` }
  const failed = await call(owner, 'aliyun/getApiTempToken')
  expect(failed).toMatchObject({ code: 'refused', message: '暂时联系不上语音识别服务，请稍后再试' })
  expect(JSON.stringify([warn.mock.calls, reply, failed])).not.toContain(KEY)
})

test('the operator’s service reads photos that the company has uploaded, and nothing else', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const read = (content: string) => call(owner, 'api/parseOrder', { type: 'image', content })
  const photo = await upload(owner)
  operator({})
  expect((await read(photo)).message).toContain('图片识别尚未开通')
  operator({ orderReader: `${address}/read` })
  answer = { text: '雪碧 3瓶' }
  expect((await read(photo)).data.goods).toMatchObject([{ name: '雪碧', quantity: 3, unit: '瓶' }])
  expect(asked).toEqual([`POST /read image/png ${PICTURE.length}`])
  const outside = [
    `${address}/x.png`,
    '../../operator.json',
    `${server.address}/file/../quovix.db`,
    await upload(stranger),
  ]
  for (const content of outside) expect(await read(content)).toMatchObject({ message: '图片有误，请重新上传' })
  expect(asked).toHaveLength(1)
  answer = { code: 1 }
  expect(await read(photo)).toMatchObject({ message: '图片识别失败，请稍后再试，或粘贴文本' })
})
