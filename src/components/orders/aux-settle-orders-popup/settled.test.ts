import { expect, test } from 'vitest'
import type { Settlement } from '@/records/settle'
import { settledMoney, settleRows } from './settled'

const receipt: Settlement = {
  _id: 'r',
  orders_no: 'SKD1',
  orders_date: 1,
  orders_type: 'receipt',
  settle_type: 10,
  actual_money: 9000,
}

test.each<[Partial<Settlement>, number]>([
  [{}, 9000],
  [{ orders_list: [{ orders_id: 'b', orders_no: 'XSD1', settle_money: 100 }] }, 9000],
  [{ orders_list: [{ orders_id: 'a', orders_no: 'XSD1', settle_money: 100 }] }, 100],
  [{ orders_list: [{ orders_id: 'a', orders_no: 'XSD1', settle_money: -100, settle_return_money: 100 }] }, 100],
  [{ orders_list: [{ orders_id: 'a', orders_no: 'XSD1', settle_money: 0, chargeoff_money: 5000 }] }, 5000],
  [{ actual_money: 0, chargeoff_money: 70 }, 70],
])('a settlement with %j has settled %d', (fields, money) =>
  expect(settledMoney({ ...receipt, ...fields }, 'a')).toBe(money),
)

test('a discount of nothing and a missing account are not mentioned', () => {
  const labels = (fields: Partial<Settlement>) => settleRows({ ...receipt, ...fields }, 'a').map(({ label }) => label)
  expect(labels({ discount_money: 0 })).toEqual(['单据日期', '单据编号', '结算类型', '收款金额', '经办人'])
  expect(labels({ discount_money: 1, account_id: '12' })).toEqual(expect.arrayContaining(['优惠金额', '结算账户']))
  expect(settleRows({ ...receipt, account_id: '12' }, 'a')).toContainEqual({ label: '结算账户', text: '现金余额' })
})
