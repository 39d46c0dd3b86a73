/*
 * Runs three browser tests against the page that turns a sales order into a picture: drawing,
 * saving and sharing it, hiding columns, and recovering templates after a failed connection. Each
 * test starts with makeOrder, which stores a fresh owner, goods, shop and order through the
 * backend, and then logs in as that owner. Pictures are checked by pixel width and, in the first
 * two tests, by their text. For the text, listen hooks image addresses before the page loads and
 * drawn later reads what the hook left on window.
 */
import type { Page } from '@playwright/test'
import { saveOwnTemplates } from '../backend/printing/paint/templates.ts'
import { form } from '../backend/shopTesting.ts'
import { expect, login, makeOwner, openPage, shown, test, type Server } from './app.ts'
import { addGoods } from './goods.ts'

/**
 * An exact name is needed because role names otherwise match by substring, ignoring case.
 */
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
const picture = (page: Page) => shown(page).getByAltText('单据图片')

/** What the last picture says: the page draws it from this text. */
const listen = (page: Page) =>
  page.addInitScript(() => {
    // The native descriptor is kept so that reading src still works and the new setter can pass
    // the address on; without that call no image would load.
    const source = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!
    Object.defineProperty(HTMLImageElement.prototype, 'src', {
      ...source,
      set(address: string) {
        // Only addresses containing foreignObject are kept, so blob addresses and ordinary image
        // files do not overwrite the text. A later drawing replaces the earlier one.
        if (address.includes('foreignObject')) Object.assign(window, { drawn: decodeURIComponent(address) })
        source.set!.call(this, address)
      },
    })
  })
/**
 * Takes what follows the first style block, turns tags into spaces and drops word joiners, which
 * would otherwise split a match such as 52.80. It throws if nothing has been drawn yet, so callers
 * first wait for the picture.
 */
const drawn = (page: Page) =>
  page.evaluate(() =>
    (window as unknown as { drawn: string }).drawn
      .split('</style>')[1]!
      .replace(/<[^>]*>/g, ' ')
      .replaceAll('\u2060', ''),
  )

async function makeOrder(server: Server) {
  const owner = await makeOwner(server)
  const goods = await addGoods(owner, { name: '大米', price: '52.80' })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  // 20 at 52.80 gives the 1056.00 that the tests look for in the picture.
  const data = form([{ goods, count: 20, price: 52.8, unit: '个' }], { store_id })
  return { owner, id: await owner.call<string>('salesv2/orders/saveOrders', { data }) }
}

