/*
 * Saves three sales orders and one visit through the server, then walks through the pages as the
 * owner to check that each figure opens a list of just what it counted. The orders and the visit
 * are made before the login, so the page finds them on its first load. The later steps build on
 * each other: each list is left with `back` before the next figure is tapped, and the last part
 * checks the same orders by day.
 */
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, test } from './app.ts'

/**
 * Covered pages stay in the document, so a search without this could also match buttons of the
 * page beneath.
 */
const top = (page: Page) => page.locator('.page:not(.is-covered)')
const back = (page: Page) => top(page).getByRole('button', { name: '返回' }).tap()

test('a tap on what a member has done opens exactly that', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const orders_goods = [{ goods_name: '茶叶', goods_unit: '包', goods_cnt: 1, goods_price: 1000, total_money: 1000 }]
  const order = { orders_date: Date.now(), store_id, orders_goods, orders_total_money: 1000 }
  const approve = (ordersId: string) => owner.call('salesv2/orders/approvedOrders', { ordersId })
  // Two approved orders and one that is not tell the lists apart: the narrowed one has 2 rows, the
  // full one 3.
  for (const isApproved of [true, true, false]) {
    const ordersId = await owner.call<string>('salesv2/orders/saveOrders', { data: order })
    if (isApproved) await approve(ordersId)
  }
  const visit = { store_id, log_date: Date.now(), content: '送样品' }
  await owner.call('storev2/bizLog/saveBizLogByVisit', { data: visit })

  await login(page, server, owner.username)
  await openPage(page, '/pages_visits/store-hold')
  await expect(top(page).getByText('业务概况')).toBeVisible()
  const member = top(page).getByRole('button', { name: '陈晓梅' })
  await expect(member).toContainText(/3\s*\/\s*1/)
  await member.tap()

  const kind = (name: string) => top(page).getByRole('button', { name })
  await expect(kind('销售')).toContainText('2')
  await kind('销售').tap()
  await expect(top(page).locator('.orders-box')).toHaveCount(2)
  // What the figure has counted stands in the filter, and further choices add to it.
  const filter = top(page).getByRole('button', { name: '筛选' })
  await expect(filter).toHaveAttribute('aria-pressed', 'true')
  await filter.tap()
  const popup = page.locator('.au-popup:visible')
  const choice = (name: string) => popup.getByRole('button', { name, exact: true })
  await expect(choice('今日')).toHaveAttribute('aria-pressed', 'true')
  await expect(choice('陈晓梅')).toBeVisible()
  await choice('未收款').tap()
  await choice('确 认').tap()
  await expect(popup).toBeHidden()
  // No payment was saved, so both orders are still unpaid. A count of 3 would mean that the choice
  // had replaced the filter of the figure.
  await expect(top(page).locator('.orders-box')).toHaveCount(2)
  await filter.tap()
  await choice('重 置').tap()
  await choice('确 认').tap()
  await expect(top(page).locator('.orders-box')).toHaveCount(3)
  await back(page)
  await kind('拜访').tap()
  await expect(top(page).locator('.store-log')).toContainText('送样品')
  await expect(top(page).locator('.store-log')).not.toContainText('销售单')
  await expect(top(page).getByRole('button', { name: '陈晓梅' })).toBeVisible()
  await expect(top(page).getByRole('button', { name: /今\s*日/ })).toHaveAttribute('aria-pressed', 'true')
  // The list opens with visits alone. This tap lifts that, and entries with an amount join them.
  await top(page).getByRole('button', { name: '只看拜访' }).tap()
  await expect(top(page).locator('.store-log')).toContainText('金额')
  await back(page)
  await kind('收款').tap()
  await expect(page.getByText('无数据', { exact: true })).toBeVisible()

  await openPage(page, '/pages_visits/sales-stats')
  await expect(top(page).getByText('2 单')).toBeVisible()
  await top(page)
    .getByRole('tab', { name: /昨\s*日/ })
    .tap()
  await expect(top(page).getByText('0 单')).toBeVisible()
  // The member is opened from yesterday, where nothing was sold, so the list must be empty
  // although today has orders.
  await top(page).getByRole('button', { name: '陈晓梅' }).tap()
  await expect(page.getByText('无订单数据')).toBeVisible()
})
