import { expect, test } from 'vitest'
import { feeRows, recentFees, rowFees, rowsTotal } from './fees'

const row = (name: string, value = '') => ({ name, value })

test.each([
  [['12.5', '3'], 15.5],
  [['0.1', '0.2'], 0.3],
  [['8', '', '.', '-'], 8],
  [['10', '-2.5'], 7.5],
  [[], 0],
])('%j add up to %d', (values, total) => expect(rowsTotal(values.map((value) => row('', value)))).toBe(total))

test('a document keeps cents, the box shows yuan', () => {
  const rows = feeRows([{ name: '运费', value: 1250 }, { subject: '包装', fee: 30 }, {}])
  expect(rows).toEqual([row('运费', '12.50'), row('包装', '0.30'), row('', '0.00')])
  expect(rowFees([...rows, row('-', '-')]).map(({ value }) => value)).toEqual([1250, 30, 0, 0])
})

test('the six names used last are remembered, each with its latest amount', () => {
  const remembered = ['运费', '包装', '装卸', '过路', '保险', '仓储'].map((name) => row(name, '1'))
  const names = (rows: typeof remembered) => recentFees(rows, remembered).map(({ name, value }) => name + value)
  expect(names([row('包装', '5'), row('', '9')])).toEqual(['包装5', '运费1', '装卸1', '过路1', '保险1', '仓储1'])
  expect(names([row('吊装', '7')])).toEqual(['吊装7', '运费1', '包装1', '装卸1', '过路1', '保险1'])
})
