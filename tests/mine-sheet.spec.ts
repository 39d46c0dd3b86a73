/*
 * Checks by touch how action sheets follow one another, treat a disabled entry and borrow the
 * page's tip.
 */
import { expect, test } from './app.ts'

test('a second menu rises after the first has closed; what is disabled does nothing', async ({ page, gallery }) => {
  await page.goto(`${gallery.address}/#/components?only=action-sheet`)
  const sheet = page.getByRole('dialog')
  await page.getByText('接连两次').tap()
  await expect(sheet).toContainText('选择以下订单操作')
  await expect(sheet.getByText('收款结算')).toHaveCount(0)
  await expect(sheet.getByText('新功能')).toHaveCount(1)
  // A trial tap waits until the entry could be tapped, without tapping it. The sheet has then come
  // to rest for the forced tap, which skips such waiting.
  await sheet.getByText('撤 销').tap({ trial: true })
  await sheet.getByText('退 货').tap({ force: true })
  await expect(sheet).toBeVisible()
  await sheet.getByText('撤 销').tap()
  await expect(sheet).toBeHidden()
  await expect(page.locator('.list-item', { hasText: '接连两次' }).locator('.list-item-value')).toHaveText('撤 销')

  // Rows carry no mark, and without a tip of its own the menu shows that of the page.
  const row = (await page.getByText('结算方式', { exact: true }).boundingBox())!
  // Two raw taps on one spot must leave a single sheet, since the strict `sheet` locator fails on
  // two.
  for (const _ of ['a tap', 'and its double']) await page.touchscreen.tap(row.x + 5, row.y + 5)
  await expect(sheet).toContainText('可以选择以下结算方式')
  await expect(sheet.getByText('新功能')).toHaveCount(0)
  await sheet.getByRole('button', { name: '取消' }).tap()
  await expect(sheet).toBeHidden()
})
