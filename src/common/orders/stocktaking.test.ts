import { expect, test } from 'vitest'
import { rowFunctions } from '../rows/rowFunctions'
import { sharedBook, takingTotals, type CountedGoods } from './stocktaking'

const rice = (goods_cnt: number, book: number, more: CountedGoods = {}): CountedGoods => ({
  goods_id: 'rice',
  goods_price: 250,
  scale: 1,
  goods_cnt,
  book,
  ...more,
})
test.each<[string, CountedGoods[], [number, number, number, number]]>([
  ['more than in the books', [rice(12, 10)], [2, 500, 0, 0]],
  ['less than in the books', [rice(7, 10)], [0, 0, -3, 750]],
  ['as in the books', [rice(10, 10)], [0, 0, 0, 0]],
  ['boxes and pieces of one goods', [rice(2, 27, { scale: 12, goods_price: 3000 }), rice(3, 0)], [0, 0, 0, 0]],
  ['a piece short in boxes', [rice(2, 25, { scale: 12, goods_price: 3000 })], [0, 0, -0.083, 250]],
  ['boxes begun, as in the books', [rice(10.833, 130, { scale: 12, goods_price: 6000 })], [0, 0, 0, 0]],
  ['two specs', [rice(1, 0, { goods_spec: '红' }), rice(0, 1, { goods_spec: '蓝' })], [1, 250, -1, 250]],
])('%s', (_, lines, [overage_count, overage_money, shortage_count, shortage_money]) =>
  expect(takingTotals(lines)).toEqual({ overage_count, overage_money, shortage_count, shortage_money }),
)

test('24 bottles of a crate for 40.00 are worth that, on their line and in the sum', () => {
  const line = { ...rice(24, 0), goods_price: 1.667, cost: { cents: 4000, pieces: 24 } }
  expect(takingTotals([line])).toMatchObject({ overage_money: 4000 })
  expect(rowFunctions.getValue('stPDTotalMoneyFunc', line, { name: 'total_money', label: '小计', width: '25' })).toBe(
    '40.00',
  )
})

test.each([
  [293, [24, 1], [288, 5]],
  [293, [1, 24], [5, 288]],
  [293, [24], [293]],
  [5.5, [1, 1], [5, 0.5]],
])('%d pieces in the books, on lines of %j: %j', (book, scales, shares) =>
  expect(sharedBook(book, scales)).toEqual(shares),
)
