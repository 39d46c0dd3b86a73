/*
 * Runs the money actions of a shop end to end against a fresh backend in each test, calling them
 * by path as the phone does. Sums go in and come back in cents, and what is asserted is the
 * balance, the monthly figures or the refusal message. An entry changes a balance only once it is
 * approved, so most steps create a document, approve it and read the account again. The steps of a
 * test build on each other and cannot be reordered.
 */
import { expect, test } from 'vitest'
import { shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

/**
 * Date.UTC counts months from 0, so these are 15 January and 3 February 2027.
 */
const january = Date.UTC(2027, 0, 15)
const february = Date.UTC(2027, 1, 3)
/**
 * An expense (50) on account 12 that is valid as it stands. More is spread last, so a test can
 * replace a single field, and the sum is unknown so that text can be sent too.
 */
const entry = (actual_money: unknown, more: object = {}) => ({
  data: { orders_date: january, settle_type: 50, subject_id: '201', actual_money, account_id: '12', ...more },
})

test('an account is renamed and counted without its history counting twice', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call } = shopOf(owner)
  const account = { accno: '6222', accname: '农商行', beigin_balance: 100_000 }
  await call('finance/account/saveAccount', { data: account })
  // The id is taken from the end of the list, where the account created last stands.
  const { code } = (await call('finance/account/listAccount')).at(-1)
  // An id that reads as a number marks a built-in account, see isBuiltIn, so one created here must
  // not.
  expect(Number(code)).toBeNaN()
  const ordersId = await call('finance/dailyacc/createOrders', entry(30_000, { account_id: code }))
  // An entry still waiting blocks the deletion, and the message names it by its number, which
  // createDaily starts with RZD.
  await expect(call('finance/account/deleteAccount', { id: code })).rejects.toThrow('待审核单据RZD')
  await call('finance/dailyacc/approvedOrders', { ordersId })

  // The approved expense has left 100,000 - 30,000 = 70,000. The same figure comes with the new
  // name, so there is no difference to book.
  await call('finance/account/saveAccount', {
    id: code,
    data: { ...account, accname: '农商银行', beigin_balance: 70_000 },
  })
  // Now the figure is 50.5 above the balance, and only this difference is booked as an adjustment.
  await call('finance/account/saveAccount', {
    id: code,
    data: { ...account, accname: '农商银行', beigin_balance: 70_050.5 },
  })
  // The opening balance keeps its first value and the sums add up: 100,000 + 50.5 - 30,000 =
  // 70,050.5. Had the renaming booked anything, the receipts would show it.
  expect(await call('finance/account/getAccountStats', { id: code })).toMatchObject({
    name: '农商银行',
    accNo: '6222',
    balance: 70_050.5,
    begin_balance: 100_000,
    receipt_amount: 50.5,
    payment_amount: 30_000,
  })
  // The balance is 70,050.5 by now, so a count that started from 70,000 is refused instead of
  // overwriting the change.
  const stale = { old_balance: 70_000, balance: 1, remark: '' }
  await expect(call('finance/account/modifyAccountBalance', { id: code, data: stale })).rejects.toThrow('已有变动')
  await expect(call('finance/account/deleteAccount', { id: '10' })).rejects.toThrow('系统账户不能删除')

  // This right is enough to open the dialog and the list, but neither to set a balance nor to see
  // one.
  const cashier = shopOf(backend.member(owner, 'account-create'))
  const change = { id: code, data: { ...account, beigin_balance: 0 } }
  await expect(cashier.call('finance/account/saveAccount', change)).rejects.toThrow('无权限设置')
  expect((await cashier.call('finance/account/listAccount', { showBalance: true }))[0]).not.toHaveProperty('balance')
})

