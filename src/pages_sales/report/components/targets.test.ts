import { expect, test } from 'vitest'
import { targets } from './targets'

const at = (text: string) => new Date(`${text}+08:00`).getTime()

test('the row of a month opens its part of the chosen period', () => {
  const period = { startDay: at('2026-10-20T00:00'), endDay: at('2026-12-10T23:59') }
  const row = { date: '2026-10', date_type: 'month' } as any
  const address = targets.store.tabs[1]!.open(row, { id: 'a', period, statsDateType: 'custom' })!
  const filters = JSON.parse(new URLSearchParams(address.split('?')[1]).get('filters')!)
  expect(filters).toMatchObject({ startDay: period.startDay, endDay: at('2026-11-01T00:00') - 1 })
})
