import { expect, test } from 'vitest'
import { plainFigures } from './figures'

test.each([
  ['１２.５', '12.5'],
  ['１２。５', '12.5'],
  ['－３', '-3'],
  ['1,234.5', '1234.5'],
  ['￥1，234，567.00 ', '1234567.00'],
  // No thousands: it stays to be refused rather than become another amount.
  ['1,5', '1,5'],
  ['12,3456', '12,3456'],
  ['1.', '1.'],
])('%s is %s', (text, figures) => expect(plainFigures(text)).toBe(figures))
