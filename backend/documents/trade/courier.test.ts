import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { askCourier } from './courier.ts'

const known = { state: 2, traces: [{ Action: 4, AcceptStation: '郑州转运中心', AcceptTime: '2027-01-02 08:00:00' }] }
const asked: unknown[] = []
const service = createServer(async (request, reply) => {
  const parcel = (await json(request)) as { number: string }
  asked.push(parcel)
  if (parcel.number === 'slow') return
  if (parcel.number === 'lost') reply.statusCode = 500
  reply.end(parcel.number === 'odd' ? '{"state": "在途"}' : JSON.stringify(known))
})
let address: string
beforeAll(async () => {
  await new Promise<void>((listening) => service.listen(0, '127.0.0.1', listening))
  address = `http://127.0.0.1:${(service.address() as AddressInfo).port}/trace`
})
afterAll(() => {
  service.closeAllConnections()
  service.close()
})

test('the courier service says where a parcel is; without a usable answer nobody makes one up', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => AbortSignal.abort(new Error('too slow')))
  expect(await askCourier(address, { code: 'SF', number: 'slow' })).toBeUndefined()
  vi.restoreAllMocks()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await askCourier(address, { code: 'SF', number: 'SF1' })).toEqual({ ...known, location: '' })
  expect(asked).toEqual([{ code: 'SF', number: 'SF1' }])
  for (const number of ['lost', 'odd']) expect(await askCourier(address, { code: '', number })).toBeUndefined()
  expect(await askCourier('', { code: 'SF', number: 'SF1' })).toBeUndefined()
})
