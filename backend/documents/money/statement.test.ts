/*
 * Plays two months of trade with one customer through the backend's own calls and checks that the
 * statements join up. A fixture builds the shop and its documents; the test then reads January and
 * February as the owner, February again as a guest by its share id, and at last the exported
 * sheet. Amounts go in and come back in cents, while the sheet shows yuan.
 */
import { readSheet } from 'read-excel-file/node'
import { expect, test } from 'vitest'
import { findSheet } from '../../files/sheets.ts'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

/**
 * Midnight at UTC+8, so January starts at 16:00 UTC on 31 December 2026.
 */
const [JANUARY, FEBRUARY, MARCH] = [1, 2, 3].map((month) => Date.UTC(2027, month - 1, 1) - 8 * 3_600_000)
const DAY = 86_400_000
/**
 * The last millisecond before the next month, so that the two periods neither overlap nor leave a
 * gap.
 */
const january = { startDay: JANUARY!, endDay: FEBRUARY! - 1 }
const february = { startDay: FEBRUARY!, endDay: MARCH! - 1 }

/** Sold for 100 and 30 back in January; 50 sold, 60 with 5 discount received, 10 paid back in February; 20 wait. */
async function shopWithHistory(backend: ReturnType<typeof testBackend>) {
  const owner = await backend.owner()
  const shop = shopOf(owner)
  const bizId = await shop.store('=1+1 超市')
  const goods = await shop.goods('水')
  // Saves and approves, because a draft wouldn't reach the statement's figures: 10 pieces at 10
  // make the 10,000 cents of January.
  const trade = async (kind: string, orders_date: number, count: number) => {
    const data = form([{ goods, count, price: 10 }], { store_id: bizId }, { orders_date })
    const _id = await shop.call(`salesv2/${kind}/saveOrders`, { data })
    await shop.call(`salesv2/${kind}/approvedOrders`, { ordersId: _id })
    return _id
  }
  // Leaves the document a draft; `money` is the variant that approves it too.
  const write = (kind: string, settle_type: number, actual_money: number, discount_money = 0, orders = '') => {
    const base = { biz_type: 1, biz_id: bizId, account_id: '12', orders_date: FEBRUARY! + 2 * DAY }
    const orders_no = `${kind === 'receipt' ? 'SKD' : 'FKD'}20270202000000`
    const orders_list = orders ? [{ orders_id: orders }] : []
    const data = { ...base, orders_no, orders_list, settle_type, actual_money, discount_money }
    return shop.call(`finance/${kind}/createOrders`, { data })
  }
  const money = async (...[kind, ...order]: Parameters<typeof write>) =>
    shop.call(`finance/${kind}/approvedOrders`, { ordersId: await write(kind, ...order) })
  const sold = await trade('orders', JANUARY! + DAY, 10)
  const back = await trade('refund', JANUARY! + 2 * DAY, 3)
  await trade('orders', FEBRUARY! + DAY, 5)
  // The same once more: nobody can approve it after the next one.
  await write('receipt', 10, 6000, 0, sold)
  await money('receipt', 10, 6000, 500, sold)
  await money('payment', 11, 1000, 0, back)
  // Stays a draft, which makes it the 2000 that wait.
  await write('receipt', 30, 2000)
  return { owner, ...shop, bizId }
}

test('a statement goes on where the one before has ended, on the phone, by its link and in the spreadsheet', async () => {
  using backend = testBackend()
  const { owner, call, bizId } = await shopWithHistory(backend)
  const read = (period: object) => call('storev2/report/getBillReportData', { bizId, ...period })
  expect((await read(january)).statsData).toMatchObject({
    start_unsettle_amount: 0,
    orders_amount: 10_000,
    refund_amount: 3000,
    settled_amount: 0,
    end_unsettle_amount: 7000,
    waiting_count: 0,
  })
  // Starts with January's 7000, adds 5000 of orders and takes off 5500 settled (6000 + 500
  // discount - 1000 paid back), which leaves 6500. A waiting count of 1 shows that the duplicate
  // draft is left out.
  const { shareId, statsData } = await read(february)
  expect(statsData).toMatchObject({
    start_unsettle_amount: 7000,
    orders_amount: 5000,
    orders_count: 1,
    refund_count: 0,
    receipt_count: 1,
    payment_count: 1,
    settled_amount: 5500,
    end_unsettle_amount: 6500,
    waiting_amount: 2000,
    waiting_count: 1,
  })
  // Asking again for the same period must not make a new link.
  expect((await read(february)).shareId).toBe(shareId)

  const shared = (await backend.guest('extends/shared/getBizBillData', { shareId })).data
  expect(shared).toMatchObject({ ...february, statsData, bizInfo: { name: '测试商行' } })
  for (const unknown of ['', 'x']) {
    expect(await backend.guest('extends/shared/getBizBillData', { shareId: unknown })).toMatchObject({
      code: 'share-gone',
    })
  }
  expect(await backend.member(owner).call('storev2/report/getBillReportData', { bizId })).toMatchObject({
    code: 'no-permission',
  })

  const { fileId } = (await backend.guest('extends/shared/exportBizBillData', { shareId })).data
  const { content } = findSheet(backend.db, fileId, Date.now())!
  const rows = await readSheet(Buffer.from(content))
  expect(rows[1]).toContain('=1+1 超市')
  expect(rows.slice(3, 8).map(([, amount]) => amount)).toEqual([70, 50, 0, 55, 65])
  // The balance runs on from 70: 70 + 50 = 120, then 130, then 65. Payment and receipt share a
  // day, so their numbers decide, and FKD sorts before SKD.
  expect(rows.slice(10).map(([, , , owed, , balance]) => [owed, balance])).toEqual([
    [50, 120],
    [10, 130],
    [-65, 65],
  ])
  // A kept sheet can no longer be found once an hour has passed.
  expect(findSheet(backend.db, fileId, Date.now() + 3_600_001)).toBeUndefined()
})
