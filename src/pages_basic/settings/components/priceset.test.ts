/*
 * Tests the way of a price form from typed text through toChange to the verdict of checkChange.
 */
import { expect, test } from 'vitest'
import { checkChange, emptyForm, toChange } from './priceset'

/**
 * Has a category but no price yet, so each case adds just what it is about.
 */
const form = { ...emptyForm(), categoryIds: ['top', 'sub'], categoryName: '酒水/啤酒' }

test('prices go out in cents, empty ones stay empty and 0 is a price', () => {
  const change = toChange({ ...form, price: '12.5', market_price: '0' })
  expect(change).toEqual({ ...form, price: 1250, market_price: 0 })
  expect(checkChange(change)).toBe('')
})

// The first fault decides: no category, then no wholesale price, where 0 counts as none, then any
// price that is negative, not a number or infinite, such as '1e999'.
test.each([
  [{ categoryIds: [] }, '请选择商品分类'],
  [{}, '商品批发价不能为空'],
  [{ price: '0' }, '商品批发价不能为空'],
  [{ price: '1.2.3' }, '商品批发价不能为空'],
  [{ price: '-1' }, '价格项不能为负数'],
  [{ price: '5', bid_price: '-' }, '价格项不能为负数'],
  [{ price: '5', min_price: '1e999' }, '价格项不能为负数'],
])('%o is refused: %s', (change, message) => {
  expect(checkChange(toChange({ ...form, ...change }))).toBe(message)
})
