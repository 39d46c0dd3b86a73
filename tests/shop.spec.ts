/*
 * Plays traders and buyers in the online shop against a running server. Most tests set up a shop
 * and its goods through direct calls, then go through the pages: goods into the cart, on to
 * settlement, and an order submitted. Changes made by direct call while a page is open stand for a
 * trader at work elsewhere, and intercepted calls stand for slow or lost replies. What counts in
 * the end is often read from the trader's own list of orders. Shops must be switched on in the
 * operator file before they can be used.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page, Request } from '@playwright/test'
import type { Caller } from '../backend/caller.ts'
import { expect, login, makeOwner, openPage, readOutbox, shown, signIn, test, type Server } from './app.ts'
import { addGoods } from './goods.ts'
import { swipe } from './touch.ts'

/**
 * Hidden matches are dropped, since pages left behind can hold buttons of the same name.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true })
/**
 * Popups can lie on top of one another; the last visible one is taken as the one in use.
 */
const sheet = (page: Page) => page.locator('.au-popup:visible').last()
const fill = (page: Page, placeholder: string, text: string) =>
  page.getByPlaceholder(placeholder, { exact: true }).filter({ visible: true }).fill(text)

/**
 * This replaces the whole operator file, so any other setting in it is lost. It is called again in
 * the middle of a test to close or reopen the shops.
 */
const setShops = ({ dataFolder }: Server, openShops: boolean) =>
  writeFileSync(join(dataFolder, 'operator.json'), JSON.stringify({ openShops }))

/**
 * The place counts from 0, and the page must hold place + 1 pictures afterwards, so pictures have
 * to be added in order: 0, then 1.
 */
async function addPicture(page: Page, place: number) {
  await shown(page).locator('.upload-add').nth(place).tap()
  // The wait for the chooser begins before the tap that opens it, or the event could be missed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('从相册选择').tap()
  await (await chooser).setFiles('public/static/icon.png')
  await expect(shown(page).locator('.upload-file')).toHaveCount(place + 1)
}

const picture = '/file/cloud-file/x/ziruzu/1.png'
const SHOP = {
  name: '宏达订货店',
  telephone: '13888231066',
  imgs: [picture],
  address: '文二西路 118 号',
  biz_type: 11,
  biz_imgs: [picture],
}
/** A trader whose shop stands already. */
async function makeShop(server: Server) {
  setShops(server, true)
  const owner = await makeOwner(server)
  await owner.callShop('shop/saveShop', SHOP)
  // The shop was saved just now for a new owner, so the first entry of the list is the one meant;
  // its id makes the link that buyers open.
  const [{ _id }] = await owner.callShop<[{ _id: string }]>('shop/listShop', { scope: 'manage' })
  return { owner, link: `${server.address}/#/pages_shops/goods-index?spsid=${_id}` }
}
async function put(page: Page, goods: string) {
  await shown(page).locator('.shop-goods', { hasText: goods }).tap()
  await sheet(page).getByRole('button', { name: '加入清单' }).tap()
}
/**
 * The price is in hundredths here, 300 for 3.00, unlike the yuan strings given to addGoods. The
 * whole record is read and saved back, with the same price on the goods and on each of its skus.
 */
async function setPrice(owner: Caller, goods: string, price: number) {
  const data = await owner.call('goodsv2/index/getGoods', { goodsId: goods })
  const sku_datas = data.sku_datas.map((sku: object) => ({ ...sku, price }))
  await owner.call('goodsv2/index/saveGoods', { goodsId: goods, data: { ...data, price, sku_datas } })
}

