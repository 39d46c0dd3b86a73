/*
 * Follows figures from a report down to the entries behind them and back. The tests cover a long
 * list that must keep its place, a month that ends while the page is open, a receipt spread over
 * several orders, and a report subject that filters the list of entries. They create and approve
 * their entries by server calls first, because the pages are only read here. Amounts go to the
 * server in hundredths and are compared on the page with two decimals.
 */
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, test } from './app.ts'
import { addGoods } from './goods.ts'

/**
 * Takes the first visible element whose whole text is this one.
 */
const shown = (page: Page, text: string) => page.getByText(text, { exact: true }).filter({ visible: true }).first()
const back = (page: Page) => page.getByRole('button', { name: '返回' }).filter({ visible: true }).tap()
/**
 * One bottle, so price and total are the same: 30 yuan become 3000 in both fields.
 */
const line = (goods_name: string, yuan: number, goods_id = '') => ({
  goods_id,
  goods_name,
  goods_unit: '瓶',
  goods_cnt: 1,
  goods_price: yuan * 100,
  total_money: yuan * 100,
})

test('from the report to the goods, its day and the order, and back to the same place', async ({ page, server }) => {
  // Seventy goods are created one after another before the page is even opened.
  test.setTimeout(90_000)
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const lines = []
  for (let place = 1; place <= 70; place++) {
    const name = `茶叶${place}号`
    const goodsId = await addGoods(owner, { name, price: '10', unit_list: [{ unit: '瓶', scale: 1 }] })
    // The amounts fall from 199 to 130 with the number, so each row has its own figure: number 58
    // sells for 200 − 58 = 142.00.
    lines.push(line(name, 200 - place, goodsId))
  }
  const orders_total_money = lines.reduce((all, { total_money }) => all + total_money, 0)
  const ordersId = await owner.call('salesv2/orders/saveOrders', {
    data: { orders_date: Date.now(), store_id, orders_goods: lines, orders_total_money },
  })
  await owner.call('salesv2/orders/approvedOrders', { ordersId })

  await login(page, server, owner.username)
  await openPage(page, '/pages_sales/report/sales-report')
  // The closing 号 keeps number 1 from matching 11 or 21, although the text is searched for as a
  // part.
  const rowOf = (name: string) => page.locator('.sales-item', { hasText: name })
  await rowOf('惠民超市').tap()
  await expect(page.getByRole('heading', { name: '惠民超市' })).toBeVisible()
  await back(page)
  await page.getByRole('tab', { name: '商品' }).tap()
  await expect(rowOf('茶叶1号')).toBeVisible()
  // Rows far below are not drawn before they come near.
  await expect(rowOf('茶叶70号')).toHaveCount(0)
  const scroller = page.locator('.page-scroller').last()
  // Jumps far enough down for row 58 to be drawn.
  await scroller.evaluate((element) => (element.scrollTop = 2600))
  const row = rowOf('茶叶58号')
  await expect(row).toContainText('142.00')
  // Read back only after the row is there, so it is the place where the list really stands when it
  // is left.
  const place = await scroller.evaluate((element) => element.scrollTop)
  await row.tap()

  await expect(page.getByRole('heading', { name: '茶叶58号' })).toBeVisible()
  await page.getByRole('tab', { name: '按日期统计' }).tap()
  await page.locator('.sales-item').filter({ visible: true }).first().tap()
  await expect(shown(page, '惠民超市')).toBeVisible()
  await back(page)
  await expect(page.getByRole('heading', { name: '茶叶58号' })).toBeVisible()
  await back(page)
  await expect(row).toBeVisible()
  // Two pages were opened on top of the list and closed again; it must stand at exactly the same
  // offset, not merely near the row.
  expect(await scroller.evaluate((element) => element.scrollTop)).toBe(place)
})

test('a month that ends while the sales report is open is not told of the figures of the next', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  // Two minutes before midnight in the zone given, on the last day of January. The time is fixed,
  // so it moves on only when the test sets it again.
  await page.clock.setFixedTime(new Date('2027-01-31T23:58:00+08:00'))
  await openPage(page, '/pages_sales/report/sales-report')
  await page.getByRole('button', { name: '本 月' }).tap()
  await expect(page.getByRole('button', { name: '2027/01' })).toBeVisible()
  await page.clock.setFixedTime(new Date('2027-02-01T00:02:00+08:00'))
  // Changing the tab after midnight must bring the label to the new month. If it still read
  // 2027/01, it would stand above figures of February.
  await page.getByRole('tab', { name: '商品' }).tap()
  await expect(page.getByRole('button', { name: '2027/02' })).toBeVisible()
})

