/*
 * Checks the two limits on uploads: how much an account may store within 24 hours, and how much
 * room pictures must leave on the disk. Both tests go to the very edge, with one upload that just
 * fits and one that does not, and then look into the folder to see that a refused one has left no
 * file behind.
 */
import { promises } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { testBackend } from '../testing.ts'
import { openFiles } from './index.ts'

const MB = 1024 * 1024
const picture = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')
const place = 'temp-cloud-file/202701/a.png'

// The named import of `statfs` in the disk code follows the faked one only through this sync, so
// restoring needs a second sync to reach it.
afterEach(() => {
  vi.restoreAllMocks()
  syncBuiltinESMExports()
})

test('an account stores so much in a day, and somebody without a company little', async () => {
  using backend = testBackend()
  const { db, folder } = backend
  const files = openFiles(db, folder)
  const [owner, buyer] = [await backend.owner(), backend.person()]
  const now = Date.now()
  const store = (account: string, size: number, time: number) =>
    db.run(
      `insert into file (path, account, type, size, create_time) values (:path, :account, 'image/png', :size, :time)`,
      { path: `${account} ${time}`, account, size, time },
    )
  for (const [{ account }, most] of [
    [owner, 300],
    [buyer, 10],
  ] as const) {
    // One millisecond older than a day, so this full share no longer counts.
    store(account, most * MB, now - 86_400_001)
    // Leaves room for exactly the eight bytes of `picture`: the first save reaches the limit,
    // which is allowed, and the second would pass it.
    store(account, most * MB - picture.length, now - 1000)
    expect(await files.save(account, place, [picture], now)).toContain('/file/temp-cloud-file/')
    await expect(files.save(account, place, [picture], now)).rejects.toThrow(`最多上传${most}MB`)
  }
  expect(readdirSync(join(folder, 'files/temp-cloud-file/202701'))).toHaveLength(2)
})

test('pictures leave room on the disk for orders', async () => {
  using backend = testBackend()
  const { account } = backend.person()
  const files = openFiles(backend.db, backend.folder)
  const free = vi.spyOn(promises, 'statfs')
  syncBuiltinESMExports()
  const save = (bavail: number) => {
    free.mockResolvedValue({ bavail, bsize: MB } as any)
    return files.save(account, place, [picture], Date.now())
  }
  // The reserve is 200 MB: 199 free is too little, exactly 200 is enough.
  await expect(save(199)).rejects.toThrow('存储空间不足')
  expect(readdirSync(join(backend.folder, 'growing'))).toEqual([])
  expect(await save(200)).toContain('/file/')
})
