/*
 * Pins down the conversions between yuan, cents and text by tables of input and expected result,
 * above all where binary fractions, trailing zeros or empty input could change an amount.
 */
import { expect, test } from 'vitest'
import { cent2yuan, formatPrice, mapMoneyFields, toBigMoney, toFixed, yuan2cent } from './money'

test.each([
  [1234, '12.34'],
  [1230, '12.30'],
  [1234.5, '12.345'],
  [0, '0.00'],
  ['', '0.00'],
  [-5, '-0.05'],
])('%s cents are %s yuan', (cents, yuan) => expect(cent2yuan(cents)).toBe(yuan))

// Plain 4.35 * 100 gives 434.99999999999994; the decimal arithmetic keeps it at 435.
test.each([
  ['12.345', 1234.5],
  ['0.015', 1.5],
  [4.35, 435],
  ['', 0],
  ['x', NaN],
])('%s yuan are %d cents', (yuan, cents) => expect(yuan2cent(yuan)).toBe(cents))

test('no amount below 1000 yuan loses a cent when its decimals are cut', () => {
  const amounts = Array.from({ length: 100_000 }, (_, cents) => (cents / 100).toFixed(2))
  expect(amounts.filter((yuan) => toFixed(Number(yuan)) !== yuan)).toEqual([])
  // Cutting goes towards zero, so -2.789 gives "-2.78"; a negative count of digits is taken as 0.
  expect([toFixed(2.789), toFixed(-2.789), toFixed('x'), toFixed(2.789, -1)]).toEqual(['2.78', '-2.78', '0', '2'])
})

// A third decimal of 0 is dropped: "12.500" reads "12.50".
test.each([
  [12.5, 3, '12.50'],
  [12.3456, 3, '12.346'],
  [1.2345, 3, '1.234'],
  [0.125, 2, '0.13'],
])('%d with %d digits reads %s', (value, digits, text) => expect(formatPrice(value, digits)).toBe(text))

// Runs of empty places shrink to one 零: 100000001 passes through 壹亿零万零仟零佰零拾壹元整.
test.each([
  [0, '零元整'],
  [0.5, '伍角'],
  [100, '壹佰元整'],
  [1.05, '壹元伍分'],
  [10010, '壹万零壹拾元整'],
  [100000, '壹拾万元整'],
  [100_000_001, '壹亿零壹元整'],
  [-2.05, '欠贰元伍分'],
])('%d in words is %s', (yuan, words) => expect(toBigMoney(yuan)).toBe(words))

test('money fields are converted in place, in nested lists too, other fields stay', () => {
  const form = [{ price: '1.5', total_money: '2', cnt: '3', price_title: '4' }]
  // The same list must come back, since callers may rely on the change in place.
  expect(mapMoneyFields(form, yuan2cent)).toBe(form)
  expect(form).toEqual([{ price: 150, total_money: 200, cnt: '3', price_title: '4' }])
})