test('a trader opens a shop; a stranger fills a cart, signs up, orders for delivery, and hears that it is accepted', async ({
  page,
  server,
  browser,
}) => {
  setShops(server, true)
  const next = readOutbox(server)
  const owner = await makeOwner(server)
  await addGoods(owner, {
    name: '矿泉水',
    price: '2.5',
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 24 },
    ],
  })
  await addGoods(owner, {
    name: '拖鞋',
    price: '9.9',
    unit_list: [{ unit: '双', scale: 1 }],
    spec_list: [
      { name: '颜色', values: ['红', '蓝'] },
      { name: '尺码', values: ['M', 'L'] },
    ],
  })
  await login(page, server, owner.username)
  await openPage(page, '/pages_shops/manage/shop-list')
  await button(page, '新增门店').tap()
  // Two characters are too few for a name of 4 to 20, so the form must refuse before anything is
  // saved.
  await fill(page, '填写门店名称', '宏达')
  await button(page, '保存提交').tap()
  await expect(page.getByText('请输入门店名称，4～20字符')).toBeVisible()
  await fill(page, '填写门店名称', '宏达订货店')
  await fill(page, '填写门店电话', '13888231066')
  await addPicture(page, 0)
  await fill(page, '填写详细地址', '文二西路 118 号')
  await shown(page).getByText('请选择').tap()
  await button(page, '确认').tap()
  await addPicture(page, 1)
  await button(page, '保存提交').tap()
  await expect(shown(page).getByText('宏达订货店')).toBeVisible()
  const [{ _id }] = await owner.callShop<[{ _id: string }]>('shop/listShop', { scope: 'manage' })

  // The buyer gets a context of his own, so he shares no login or storage with the trader.
  const context = await browser.newContext()
  const buyer = await context.newPage()
  await buyer.goto(`${server.address}/#/pages_shops/home-index?spsid=${_id}`)
  await button(buyer, '自提').tap()
  await shown(buyer).locator('.shop-goods', { hasText: '矿泉水' }).tap()
  await sheet(buyer).getByRole('button', { name: '箱' }).tap()
  // A crate holds 24 bottles at 2.5, which makes 60.00.
  await expect(sheet(buyer).locator('strong')).toContainText('60.00/箱')
  await sheet(buyer).getByLabel('数量').fill('1.5')
  await sheet(buyer).getByRole('button', { name: '加入清单' }).tap()
  await shown(buyer).locator('.shop-goods', { hasText: '拖鞋' }).tap()
  // Only the colour is tapped. The size stays at the first value, so the trader later sees 蓝/M.
  await sheet(buyer).getByRole('button', { name: '蓝' }).tap()
  await sheet(buyer).getByRole('button', { name: '加入清单' }).tap()
  await expect(shown(buyer).getByLabel('购物车')).toContainText('101.90')

  await button(buyer, '去结算').tap()
  await button(buyer, '确认').tap()
  await buyer.getByText('注册账号').tap()
  await fill(buyer, '请填写用户名（字母+数字）', `buyer${owner.username}`)
  await fill(buyer, '请填写密码（8-16位）', 'journey-12')
  await buyer.getByRole('checkbox').filter({ visible: true }).tap()
  await fill(buyer, '请输入验证码', await next('captcha'))
  await button(buyer, '注册').tap()
  // The cart filled as a stranger must survive the sign-up with the same total. That total is
  // looked for again in the finished order and in the trader's list.
  await expect(shown(buyer).getByLabel('购物车')).toContainText('101.90')

  // He began with collecting the goods himself; changing to delivery is what calls for an address.
  await button(buyer, '配送').tap()
  await button(buyer, '新增地址').tap()
  await fill(buyer, '请填写收货人姓名', '王芳')
  await sheet(buyer).getByText('女', { exact: true }).tap()
  await fill(buyer, '请填写收货手机号', '13900000003')
  await fill(buyer, '例如: X街道X路几栋502室', '文一路 9 号')
  await button(buyer, '保存提交').tap()
  // The gender chosen in the form comes back as the title after the name.
  await shown(buyer).getByText('王芳 女士 13900000003').tap()
  await button(buyer, '去结算').tap()
  await expect(shown(buyer).getByText('文一路 9 号').first()).toBeVisible()
  await button(buyer, '提交订单').tap()
  await expect(shown(buyer).getByText('订单编号')).toBeVisible()
  await expect(shown(buyer).getByText('101.90')).toBeVisible()

  await openPage(page, '/pages_sales/online/orders-list')
  const card = shown(page).locator('.orders-box')
  await expect(card).toContainText('101.90')
  await expect(card).toContainText('拖鞋(蓝/M)')
  await button(page, '接 单').tap()
  await expect(button(page, '转销售')).toBeVisible()
  // The buyer's page is loaded anew to show what the trader has done in the meantime.
  await buyer.reload()
  await expect(shown(buyer).getByText('商家已接单')).toBeVisible()
  await context.close()
})

