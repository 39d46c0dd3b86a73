/*
 * Backs up a small shop made of a real database and two pictures, and changes the disk in the
 * middle of it. For that `meanwhile` replaces `copyFileSync` before `backup` is called, and
 * `afterEach` puts it back.
 */
import fs, { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { backup } from './backup.ts'
import { openDatabase } from './index.ts'

let folder: string
let target: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quovix-'))
  // Beside the folder, as `backup` refuses a target within it.
  target = `${folder}-copy`
  openDatabase(folder).close()
  mkdirSync(join(folder, 'files'))
  for (const name of ['a.png', 'b.png']) writeFileSync(join(folder, 'files', name), name)
})
afterEach(() => {
  vi.restoreAllMocks()
  syncBuiltinESMExports()
  for (const path of [folder, target]) rmSync(path, { recursive: true, force: true })
})

/** Does something while the pictures are being copied. */
function meanwhile(work: () => void): void {
  const copy = fs.copyFileSync
  vi.spyOn(fs, 'copyFileSync').mockImplementation((from, to) => {
    // By now the database lies in the target under its unfinished name, as `backup` copies it
    // before the files.
    if (String(from).endsWith('a.png')) work()
    copy(from, to)
  })
  // Carries the replacement over to modules that import `copyFileSync` by name, as backup.ts does.
  syncBuiltinESMExports()
}

test('a picture that goes away meanwhile is missing from the backup, and nothing else', () => {
  meanwhile(() => rmSync(join(folder, 'files', 'a.png')))
  backup(folder, target)
  expect(readdirSync(join(target, 'files'))).toEqual(['b.png'])
  openDatabase(target).close()
})

test('a backup that was ended half-way is no business to go on with', () => {
  const half = `${target}-half`
  meanwhile(() => fs.cpSync(target, half, { recursive: true }))
  backup(folder, target)
  expect(() => openDatabase(half)).toThrow('没有完成')
  // The refusal has to come before the driver opens the file, which would create an empty one.
  expect(existsSync(join(half, 'quovix.db'))).toBe(false)
  rmSync(half, { recursive: true })
})