test('an order becomes a picture that is kept, and sent by its link', async ({ page, server, browser }) => {
  const { owner, id } = await makeOrder(server)
  await listen(page)
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-detail?id=${id}`)
  await openPage(page, `/pages_common/build/orders-view?ordersId=${id}`)
  await expect(picture(page)).toBeVisible()
  expect(await drawn(page)).toMatch(/惠民超市.*商品.*20.*1056\.00/s)
  // naturalWidth is the width of the image file itself, not its size on screen, so it shows which
  // template was used: 2100 at first, 1800 after 送货单1.
  const size = () => picture(page).evaluate((image: HTMLImageElement) => image.naturalWidth)
  expect(await size()).toBe(2100)

  await button(page, '送货单1').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect.poll(size).toBe(1800)
  await expect(button(page, '送货单1')).toHaveAttribute('aria-pressed', 'true')

  // Without a new picture the last one stays, with its own template: another sheet would go out than the one marked.
  await page.route('**/call/tessel', (route) => route.fulfill({ json: { code: 'failed', message: '操作失败' } }), {
    times: 1,
  })
  await button(page, '送货单2').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(page.getByText('操作失败').first()).toBeVisible()
  await expect(button(page, '保存')).toBeEnabled()
  expect(await size()).toBe(1800)
  await expect(button(page, '送货单1')).toHaveAttribute('aria-pressed', 'true')

  // Going offline only now leaves the page loaded, so just the requests made by the refresh fail.
  await page.context().setOffline(true)
  await button(page, '刷新').tap()
  await page.getByText('本地生成').tap()
  // The user waits for it: further tries in silence would take seven seconds.
  await expect(page.getByText('网络连接失败').first()).toBeVisible({ timeout: 5000 })
  await expect(button(page, '保存')).toBeEnabled()
  await page.context().setOffline(false)

  await button(page, '刷新').tap()
  await page.getByText('远程服务生成').tap()
  // The two ways of making a picture differ in their address: the remote one is a numbered jpg
  // over http, the local one a blob. Waiting for the address also ensures that the width is read
  // from the new picture.
  await expect(picture(page)).toHaveAttribute('src', /^http.*\/XSD\d+\.jpg$/)
  expect(await size()).toBe(1800)
  await button(page, '刷新').tap()
  await page.getByText('本地生成').tap()
  await expect(picture(page)).toHaveAttribute('src', /^blob:/)

  // Save is tapped twice but one file is expected. The list is compared at the very end, which
  // gives a second download time to show up.
  const files: string[] = []
  page.on('download', (download) => files.push(download.suggestedFilename()))
  await button(page, '保存').tap()
  await button(page, '保存').tap()

  await page.evaluate(() => {
    navigator.share = async (content) => void Object.assign(window, { shared: content!.url })
  })
  await button(page, '分享').tap()
  await page.getByText('分享到其他').tap()
  const link = await page.waitForFunction(() => (window as unknown as { shared?: string }).shared)
  // browser.newPage opens a separate context without the owner's cookies or storage, so the link
  // has to work for someone who is not logged in.
  const customer = await browser.newPage()
  expect((await customer.goto((await link.jsonValue())!))!.headers()['content-type']).toBe('image/jpeg')
  await customer.close()
  expect(files).toEqual([expect.stringMatching(/^XSD\d+\.jpg$/)])
})

test('what an administrator has hidden is on no further picture, and a template is remembered', async ({
  page,
  server,
}) => {
  const { owner, id } = await makeOrder(server)
  const address = `/pages_common/build/orders-view?ordersId=${id}`
  // Init scripts apply only to later page loads, so this must come before the order page is
  // opened.
  await listen(page)
  await login(page, server, owner.username)
  await openPage(page, address)
  await expect(picture(page)).toBeVisible()
  expect(await drawn(page)).toContain('52.80')

  // On another phone: this one knows nothing of it.
  const data = { tableItems: ['goods_name', 'goods_cnt'], showSummary: false, template: 'default' }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersView', data })
  await button(page, '送货单2').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  // Until the new drawing arrives, drawn still returns the old one with its prices, so the checks
  // for absent text must wait for this.
  await expect.poll(() => drawn(page)).toContain('送货单')
  expect(await drawn(page)).not.toMatch(/52\.80|1056/)
  // Choosing a template may change only the template, from default to basic. The hidden columns
  // saved from elsewhere must survive, not be overwritten by what this page loaded earlier.
  await expect
    .poll(() => owner.call('system/setting/getThemeData', { name: 'salesOrdersView' }))
    .toMatchObject({ data: { ...data, template: 'basic' } })

  // The page stays open while he hides more: the picture is drawn anew before it leaves the phone.
  await expect(button(page, '分享')).toBeEnabled()
  // The template is repeated because data still says default, which would undo the choice just
  // remembered.
  const fewer = { ...data, template: 'basic', tableItems: ['goods_name'] }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersView', data: fewer })
  await page.evaluate(() => {
    const sentWith = () => (window as unknown as { drawn: string }).drawn
    navigator.share = async () => void Object.assign(window, { shared: sentWith() })
  })
  await button(page, '分享').tap()
  await page.getByText('分享到其他').tap()
  await expect(page.getByText('图片已重新生成')).toBeVisible()
  // Tests for the key, not its value, so it waits until share has really been called.
  await page.waitForFunction(() => 'shared' in window)
  expect(await drawn(page)).not.toContain('数量')
})

test('templates that did not come without a connection come with the next picture', async ({ page, server }) => {
  const { owner, id } = await makeOrder(server)
  const panel = { elements: [{ type: 'text', field: 'bizInfo.name' }] }
  const entry = { name: '大字送货单', template: 'large', type: 'sales', imgUrl: '/static/painter/simple.png' } as const
  saveOwnTemplates(server.db, owner.company, [{ ...entry, panel }])
  await login(page, server, owner.username)
  // The page's own files are there, as on a phone that has shown it before.
  const address = `/pages_common/build/orders-view?ordersId=${id}`
  // Set after login so that logging in is unaffected; from here both the backend calls and the
  // template images fail.
  await page.route(/\/call\/tessel|\/static\/painter\//, (route) => route.abort())
  await openPage(page, address)
  await expect(button(page, '默认模板')).toBeVisible()
  await expect(page.getByText('网络连接失败').first()).toBeVisible()
  await page.unroute(/\/call\/tessel|\/static\/painter\//)

  await button(page, '刷新').tap()
  await page.getByText('本地生成').tap()
  await expect(button(page, '大字送货单')).toBeVisible()
  // A failed image has a naturalWidth of 0, so a positive one proves that the preview loaded, also
  // for the default card that was shown while its image was blocked.
  for (const name of ['默认模板', '大字送货单']) {
    const card = button(page, name).locator('img')
    await expect.poll(() => card.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  }
})
