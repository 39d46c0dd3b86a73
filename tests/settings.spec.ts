/*
 * Checks that the settings popup can't overwrite a stored record it failed to load. The page's
 * reads are made to fail first, while the test reads the record over its own connection, which the
 * page's route doesn't touch. Then the route is lifted, and loading, saving and cancelling are
 * tried in turn.
 */
import { expect, login, makeOwner, openPage, test } from './app.ts'

test('page settings wait for the stored record, and are never saved over one that did not come', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  const stored = { showMainImg: false, showAreas: false, ofLater: 'kept' }
  await owner.call('system/setting/saveThemeData', { name: 'storeForm', data: stored })
  const current = async () => (await owner.call('system/setting/getThemeData', { name: 'storeForm' })).data
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=theme-setting')

  const failure = JSON.stringify({ code: 'failed', message: '操作失败，请稍后再试' })
  // Loading and saving go to the same address, so the body tells them apart; only the reading of
  // settings fails.
  await page.route('**/call/tessel', (route) =>
    route.request().postData()!.includes('getThemeData') ? route.fulfill({ body: failure }) : route.continue(),
  )
  const open = () => page.locator('.list-item', { hasText: 'storeForm' }).tap()
  const confirm = page.getByRole('button', { name: '确认' })
  const toggle = (name: string) => page.locator('.list-item', { hasText: name }).locator('.van-switch')
  await open()
  await expect(page.getByText('设置没有加载成功')).toBeVisible()
  // Forced, because a switch that doesn't accept taps would otherwise make the tap wait until it
  // timed out.
  await toggle('门头照片').tap({ force: true })
  await expect(toggle('门头照片')).toHaveAttribute('aria-checked', 'false')
  // Listening starts before the tap, or the request could slip past. Confirming without a loaded
  // record must ask for it again instead of saving.
  const asked = page.waitForRequest((request) => request.postData()?.includes('getThemeData') ?? false)
  await confirm.tap()
  await asked
  await expect(page.getByText('设置没有加载成功')).toBeVisible()
  expect(await current()).toEqual(stored)

  await page.unroute('**/call/tessel')
  await confirm.tap()
  await expect(page.getByText('设置没有加载成功')).toBeHidden()
  await expect(toggle('所属区域')).toHaveAttribute('aria-checked', 'false')
  await toggle('门头照片').tap()
  await confirm.tap()
  // Saving keeps ofLater, a key the form has no switch for here, and adds showSaleGrade, which the
  // stored record lacked. Polled, as the save may arrive after the popup reacts.
  await expect.poll(current).toMatchObject({ ...stored, showMainImg: true, showSaleGrade: true })

  await open()
  await toggle('门头照片').tap()
  await page.getByRole('button', { name: '取消' }).tap()
  await expect(page.locator('.au-popup')).toBeHidden()
  await open()
  await expect(toggle('门头照片')).toHaveAttribute('aria-checked', 'true')
})
