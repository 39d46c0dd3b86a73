import { expect, test } from 'vitest'
import type { WarnedGoods } from '@/records/stockGoods'
import { effectText } from './effects'
import { formatExpiryText, getExpiryLevel, stockWarnText } from './warnings'

const units = [
  { unit: '瓶', scale: 1 },
  { unit: '箱', scale: 12 },
]
test.each([
  [120, '箱', '超出上限值：8箱4瓶'],
  [5, '瓶', '低出下限值：10瓶'],
  [100, '瓶', ''],
  [10, '箱', ''],
])('%d bottles in %s warn: %s', (stock_num, unit, text) => {
  const goods = { stock_num, unit, unit_list: units, stock_threshold_max: 100, stock_threshold_min: 10 }
  expect(stockWarnText(goods as WarnedGoods)).toBe(text)
})

test.each([
  [{ expired: true, residue_days: 3, warn_days: 30 }, 'expired', '已过期'],
  [{ residue_days: 10, warn_days: 30 }, 'danger', '剩余10天'],
  [{ residue_days: 20, warn_days: 30 }, 'warn', '剩余20天'],
  [{ residue_days: 2, warn_days: 0 }, 'warn', '剩余2天'],
  [{ residue_days: null, warn_days: 30 }, 'danger', '有效期未知'],
  [{ warn_days: 30 }, 'warn', '有效期未知'],
])('a batch with %o is %s: %s', (batch, level, text) => {
  expect([getExpiryLevel(batch), formatExpiryText(batch)]).toEqual([level, text])
})

test.each([
  [2, 5, '+5'],
  [-1, 5, '-5'],
  [-1, -2, '+2'],
  [3, -2, '-2'],
  [0, -3, '-3'],
  [0, 3, '3'],
])('a line of an order of type %d with %d reads %s', (type, count, text) => expect(effectText(type, count)).toBe(text))