test('money that moves while an account is renamed or deleted stays in the sums', async () => {
  using backend = testBackend()
  const { call } = shopOf(await backend.owner())
  const dialog = { accno: '', accname: '备用金', beigin_balance: 50_000 }
  await call('finance/account/saveAccount', { data: dialog })
  const { code: id } = (await call('finance/account/listAccount')).at(-1)
  const balance = async () => (await call('finance/account/getAccount', { id })).balance

  // Still waiting, so the balance stays at 50,000 and the 20,000 shows up as a negative waiting
  // amount.
  const ordersId = await call('finance/dailyacc/createOrders', entry(20_000, { account_id: id }))
  // Whoever counts the drawer learns what has left it already.
  const lunch = { balance: 50_000, waiting_amount: -20_000, waiting_count: 1 }
  expect(await call('finance/account/getAccount', { id })).toMatchObject(lunch)
  await call('finance/dailyacc/approvedOrders', { ordersId })
  // The dialog was opened before the approval and still says 50,000. Since its figure equals its
  // old balance, nobody has changed it, and the 30,000 now in the account must survive the
  // renaming.
  await call('finance/account/saveAccount', { id, data: { ...dialog, accname: '店内备用金', old_balance: 50_000 } })
  expect(await balance()).toBe(30_000)
  // Here the figure was changed, from 50,000 to 0, on a balance that is 30,000 by now, so it is
  // refused.
  const counted = { id, data: { ...dialog, beigin_balance: 0, old_balance: 50_000 } }
  await expect(call('finance/account/saveAccount', counted)).rejects.toThrow('已有变动')

  await expect(call('finance/account/deleteAccount', { id })).rejects.toThrow('余额不为零')
  // With the current 30,000 as old balance the count goes through and brings the account to zero,
  // which the deletion asks for.
  await call('finance/account/saveAccount', { id, data: { ...dialog, beigin_balance: 0, old_balance: 30_000 } })
  await call('finance/account/deleteAccount', { id })
  await expect(balance()).rejects.toThrow('已删除')
  // Voiding the approved expense gives its 20,000 back to the deleted account. The account can be
  // read again afterwards, so the money does not vanish with it.
  await call('finance/dailyacc/deleteOrders', { ordersId })
  expect(await balance()).toBe(20_000)
})

test('a transfer moves money once, by its own dates, and its entries never alone', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call } = shopOf(owner)
  const data = {
    orders_date: january,
    account_id: '12',
    rec_orders_date: february,
    rec_account_id: '13',
    actual_money: 50_000,
    fee_money: 200,
    fee_paytype: 1,
    remark: '存款',
  }
  // Each case spoils one field of a valid form, so the message can only come from that field.
  for (const [wrong, message] of [
    [{ rec_account_id: '12' }, '不能相同'],
    [{ fee_money: -1 }, '手续费'],
    [{ actual_money: 0 }, '转账金额'],
    [{ rec_account_id: 'nowhere' }, '结算账户'],
  ] as const) {
    await expect(call('finance/transfer/saveOrders', { data: { ...data, ...wrong } })).rejects.toThrow(message)
  }
  const ordersId = await call('finance/transfer/saveOrders', { data })
  // One transfer makes three entries: out of cash (71), into the bank (70), and the fee as an
  // ordinary expense (50). The fee falls on the bank account here.
  const { orders_list } = await call('finance/transfer/getOrders', { ordersId })
  expect(orders_list.map((one: any) => [one.settle_type, one.account_name])).toEqual([
    [71, '现金余额'],
    [70, '银行账户'],
    [50, '银行账户'],
  ])
  // The entry on the receiving side. Approved or voided by itself it would leave the other half
  // behind.
  const alone = { ordersId: orders_list[1].orders_id }
  await expect(call('finance/dailyacc/approvedOrders', alone)).rejects.toThrow('请在转账单中操作')
  await call('finance/transfer/approvedOrders', { ordersId })
  await expect(call('finance/transfer/approvedOrders', { ordersId })).rejects.toThrow('已审核')
  await expect(call('finance/dailyacc/deleteOrders', alone)).rejects.toThrow('请在转账单中操作')

  // With both days empty the months are not limited.
  const months = (accId: string, endDay: number | '' = '') =>
    call('finance/account/listAccountDateGroupData', { accId, startDay: '', endDay, dateType: 'month' })
  // The bank account counts from its own date in February: 50,000 - 200 = 49,800. Up to January it
  // has nothing.
  expect(await months('13')).toEqual([
    { date: '2027-02', receipt_amount: 50_000, payment_amount: 200, balance: 49_800 },
  ])
  expect(await months('13', january)).toEqual([])
  // The months of both accounts lead to it, also whoever has not made it.
  const watcher = shopOf(backend.member(owner, 'account-query', 'transf-orders-query'))
  // Asks for the approved transfers of one account on one day, the way a tap on a monthly figure
  // does.
  const behind = async (accountId: string, startDay: number) => {
    const query = { accountId, startDay, endDay: startDay, state: [1], viewMode: 'settle' }
    return (await watcher.call('finance/transfer/listOrders', query)).total
  }
  // The same transfer is found in January by its paying account and in February by its receiving
  // one, but not in January by the latter.
  expect([await behind('12', january), await behind('13', february), await behind('13', january)]).toEqual([1, 1, 0])
  // The two halves of the transfer are no expenses, so the fee alone is listed.
  const { data: fees } = await call('finance/dailyacc/listOrders', { type: 'expense' })
  expect(fees.map(({ subject_name }: any) => subject_name)).toEqual(['转账手续费'])
  await call('finance/transfer/deleteOrders', { ordersId })
  expect([await months('12'), (await call('finance/transfer/listOrders')).data]).toEqual([[], []])
})