test('one receipt with a discount over three orders shows in the arrears and in the months, less what came back, until it is voided', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const orders: { orders_id: string }[] = []
  // Three approved orders make 600.00 in debt, and the return below takes 30.00 off.
  for (const yuan of [100, 200, 300]) {
    const data = {
      orders_date: Date.now(),
      store_id,
      orders_goods: [line('茶叶', yuan)],
      orders_total_money: yuan * 100,
    }
    const ordersId = await owner.call<string>('salesv2/orders/saveOrders', { data })
    await owner.call('salesv2/orders/approvedOrders', { ordersId })
    orders.push({ orders_id: ordersId })
  }
  const refund = { orders_date: Date.now(), store_id, orders_goods: [line('茶叶', 30)], orders_total_money: 3000 }
  const refundId = await owner.call('salesv2/refund/saveOrders', { data: refund })
  await owner.call('salesv2/refund/approvedOrders', { ordersId: refundId })
  // One receipt names the three orders together. The 450.00 in money and the 50.00 of discount
  // both count against the debt, 500.00 in all.
  const receipt = await owner.call<string>('finance/receipt/createOrders', {
    data: {
      orders_no: 'SKD20270101120000',
      orders_date: Date.now(),
      settle_type: 10,
      biz_type: 1,
      biz_id: store_id,
      account_id: '12',
      orders_list: orders,
      actual_money: 45_000,
      discount_money: 5000,
    },
  })
  await owner.call('finance/receipt/approvedOrders', { ordersId: receipt })

  await login(page, server, owner.username)
  await openPage(page, '/pages_manage/settle-index')
  const owed = page.locator('button.ui-row', { hasText: '惠民超市' })
  // 600.00 sold, less 30.00 returned and 500.00 settled, leaves 70.00.
  await expect(owed).toContainText('70.00')
  await owed.tap()
  const card = page.locator('.stats-card').filter({ visible: true })
  await expect(card).toContainText('450.00')
  await expect(card).toContainText('2 / 4')
  const month = page.locator('.date-card')
  await expect(month).toContainText('优惠 50.00')
  await month.getByRole('button').first().tap()
  // The return stands among the month's entries beside the three orders, with a minus before its
  // amount.
  await expect(month.locator('.month-order')).toHaveCount(4)
  await expect(month.locator('.month-order', { hasText: '退货单' })).toContainText('-30.00')
  await page.getByRole('tab', { name: '收款统计' }).tap()
  await month.getByRole('button').first().tap()
  await expect(month.locator('.month-order')).toContainText('销售收款')

  // Deleting the receipt takes back its money and its discount alike, so the debt rises to 600.00
  // − 30.00 = 570.00.
  await owner.call('finance/receipt/deleteOrders', { ordersId: receipt })
  await back(page)
  await page.getByRole('button', { name: '本 年' }).filter({ visible: true }).tap()
  await expect(owed).toContainText('570.00')
})

test('a subject of the report opens its entries, and the list says so and lets go of it', async ({ page, server }) => {
  const owner = await makeOwner(server)
  // Two expenses under different subjects and one income, so that a filter by subject and a change
  // of tab give different lists.
  for (const [type, settle_type, subject_id, actual_money] of [
    ['expense', 50, '203', 4500],
    ['expense', 50, '201', 9000],
    ['income', 51, '101', 7000],
  ] as const) {
    const data = { orders_date: Date.now(), settle_type, subject_id, actual_money, account_id: '12', vouchers: [] }
    const ordersId = await owner.call('finance/dailyacc/createOrders', { type, ordersId: '', data })
    await owner.call('finance/dailyacc/approvedOrders', { ordersId })
  }

  await login(page, server, owner.username)
  await openPage(page, '/pages_finance/report/incexp-report')
  await page.getByRole('button', { name: '运费' }).tap()
  const cards = page.locator('.settle-item').filter({ visible: true })
  // A list with one pattern also demands that there is just one card, so the other expense must be
  // filtered out.
  await expect(cards).toHaveText([/运费/])
  await page.getByRole('tab', { name: '收入' }).tap()
  // An expense subject would leave the income tab empty, so changing the tab has to drop it.
  await expect(cards).toHaveText([/营业外收入/])
  await page.getByRole('tab', { name: '支出' }).tap()
  // Back on the first tab both expenses show, so the subject does not return. The filter button
  // still reads as pressed, and it takes the reset below to release it.
  await expect(cards).toHaveCount(2)
  const filter = page.getByRole('button', { name: '筛选' }).filter({ visible: true })
  await expect(filter).toHaveAttribute('aria-pressed', 'true')
  await filter.tap()
  await page.getByRole('button', { name: '重 置' }).tap()
  await page.getByRole('button', { name: '确 认' }).tap()
  await expect(filter).toHaveAttribute('aria-pressed', 'false')
})
