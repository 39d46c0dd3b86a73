import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { signUp, type Caller } from '../../../caller.ts'
import { startServer } from '../../../server.ts'
import { shopOf } from '../../../shopTesting.ts'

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

test('goods are found whatever blanks their name has; where several or none fit nobody guesses', async () => {
  const shop = shopOf({
    ...owner,
    call: async (action, data: any) => ({ code: 0, data: await owner.call(action, data) }),
  })
  const cola = await shop.goods('可口可乐 330ml', { spec: '330ml×24' })
  const water = await shop.goods('天然水')
  await shop.goods('天然水 5L')
  await shop.goods('冰红茶 1L')
  await shop.goods('冰红茶 500ml')
  const content = '可乐330ml 5箱\n天然水3瓶，冰红茶2箱，没有的东西 1个'
  const { data } = await call(owner, 'api/parseOrder', { type: 'text', content })
  expect(data).toEqual({
    goods: [
      { text: '可乐330ml 5箱', name: '可乐330ml', quantity: 5, unit: '箱', goods_id: cola },
      { text: '天然水3瓶', name: '天然水', quantity: 3, unit: '瓶', goods_id: water },
      { text: '冰红茶2箱', name: '冰红茶', quantity: 2, unit: '箱', goods_id: '' },
      { text: '没有的东西 1个', name: '没有的东西', quantity: 1, unit: '个', goods_id: '' },
    ],
  })

  const rice = await shop.goods('珍珠米 5kg')
  await shop.goods('珍珠米 10kg')
  await shop.goods('糯米 5kg')
  await shop.goods('糯米（5kg）')
  const spelt =
    '5kg珍珠米10袋\n珍珠米（5KG）10袋\n珍珠米5公斤10袋\n15kg珍珠米1袋\n5公斤糯米1袋\n可乐330ml*24 5箱\n可乐330ml*12 5箱'
  const { data: sizes } = await call(owner, 'api/parseOrder', { type: 'text', content: spelt })
  expect(sizes.goods.map(({ goods_id }: { goods_id: string }) => goods_id)).toEqual([
    rice,
    rice,
    rice,
    '',
    '',
    cola,
    '',
  ])

  const sauce = await shop.goods('郫县豆瓣酱 1kg')
  await shop.goods('郫县豆瓣酱 500g')
  const jars = '豆瓣酱1公斤\n豆瓣酱1千克 5瓶\n豆瓣酱3公斤'
  const { data: weights } = await call(owner, 'api/parseOrder', { type: 'text', content: jars })
  expect(weights.goods).toMatchObject([
    { name: '豆瓣酱1公斤', quantity: null, unit: '', goods_id: sauce },
    { name: '豆瓣酱1千克', quantity: 5, unit: '瓶', goods_id: sauce },
    { name: '豆瓣酱', quantity: 3, unit: '公斤', goods_id: '' },
  ])

  const soda = await shop.goods('苏打水 整箱24瓶', {
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 24 },
    ],
  })
  const { data: boxes } = await call(owner, 'api/parseOrder', { type: 'text', content: '苏打水整箱24瓶 5箱120瓶' })
  expect(boxes.goods).toMatchObject([{ quantity: 5, unit: '箱', goods_id: soda }])

  const oil = await shop.goods('大豆油 5L', { brand_name: '金龙鱼' })
  await shop.goods('大豆油 20L', { brand_name: '福临门' })
  const brands = '金龙鱼大豆油 2桶\n老王 金龙鱼 大豆油5L×3桶\n鲁花大豆油5L 2桶'
  const { data: branded } = await call(owner, 'api/parseOrder', { type: 'text', content: brands })
  expect(branded.goods).toMatchObject([
    { quantity: 2, goods_id: oil },
    { name: '老王', quantity: null, goods_id: '' },
    { quantity: 3, goods_id: oil },
    { quantity: 2, goods_id: '' },
  ])

  // Nobody sells cans by weight, nor jelly as fruit, and one sign is no name.
  const nuts = await shop.goods('六个核桃 240ml')
  const price = { unit: '节', scale: 1, name: '', skus: [], price: '2', market_price: '', bid_price: '', min_price: '' }
  const cell = await shop.goods('7号电池', { unit: '节', unit_list: [{ unit: '节', scale: 1 }], sku_datas: [price] })
  await shop.goods('好丽友派')
  await shop.goods('硬果冻', { spec_list: [{ name: '口味', values: ['芒果', '荔枝'] }] })
  const likely = '核桃2箱\n核桃2斤\n芒果5瓶\n好 1盒\n7号电池10节'
  const { data: articles } = await call(owner, 'api/parseOrder', { type: 'text', content: likely })
  expect(articles.goods).toMatchObject([
    { goods_id: nuts },
    { quantity: 2, unit: '斤', goods_id: '' },
    { quantity: 5, unit: '瓶', goods_id: '' },
    { goods_id: '' },
    { quantity: 10, unit: '节', goods_id: cell },
  ])

  // Another word is another article, but a word may be cut short.
  const tofu = await shop.goods('鱼豆腐 400g')
  const longGrain = await shop.goods('东北长粒香大米 5kg')
  const soy = await shop.goods('金标生抽 500ml')
  const sugar = await shop.goods('绵白糖 1kg')
  const words = '豆腐400g 2袋\n鱼豆腐400g 2袋\n大米5kg 5袋\n东北长粒香 5袋\n酱1kg 2罐\n生抽500ml 1瓶\n白糖 2袋'
  const { data: parts } = await call(owner, 'api/parseOrder', { type: 'text', content: words })
  const found = parts.goods.map(({ goods_id }: { goods_id: string }) => goods_id)
  expect(found).toEqual(['', tofu, '', longGrain, '', soy, sugar])

  // A name that is all of a goods' name beats signs that are scattered in others, but is open where several have it.
  const bull = await shop.goods('红牛 250ml', { brand_name: '红牛' })
  await shop.goods('红烧牛肉面 桶装')
  await shop.goods('芬达 330ml')
  await shop.goods('芬达 500ml')
  const northern = await shop.goods('东北大米 10kg')
  await shop.goods('泰国大米 10kg')
  const sevenUp = await shop.goods('七喜 330ml', { brand_name: '七喜' })
  const salt = await shop.goods('加碘精制盐 500g')
  await shop.goods('加碘精制盐 1kg')
  await shop.goods('海盐 1kg')
  await shop.goods('椒盐 500g')
  const called = '7喜2箱\n盐500g*10\n盐1kg*10\n红牛2箱\n红2箱\n芬达2箱\n大米10kg东北的2袋\n大米10kg2袋'
  const { data: whole } = await call(owner, 'api/parseOrder', { type: 'text', content: called })
  expect(whole.goods.map(({ goods_id }: { goods_id: string }) => goods_id)).toEqual([
    sevenUp,
    salt,
    '',
    bull,
    '',
    '',
    northern,
    '',
  ])

  const { data: other } = await call(stranger, 'api/parseOrder', { type: 'text', content })
  expect(other.goods.map(({ goods_id }: { goods_id: string }) => goods_id)).toEqual(['', '', '', ''])
})

