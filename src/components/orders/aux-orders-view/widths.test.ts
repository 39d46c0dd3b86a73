import { expect, test } from 'vitest'
import { tableColumnPresets } from '@/common/tableColumns'
import { viewWidths } from './widths'

const items = ['goods_name', 'goods_spec', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark']
const columns = tableColumnPresets.salesOrdersTableColumns.filter(({ name }) => items.includes(name))
const line = { goods_name: '东北长粒香大米 10kg', goods_unit: '袋', goods_cnt: 20, goods_price: '52.80' }
const end = (widths: number[]) => 34 + widths.slice(0, -1).reduce((all, one) => all + one, 0)

test.each([
  ['a short order', 390, { total_money: '1056.00' }],
  ['specs and remarks', 390, { total_money: '1056.00', goods_spec: '葱油', remark: '明天下午三点以后送' }],
  ['a large sum', 390, { total_money: '1234567.89', goods_price: '12.34' }],
])('with %s the totals end at the edge of the screen', (_, width, fields) => {
  const widths = viewWidths(columns, [{ ...line, ...fields }], width)
  expect(end(widths)).toBeGreaterThan(width - 8)
  expect(end(widths)).toBeLessThanOrEqual(width)
  expect(widths[5]).toBeGreaterThan(fields.total_money.length * 7.8)
})

test('what cannot be read in two lines scrolls, and an empty table has its headings', () => {
  const long = { ...line, goods_spec: '红色加厚防水款', goods_price: '123456.789', total_money: '1234567.891' }
  expect(end(viewWidths(columns, [long], 320))).toBeGreaterThan(320)
  expect(Math.min(...viewWidths(columns, [], 390))).toBeGreaterThan(35)
})

test('the size in a spec is not torn apart when the total has no room', () => {
  const goods_name = '杭州市余杭区临平街道世纪大道'
  const spec = { goods_name, goods_spec: '2.5kg×20', goods_unit: '袋', goods_cnt: 1000 }
  const large = { ...spec, goods_price: '29629.62', total_money: '9980243.67' }
  const [, width] = viewWidths(tableColumnPresets.purchaseRefundTableColumns, [large], 390)
  expect(width).toBeGreaterThan(72)
})
