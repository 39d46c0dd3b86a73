/*
 * Puts each keyword to `isIn` and to the database condition of `holds`, which have to agree.
 */
import { expect, test } from 'vitest'
import { testBackend } from '../testing.ts'
import { holds, isIn, soughtFor } from './keyword.ts'

// "330可乐" is turned into "可乐330", which "可乐330ml" holds; "500ml可乐" becomes "可乐500ml", which it
// doesn't. "3可乐" has one figure only and is not turned.
test.each([
  ['可乐330', '可乐 330ml', true],
  ['330可乐', '可乐 330ml', true],
  ['500ML 可乐', '可乐500ml', true],
  ['５００ml可乐', '百事可乐500ml', true],
  ['500ml可乐', '可乐330ml', false],
  ['dn40弯头', 'ppr弯头 dn40', true],
  ['M4自攻螺丝', '自攻螺丝 m4×30', true],
  // Three of them, not a size.
  ['3可乐', '可乐330ml', false],
])('%s is looked for, %s found: %s', (keyword, text, isFound) => {
  const sought = soughtFor(keyword)
  using backend = testBackend()
  expect(isIn(text, sought)).toBe(isFound)
  expect(!!backend.db.one<{ found: number }>(`select ${holds(':text')} found`, { text, ...sought })!.found).toBe(
    isFound,
  )
})