test('a changed price is told and shown before anything is ordered; a lost reply and hasty taps leave one order', async ({
  page,
  server,
}) => {
  const { owner, link } = await makeShop(server)
  const goods = await addGoods(owner, { name: '矿泉水', price: '2' })
  await login(page, server, owner.username)
  await page.goto(link)
  await put(page, '矿泉水')
  await button(page, '去结算').tap()
  await fill(page, '请输入联系方式', '13900000002')
  // The buyer already stands at the settlement with the old price of 2.00 when it changes.
  await setPrice(owner, goods, 300)
  await button(page, '提交订单').tap()
  await expect(page.getByText('“矿泉水”现价3.00元/个，请确认后重新提交')).toBeVisible()
  await expect(shown(page).locator('.orders-goods')).toContainText('3.00')

  // The route works once and takes whichever call comes next, so it is set directly before the
  // order is submitted.
  await page.route(
    '**/call/ziruzu',
    async (route) => {
      // The order does reach the server; only the reply is thrown away. To the page this looks
      // like a failed submission, though the order exists.
      await route.fetch()
      await route.abort('connectionreset')
    },
    { times: 1 },
  )
  await button(page, '提交订单').dblclick()
  await expect(shown(page).getByText('订单编号')).toBeVisible()
  const orders = await owner.call<{ orders_total_money: number }[]>('salesv2/shops/listOrders')
  // One order at the new price: neither the lost reply, nor the double tap, nor the refused first
  // attempt has left another.
  expect(orders.map(({ orders_total_money }) => orders_total_money)).toEqual([300])
})

test('the cart says what the trader has changed, keeps the rest and leads on', async ({ page, server }) => {
  const { owner, link } = await makeShop(server)
  // The goods are added one after the other, and the ids come back in the same order.
  const [water, soap] = [
    await addGoods(owner, { name: '矿泉水', price: '2' }),
    await addGoods(owner, { name: '肥皂', price: '5' }),
  ]
  await login(page, server, owner.username)
  await page.goto(link)
  for (const goods of ['矿泉水', '肥皂']) await put(page, goods)
  await setPrice(owner, water, 300)
  await owner.call('goodsv2/index/deleteGoods', { goodsId: soap })
  await shown(page).getByLabel('购物车').tap()
  // The two notices are separate but stand in one status element, so their texts join without a
  // gap.
  await expect(sheet(page).getByRole('status')).toHaveText('“肥皂”已下架，已移除“矿泉水”现价3.00元/个')
  await expect(sheet(page).getByLabel('购物车')).toContainText('3.00')
  // A tap near the corner of the overlay lands outside the popup and closes it.
  await page.locator('.van-overlay:visible').tap({ position: { x: 20, y: 20 } })
  // A list with one pattern also demands exactly one row: the soap is gone and the water shows its
  // new price.
  await expect(shown(page).locator('.shop-goods')).toHaveText([/3\.00/])
  await put(page, '矿泉水')
  // The bottle from before is still in the cart, so a second one makes 3.00 + 3.00 = 6.00.
  await expect(shown(page).getByLabel('购物车').filter({ visible: true })).toContainText('6.00')
  await button(page, '去结算').tap()
  await fill(page, '请输入联系方式', '13900000002')
  await button(page, '提交订单').tap()
  await expect(shown(page).getByText('订单编号')).toBeVisible()
  await page.goBack()
  // The goods must be back in sight first, or the count of 0 below could hold merely because the
  // page had not been drawn.
  await expect(shown(page).locator('.shop-goods')).toBeVisible()
  await expect(page.getByRole('status').filter({ hasText: '现价' })).toHaveCount(0)
})

