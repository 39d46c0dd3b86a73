/*
 * Fills the gate with uploads that do not end, first from one guest and then from four, and tries
 * which other requests still get in. The bodies stay open until the callbacks in `ends` close
 * them, so their bytes count as held in the meantime; afterwards that room must be free again.
 */
import { Hono } from 'hono'
import { expect, test } from 'vitest'
import { openGate } from './gate.ts'

const MB = 1024 * 1024

test('requests of guests that nobody has answered fill neither the memory nor the share of others', async () => {
  const gate = openGate((context) => context.req.header('from')!)
  const app = new Hono().post('/', gate(2 * MB), async (context) =>
    context.text(String((await context.req.text()).length)),
  )
  const ends: (() => void)[] = []
  /** Sends two megabytes but for the end, and answers what comes back. */
  const begin = (from: string) => {
    const body = new ReadableStream({
      start(controller) {
        controller.enqueue(new Uint8Array(2 * MB))
        ends.push(() => controller.close())
      },
    })
    return app.request('/', { method: 'POST', headers: { from }, body, duplex: 'half' } as RequestInit)
  }
  const ask = async (from: string, size = MB / 4) =>
    (await app.request('/', { method: 'POST', headers: { from }, body: 'x'.repeat(size) })).status

  const first = Array.from({ length: 8 }, () => begin('a'))
  // Eight bodies hold 16 MB less 8 times 4096 bytes, which leaves this address 32 KB; a request of
  // 256 KB counts as 252 KB. It polls because the bodies are read only bit by bit.
  await expect.poll(() => ask('a')).toBe(503)
  expect(await ask('b')).toBe(200)
  const others = ['b', 'c', 'd'].flatMap((from) => Array.from({ length: 8 }, () => begin(from)))
  // Now 32 bodies leave 128 KB of the 64 MB for everybody, so even an address that holds nothing
  // is turned away.
  await expect.poll(() => ask('e')).toBe(503)
  // A login is small, and always gets through.
  expect([await ask('e', 1024), await ask('a', 1024)]).toEqual([200, 200])
  for (const end of ends) end()
  const replies = await Promise.all([...first, ...others])
  expect(await Promise.all(replies.map((reply) => reply.text()))).toEqual(Array(32).fill(String(2 * MB)))
  expect([await ask('a'), await ask('e')]).toEqual([200, 200])
  expect(
    (await app.request('/', { method: 'POST', headers: { from: 'a' }, body: 'x'.repeat(2 * MB + 1) })).status,
  ).toBe(413)
})
