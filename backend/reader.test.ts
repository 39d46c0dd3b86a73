/*
 * Runs a real server on a temporary folder and asks it for reports over HTTP, with its own
 * database connection held in a transaction, so a successful answer must come from the separate
 * reader process. Sales are saved in between to show that the reader sees them at once. The second
 * test uses `openReader` directly, on a folder that does not exist.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { signUp } from './caller.ts'
import { openReader } from './reader.ts'
import { startServer } from './server.ts'
import { form } from './shopTesting.ts'

test('reports are read beside the server, show what was saved right before, and refuse as ever', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
  const server = await startServer({ port: 0, dataFolder })
  const owner = await signUp(server.db, { username: 'owner', password: 'right1', nickname: '' })
  owner.company = (await owner.call('company/createCompany', { name: '测试商行', contact: '老板', trade: 10 })).id
  const ask = async (action: string, data: object) => {
    const body = JSON.stringify({ action, data, companyId: owner.company })
    const headers = { authorization: owner.token }
    const reply = await fetch(`${server.address}/call/tessel`, { method: 'POST', headers, body })
    return { ...(await reply.json()), rights: reply.headers.get('x-rights') }
  }
  const today = { startDay: Date.now(), endDay: Date.now() }
  const overview = () => ask('visits/report/getWorkReportData', today)
  const sell = async () => {
    const data = form([{ goods: '', count: 1, price: 5 }], { store_id: 'walkin' })
    await owner.call('salesv2/orders/approvedOrders', {
      ordersId: await owner.call('salesv2/orders/saveOrders', { data }),
    })
  }
  /** Meanwhile the server itself can do no action. */
  const readApart = async () => {
    server.db.script('begin immediate')
    const reply = await overview()
    server.db.script('rollback')
    return reply
  }
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Until the reader has sent its first message, `read` answers undefined and the server falls
  // back on itself, which can't work here. Code 0 therefore means that the reader is up.
  await expect.poll(readApart, { timeout: 30_000 }).toMatchObject({ code: 0 })
  for (const sold of [1, 2]) {
    await sell()
    const { data, rights } = await readApart()
    expect([data.sales_total_count, rights]).toEqual([sold, (await ask('storev2/index/listStore', {})).rights])
  }

  const { data: sheet } = await ask('storev2/report/exportBillReportData', { bizId: 'walkin', ...today })
  expect((await fetch(sheet.fileUrl)).status).toBe(200)
  expect(await ask('storev2/report/getHomeStatsData', { storeId: 'gone', ...today })).toMatchObject({ code: 'refused' })
  // The server must have ended before its data folder is deleted.
  await server.stop()
  rmSync(dataFolder, { recursive: true })
})

test('a reader that fails holds up neither who asks nor who comes after him', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const reader = openReader(join(tmpdir(), 'quovix-nowhere'))
  const request = { name: 'tessel', envelope: {}, token: '', requestId: '' }
  // The reads find no reader ready and answer undefined. The process then fails and is logged
  // once, although both 'error' and 'exit' lead to `fail`. The next round forks a new one, so the
  // log grows to 2.
  for (const failed of [1, 2]) {
    expect(await Promise.all([reader.read(request), reader.read(request)])).toEqual([undefined, undefined])
    await expect.poll(() => log.mock.calls.length, { timeout: 30_000 }).toBe(failed)
  }
  await reader.stop()
})