test('a link to goods that the trader has withdrawn says so', async ({ page, server }) => {
  const { owner, link } = await makeShop(server)
  const goods = await addGoods(owner, { name: '矿泉水', price: '2' })
  await owner.call('goodsv2/index/deleteGoods', { goodsId: goods })
  // The link names goods to be opened at once, and these were deleted before the visit.
  await page.goto(`${link}&buyGoodsId=${goods}`)
  await expect(sheet(page)).toHaveText('该商品已下架')
})

test('no tab of a shop takes the place of another once the shop has arrived', async ({ page, server }) => {
  const { link } = await makeShop(server)
  // The executor of a promise runs at once, so release is the real resolver before the route can
  // need it.
  let release = () => {}
  const isReleased = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/call/ziruzu', async (route) => {
    // Only the request for the shop is held back; the other calls go on, as the page would
    // otherwise stand still altogether.
    if (route.request().postData()?.includes('getShop')) await isReleased
    await route.continue()
  })
  await page.goto(link)
  const tabs = shown(page).locator('.shop-tabar')
  // Attached rather than visible, because a bar without buttons may have no size. While the shop
  // is on its way it must show no tab at all, so that none can move later.
  await expect(tabs).toBeAttached()
  await expect(tabs.getByRole('button')).toHaveCount(0)
  release()
  await expect(tabs.getByRole('button')).toHaveText(['首页', '订货', '订单', '我的'])
})

test('another shop chosen while goods load shows its own', async ({ page, server }) => {
  const { owner, link } = await makeShop(server)
  // The second shop belongs to the same owner and so offers the same water. Only the price,
  // changed in between, tells the late reply from the fresh one.
  await owner.callShop('shop/saveShop', { ...SHOP, name: '宏达二号店' })
  const goods = await addGoods(owner, { name: '矿泉水', price: '2' })
  await login(page, server, owner.username)
  let [hear, release] = [() => {}, () => {}]
  const isHeld = new Promise<void>((resolve) => (hear = resolve))
  const isReleased = new Promise<void>((resolve) => (release = resolve))
  const isGoods = (request: Request) => !!request.postData()?.includes('goods/listGoods')
  let isFirst = true
  await page.route('**/call/ziruzu', async (route) => {
    if (!isFirst || !isGoods(route.request())) return route.continue()
    // Cleared before the first await, so that a second request for goods arriving meanwhile is let
    // through and not held as well.
    isFirst = false
    // The reply is fetched before the price changes and handed over after it. It therefore carries
    // 2.00, while the second shop's own request gets 3.00.
    const response = await route.fetch()
    hear()
    await isReleased
    await route.fulfill({ response })
  })
  await page.goto(link)
  // The price may change only once the old reply is in hand; otherwise the held reply would carry
  // the new price and the test would prove nothing.
  await isHeld
  await setPrice(owner, goods, 300)
  await shown(page).getByRole('button', { name: SHOP.name }).tap()
  await shown(page).getByText('宏达二号店').tap()
  await expect(shown(page).locator('.shop-goods')).toContainText('3.00')
  // The test waits until the late reply has truly arrived. Without this the last checks could pass
  // before it had any chance to replace the list.
  const late = page.waitForEvent('requestfinished', { predicate: isGoods })
  release()
  await late
  await put(page, '矿泉水')
  await expect(shown(page).getByLabel('购物车')).toContainText('3.00')
  await expect(shown(page).locator('.shop-goods')).toHaveText([/3\.00/])
})

