import { expect, test } from 'vitest'
import type { Orders } from '@/records/orders'
import { lineMoney, stateText } from './orders'

const orders = (fields: Partial<Orders>): Orders => ({
  _id: 'o',
  orders_no: 'XSD1',
  orders_date: 0,
  orders_total_money: 10000,
  ...fields,
})

test('a line of 0.1 × 3 costs 0.3', () =>
  expect(lineMoney({ goods_name: '', goods_cnt: 3, goods_price: 0.1 })).toBe(0.3))

test.each([
  ['sales', '', { state: 1 }, '待出库'],
  ['sales', '', { state: -1 }, ''],
  ['purchase', '', { state: 1 }, ''],
  ['purchase', 'settle', { settle_state: 0 }, '待结算'],
  ['purchase', 'settle', { settle_state: 1 }, '未结清'],
  ['sales', 'settle', { settle_state: 9, state: 1 }, '已结算'],
] as const)('%s in mode "%s" with %o reads "%s"', (type, mode, fields, text) =>
  expect(stateText(orders(fields), type, mode)).toBe(text),
)
