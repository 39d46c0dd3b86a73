/*
 * Table tests for the helpers behind money lists and daily forms: turning a link's query into a
 * filter, reading older records, wording party and account, and naming the fault of a form. The
 * record test chains two of them, handing what `ownNames` returns to `partyLine`. In the form
 * table an empty message stands for no fault.
 */
import { expect, test } from 'vitest'
import { dailyFault, dailyTabs, newDailyForm, type DailyForm, type DailyType } from './daily'
import { givenFilter } from './listQuery'
import { ownNames } from './names'
import { accountText, partyLine } from './parties'

// Half a range is dropped, because both days must be finite numbers. Days and settle type become
// numbers while the account id stays a string, and JSON that breaks off yields an empty filter
// instead of throwing.
test.each([
  [{ startDay: '5' }, {}],
  [
    { startDay: '5', endDay: '9', settleType: '30', accId: '12' },
    { startDay: 5, endDay: 9, settleType: 30, accountId: '12' },
  ],
  [{ filters: '{"supplierId":"s"}' }, { bizId: 's', bizType: 2 }],
  [{ filters: '{"storeId' }, {}],
])('a list opened with %j asks for %j', (query, filter) => expect(givenFilter(query)).toEqual(filter))

test('older records are read by the names of today', () => {
  const old = { _id: 'a', settle_type: 10, receipt_no: 'SKD1', receipt_date: 5, receipt_money: 700 }
  const record = ownNames({ ...old, payer_id: 'p', payer_name: '老王' } as any)
  expect(record).toMatchObject({ orders_no: 'SKD1', orders_date: 5, actual_money: 700, biz_id: 'p', biz_name: '老王' })
  // The record has no `payer_type`, so `partyLine` falls back to type 1, 客户.
  expect(partyLine(record)).toEqual({ side: '付款方：客户 - ', name: '老王' })
  expect(partyLine({ biz_id: 's', biz_type: 2, biz_name: '粮油厂' })?.side).toBe('业务方：供应商 - ')
  expect([accountText({ account_id: '12' }), accountText({})]).toEqual(['现金余额', ''])
})

const filled: Partial<DailyForm> = { subject_id: '201', actual_money: '5', balance: '0', old_balance_check: true }
test.each<[DailyType, Partial<DailyForm>, string]>([
  ['income', {}, ''],
  ['income', { actual_money: '五' }, '请填写收款金额'],
  ['expense', { actual_money: '-1' }, '请填写付款金额'],
  ['expense', { subject_id: '' }, '请选择账目类型'],
  ['transfer', {}, ''],
  ['transfer', { rec_account_id: '10' }, '转出和转入账户不能相同'],
  ['transfer', { fee_money: '-1' }, '请填写手续费'],
  ['transfer', { fee_money: '一' }, '请填写手续费'],
  ['adjust', {}, '请填写账户名称'],
  ['adjust', { account_id: '10' }, ''],
  ['adjust', { account_id: '10', balance: '' }, '请填写实际余额'],
  ['adjust', { account_id: '10', old_balance_check: false }, '原账户余额检查错误，请重新获取'],
])('%s with %j: %s', (type, typed, message) => {
  const tab = dailyTabs.find((one) => one.type === type)!
  // Later spreads win: the values of the table row replace `filled`, which replaces the defaults
  // of the new form.
  expect(dailyFault(tab, { ...newDailyForm(tab), ...filled, ...typed })).toBe(message)
})
