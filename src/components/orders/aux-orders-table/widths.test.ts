import { expect, test } from 'vitest'
import { tableColumnPresets } from '@/common/tableColumns'
import { sumText } from './rules'
import { BUTTON_WIDTH, entryWidths } from './widths'

const items = ['goods_name', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark']
const columns = tableColumnPresets.salesOrdersTableColumns.filter(({ name }) => items.includes(name))
const rows = (goods_price: string, total_money: string) => [
  { goods_name: '大米', goods_cnt: 2, goods_price, total_money },
]

test.each([
  ['the total', 390, '33.50', '67.00', 5],
  ['the total of a large sum', 390, '123456.78', '246913.56', 5],
  ['the total of a small screen', 320, '33.50', '67.00', 5],
  ['the price when the total has no room', 320, '123456.78', '246913.56', 4],
])('the screen ends with %s', (_, width, price, total, seen) => {
  const widths = entryWidths(columns, rows(price, total), width)
  const end = BUTTON_WIDTH + widths.slice(0, seen).reduce((all, one) => all + one, 0)
  expect(end).toBeGreaterThan(width - 6)
  expect(end).toBeLessThanOrEqual(width)
  expect(widths[4]).toBeGreaterThan(total.length * 7.8)
})

test('a small screen shows a name with the size of its pack in two lines', () => {
  const [row] = rows('28.50', '124.50')
  const [name] = entryWidths(columns, [{ ...row, goods_name: '东北长粒香大米 5kg' }], 320)
  // The cell's padding and five characters of 13 px, so that "大米 5kg" is left for the second line.
  expect(name).toBeGreaterThanOrEqual(13 + 5 * 13)
  expect(name).toBeGreaterThan(entryWidths(columns, [row!], 320)[0]!)
})

test('sums of money have their cents, quantities stay as they are', () => {
  const sums = columns.filter(({ sum }) => sum).map((column) => sumText(rows('33.5', '67'), column))
  expect(sums).toEqual(['2', '67.00'])
})