test('what is said behind a count tells which goods is meant, or leaves it open; other remarks change nothing', async () => {
  const person = await signUp(server.db, { username: 'grocer', password: 'right1', nickname: '' })
  person.company = (
    await person.call('company/createCompany', { name: '粮油批发', contact: '老板', telephone: '', trade: 10 })
  ).id
  const shop = shopOf({
    ...person,
    call: async (action, data: any) => ({ code: 0, data: await person.call(action, data) }),
  })
  const names = new Map([['', '']])
  for (const name of [
    '可乐 500ml',
    '百事可乐 500ml',
    '可口可乐无糖 500ml',
    '统一绿茶 500ml',
    '康师傅冰红茶 500ml',
    '生抽 500ml',
  ])
    names.set(await shop.goods(name), name)
  for (const [name, brand_name] of [
    ['大豆油 5L', '金龙鱼'],
    ['大豆油 5L ', '鲁花'],
  ] as const)
    names.set(await shop.goods(name, { brand_name }), `${brand_name}${name.trim()}`)

  const cases = [
    ['可乐500ml 5箱', '可乐 500ml'],
    ...['（百事）', '(百事的，送到后门)', ' 百事的', '百事的', '，百事', ' 百事', '，要百事的', '（百事可乐）'].map(
      (note) => [`可乐500ml 5箱${note}`, '百事可乐 500ml'],
    ),
    ['可乐500ml 5箱（无糖）', '可口可乐无糖 500ml'],
    ['可乐5箱（百事500ml）', '百事可乐 500ml'],
    ['绿茶500ml 5箱 统一的', '统一绿茶 500ml'],
    ['大豆油5L 5桶 鲁花的', '鲁花大豆油 5L'],
    // The shop lacks these.
    ...['绿茶500ml 5箱（康师傅）', '绿茶500ml 5箱 康师傅的', '生抽500ml 5瓶（李锦记）', '生抽500ml 5瓶，李锦记的'].map(
      (order) => [order, ''],
    ),
    ...[
      '（送到后门）',
      '（急）',
      ' 要新鲜的',
      '（要新鲜的）',
      ' 谢谢',
      '（谢谢）',
      '（给小李）',
      ' 冰的',
      '（罐装）',
    ].map((note) => [`可乐500ml 5箱${note}`, '可乐 500ml']),
  ]
  const found = await Promise.all(
    cases.map(async ([content]) => {
      const { data } = await call(person, 'api/parseOrder', { type: 'text', content })
      return [content, ...data.goods.map((one: any) => (one.quantity === 5 ? names.get(one.goods_id) : one.quantity))]
    }),
  )
  expect(found).toEqual(cases)
  const { data } = await call(person, 'api/parseOrder', { type: 'text', content: '可乐500ml 5箱（330ml的）' })
  expect(data.goods).toMatchObject([{ quantity: null }])
})

