/*
 * Posts documents to a real server on a temporary data folder and checks the number and size of
 * the pages, or the reason for a refusal.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startServer } from '../../server.ts'

const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
let server: Awaited<ReturnType<typeof startServer>>
beforeAll(async () => {
  server = await startServer({ port: 0, dataFolder })
})
afterAll(async () => {
  await server.stop()
  rmSync(dataFolder, { recursive: true, force: true })
})

const lines = (count: number) =>
  Array.from({ length: count }, () => ({ goods_name: '可乐', goods_cnt: 2, goods_price: '3.00', total_money: '6.00' }))
/**
 * Changes replace whole fields at the top, such as templateId; they are not merged into
 * ordersData.
 */
const request = (orders_goods: unknown, changes: object = {}) => ({
  ...{ templateId: 'a4', ordersType: 'sales' },
  ordersData: { company: { name: '宏达', logo: {} }, bizInfo: {}, printSet: {}, ordersDetail: { orders_goods } },
  ...changes,
})
async function build(body: unknown) {
  const reply = await fetch(`${server.address}/api/print/build`, { method: 'POST', body: JSON.stringify(body) })
  return { status: reply.status, ...(await reply.json()) } as { status: number; data?: { imgUrl: string }[] }
}

test('a document becomes one picture a page, at 200 dots an inch', async () => {
  const { data } = await build(request(lines(30)))
  expect(data).toHaveLength(2)
  const page = await fetch(data![1]!.imgUrl)
  // A4 is 210 by 297 mm: 210 / 25.4 × 200 gives 1654 dots, and 297 gives 2339.
  expect(await sharp(Buffer.from(await page.arrayBuffer())).metadata()).toMatchObject({ width: 1654, height: 2339 })
})

// The 1900 lines stay below the 2000 that readSheet takes, so it is the limit on pages that
// refuses them. The name "constructor" is inherited by plain objects and must not count as a
// sheet.
test.each([
  ['another kind', request(lines(1), { ordersType: 'receipt' }), '货单只用于'],
  ['another paper', request(lines(1), { templateId: 'constructor' }), '没有这种货单'],
  ['a document without an end', request(lines(1900)), '页'],
  ['no lines', request('x'), '单据内容有误'],
  ['nothing', undefined, '单据内容有误'],
])('%s is refused', async (_, sent, message) =>
  expect(await build(sent)).toEqual({ status: 400, message: expect.stringContaining(message) }),
)
