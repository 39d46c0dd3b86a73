import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { buildWhenOld } from './fresh.ts'

test('nothing that phones run looks behind in a pattern: older iPhones stop there', async () => {
  const dist = await buildWhenOld()
  const files = readdirSync(dist, { recursive: true, encoding: 'utf8' }).filter((file) => /\.(js|html)$/.test(file))
  const found = files.flatMap((file) => readFileSync(join(dist, file), 'utf8').match(/.{0,40}\(\?<[=!].{0,40}/g) ?? [])
  expect(files.length).toBeGreaterThan(100)
  expect(found).toEqual([])
})