test('a second thought is about the goods that it finds, however they were called before', async () => {
  const person = await signUp(server.db, { username: 'drinks', password: 'right1', nickname: '' })
  person.company = (
    await person.call('company/createCompany', { name: '饮料批发', contact: '老板', telephone: '', trade: 10 })
  ).id
  const shop = shopOf({
    ...person,
    call: async (action, data: any) => ({ code: 0, data: await person.call(action, data) }),
  })
  const names = new Map([['', '']])
  for (const name of ['东鹏特饮 250ml', '东鹏特饮 500ml', '七喜 330ml', '百岁山 570ml'])
    names.set(await shop.goods(name), name)
  names.set(await shop.goods('丝苗米 5kg', { brand_name: '福临门' }), '丝苗米 5kg')

  const cases = [
    ['东鹏250 3箱\n东鹏特饮250不要了', '东鹏特饮 250ml|'],
    ['东鹏250 3箱\n东鹏特饮不要了', '东鹏特饮 250ml|'],
    ['七喜5箱\n七喜330只要3箱', '七喜 330ml|3'],
    ['福临门丝苗米5kg 10袋\n丝苗米5kg只要5袋', '丝苗米 5kg|5'],
    ['七喜5箱\n刚才发错了，重新发：\n七喜330 3箱', '七喜 330ml|3'],
    ['七喜5箱 百岁山2箱 七喜330 3箱', '七喜 330ml|', '百岁山 570ml|2', '七喜 330ml|'],
    // These are others, or more of the same.
    ['东鹏500 3箱\n东鹏特饮250只要2箱', '东鹏特饮 500ml|3', '东鹏特饮 250ml|2'],
    ['七喜5箱\n七喜330再来3箱', '七喜 330ml|5', '七喜 330ml|3'],
  ]
  const found = await Promise.all(
    cases.map(async ([content]) => {
      const { data } = await call(person, 'api/parseOrder', { type: 'text', content })
      return [content, ...data.goods.map((one: any) => `${names.get(one.goods_id)}|${one.quantity ?? ''}`)]
    }),
  )
  expect(found).toEqual(cases)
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
