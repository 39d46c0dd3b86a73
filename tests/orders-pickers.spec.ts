/*
 * Checks on the gallery page that a sales document can be put aside, taken up again and deleted,
 * with the server asked at the end whether anything is left.
 */
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, test } from './app.ts'
import { centre } from './touch.ts'

const row = (page: Page, title: string) =>
  page.locator('.page:not(.is-covered) .list-item', { has: page.getByText(title, { exact: true }) })

test('a document is put aside once by a double tap, taken up again and thrown away', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=orders-pending')
  await row(page, '空单').tap()
  await expect(page.getByText('挂单失败，无商品信息')).toBeVisible()
  // Raw touches at a fixed point come faster than two locator taps, which each wait for the row to
  // be ready.
  const { x, y } = await centre(row(page, '挂单'))
  await page.touchscreen.tap(x, y)
  await page.touchscreen.tap(x, y)
  await expect(page.getByText('挂单成功')).toBeVisible()

  await row(page, '取单').tap()
  await expect(page.locator('.pending-row')).toHaveCount(1)
  await page.locator('.pending-order').tap()
  await expect(row(page, '取单')).toContainText('惠民生活超市 5')

  await row(page, '取单').tap()
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '取消' }).tap()
  // Declining the question must leave the row in place; the same button then deletes it once 确认 is
  // tapped.
  await expect(page.locator('.pending-row')).toHaveCount(1)
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(page.locator('.pending-row')).toHaveCount(0)
  expect(await owner.call('salesv2/pending/listOrders')).toEqual([])
})
