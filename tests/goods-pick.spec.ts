/*
 * Picks goods in the selecter on the sample page and compares what it hands back, line by line,
 * with the list of received rows. The goods are stored through the server first, so the page has
 * known prices and units to work with. Picks are gathered across cards, popup and search, handed
 * over in one go and cleared afterwards. Typed and shown amounts are in yuan, handed over ones in
 * hundredths.
 */
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, test } from './app.ts'
import { addCategories, addGoods } from './goods.ts'
import { tapFound } from './touch.ts'

const cards = (page: Page) => page.locator('.goods-item:visible')
const card = (page: Page, name: string) => cards(page).filter({ hasText: name })
const popup = (page: Page) => page.locator('.sku-popup')
const received = (page: Page) => page.locator('.received')
const pressed = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
const open = (page: Page, title: string) => page.locator('.list-item', { hasText: title }).tap()

test('goods are counted on their cards, priced in the popup and handed over together, once', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  const ids = await addCategories(owner, '酒水', '厨具')
  await addGoods(owner, { name: '炒锅', price: '88', cids: ids['厨具']! })
  await addGoods(owner, {
    name: '纯生啤酒',
    price: '5',
    cratePrice: '55',
    cids: ids['酒水']!,
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 12, unit_desc: '(=12瓶)' },
    ],
  })
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=goods-selecter')
  await open(page, '选择商品')
  // The two prices stand side by side without a space: 79.20, which is nine tenths of 88, and then
  // the full 88.00.
  await expect(card(page, '炒锅')).toContainText('¥79.2088.00')

  await card(page, '炒锅').getByRole('button', { name: '添加' }).tap()
  await card(page, '炒锅').getByRole('button', { name: '增加' }).tap()
  await card(page, '纯生啤酒').getByRole('button', { name: '选规格' }).tap()
  await popup(page).getByRole('button', { name: '添加' }).tap()
  await popup(page).getByRole('button', { name: '添加' }).tap()
  await popup(page).getByRole('button', { name: '赠' }).tap()
  await popup(page).getByRole('button', { name: '箱(=12瓶)' }).tap()
  await popup(page).getByRole('button', { name: '批发价' }).tap()
  await popup(page).getByRole('button', { name: '添加' }).tap()
  const subtotal = popup(page).getByLabel('小计').first()
  // A typed subtotal works back to the unit price: 8 for two bottles gives 4.00 each. The footer
  // then adds 8.00, nothing for the free bottle and 55.00 for the crate.
  await subtotal.fill('8')
  await subtotal.press('Enter')
  await expect(popup(page).getByLabel('单价').first()).toHaveValue('4.00')
  // Focus empties the field for fresh input; leaving it without typing has to bring the old amount
  // back.
  await subtotal.focus()
  await expect(subtotal).toHaveValue('')
  await subtotal.blur()
  await expect(subtotal).toHaveValue('8.00')
  await expect(popup(page).locator('footer')).toContainText('¥63.00')
  await pressed(page, '确认选择')
  // The badge counts lines, not pieces: paid bottles, the free bottle and the crate make 3. The
  // total below counts goods, so it says 2.
  await expect(card(page, '纯生啤酒').locator('.ui-badge')).toHaveText('3')
  await expect(page.getByText('(已选中2件)')).toBeVisible()

  await page.locator('.category-navs').getByText('酒水').tap()
  await expect(cards(page)).toHaveCount(1)
  // The category filter hides 炒锅 by now, but it must still be handed over. The double click must
  // not deliver the rows twice.
  await page.getByRole('button', { name: '确定', exact: true }).dblclick()
  await expect(received(page)).toHaveText([
    '',
    '炒锅 2个 7920',
    '纯生啤酒 2瓶 400',
    '纯生啤酒 1瓶 赠',
    '纯生啤酒 1箱 5500',
  ])
  await open(page, '退货商品')
  await expect(page.getByRole('heading', { name: '退货商品' })).toHaveText('退货商品')
  await expect(page.locator('.goods-item.is-picked')).toHaveCount(0)
})

test('what is typed into the form finds goods; with what was picked before they are handed over once', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  await addGoods(owner, { name: '炒锅', price: '88' })
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=goods-selecter')
  await open(page, '选择商品')
  await card(page, '炒锅').getByRole('button', { name: '添加' }).tap()
  await page.getByRole('button', { name: '关闭' }).tap()
  await expect(cards(page)).toHaveCount(0)

  const searches: string[] = []
  page.on('request', (request) => request.postData()?.includes('"simple":true') && searches.push(request.postData()!))
  const field = page.getByPlaceholder('商品名称', { exact: true })
  await field.pressSequentially('炒锅', { delay: 50 })
  await tapFound(page, '炒锅')
  // One piece was picked before the selecter was closed and the search adds another, so two arrive
  // together. Both characters were typed in quick succession and may cause only one search.
  await expect(received(page)).toHaveText(['search', '炒锅 2个 7920'])
  expect(searches).toHaveLength(1)
  await open(page, '选择商品')
  await expect(card(page, '炒锅').getByRole('button', { name: '添加' })).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).tap()
  await expect(cards(page)).toHaveCount(0)

  await open(page, '单选商品')
  await card(page, '炒锅').tap()
  await expect(received(page)).toHaveText(['单个', '炒锅 -个'])
})
