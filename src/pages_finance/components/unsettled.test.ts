/*
 * Checks how money is shared out over the rows of a settlement box, and which rows may be settled
 * at all. Orders become rows through `toRow`, `addRows` puts them in order, and `spread`,
 * `totalOf`, `rowsFault` and `renewed` work on the result. Those amounts are numbers in cents; the
 * last table works with typed yuan texts.
 */
import { expect, test } from 'vitest'
import type { Orders, TradeKind } from '@/records/orders'
import { capAmount, capDiscount } from './amounts'
import { addRows, renewed, rowsFault, spread, toRow, totalOf, type SettleMethod } from './unsettled'

const orders = (id: string, total: number, more: Partial<Orders> = {}) =>
  ({ _id: id, orders_no: id, orders_date: 1, orders_total_money: total, ...more }) as Orders
/**
 * The id is the place in `totals`, given before `addRows` moves negative rows to the front, so
 * `missed` refers to the order as written.
 */
const rowsOf = (totals: number[], kind: TradeKind = 'sales', method: SettleMethod = 'receipt') =>
  addRows(
    [],
    totals.map((total, place) => toRow(orders(`${place}`, total), kind, method)),
  )

// The negative row comes first and adds to the money: 6000 + 4000 covers the 10000. A row that
// gets nothing has undefined marks, not 0.
test.each([
  ['a part of the last', [10000, 5000], 12000, 0, [10000, 2000], [undefined, 3000], []],
  ['not the third', [10000, 5000, 3000], 15000, 0, [10000, 5000, undefined], [undefined, undefined, undefined], ['2']],
  ['what flows back makes it go further', [10000, -4000], 6000, 0, [-4000, 10000], [undefined, undefined], []],
  [
    'the discount closes the last',
    [5000, 4000, 1000],
    9000,
    1000,
    [5000, 4000, 0],
    [undefined, undefined, undefined],
    [],
  ],
  ['the discount takes the rest', [10000], 9000, 1000, [9000], [undefined], []],
  ['the discount takes a part of it', [10000], 9000, 400, [9000], [600], []],
  ['nothing marks nothing', [10000, 5000], 0, 0, [undefined, undefined], [undefined, undefined], []],
])('money reaches %s', (_, totals, money, discount, given, left, missed) => {
  const result = spread(rowsOf(totals), money, discount)
  expect(result.rows.map((row) => row.prepend_settle_money)).toEqual(given)
  expect(result.rows.map((row) => row.prepend_unsettle_money)).toEqual([...left])
  expect(result.missed).toEqual(missed)
})

// A negative sale in a payment is money to pay out, so it counts as +3000; in a receipt it lowers
// the total.
test.each([
  ['sales', 'receipt', -3000],
  ['sales', 'payment', 3000],
  ['purchase', 'receipt', 3000],
  ['purchase', 'payment', -3000],
  ['purchase', 'chargeoff', -3000],
] as const)('%s below 0 in a %s counts %d', (kind, method, total) =>
  expect(totalOf(rowsOf([-3000], kind, method))).toBe(total),
)

test('documents are added once, and a row tells why it cannot be settled', () => {
  const rows = rowsOf([100, 200])
  expect(addRows(rows, rowsOf([100]))).toHaveLength(2)
  expect(rowsFault([], '待结订单')).toBe('【待结订单】数据为空')
  const settled = toRow(orders('a', 100, { settle_state: 9, settle_money: 100 }), 'sales', 'receipt')
  expect(rowsFault([settled], '待结订单')).toBe('存在错误订单，请移除后再提交')
  expect(rowsFault(rows, '待结订单')).toBe('')
})

test('rows read again: what is settled or voided leaves', () => {
  const rows = rowsOf([100, 200, 300])
  const now = rowsOf([100, 150])
  // Row 0 leaves for its state 9, row 2 because `now` lacks it; row 1 is replaced by its newer
  // version of 150.
  const settled = { ...now[0]!, unsettle_money: 0, settled_state: 9 }
  expect(renewed(rows, [now[1]!, settled])).toEqual([now[1]])
  expect(renewed(rows, [settled])).toEqual([])
})

test.each([
  ['100.00', '120', '5', '100.00', '0.00'],
  ['100.00', '90', '15', '90', '10.00'],
  ['100.00', '100', '10', '100', '0.00'],
  ['100.00', '', '', '', ''],
  ['0', '5', '', '0.00', ''],
])('of %s owed, %s and %s off become %s and %s', (pending, typed, off, amount, discount) => {
  // The amount is capped first, and the discount gets what is left: 100.00 less 90 cuts 15 to
  // 10.00.
  const { isCapped: _, ...money } = capAmount(pending, { amount: typed, discount: off })
  expect(capDiscount(pending, money)).toMatchObject({ amount, discount })
})
