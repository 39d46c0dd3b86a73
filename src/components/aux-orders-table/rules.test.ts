import { expect, test } from 'vitest'
import { keepTotal, lineTotal } from './rules'

test.each([
  [{ remark: '漏水' }, '33.40'],
  [{ goods_cnt: '0.333', goods_price: '100' }, '33.40'],
  [{ goods_cnt: 0.25 }, '25.00'],
  [{ goods_price: 50 }, '16.65'],
])('the last third of a box with %o comes to %s', (typed, total) =>
  expect(lineTotal({ ...keepTotal({ goods_cnt: 0.333, goods_price: 100, total_money: 33.4 }), ...typed })).toBe(total),
)