test('who changes an order after a lost reply is led to the one that arrived, with the rest still in his cart', async ({
  page,
  server,
}) => {
  const { owner, link } = await makeShop(server)
  for (const name of ['矿泉水', '肥皂']) await addGoods(owner, { name, price: '2' })
  await login(page, server, owner.username)
  await page.goto(link)
  await put(page, '矿泉水')
  await button(page, '去结算').tap()
  await fill(page, '请输入联系方式', '13900000002')
  const isOrder = (request: Request) => !!request.postData()?.includes('orders/createOrders')
  // Unlike a route that works once, this one loses the reply to every attempt at ordering until it
  // is removed, so trying again doesn't help the page.
  await page.route('**/call/ziruzu', async (route) => {
    if (!isOrder(route.request())) return route.continue()
    await route.fetch()
    await route.abort('connectionreset')
  })
  await button(page, '提交订单').tap()
  // The button comes back only after the page has given up, hence the longer wait.
  await expect(button(page, '提交订单')).toBeEnabled({ timeout: 12_000 })
  // One millisecond allows no waiting: the message must already be there when the button can be
  // used again.
  await expect(page.getByText('网络连接失败')).toBeVisible({ timeout: 1 })
  await page.unroute('**/call/ziruzu')

  await page.goBack()
  await put(page, '肥皂')
  await button(page, '去结算').tap()
  await fill(page, '请输入联系方式', '13900000002')
  // Together with the soap, this note makes the second submission differ from the one whose reply
  // was lost.
  await fill(page, '填写您想预留的信息', '放门口')
  await button(page, '提交订单').tap()
  await expect(page.getByText('刚才的提交已经成功，这是当时的订单')).toBeVisible()
  await expect(shown(page).getByText('订单编号')).toBeVisible()
  // The order shown is the first one, with the water alone; the soap has not been slipped into it.
  await expect(shown(page).locator('.orders-goods')).toHaveText([/矿泉水/])
  expect(await owner.call('salesv2/shops/listOrders')).toHaveLength(1)
  await page.goBack()
  await shown(page).getByLabel('购物车').tap()
  // The water was ordered and has left the cart, while the soap is still waiting to be bought.
  await expect(sheet(page).getByRole('listitem')).toHaveText([/肥皂/])
})

test('an order goes where the address book says, and never to a deleted address', async ({ page, server }) => {
  const { owner, link } = await makeShop(server)
  await addGoods(owner, { name: '矿泉水', price: '2' })
  const home = { name: '王芳', gender: '2', telephone: '13900000003', location: [], locaname: '' }
  // Given the id of a stored address this changes it in place; without one it adds a new address.
  const save = (address: string, addrId = '') => owner.call('user/saveAddress', { data: { ...home, address }, addrId })
  await save('文一路 9 号')
  const [{ _id }] = await owner.call<[{ _id: string }]>('user/listAddress')
  await login(page, server, owner.username)
  await page.goto(link)
  await put(page, '矿泉水')
  await button(page, '配送').tap()
  await shown(page).getByText('文一路 9 号').tap()
  await expect(shown(page).locator('.shop-header')).toContainText('文一路 9 号')
  // The address is changed behind the page's back after it was chosen. The settlement must show
  // what the book holds now, not the copy the page picked up earlier.
  await save('文二路 8 号', _id)
  await button(page, '去结算').tap()
  await expect(shown(page).locator('.orders-deliver')).toContainText('文二路 8 号')

  await page.goBack()
  // The chosen address is deleted and another is added, which must not be taken silently in its
  // place.
  await owner.call('user/deleteAddress', { addrId: _id })
  await save('文三路 7 号')
  await button(page, '去结算').tap()
  // This submission doesn't order. It leaves the buyer on the page, where he has to pick an
  // address himself.
  await button(page, '提交订单').tap()
  await shown(page).getByRole('button', { name: '请选择收货地址' }).tap()
  await shown(page).getByText('文三路 7 号').tap()
  await button(page, '提交订单').tap()
  await expect(shown(page).getByText('订单编号')).toBeVisible()
  // The match covers the whole list, so there is one order and it goes to the address chosen last.
  expect(await owner.call('salesv2/shops/listOrders')).toMatchObject([{ store: { address: '文三路 7 号' } }])
})