test('entries take subjects of their own kind; presets and subjects in use by others stay', async () => {
  using backend = testBackend()
  const { call } = shopOf(await backend.owner())
  const save = (name: string, pid = '', direction = 'debit', id = '') =>
    call('finance/subject/saveSubject', { id, data: { name, pid, direction, type: 'incomepay' } })
  const find = async (name: string) => {
    const tree: any[] = await call('finance/subject/listSubject', { type: 'incomepay', tree: true })
    // The tree has two levels, so one step down reaches every subject.
    return tree.flatMap((one) => [one, ...one.children]).find((one) => one.name === name)
  }
  await save('车辆')
  const { _id, code } = await find('车辆')
  await save('油费', code)
  // A child must share the direction of its parent, and the parent must itself be on the first
  // level. The next case fails on the latter.
  await expect(save('利息', code, 'credit')).rejects.toThrow('同类一级科目')
  await expect(save('太深', (await find('油费')).code)).rejects.toThrow('同类一级科目')
  await expect(save('房租', '', 'debit', (await find('房租水电'))._id)).rejects.toThrow('系统预设')
  await expect(call('finance/subject/deleteSubject', { id: _id })).rejects.toThrow('请删除子科目')

  // In order: an income subject on an expense, a negative sum, a sum that is no number, and a
  // supplier that does not exist.
  for (const [wrong, message] of [
    [entry(100, { subject_id: '101' }), '账目类型'],
    [entry(-100), '大于零'],
    [entry('abc'), '数据有误'],
    [entry(100, { biz_type: 2, biz_id: 'nobody' }), '业务方'],
  ] as const) {
    await expect(call('finance/dailyacc/createOrders', wrong)).rejects.toThrow(message)
  }
  await call('finance/dailyacc/createOrders', entry(100, { subject_id: (await find('油费')).code }))
  await call('finance/subject/deleteSubject', { id: (await find('油费')).code })
  const { data } = await call('finance/dailyacc/listOrders', { type: 'expense' })
  // The entry outlives its subject, because the name was copied into it when it was created.
  expect(data).toMatchObject([{ subject_name: '油费', actual_money: 100, state: 0 }])
})
