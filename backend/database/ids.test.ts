/*
 * Draws ids under a clock that stands still, goes back and leaps ahead, and expects them sorted as
 * drawn.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { newId } from './index.ts'

afterEach(() => void vi.useRealTimers())

test('records of one millisecond keep their order, also when the clock is set back', () => {
  vi.useFakeTimers({ now: Date.now() + 1000 })
  const ids = Array.from({ length: 3000 }, newId)
  // From here `lastTime + 1` counts on, until the clock has overtaken it.
  vi.setSystemTime(Date.now() - 60_000)
  ids.push(newId())
  vi.setSystemTime(Date.now() + 3_600_000)
  ids.push(newId())
  expect([...ids].sort()).toEqual(ids)
  expect(new Set(ids.map((id) => id.slice(-16))).size).toBe(ids.length)
})