test('who goes into another shop is there after a reload too, and finds his cart on the way back', async ({
  page,
  server,
}) => {
  const { owner, link } = await makeShop(server)
  await owner.callShop('shop/saveShop', { ...SHOP, name: '宏达二号店' })
  await addGoods(owner, { name: '矿泉水', price: '2' })
  await login(page, server, owner.username)
  await page.goto(link)
  await put(page, '矿泉水')
  const go = async (from: string, to: string) => {
    await shown(page).locator('.shop-header').getByRole('button', { name: from }).tap()
    await shown(page).locator('.place-card', { hasText: to }).getByText(to).tap()
    // The header must name the new shop before the test goes on, or the checks on the cart could
    // still read the shop just left.
    await expect(shown(page).locator('.shop-header')).toContainText(to)
  }
  await go(SHOP.name, '宏达二号店')
  // The cart belongs to the shop it was filled in: the second shop shows none, and the first still
  // has its 2.00 on the way back.
  await expect(shown(page).getByLabel('购物车')).toHaveCount(0)
  await go('宏达二号店', SHOP.name)
  await expect(shown(page).getByLabel('购物车')).toContainText('2.00')
  await go(SHOP.name, '宏达二号店')
  // The visit began with a link to the first shop, so after the reload the page must not fall back
  // to that one.
  await page.reload()
  await expect(shown(page).locator('.shop-header')).toContainText('宏达二号店')
})

test('a shop that closes says so, and keeps the cart', async ({ page, server }) => {
  const { owner, link } = await makeShop(server)
  await addGoods(owner, { name: '矿泉水', price: '2' })
  await login(page, server, owner.username)
  await page.goto(link)
  await put(page, '矿泉水')
  await button(page, '去结算').tap()
  await fill(page, '请输入联系方式', '13900000002')
  // The shops close while the buyer is at the settlement, so the refusal can come only when he
  // submits.
  setShops(server, false)
  await button(page, '提交订单').tap()
  await expect(page.getByText('该店铺暂未营业')).toBeVisible()
  await expect(shown(page).locator('.orders-goods')).toHaveCount(1)
  setShops(server, true)
  // Reopened, the same page can submit the order without being filled in again.
  await button(page, '提交订单').tap()
  await expect(shown(page).getByText('订单编号')).toBeVisible()
  setShops(server, false)
  await page.goto(link)
  await expect(shown(page).locator('.ordering-goods')).toHaveText('该店铺暂未营业')
})

test('with two shops open in two tabs each gets its own order, and a copied address leads into its shop', async ({
  page,
  server,
  browser,
}) => {
  const { owner, link } = await makeShop(server)
  const other = await makeOwner(server)
  await other.callShop('shop/saveShop', { ...SHOP, name: '隔壁订货店' })
  const [{ _id }] = await other.callShop<[{ _id: string }]>('shop/listShop', { scope: 'manage' })
  for (const trader of [owner, other]) await addGoods(trader, { name: '矿泉水', price: '2' })
  await login(page, server, owner.username)
  await page.goto(link)
  await put(page, '矿泉水')
  // The second tab shares the login and storage of the first, so whatever the two shops keep there
  // must not get mixed up.
  const second = await page.context().newPage()
  await second.goto(`${server.address}/#/pages_shops/home-index?spsid=${_id}`)
  await button(second, '订货').tap()
  await expect(shown(second).locator('.shop-header')).toContainText('隔壁订货店')
  await expect(shown(second).locator('.shop-goods')).toHaveCount(1)

  // A page straight from the browser has a context of its own and knows nothing of the other tabs;
  // the address alone has to name the shop.
  const copied = await browser.newPage()
  await copied.goto(second.url())
  await expect(shown(copied).locator('.shop-header')).toContainText('隔壁订货店')
  await copied.close()

  await button(page, '去结算').tap()
  await fill(page, '请输入联系方式', '13900000002')
  await button(page, '提交订单').tap()
  await expect(shown(page).getByText('订单编号')).toBeVisible()
  // The first tab orders after the other shop was opened last, and still the order must reach its
  // own trader and leave the neighbour's list empty.
  expect(await owner.call('salesv2/shops/listOrders')).toMatchObject([{ shop: { name: SHOP.name } }])
  expect(await other.call('salesv2/shops/listOrders')).toEqual([])
})

