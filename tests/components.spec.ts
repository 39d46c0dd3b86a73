import { expect, test } from './app.ts'

test('the page with all shared components opens without a fault', async ({ page, gallery }) => {
  await page.goto(`${gallery.address}/#/components`)
  await expect(page.locator('.components-section').last()).toBeVisible()
})
