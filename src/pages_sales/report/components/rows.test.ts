/*
 * Checks sorting, grouping and the writing of counts together as the report uses them.
 */
import { expect, test } from 'vitest'
import type { SalesStatsRow } from '@/records/reports'
import { countText, grouped, sorted } from './rows'

const row = (goods_name: string, category_id: string, total_amount: number) =>
  ({ goods_name, category_id, category_name: category_id, total_amount }) as SalesStatsRow

test('a category stands where its best row stands, with its rows in the sorted order', () => {
  // Tea and freight tie at 5 and must keep this order. Water, at 30, pulls the drinks ahead of
  // rice at 20, and tea moves up behind it. Freight has no category and gets '其他'.
  const rows = [row('茶', '饮料', 5), row('米', '粮油', 20), row('水', '饮料', 30), row('运费', '', 5)]
  const down = sorted(rows, { label: '金额', value: 'total_amount', direction: 'down' })
  expect(down.map(({ goods_name }) => goods_name)).toEqual(['水', '米', '茶', '运费'])
  expect(grouped(down).map(({ heading = '', row: { goods_name } }) => heading + goods_name)).toEqual([
    '饮料 (2)水',
    '茶',
    '粮油 (1)米',
    '其他 (1)运费',
  ])
})

test.each([
  [3.5, '3.5'],
  [2.456, '2.46'],
  [12, '12'],
])('a count of %d reads %s', (count, text) => expect(countText(count)).toBe(text))
