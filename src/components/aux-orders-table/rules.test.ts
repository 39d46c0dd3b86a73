/*
 * Tables of typed changes show what an order line holds on to: a total that differs from count
 * times price, and the id of a picked article.
 */
import { expect, test } from 'vitest'
import { enter, keepTotal, lineTotal } from './rules'

// 0.333 × 100 is 33.30, so 33.40 has to come from the kept total; another price gives the product,
// 0.333 × 50 = 16.65.
test.each([
  [{ remark: '漏水' }, '33.40'],
  [{ goods_cnt: '0.333', goods_price: '100' }, '33.40'],
  [{ goods_cnt: 0.25 }, '25.00'],
  [{ goods_price: 50 }, '16.65'],
])('the last third of a box with %o comes to %s', (typed, total) =>
  expect(lineTotal({ ...keepTotal({ goods_cnt: 0.333, goods_price: 100, total_money: 33.4 }), ...typed })).toBe(total),
)

test.each([
  ['可乐 2L', '可乐 1L', true],
  ['可乐', '冰可乐', true],
  ['可乐 2L', '', false],
  ['可乐 2L', 'x', false],
  ['可乐 2L', '雪碧', false],
])('a picked %s that reads %s after a stroke is still that article: %s', (before, after, isSame) => {
  const row = { goods_id: 'cola', goods_name: before }
  enter(row, 'goods_name', after)
  expect(row).toMatchObject({ goods_id: isSame ? 'cola' : '', goods_name: after })
})
