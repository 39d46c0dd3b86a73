/*
 * Checks which reason holds an order back, and how long its number lives. Numbers stay in the
 * module between calls, so the steps of the second test build on each other and their order
 * matters.
 */
import { expect, test, vi } from 'vitest'
import type { CartLine } from '@/records/shop'
import { hasArrived, numbered, ordersOf, problemOf } from './sending'

const lines = [{ goods_id: 'a', goods_cnt: 3, goods_price: 333.3, total_money: 999.9 }] as CartLine[]
const wishes = (telephone = '') => ({ telephone, orders_remark: '' })

test.each([
  [[], 'takeself', '13900000002', '商品清单为空'],
  [lines, 'takeself', '1390000000', '请填写预留电话'],
  [lines, 'takeself', '12900000002', '请填写预留电话'],
  [lines, 'takeself', '139000000021', '请填写预留电话'],
  [lines, 'takeself', '13900000002', ''],
  [lines, 'takeout', '', '请选择收货地址'],
] as const)('%j for %s with %s', (goods, type, telephone, problem) =>
  expect(problemOf(goods, type, {}, wishes(telephone))).toBe(problem),
)

test('an order keeps its number, whatever is changed, until it has arrived', () => {
  // Months count from 0, so 2 is March: the number reads 20270305, then 090703 and 042
  // milliseconds.
  vi.useFakeTimers({ now: new Date(2027, 2, 5, 9, 7, 3, 42) })
  const order = (telephone: string, shop = 'a') => numbered(shop, ordersOf(lines, 'takeself', {}, wishes(telephone)))
  const first = order('13900000002')
  expect(first).toMatchObject({ orders_no: 'YDD20270305090703042', orders_total_money: 999.9, store_id: 'walkin' })
  vi.advanceTimersByTime(5000)
  expect(order('13900000003')).toMatchObject({ orders_no: first.orders_no, telephone: '13900000003' })
  // Shop b has no number yet and takes one from the clock, now five seconds on: 03 has become 08.
  expect(order('13900000003', 'b').orders_no).toBe('YDD20270305090708042')
  hasArrived('a')
  // Only now does shop a get a new number.
  expect(order('13900000003').orders_no).toBe('YDD20270305090708042')
  vi.useRealTimers()
})
