/*
 * Searches the built app, made afresh if stale, for two constructs that stop some phones, and
 * expects no match.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { buildWhenOld } from './fresh.ts'

async function inBuild(kind: RegExp, pattern: RegExp): Promise<string[]> {
  const dist = await buildWhenOld()
  const files = readdirSync(dist, { recursive: true, encoding: 'utf8' }).filter((file) => kind.test(file))
  // Without enough files an empty result would prove nothing. The patterns need the g flag, so
  // that match() returns each whole hit.
  expect(files.length).toBeGreaterThan(100)
  return files.flatMap((file) => readFileSync(join(dist, file), 'utf8').match(pattern) ?? [])
}

test('nothing that phones run looks behind in a pattern: older iPhones stop there', async () => {
  expect(await inBuild(/\.(js|html)$/, /.{0,40}\(\?<[=!].{0,40}/g)).toEqual([])
})

test('no style names the order of layers: with such a line Chromium 103 hangs at every second load', async () => {
  expect(await inBuild(/\.(css|html)$/, /@layer[^{;]*;/g)).toEqual([])
})
