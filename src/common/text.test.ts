/*
 * Pins the text and distance helpers to exact results for chosen inputs, edge cases such as empty
 * lists and joined characters included.
 */
import { expect, test } from 'vitest'
import { constant } from './constant'
import { earthDistance, formatDistance } from './distance'
import { firstLetter, getKeyValue, getParams, getTypeName, secrecyNumbers, toCartesian, toUrlParam } from './text'

test('codes are found as numbers and as text, unknown ones give nothing', () => {
  expect(getTypeName(constant.PAYMENT_TYPES, '10')).toBe('微 信')
  expect(getKeyValue(constant.PAYMENT_TYPES, 12, 'value', 'mark')).toBe('XJ')
  expect(getTypeName(constant.SETTLE_TYPES, 99)).toBe('')
})

// In the second row the blank behind the hidden digits goes with them; 0571 falls to the second
// pattern, since its 188 has only six digits after it, not eight.
test.each([
  ['电话13800138000，门店', '电话138****8000，门店'],
  ['130 5710 1000', '130 ****1000'],
  ['057188231066', '0571****1066'],
  ['0755-12345678', '0755-****5678'],
])('%s is shown as %s', (text, shown) => expect(secrecyNumbers(text)).toBe(shown))

// "1" before U+FE0F and "e" before U+0301 fail the lookahead of PLAIN, so the segmenter has to
// keep them whole.
test.each([
  ['宏达粮油', '宏'],
  ['Q', 'Q'],
  ['𠮷野家', '𠮷'],
  ['👨‍👩‍👧之家', '👨‍👩‍👧'],
  ['1️⃣号店', '1️⃣'],
  ['e\u0301toile', 'e\u0301'],
  ['', ''],
])('"%s" begins with "%s"', (name, first) => expect(firstLetter(name)).toBe(first))

test('query texts', () => {
  expect(getParams({ a: 1, 名: 'x&y' })).toBe('?a=1&%E5%90%8D=x%26y')
  expect([getParams({}), getParams('a=1'), getParams('x?a=1')]).toEqual(['?', '?a=1', 'x?a=1'])
  expect(toUrlParam({ a: [1, { b: '中' }], c: true })).toBe('&a[0]=1&a[1].b=%u4E2D&c=true')
})

test('combinations vary the first list slowest', () => {
  expect(
    toCartesian([
      ['红', '蓝'],
      ['S', 'M'],
    ]),
  ).toEqual([
    ['红', 'S'],
    ['红', 'M'],
    ['蓝', 'S'],
    ['蓝', 'M'],
  ])
  // The reduction starts from one empty row, and without lists that row is the result.
  expect(toCartesian([])).toEqual([[]])
})

test('distances on the ellipsoid', () => {
  const hangzhou = { latitude: 30.2741, longitude: 120.1551 }
  // The pair has its longitude first; a precision of -1 allows a difference below 5 m.
  expect(earthDistance(hangzhou, ['121.4737', '31.2304'])).toBeCloseTo(164_864, -1)
  expect(earthDistance(hangzhou, hangzhou)).toBe(0)
  expect([1000, 1000.5, 850].map(formatDistance)).toEqual(['1000.0m', '1.00km', '850.0m'])
})
