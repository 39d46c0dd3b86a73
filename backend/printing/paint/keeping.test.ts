/*
 * Fills a temporary folder up to the limits on number and size in turn, and tells from the files
 * left which pictures made room.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openKeeping } from './keeping.ts'

test('several phones at once get their pictures, each of which takes the place of the oldest', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
  const folder = join(dataFolder, 'painted')
  mkdirSync(folder)
  const now = Date.now() / 1000
  for (let age = 1; age <= 500; age++) {
    writeFileSync(join(folder, `${age}.jpg`), '')
    utimesSync(join(folder, `${age}.jpg`), now - age, now - age)
  }
  const { keep } = openKeeping(dataFolder)
  const phone = async () => {
    for (let drawn = 0; drawn < 25; drawn++) await keep(Buffer.from('x'))
  }
  // Eight phones keep 25 each, 200 new pictures beside 500 old ones. The 200 oldest must go, so
  // 300.jpg is the last to stay.
  await Promise.all(Array.from({ length: 8 }, phone))
  const names = readdirSync(folder)
  expect([names.length, names.includes('300.jpg'), names.includes('301.jpg')]).toEqual([500, true, false])
  // Large ones take the place of many.
  for (let drawn = 0; drawn < 3; drawn++) await keep(Buffer.alloc(39 * 1024 * 1024))
  // Two of 39 MiB make 78, within the 80 allowed; a third would make 117.
  expect(readdirSync(folder)).toHaveLength(2)
  rmSync(dataFolder, { recursive: true, force: true })
})
