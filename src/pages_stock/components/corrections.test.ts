import { expect, test } from 'vitest'
import { newRow, toCorrection } from './corrections'

test.each([
  ['', 1428],
  [' ', 1428],
  ['0', 0],
  ['3.5', 350],
])('a cost of 14.28 that is typed over with "%s" is sent as %d cents', (cost_price, cents) =>
  expect(toCorrection({ ...newRow(1428), cost_price }, 'w').cost_price).toBe(cents),
)
