import { expect, test } from 'vitest'
import type { OrdersLine } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { limitReturn } from './returnLimits'

const line = (goods_cnt: number, goods_price: number, refund_cnt = 0) =>
  ({
    ...{
      line_id: goods_price ? 'paid' : 'free',
      source_line: 'paid',
      goods_id: 'rice',
      goods_unit: '袋',
      goods_cnt,
      goods_price,
      refund_cnt,
    },
    total_money: goods_cnt * goods_price,
  }) as OrdersLine
const row = (goods_cnt: number, goods_price: string) =>
  ({
    source_line: Number(goods_price) ? 'paid' : 'free',
    goods_id: 'rice',
    goods_unit: '袋',
    goods_cnt,
    goods_price,
  }) as GoodsRow

test.each([
  ['a paid and a free bag', [line(1, 2412), line(1, 0)], [row(1, '0.00'), row(1, '24.12')], [], [1, 1]],
  ['a price that was lowered', [line(3, 2412), line(1, 0)], [row(1, '20.00'), row(1, '0.00')], [], [3, 1]],
  ['what others have brought back', [line(5, 100, 2)], [row(1, '1.00')], [], [3]],
  ['what this return counts for itself', [line(5, 100, 5)], [row(2, '1.00')], [line(2, 100)], [2]],
])('%s', (_, orders, rows, own, limits) => {
  limitReturn(rows, orders, own)
  expect(rows.map(({ __max_goods_cnt }) => __max_goods_cnt)).toEqual(limits)
})
