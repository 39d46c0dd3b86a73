/*
 * Follows a row of the date tab to the order lists it opens.
 */
import { expect, test } from 'vitest'
import { targets, type Way } from './targets'

const at = (text: string) => new Date(`${text}+08:00`).getTime()
const period = { startDay: at('2026-10-20T00:00'), endDay: at('2026-12-10T23:59') }
const month = { date: '2026-10', date_type: 'month' }
/**
 * Index 1 is the date tab of a customer, so the order of tabs matters here.
 */
const ways = (row: object) =>
  targets.store.tabs[1]!.open(row as any, { id: 'a', period, statsDateType: 'custom' }) as Way[]

// October starts before the period, so its start is cut to the 20th; its end lies within and
// stays.
test('the row of a month opens its part of the chosen period', () => {
  const [{ page }] = ways(month) as [Way]
  const filters = JSON.parse(new URLSearchParams(page.split('?')[1]).get('filters')!)
  expect(filters).toMatchObject({ startDay: period.startDay, endDay: at('2026-11-01T00:00') - 1 })
})

/**
 * Zero orders count as none, hence no list.
 */
const sum = (orders_count: number) => ({ orders_count, orders_amount: orders_count * 450 })
test.each([
  [sum(7), sum(0), ['销售单']],
  [sum(7), sum(1), ['销售单', '退货单']],
  [sum(0), sum(1), ['退货单']],
])('a sum of %j less %j leads to %j', (orders, refund, lists) =>
  expect(ways({ ...month, orders, refund }).map(({ text }) => text)).toEqual(lists),
)
