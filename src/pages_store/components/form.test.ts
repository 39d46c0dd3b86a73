import { expect, test } from 'vitest'
import { newForm, normalRate, recordOf } from './form'

test.each([
  ['12', 9.9],
  ['-3', 0.1],
  ['8.567', 8.57],
  ['9.999', 9.9],
  ['0', '0'],
  ['', ''],
])('a discount of "%s" is kept as %s', (typed, kept) => expect(normalRate(typed)).toBe(kept))

test('the credit limit is sent in cents; an empty one stays empty', () => {
  const limits = ['100', '12.345', '0.00', ''].map((max_debt_amount) => recordOf({ ...newForm(), max_debt_amount }))
  expect(limits.map(({ max_debt_amount }) => max_debt_amount)).toEqual([10000, 1234.5, 0, ''])
})
