/*
 * Checks which columns stay ticked when a company's choice replaces a page's own. takeColumns
 * changes the theme in place, so the tests look at the object they passed in.
 */
import { expect, test } from 'vitest'
import type { PageSettings } from '@/common/pageSettings'
import type { TableColumn } from '@/common/tableColumns'
import { takeColumns } from './columns'

const columns = (...names: string[]): TableColumn[] => names.map((name) => ({ name, label: name, width: '20' }))

// A ticked remark drops out because the company has no such column, and goods_name is put in front
// where it was not ticked.
test.each([
  [['goods_name', 'remark', 'goods_cnt'], columns('goods_cnt', 'goods_name'), ['goods_name', 'goods_cnt']],
  [['goods_cnt', 'goods_name'], columns('goods_cnt', 'goods_price'), ['goods_name', 'goods_cnt']],
  [undefined, columns('goods_price'), ['goods_name']],
])('of %j the company keeps %j', (tableItems, tableColumns, ticked) => {
  const theme = { tableItems }
  takeColumns(theme, tableColumns)
  expect(theme).toEqual({ tableItems: ticked, tableColumns })
})

test('a new column shows at once; one that was taken off stays so', () => {
  const theme: PageSettings = { tableItems: ['goods_name'] }
  takeColumns(theme, columns('goods_name', 'goods_price', 'freight'), 'salesOrdersDetail')
  expect(theme.tableItems).toEqual(['goods_name', 'freight'])
  theme.tableItems = ['goods_name']
  // The second call compares with the columns that the first one stored: freight is known by now
  // and stays off, colour is new and gets ticked.
  takeColumns(theme, columns('goods_name', 'freight', 'colour'), 'salesOrdersDetail')
  expect(theme.tableItems).toEqual(['goods_name', 'colour'])
})
