/*
 * Tries three order components on their gallery pages: putting a document aside, choosing orders,
 * and entering fees. Each test opens one component by the "only" parameter, works it by touch and
 * reads the outcome from the text of a list row. The first two need a logged-in owner, whose
 * records are made or checked by direct calls; the fee box is opened without an account.
 */
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, test } from './app.ts'
import { centre } from './touch.ts'
import { form } from '../backend/shopTesting.ts'

/**
 * Pages underneath stay in the DOM, so covered ones are excluded. The title must match exactly, or
 * 挂单 could also find a row whose text merely contains it.
 */
const row = (page: Page, title: string) =>
  page.locator('.page:not(.is-covered) .list-item', { has: page.getByText(title, { exact: true }) })

test('a document is put aside once by a double tap, taken up again and thrown away', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=orders-pending')
  await row(page, '空单').tap()
  await expect(page.getByText('挂单失败，无商品信息')).toBeVisible()
  // The place is measured once and touched twice without a pause. A locator's own tap would first
  // wait for the element to be ready, and the second touch could come too late to count as a
  // double.
  const { x, y } = await centre(row(page, '挂单'))
  await page.touchscreen.tap(x, y)
  await page.touchscreen.tap(x, y)
  await expect(page.getByText('挂单成功')).toBeVisible()

  await row(page, '取单').tap()
  // Two touches, one row: the second must not have saved the document again.
  await expect(page.locator('.pending-row')).toHaveCount(1)
  await page.locator('.pending-order').tap()
  await expect(row(page, '取单')).toContainText('惠民生活超市 5')

  await row(page, '取单').tap()
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '取消' }).tap()
  await expect(page.locator('.pending-row')).toHaveCount(1)
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(page.locator('.pending-row')).toHaveCount(0)
  // An empty list on the page could be a matter of display; the call shows that the server has
  // dropped the document too.
  expect(await owner.call('salesv2/pending/listOrders')).toEqual([])
})

test('orders stay chosen over further pages and searches; of a single choice only the last counts', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '王老板' } })
  for (let number = 1; number <= 12; number++) {
    // Two may be saved within one millisecond.
    const more = { remark: number === 12 ? '后门' : '', orders_date: Date.now() - 100 + number }
    const data = form([{ goods: '', count: number, price: 1 }], { store_id }, more)
    await owner.call('salesv2/orders/saveOrders', { data })
  }
  await login(page, gallery, owner.username)
  await openPage(page, `/components?only=orders-selecter&party=${store_id}`)
  const order = (number: string, role: 'checkbox' | 'radio' = 'checkbox') =>
    page.getByRole(role, { name: new RegExp(`${number}$`) })
  const sheet = page.locator('.au-popup:visible')

  await row(page, '待结订单').tap()
  await order('002').tap()
  await order('001').tap()
  // The second tap takes 001 back, which is why it is absent from the answer below.
  await order('001').tap()
  await order('010').scrollIntoViewIfNeeded()
  await order('011').tap()
  await sheet.getByPlaceholder('输入单号或关键字').fill('后门')
  await page.keyboard.press('Enter')
  // Waiting for the single hit makes sure that the search has replaced the list. 002 and 011 are
  // out of sight now and must still be in the answer.
  await expect(page.getByRole('checkbox')).toHaveCount(1)
  await order('012').tap()
  await sheet.getByRole('button', { name: '确认' }).tap()
  await expect(row(page, '待结订单')).toContainText('002 011 012')

  await row(page, '原销售单').tap()
  await order('003', 'radio').tap()
  await order('004', 'radio').tap()
  await order('010', 'radio').scrollIntoViewIfNeeded()
  // This also waits for 012 to be in the list, since a missing element fails the check. Only then
  // does it mean something that 004 is still chosen.
  await expect(order('012', 'radio')).not.toBeChecked()
  await expect(order('004', 'radio')).toBeChecked()
  await sheet.getByRole('button', { name: '确认' }).tap()
  // The whole text is compared, so neither 003 nor the three orders of the earlier choice may
  // remain.
  await expect(row(page, '待结订单').locator('.list-item-value')).toHaveText('004')
})

test('fees count as they were typed when the order is saved at once; a name used before brings its amount', async ({
  page,
  gallery,
}) => {
  await page.goto(`${gallery.address}/#/components?only=fee-box`)
  const total = page.locator('.fee-box-total').first()
  await expect(total).toContainText('12.50')
  await page.getByRole('button', { name: '添加其他费用' }).tap()
  await page.getByPlaceholder('填写费用项').nth(1).fill('包装')
  await page.getByPlaceholder('填写费用金额').nth(1).fill('3')
  // The tap follows the typing directly, with the amount field still in focus: the 3 must already
  // count, as 300 hundredths.
  await row(page, '保存').tap()
  await expect(row(page, '保存')).toContainText('{"name":"包装","value":300}')
  await expect(total).toContainText('15.50')

  // A tap that follows the first one at once would count as its double.
  await page.waitForTimeout(300)
  await page.getByRole('button', { name: '添加其他费用' }).tap()
  await page.getByRole('button', { name: '运费' }).tap()
  // 15.50 rises by 12.50, the amount that the name 运费 brings along without any typing.
  await expect(total).toContainText('28.00')
  // The first row held the 12.50 from the start, so 28.00 falls to 15.50 and the two added fees
  // stay.
  await page.getByRole('button', { name: '移除' }).first().tap()
  await expect(total).toContainText('15.50')
})
