import { expect, test } from 'vitest'
import { limitRows } from './limitRows'

const row = (line_id: string | undefined, __max_goods_cnt: number | undefined) => ({
  ...{ goods_id: 'g', goods_unit: '箱', goods_cnt: 7, line_id, __max_goods_cnt },
})

test.each([
  ['an order that was raised', [row('a', 10)], [row('a', 12)], [12]],
  ['goods with their gift', [row('b', 1), row('a', 10)], [row('a', 12), row('b', 2)], [2, 12]],
  ['a gift that others have booked', [row('b', 1)], [row('a', 6)], [1]],
  ['several lines in one row', [row(undefined, 8)], [row('a', 6)], [6]],
  ['goods added beside them', [row(undefined, undefined), row('a', 10)], [row('a', 12)], [undefined, 12]],
])('%s: the rows stay and get its limits', (_, rows, left, limits) => {
  limitRows(rows, left)
  expect(rows.map(({ __max_goods_cnt }) => __max_goods_cnt)).toEqual(limits)
})
