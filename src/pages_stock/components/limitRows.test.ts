import { expect, test } from 'vitest'
import { limitRows } from './limitRows'

const row = (goods_id: string, orders_place: number, __max_goods_cnt: number | undefined, more: object = {}) => ({
  ...{ goods_id, orders_place, __max_goods_cnt, goods_unit: '箱', goods_cnt: 7 },
  ...more,
})

test.each([
  ['an order that was raised', [row('a', 0, 10)], [row('a', 0, 12)], [12]],
  [
    'lines that have moved down',
    [row('a', 0, 10), row('b', 1, 3)],
    [row('c', 0, 9), row('a', 1, 11), row('b', 2, 4)],
    [11, 4],
  ],
  ['goods with their gift', [row('a', 1, 1), row('a', 0, 10)], [row('a', 0, 12), row('a', 1, 2)], [2, 12]],
  [
    'a gift that others have booked',
    [row('a', 1, 1, { orders_price: '0.00' })],
    [row('a', 0, 6, { orders_price: 7200 })],
    [1],
  ],
  [
    'a line that others have booked, beside a dearer one',
    [row('a', 1, 6, { orders_price: '60.00' })],
    [row('a', 0, 10, { orders_price: 7200 })],
    [6],
  ],
  [
    'two lines at one price',
    [row('a', 1, 6, { orders_price: '60.00' })],
    [row('a', 0, 4, { orders_price: 6000 })],
    [4],
  ],
  ['goods added beside them', [row('a', 0, undefined), row('a', 0, 10)], [row('a', 0, 12)], [undefined, 12]],
  ['what others have booked', [row('a', 0, 10)], [], [10]],
])('%s: the rows stay and get its limits', (_, rows, left, limits) => {
  limitRows(rows, left)
  expect(rows.map(({ __max_goods_cnt }) => __max_goods_cnt)).toEqual(limits)
  expect(rows.every(({ goods_cnt }) => goods_cnt === 7)).toBe(true)
})