test('the list of orders loads after a login, and again whenever it comes into sight', async ({ page, server }) => {
  const { owner, link } = await makeShop(server)
  const [, shop] = link.split('spsid=')
  const goods_id = await addGoods(owner, { name: '矿泉水', price: '2' })
  let count = 0
  const order = () =>
    owner.callShop(
      'orders/createOrders',
      {
        orders_no: `YDD${String(Date.now()).padEnd(16, '0')}${++count}`,
        orders_date: Date.now(),
        deliver_type: 'takeself',
        store: {},
        orders_goods: [{ goods_id, goods_unit: '个', goods_cnt: 1, goods_price: 200 }],
        telephone: '13900000002',
        orders_total_money: 200,
      },
      shop,
    )
  // The first order exists before the page opens, which offers a login in place of the list.
  await order()
  await page.goto(link.replace('goods-index', 'orders-index'))
  await button(page, '登录后查看').tap()
  await signIn(page, owner.username)
  await expect(shown(page).getByRole('article')).toHaveCount(1)
  await shown(page).getByText('订单号').tap()
  await expect(shown(page).getByText('订单编号')).toBeVisible()
  // The second order is made while the list lies behind the details, so only loading again on the
  // way back can show it.
  await order()
  await page.goBack()
  await expect(shown(page).getByRole('article')).toHaveCount(2)
})

test('after goods could not be loaded the next pull at the end of the list brings them', async ({ page, server }) => {
  const { owner, link } = await makeShop(server)
  // The first load brings 12 rows, so 14 goods leave two for the next.
  for (let count = 0; count < 14; count++) await addGoods(owner, { name: `矿泉水${count}`, price: '2' })
  await page.goto(link)
  const rows = shown(page).locator('.shop-goods')
  await expect(rows).toHaveCount(12)
  await page.route('**/call/ziruzu', (route) => route.fulfill({ json: { code: 'failed', message: '请稍后再试' } }))
  // Scrolling to the end makes the page ask for more, and that request fails.
  await shown(page)
    .locator('.page-scroller')
    .evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await expect(page.getByText('请稍后再试')).toBeVisible()
  await page.unroute('**/call/ziruzu')
  // The list is at its end already and can't be scrolled further by script, so a finger pulls
  // upwards from 600 to 250 to ask again.
  await swipe(page, { x: 250, y: 600 }, { x: 250, y: 250 })
  await expect(rows).toHaveCount(14)
})

test.describe('on the map', () => {
  // With a position granted, the chooser can start from a place without asking the user.
  test.use({ geolocation: { latitude: 30.27, longitude: 120.12 }, permissions: ['geolocation'] })
  test('a chosen place keeps the address that was typed', async ({ page, server }) => {
    const { username } = await makeOwner(server)
    await login(page, server, username)
    const chooser = page.getByRole('dialog', { name: '选择位置' })
    // The address is typed first and the chooser is gone through twice: once to take the position,
    // then again to name the place. Neither pass may replace the typed text.
    const choose = async (field: string, unknown: string) => {
      await fill(page, field, '文一路 9 号')
      await page.getByText(unknown, { exact: true }).tap()
      await chooser.getByRole('button', { name: '确定' }).tap()
      await page.getByText('已定位').filter({ visible: true }).tap()
      await chooser.getByPlaceholder('例如：惠民生活超市').fill('惠民超市')
      await chooser.getByRole('button', { name: '确定' }).tap()
      await expect(page.getByText('惠民超市').filter({ visible: true })).toBeVisible()
      await expect(page.getByPlaceholder(field, { exact: true }).filter({ visible: true })).toHaveValue('文一路 9 号')
    }
    await openPage(page, '/pages_shops/manage/shop-create')
    await choose('填写详细地址', '选择地图位置')
    // The same steps are repeated on the buyer's address form, where the field and the row that
    // opens the chooser have other names.
    await page.goto(`${server.address}/#/pages_shops/user/address`)
    await button(page, '新增地址').tap()
    await choose('例如: X街道X路几栋502室', '选择地址')
  })
})
