/*
 * Drives the sales, purchase and refund order forms in a browser and checks what ends up in the
 * cells and in the stored order. Each test makes its own owner, seeds goods, parties or settings
 * through `owner.call` where it needs them, and then types and taps as a user would. Many of them
 * slow down or abort requests to `/call/`, so that answers arrive in the middle of the next
 * action. Amounts are typed and shown as decimals but stored as whole hundredths, so 4.80 on the
 * page is 480 in an order. Row numbers passed to the table helpers start at 0.
 */
import type { Page } from '@playwright/test'
import { getThemeDefaults } from '../src/common/pageSettings/index.ts'
import { expect, login, makeOwner, openPage, test, type Server } from './app.ts'
import { addGoods } from './goods.ts'
import { centre, hold } from './touch.ts'
import { cell, enter, type } from './table.ts'

/**
 * The name must match in full and the button must be visible, so a hidden one with the same label
 * neither gets the tap nor makes the locator ambiguous.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true })
/** The line answers what matches only after so long. */
const delay = (page: Page, ms: number, action: string) =>
  page.route('**/call/*', async (route) => {
    // The action is looked for as plain text in the request body, so a short string slows every
    // call that contains it. The wait comes before the request goes out, so the server sees it
    // late as well. `continue` doesn't pass the request on to earlier handlers, so a second
    // `delay` on the same page replaces the first instead of adding to it.
    if (route.request().postData()?.includes(action)) await new Promise((go) => setTimeout(go, ms))
    await route.continue()
  })
/**
 * Returns only once the order can be submitted, so that a test doesn't begin typing into a form
 * that is still loading. Goods and settings the form should know have to be stored before this
 * call.
 */
const openForm = async (page: Page, server: Server, username: string, store: unknown) => {
  await login(page, server, username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await expect(button(page, '提交订单')).toBeEnabled()
}
/** What has been typed is kept once nobody types any more. */
const KEPT = 600

// Three orders are typed here: one for the first customer, then two for the second. The first is
// still a draft when the second form opens. Holding it fails once, is tried again, and is answered
// only when the third order has been typed.
test('an unfinished order that cannot be held stays a draft, and one that is held late leaves the next one its own', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  // `Promise.all` returns the ids in the order of the names, whichever request ends first, so
  // `first` belongs to 阿坤饭店 and `next` to 老何餐馆.
  const [first, next] = await Promise.all(
    ['阿坤饭店', '老何餐馆'].map((name) => owner.call('storev2/index/saveStore', { data: { name } })),
  )
  await login(page, server, owner.username)
  // Hides the imported `enter` within this test. For the second customer it expects the question
  // about the first one's draft both times it runs; the second time this shows that the failed
  // attempt to hold the draft didn't lose it.
  const enter = async (store: unknown, name: string) => {
    await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
    const question = page.getByText('“阿坤饭店”的订单还未提交')
    if (store === next) {
      await expect(question).toBeVisible()
      await button(page, '取消').tap()
    }
    await type(page, 0, 'goods_name', name)
    await type(page, 0, 'goods_price', '9')
    // Without this pause the page could be left before the typed order is kept, and there would be
    // no draft to ask about.
    await page.waitForTimeout(KEPT)
  }
  await enter(first, '手工费')
  await page.goBack()

  // `answer` is set when the promise is built and lets the test decide when the held request may
  // go on. The order matters: `isDown` is switched off first, so the next attempt waits at `late`
  // instead of being aborted.
  let answer = () => {}
  const late = new Promise<void>((resolve) => (answer = resolve))
  let isDown = true
  await page.route('**/call/*', async (route) => {
    if (!route.request().postData()?.includes('pending/saveOrders')) return route.continue()
    if (isDown) return route.abort()
    await late
    return route.continue()
  })
  await enter(next, '运费')
  await expect(page.getByText('网络连接失败')).toBeVisible()
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()

  isDown = false
  // The saved form has to be gone before the next one is opened, or the typing could land in the
  // old table.
  await expect(button(page, '提交订单')).toHaveCount(0)
  await enter(next, '包装费')
  answer()
  const held = () => owner.call<any[]>('salesv2/pending/listOrders')
  // The request is released just before and finishes on its own time, hence the poll. An array in
  // `toMatchObject` must have the same length, so this also proves that exactly one order was held
  // and that it is the first customer's.
  await expect.poll(held).toMatchObject([{ data: { orders_goods: [{ goods_name: '手工费' }] } }])
  await page.reload()
  // The late answer belonged to the first customer's draft. If it had cleared whatever draft was
  // there at that moment, the reload would find nothing to ask about and 包装费 would be lost.
  await expect(page.getByText('“老何餐馆”的订单还未提交')).toBeVisible()
  await button(page, '确认').tap()
  await expect(cell(page, 0, 'goods_name')).toHaveText('包装费')
})

// Taps go to bare coordinates here, because a locator would wait for its element and hide a tap
// that is swallowed or lands elsewhere. The typing after each tap goes to whatever has the focus,
// so the text in the cell shows where the tap ended up.
test('the next tap after an order was held, or a customer chosen, counts in the same place too', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  // Six customers share the ending 饭店, so that the search for `fd`, its pinyin initials, has a
  // list of results and not just one.
  for (const number of '123456') await owner.call('storev2/index/saveStore', { data: { name: `${number}号饭店` } })
  await login(page, server, owner.username)
  await openPage(page, '/pages_sales/orders/orders-create')
  await type(page, 0, 'goods_name', '手工费')
  await type(page, 0, 'goods_price', '9')
  await button(page, '挂单').tap()
  await expect(page.getByText('挂单成功')).toBeVisible()
  const { x, y } = await centre(cell(page, 0, 'goods_name'))
  await page.touchscreen.tap(x, y)
  await page.keyboard.type('运费')

  const party = await centre(page.getByText('请选择销售的客户'))
  await page.touchscreen.tap(party.x, party.y)
  const search = page.getByPlaceholder('输入客户名称/联系人/电话查询')
  await search.waitFor()
  const { y: searchY } = await centre(search)
  // Keeps the x of the tap before and changes only the height to that of the search field.
  await page.touchscreen.tap(party.x, searchY)
  await page.keyboard.type('fd')
  await expect(search).toHaveValue('fd')
  await page.waitForTimeout(1000)
  // The same point is used twice. The first tap hits the customer list lying over the table and
  // closes it; the second, sent as soon as the list is hidden, must reach the goods name beneath.
  await page.touchscreen.tap(x, y)
  await expect(search).toBeHidden()
  await page.touchscreen.tap(x, y)
  await page.keyboard.press('Control+A')
  await page.keyboard.type('包装费')
  await page.keyboard.press('Enter')
  await expect(cell(page, 0, 'goods_name')).toHaveText('包装费')
})

test('a corrected name sells the goods of that name, also when the order is sent at once on a slow line', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '玉米面 1kg', price: '4.80' })
  await addGoods(owner, { name: '玉米面 5kg', price: '22' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  // Takes off the three characters of `1kg` and types the new ending, so 玉米面 1kg becomes 玉米面 5kg.
  // It doesn't press Enter; the caller decides whether the name is confirmed or left open.
  const rename = async (row: number, text: string) => {
    await cell(page, row, 'goods_name').tap()
    await page.waitForTimeout(200)
    await page.keyboard.press('End')
    for (const _ of '1kg') await page.keyboard.press('Backspace')
    await page.keyboard.type(text)
  }
  // After Enter the typing goes on in the quantity, so each row gets 3 pieces. Waiting for 4.80
  // makes sure the small pack is really linked before its name is changed.
  for (const row of [0, 1, 2]) {
    await type(page, row, 'goods_name', '玉米面 1kg')
    await page.keyboard.press('Enter')
    await page.keyboard.type('3')
    await expect(cell(page, row, 'goods_price')).toHaveText('4.80')
  }
  // A name of one's own stays.
  await rename(0, '新货')
  await page.keyboard.press('Enter')
  await rename(1, '5kg')
  await page.keyboard.press('Enter')
  // 3 × 22.00 of the large pack; with the old goods still linked it would be 14.40.
  await expect(cell(page, 1, 'total_money')).toHaveText('66.00')

  await delay(page, 1000, 'goodsv2/index')
  // Row 2 is submitted without Enter while the look-up takes a second. The order has to wait for
  // it, or the line would be stored with the small pack's price of 480.
  await rename(2, '5kg')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  // Row 1 was confirmed before the slow-down, so its id serves as the known one for the large
  // pack. Row 0 must not carry it, and row 2 must.
  const [plain, large] = [data[0].orders_goods[0].goods_id, data[0].orders_goods[1].goods_id]
  expect(plain).not.toBe(large)
  expect(data[0].orders_goods).toMatchObject([
    { goods_name: '玉米面 新货', goods_cnt: 3, goods_price: 480 },
    { goods_name: '玉米面 5kg', goods_cnt: 3, goods_price: 2200 },
    { goods_name: '玉米面 5kg', goods_cnt: 3, goods_price: 2200, goods_id: large },
  ])
})

// Starts from a stored order with two equal lines, so that two cards can be corrected one after
// the other. The large pack has two units, which is why a question comes up for each line.
test('a name corrected on a card sells the goods of that name', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const small = await addGoods(owner, { name: '玉米面 1kg', price: '4.80' })
  const large = await addGoods(owner, { name: '玉米面 5kg', price: '22', unit: '瓶', unit_list: UNITS })
  const settings = { ...getThemeDefaults('salesOrdersForm'), tableMode: 'card' }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: settings })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  const line = { goods_id: small, goods_name: '玉米面 1kg', goods_unit: '个', goods_cnt: 2, goods_price: 480 }
  // 2 × 480 makes 960 a line, and two lines make the 1920 of the order.
  const orders_goods = [line, line].map((one) => ({ ...one, total_money: 960 }))
  const order = { orders_date: Date.now(), store_id, orders_goods }
  const id = await owner.call('salesv2/orders/saveOrders', { data: { ...order, orders_total_money: 1920 } })

  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?id=${id}`)
  const field = (label: string) => page.locator('.goods-edit .list-item', { hasText: label }).locator('input')
  await page.locator('.order-cards').getByText('玉米面 1kg').first().tap()
  await field('名称').press('End')
  for (const key of ['Backspace', 'Backspace', 'Backspace', '5', 'k', 'g']) await field('名称').press(key)
  // A price typed on the card outlives the change of goods: this line is saved at 2000, while the
  // second card, where no price is typed, takes the 2200 of the goods.
  await field('单价').fill('20')
  await delay(page, 500, 'index/getGoods')
  await button(page, '保存').tap()
  // No `first()` is needed any more: the first card already shows its new name, so only the second
  // still reads 玉米面 1kg.
  await page.locator('.order-cards').getByText('玉米面 1kg').tap()
  await field('名称').press('Control+A')
  await page.keyboard.type('玉米面 5kg')
  // The question of the first card doesn't rise over the second.
  await page.waitForTimeout(1000)
  await button(page, '保存').tap()
  await button(page, '确认选择').tap()
  await button(page, '确认选择').tap()
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  expect(data[0].orders_goods).toMatchObject([
    { goods_id: large, goods_cnt: 2, goods_price: 2000 },
    { goods_id: large, goods_cnt: 2, goods_price: 2200 },
  ])
})

/** 藏蓝/M costs 20.00, 藏蓝/XL 21.00, 酒红/M 22.00 and 酒红/XL 23.00. */
const APRON = {
  name: '防水围裙',
  price: '20',
  spec_list: [
    { name: '颜色', values: ['藏蓝', '酒红'] },
    { name: '尺码', values: ['M', 'XL'] },
  ],
}
/**
 * Puts the spec column into the table, or switches to cards, and leaves the other settings at
 * their defaults. It must run before the form is opened.
 */
const showSpecs = (owner: Awaited<ReturnType<typeof makeOwner>>, tableMode: string) => {
  const tableItems = ['goods_name', 'goods_spec', 'goods_cnt', 'goods_price', 'total_money']
  const data = { ...getThemeDefaults('salesOrdersForm'), tableMode, tableItems }
  return owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
}

test('a spec that is put right sells that one at its price, and comes back at it', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, APRON)
  await showSpecs(owner, 'table')
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  const popup = page.locator('.sku-popup')
  // Adds five aprons in 藏蓝/M, the spec the popup offers first. With 赠 instead of 添加 the line
  // becomes a gift, stored at price 0.
  const pick = async (row: number, how = '添加') => {
    await type(page, row, 'goods_name', '防水围裙')
    await keys(page, 'Enter', '5')
    await popup.getByRole('button', { name: how }).tap()
    await button(page, '确认选择').tap()
    await expect(cell(page, row, 'goods_spec')).toHaveText('藏蓝/M')
  }
  // Overwrites the spec but leaves the cell open, so a caller can press Enter or submit straight
  // away.
  const respec = async (row: number, text: string) => {
    await cell(page, row, 'goods_spec').tap()
    await page.keyboard.press('Control+A')
    await page.keyboard.type(text)
  }
  await openForm(page, server, owner.username, store)
  await pick(0)
  await pick(1, '赠')
  await pick(2)
  // 酒红 alone fits both M and XL, so the popup has to ask, and confirming takes M. The line stays a
  // gift and gets no price from the new spec.
  await respec(1, '酒红')
  await page.keyboard.press('Enter')
  await expect(popup).toContainText('规格“酒红”不明确')
  await button(page, '确认选择').tap()
  await expect(cell(page, 1, 'goods_spec')).toHaveText('酒红/M')
  // No spec is called 大码. Closing the question without an answer must bring back the spec the line
  // had before.
  await respec(2, '大码')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '关闭' }).filter({ visible: true }).tap()
  await expect(cell(page, 2, 'goods_spec')).toHaveText('藏蓝/M')
  await delay(page, 500, 'index/getGoods')
  // Left without Enter while the goods take half a second, so submitting has to wait for the new
  // price: 5 × 23.00 is 11500, where the old spec would give 10000. The list price in
  // `goods_ori_price` has to move along with it.
  await respec(0, '酒红 XL')
  expect(await savedLines(page, owner)).toMatchObject([
    { goods_spec: '酒红/XL', goods_cnt: 5, goods_price: 2300, goods_ori_price: 2300, total_money: 11500 },
    { goods_spec: '酒红/M', goods_cnt: 5, goods_price: 0, gift: true },
    { goods_spec: '藏蓝/M', goods_cnt: 5, goods_price: 2000, total_money: 10000 },
  ])
  await expect(button(page, '提交订单')).toHaveCount(0)

  await openPage(page, `/pages_sales/orders/refund-create?storeId=${store}`)
  await pick(0)
  // The refund form must split at a full-width comma too; 藏蓝/XL at 21.00 times 5 gives 10500.
  await respec(0, '藏蓝，XL')
  await button(page, '提交订单').tap()
  await expect
    .poll(() => owner.call('salesv2/refund/listOrders'))
    .toMatchObject({
      data: [{ orders_goods: [{ goods_spec: '藏蓝/XL', goods_price: 2100, total_money: 10500 }] }],
    })
})

test('a spec corrected on a card sells that one at its price', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const goods_id = await addGoods(owner, APRON)
  await showSpecs(owner, 'card')
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  const line = {
    goods_id,
    goods_name: '防水围裙',
    goods_spec: '藏蓝/M',
    goods_unit: '个',
    goods_cnt: 2,
    goods_price: 2000,
  }
  const data = {
    orders_date: Date.now(),
    store_id,
    orders_goods: [{ ...line, total_money: 4000 }],
    orders_total_money: 4000,
  }
  const id = await owner.call('salesv2/orders/saveOrders', { data })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?id=${id}`)
  await page.locator('.order-cards').getByText('防水围裙').tap()
  // Lower case, size before colour and no separator: this must still be read as 酒红/XL.
  await page.locator('.goods-edit .list-item', { hasText: '规格' }).locator('input').fill('xl酒红')
  await button(page, '保存').tap()
  // 2 × 23.00. Waiting for it on the card makes sure the new price is there before the order is
  // submitted.
  await expect(page.locator('.order-cards')).toContainText('46.00')
  expect(await savedLines(page, owner)).toMatchObject([
    { goods_spec: '酒红/XL', goods_cnt: 2, goods_price: 2300, total_money: 4600 },
  ])
})

// The goods take 1.5 seconds to arrive, longer than it takes to reopen a card, so the answer for
// an earlier name comes when the card already says something else.
test('a name that is put right at once on its card is asked for, and not the first one', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '吸管', price: '5', unit: '瓶', unit_list: UNITS })
  await addGoods(owner, { name: '竹筷', price: '3.50', unit: '瓶', unit_list: UNITS })
  await addGoods(owner, { name: '抹布', price: '2' })
  const settings = { ...getThemeDefaults('salesOrdersForm'), tableMode: 'card' }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: settings })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  await delay(page, 1500, 'index/getGoods')
  // The same card is filled twice: the empty one becomes 吸管 and, before its goods have come, 竹筷.
  // Both come in two units, so an outdated answer would show up as a question of its own.
  for (const [card, name] of [
    ['空商品，点击编辑', '吸管'],
    ['吸管', '竹筷'],
  ]) {
    await page.locator('.order-cards').getByText(card!).tap()
    await page.keyboard.press('ControlOrMeta+A')
    await page.keyboard.type(name!)
    await button(page, '保存').tap()
  }
  // Only one question may appear, the one for 竹筷 with its 3.50. The check at the end of this block
  // makes sure that none for 吸管 is waiting behind it.
  await button(page, '确认选择').tap()
  await expect(page.locator('.order-cards')).toContainText('3.50')
  await expect(page.locator('.order-cards')).not.toContainText('吸管')
  await expect(button(page, '确认选择')).toHaveCount(0)

  // What comes while a card is open stays.
  await page.locator('.order-cards').getByText('空商品，点击编辑').tap()
  await page.keyboard.type('抹布')
  await button(page, '保存').tap()
  await page.locator('.order-cards').getByText('抹布').tap()
  await page.locator('.goods-edit .list-item', { hasText: '数量' }).locator('input').fill('5')
  // Longer than the delay, so the goods arrive while the card is open. Saving must keep both the 5
  // typed by hand and the price that came meanwhile: 5 × 2.00 is 10.00.
  await page.waitForTimeout(2000)
  await button(page, '保存').tap()
  await expect(page.locator('.order-cards')).toContainText('10.00')

  // Nor does a fee keep the list price of what was typed there before.
  await page.locator('.order-cards').getByText('空商品，点击编辑').tap()
  await page.keyboard.type('抹布')
  await button(page, '保存').tap()
  // `last()` because the card filled before is called 抹布 as well.
  await page.locator('.order-cards').getByText('抹布').last().tap()
  await page.keyboard.press('ControlOrMeta+A')
  await page.keyboard.type('运费')
  await page.locator('.goods-edit .list-item', { hasText: '单价' }).locator('input').fill('1')
  await page.waitForTimeout(2000)
  await button(page, '保存').tap()
  await expect(page.locator('.order-cards')).toContainText('运费')
  // If the 2.00 of 抹布 were still the list price, a fee of 1 would look like a discount and this
  // row would appear.
  await expect(page.getByText('折扣优惠')).toHaveCount(0)
})

test('a name that nobody can look up comes back; a discount below 0 is refused', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '玉米面', price: '4.80' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  await type(page, 0, 'goods_name', 'ymm')
  await page.keyboard.press('Enter')
  await expect(cell(page, 0, 'goods_price')).toHaveText('4.80')
  // From here on every call fails, so the new name can't be looked up, and the cell has to go back
  // to the last name that had goods. The route is taken off again before the discount is tried.
  await page.route('**/call/*', (route) => route.abort())
  await type(page, 0, 'goods_name', ' 5kg')
  await page.keyboard.press('Enter')
  await expect(page.getByText('网络连接失败')).toBeVisible()
  await expect(cell(page, 0, 'goods_name')).toHaveText('玉米面')
  await page.unroute('**/call/*')
  await page.getByPlaceholder('填写整单优惠金额').fill('-3')
  await button(page, '提交订单').tap()
  await expect(page.getByText('“整单优惠”不能小于0')).toBeVisible()
})

test('a unit that is asked for late leaves the typing where it was', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const unit_list = [
    { unit: '听', scale: 1 },
    { unit: '箱', scale: 24 },
  ]
  await addGoods(owner, { name: '可乐', price: '2.50', unit_list })
  await addGoods(owner, { name: '芝麻酱', price: '12' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  await delay(page, 1000, 'index/getGoods')
  await type(page, 0, 'goods_name', 'kl')
  // One run of keys: pick 可乐, quantity 24, past the price into the next row, and the start of a
  // search there. The goods take a second to come, so the question about the unit opens in the
  // middle of typing.
  for (const key of ['Enter', '2', '4', 'Enter', 'Enter', ...'zmj']) await page.keyboard.press(key)
  await button(page, '确认选择').tap()
  await expect(cell(page, 0, 'goods_cnt')).toHaveText('24')
  // Once the question is answered the search in row 1 must still be open with its result, because
  // the Enter and the 3 that follow rely on the focus having returned there.
  await expect(page.locator('.goods-search')).toContainText('芝麻酱')
  await page.keyboard.press('Enter')
  await page.keyboard.type('3')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  expect(data[0].orders_goods).toMatchObject([
    { goods_name: '可乐', goods_cnt: 24 },
    { goods_name: '芝麻酱', goods_cnt: 3, goods_price: 1200 },
  ])
})

/**
 * The 30 ms lie between pressing and releasing each key, so a run such as a price is typed at
 * something like a human pace. This and the two constants below are used by tests further up as
 * well, which works because test bodies run only after the whole file has been loaded.
 */
const keys = async (page: Page, ...pressed: string[]) => {
  for (const key of pressed) await page.keyboard.press(key, { delay: 30 })
}
/**
 * Submits the open form itself, so it has to be the last step on that form. It returns the lines
 * of the first order in the list; `kind` chooses between sales and purchases.
 */
const savedLines = async (page: Page, owner: Awaited<ReturnType<typeof makeOwner>>, kind = 'salesv2') => {
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data } = await owner.call<{ data: any[] }>(`${kind}/orders/listOrders`)
  return data[0].orders_goods
}
/**
 * `scale` counts how many of the smallest unit go into one, so a 箱 is 12 瓶 and costs 12 times as
 * much: 6.00 becomes 72.00.
 */
const UNITS = [
  { unit: '瓶', scale: 1 },
  { unit: '箱', scale: 12 },
]

test('what is typed while goods are on their way stays when they come', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '糯米 1kg', price: '8.20' })
  await addGoods(owner, { name: '玉米面 1kg', price: '4.80' })
  await addGoods(owner, { name: '玉米面 5kg', price: '22' })
  await addGoods(owner, { name: '绿茶', price: '1.90', unit_list: UNITS })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  await delay(page, 1000, 'goodsv2/index')

  // Quantity, price and remark are all typed before the goods arrive. The total must be 4 × 7.50,
  // not 4 × the 8.20 of the goods, while the code `nm1` still turns into the full name.
  await type(page, 0, 'goods_name', 'nm1')
  await keys(page, 'Enter', '4', 'Enter', ...'7.5', 'Enter')
  await type(page, 0, 'remark', '送后门')
  await expect(cell(page, 0, 'total_money')).toHaveText('30.00')
  await expect(cell(page, 0, 'goods_name')).toHaveText('糯米 1kg')

  await type(page, 1, 'goods_name', '玉米面 1kg')
  await keys(page, 'Enter', '2')
  // Here the first goods must have come, so that the renaming that follows replaces a line already
  // linked and priced. The 20 is then typed ahead of the 5kg goods and must win over their 22.
  await expect(cell(page, 1, 'goods_price')).toHaveText('4.80')
  await cell(page, 1, 'goods_name').tap()
  await keys(page, 'End', 'Backspace', 'Backspace', 'Backspace', ...'5kg')
  await type(page, 1, 'goods_price', '20')

  await type(page, 2, 'goods_name', 'lc')
  // 绿茶 comes in two units, so a question opens after the typing is done. It has to start from the
  // typed values: 6 × 1.80 is 10.80.
  await keys(page, 'Enter', '6', 'Enter', ...'1.8', 'Enter')
  const popup = page.locator('.sku-popup')
  await expect(popup).toContainText('瓶 ×6')
  await expect(popup.locator('footer')).toContainText('10.80')
  await button(page, '确认选择').tap()

  expect(await savedLines(page, owner)).toMatchObject([
    { goods_name: '糯米 1kg', goods_cnt: 4, goods_price: 750, remark: '送后门' },
    { goods_name: '玉米面 5kg', goods_cnt: 2, goods_price: 2000 },
    { goods_name: '绿茶', goods_cnt: 6, goods_price: 180, goods_unit: '瓶' },
  ])
})

// The same steps run for both forms. `kind` also selects how the party is stored, which price is
// expected and where the saved order is read.
for (const [kind, url] of [
  ['salesv2', '/pages_sales/orders/orders-create?storeId='],
  ['purchasev2', '/pages_purchase/orders/orders-create?supplierId='],
]) {
  test(`a name typed over picked goods is that of others, or of a line without a price (${kind})`, async ({
    page,
    server,
  }) => {
    const owner = await makeOwner(server)
    await addGoods(owner, { name: '玉米面 1kg', price: '4.80', bid_price: '3' })
    const rice = await addGoods(owner, { name: '糯米 1kg', price: '8.20', bid_price: '6' })
    const party = await owner.call(kind === 'salesv2' ? 'storev2/index/saveStore' : 'supplierv2/index/saveSupplier', {
      data: { name: '阿坤饭店' },
    })
    await login(page, server, owner.username)
    await openPage(page, url + party)
    await expect(button(page, '提交订单')).toBeEnabled()
    for (const line of [0, 1]) {
      await button(page, '选商品').tap()
      await page.locator('.goods-item', { hasText: '玉米面' }).getByRole('button', { name: '添加' }).tap()
      await button(page, '确定').tap()
      await keys(page, '3')
      // A price in the cell shows that the picked goods are in the line; only then does
      // overwriting the name test anything.
      await expect(cell(page, line, 'goods_price')).not.toHaveText('')
    }
    for (const [line, name] of ['糯米 1kg', '防水围裙 加厚'].entries()) {
      await cell(page, line, 'goods_name').tap()
      await page.keyboard.press('Control+A')
      await page.keyboard.type(name)
      // A tap outside the table leaves the cell without Enter, so the name has to be taken over on
      // leaving alone.
      await page.getByText('订单总额').tap()
    }
    await button(page, '提交订单').tap()
    // 防水围裙 加厚 matches no goods, so the line loses the link, unit and price of 玉米面 but keeps its
    // quantity. The message counts rows from 1, so its #2 is row 1 below.
    await expect(page.getByText('#2行：请填写价格')).toBeVisible()
    await type(page, 1, 'goods_price', '30')
    // The first line takes the price of the form's own kind: 8.20 when selling, the `bid_price` of
    // 6 when buying.
    expect(await savedLines(page, owner, kind)).toMatchObject([
      { goods_id: rice, goods_cnt: 3, goods_price: kind === 'salesv2' ? 820 : 600 },
      { goods_id: '', goods_cnt: 3, goods_price: 3000, goods_unit: '' },
    ])
  })
}

test('the question for unit and spec starts with what stands in the line, and what it shows comes', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '鲜味酱油 500ml', price: '6', unit_list: UNITS })
  await addGoods(owner, { name: '鲜味酱油 1.28L', price: '12', unit_list: UNITS })
  await addGoods(owner, { name: '雪碧', price: '3', unit_list: UNITS })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  await type(page, 0, 'goods_name', '鲜味酱油 500ml')
  await keys(page, 'Enter', '3')
  const popup = page.locator('.sku-popup')
  await popup.getByRole('button', { name: '箱', exact: true }).tap()
  await button(page, '确认选择').tap()
  // 3 箱 of 12 at 6.00.
  await expect(cell(page, 0, 'total_money')).toHaveText('216.00')
  await cell(page, 0, 'goods_name').tap()
  // Five backspaces remove `500ml`. The question for the new goods must start with the 箱 and the 3
  // already in the line, so confirming it unchanged gives 3 × 12 × 12.00.
  await keys(page, 'End', ...Array(5).fill('Backspace'), ...'1.28L', 'Enter')
  await button(page, '确认选择').tap()
  await expect(cell(page, 0, 'total_money')).toHaveText('432.00')

  await type(page, 1, 'goods_name', 'xb')
  await keys(page, 'Enter', '4')
  // The quantity typed in the line goes to the first entry, the gift, and the one added after it
  // starts at 1. The popup thus makes two lines out of one.
  await popup.getByRole('button', { name: '赠' }).tap()
  await popup.getByRole('button', { name: '添加' }).tap()
  await expect(popup.getByLabel('数量').first()).toHaveValue('4')
  await expect(popup.getByLabel('数量').last()).toHaveValue('1')
  await button(page, '确认选择').tap()
  expect(await savedLines(page, owner)).toMatchObject([
    { goods_unit: '箱', goods_cnt: 3, goods_price: 14400 },
    { gift: true, goods_cnt: 4, goods_price: 0 },
    { goods_cnt: 1, goods_price: 300 },
  ])
})

test('a held order has the goods that were on their way, and codes left in it are looked up later', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '糯米 1kg', price: '8.20' })
  await addGoods(owner, { name: '花生酱', price: '6' })
  await addGoods(owner, { name: '花生米', price: '6' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  // `hs` fits both 花生酱 and 花生米 and is left without Enter, so it stays a bare code. The delay is
  // set only after it has been typed.
  await type(page, 0, 'goods_name', 'hs')
  await delay(page, 1000, 'goodsv2/index')
  await type(page, 1, 'goods_name', 'nm1')
  await keys(page, 'Enter', '4')
  // Held while the goods of row 1 are still on their way; the held order must have them all the
  // same, which the 32.80 (4 × 8.20) shows after it is reopened.
  await button(page, '挂单').tap()
  await expect(page.getByText('挂单成功')).toBeVisible()
  await expect(cell(page, 0, 'goods_name')).toHaveText('')

  await hold(button(page, '挂单'))
  await page.getByText('阿坤饭店').last().tap()
  await expect(cell(page, 1, 'total_money')).toHaveText('32.80')
  await cell(page, 0, 'goods_name').tap()
  await expect(page.locator('.goods-search')).toContainText('花生米')
  await keys(page, 'Enter', '2')
  // Both results cost 6, so 2 pieces make 12.00 whichever of them Enter picks.
  await expect(cell(page, 0, 'total_money')).toHaveText('12.00')
})

test('who picks more goods while his order waits for others has not sent it', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '糯米 1kg', price: '8.20' })
  await addGoods(owner, { name: '花生米', price: '6' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await openForm(page, server, owner.username, store)
  await delay(page, 1500, 'index/getGoods')
  await type(page, 0, 'goods_name', 'nm1')
  await keys(page, 'Enter')
  await button(page, '提交订单').tap()
  await button(page, '选商品').tap()
  await page.locator('.goods-item', { hasText: '花生米' }).getByRole('button', { name: '添加' }).tap()
  // The awaited goods arrive in this pause, while the picker is open. Had the first submit gone
  // through now, the order would be saved without 花生米 and the steps below would find no form.
  await page.waitForTimeout(2000)
  await button(page, '确定').tap()
  await expect(cell(page, 1, 'total_money')).toHaveText('6.00')
  expect(await savedLines(page, owner)).toMatchObject([{ goods_price: 820 }, { goods_price: 600 }])
})

test('a double tap in the menu of a line copies, adds and deletes nothing', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_sales/orders/orders-create')
  await type(page, 0, 'goods_name', '手工费')
  await type(page, 0, 'goods_price', '9')
  await page.getByText('订单总额').tap()
  // Two rows: the one that was filled and the empty one after it. A copy or an insertion would
  // make three, a deletion one.
  const rows = page.locator('.table-row')
  await expect(rows).toHaveCount(2)
  for (const entry of ['复制', '插入', '删除']) {
    await hold(cell(page, 0, 'goods_name'))
    const { x, y } = await centre(button(page, entry))
    await page.touchscreen.tap(x, y)
    // The second tap lands on the same spot 220 ms after the first. The pause after it gives a
    // change that comes late the time to show before the rows are counted.
    await page.waitForTimeout(220)
    await page.touchscreen.tap(x, y)
    await page.waitForTimeout(300)
    await expect(rows).toHaveCount(2)
    await page.getByText('订单总额').tap()
    await expect(page.locator('.menu-popper')).toHaveCount(0)
  }
})

test('a long press on the line that was just added opens its menu', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '糯米', price: '8' })
  await openForm(page, server, owner.username, await owner.call('storev2/index/saveStore', { data: { name: '周末' } }))
  await button(page, '选商品').tap()
  await page.locator('.goods-item-control button').tap()
  await button(page, '确定').tap()
  // The new line already has a cell open for typing, and the long press has to work in spite of
  // it. The total checked at the end shows that the line came through unchanged.
  await expect(page.locator('.cell-input')).toBeVisible()
  await hold(cell(page, 0, 'goods_name'))
  await expect(page.locator('.menu-popper')).toBeVisible()
  await expect(cell(page, 0, 'total_money')).toHaveText('8.00')
})

test('a purchase finds goods by what is typed, with Enter or without', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const rice = await addGoods(owner, { name: '糯米 1kg', code: 'nm1', price: '8', bid_price: '6' })
  const flour = await addGoods(owner, { name: '玉米面', price: '5', bid_price: '4' })
  const supplier = await owner.call('supplierv2/index/saveSupplier', { data: { name: '粮油站' } })
  await login(page, server, owner.username)
  await openPage(page, `/pages_purchase/orders/orders-create?supplierId=${supplier}`)
  await expect(button(page, '提交订单')).toBeEnabled()
  await delay(page, 400, 'listGoods')
  await cell(page, 0, 'goods_name').tap()
  // Each Enter moves on from name to quantity to price. The typed 6.50 must win over the purchase
  // price of 6.
  for (const text of ['nm1', '20', '6.5']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  // The name is left without Enter and no price is typed, so the goods have to be found on leaving
  // the cell and bring their own purchase price of 4.
  await type(page, 1, 'goods_name', '玉米面')
  await type(page, 1, 'goods_cnt', '7')
  // The only warehouse is still on its way when the order is sent.
  await delay(page, 400, 'listWarehouse')
  await page.getByRole('switch', { name: '直接入库' }).tap()
  expect(await savedLines(page, owner, 'purchasev2')).toMatchObject([
    { goods_id: rice, goods_cnt: 20, goods_price: 650 },
    { goods_id: flour, goods_cnt: 7, goods_price: 400 },
  ])
})

test('a line that was left without its goods asks for them before it is saved', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const tea = await addGoods(owner, { name: '绿茶', price: '2', unit: '瓶', unit_list: UNITS })
  await addGoods(owner, { name: '可乐 2L', price: '7' })
  const cola = await addGoods(owner, { name: '可乐 5L', price: '9' })
  await openForm(page, server, owner.username, await owner.call('storev2/index/saveStore', { data: { name: '周末' } }))
  // Its unit is not chosen.
  await type(page, 0, 'goods_name', 'lc')
  await page.keyboard.press('Enter')
  await expect(page.getByText('已选单位')).toBeVisible()
  await page.waitForTimeout(400)
  // A tap near the corner of the overlay closes the question without choosing a unit.
  await page
    .locator('.van-overlay')
    .filter({ visible: true })
    .tap({ position: { x: 10, y: 10 } })
  await type(page, 0, 'goods_cnt', '3')
  await type(page, 0, 'goods_price', '24')
  // Several are called like these.
  await type(page, 1, 'goods_name', 'kl')
  await type(page, 1, 'goods_cnt', '2')
  await type(page, 2, 'goods_name', '可乐2瓶')
  await type(page, 2, 'goods_price', '6')
  await type(page, 3, 'goods_name', '绿茶５箱')
  await button(page, '提交订单').tap()
  await expect(page.getByText('“lc”没有关联商品，不会更新库存。是“绿茶”吗？')).toBeVisible()
  // Going back is no answer. A draft still knows what was typed.
  await page.goBack()
  await button(page, '挂单').tap()
  await expect(page.getByText('挂单成功')).toBeVisible()
  await hold(button(page, '挂单'))
  await page.getByText('周末').last().tap()
  await expect(cell(page, 2, 'goods_name')).toHaveText('可乐2瓶')
  await button(page, '提交订单').tap()
  // The questions come in the order of the rows, so the taps from here on must keep that order:
  // unit for `lc`, choice for `kl`, refusal for 可乐2瓶, consent for 绿茶５箱.
  await button(page, '是').tap()
  await page.locator('.sku-popup').getByRole('button', { name: '箱', exact: true }).tap()
  await button(page, '确认选择').tap()
  await button(page, '选择商品').tap()
  await page.getByText('可乐 5L').last().tap()
  await button(page, '不是').tap()
  // It says how many, and of what.
  await button(page, '是').tap()
  await button(page, '确认选择').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  // A refused suggestion leaves the line with no goods but keeps its name and price. From 绿茶５箱
  // both the quantity 5 and the unit 箱 are read.
  expect(data[0].orders_goods).toMatchObject([
    { goods_id: tea, goods_unit: '箱', goods_cnt: 3, goods_price: 2400 },
    { goods_id: cola, goods_cnt: 2, goods_price: 900 },
    { goods_id: '', goods_name: '可乐2瓶', goods_price: 600 },
    { goods_id: tea, goods_unit: '箱', goods_cnt: 5 },
  ])
})

test('a weight counts as any other unit does; one that the goods don’t come in is asked about', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const apples = await addGoods(owner, { name: '红富士苹果', price: '8', unit_list: [{ unit: '公斤', scale: 1 }] })
  const rice = await addGoods(owner, { name: '珍珠米', price: '45', unit_list: [{ unit: '袋', scale: 1 }] })
  const pears = await addGoods(owner, { name: '雪梨', price: '3.50', unit_list: [{ unit: '斤', scale: 1 }] })
  await openForm(page, server, owner.username, await owner.call('storev2/index/saveStore', { data: { name: '周末' } }))
  // Unit, quantity and price come before the name. As 珍珠米 has no 斤, the typed price of 3 can't
  // stand either: the line becomes 4 袋 at 45.00, which is 180.00.
  await type(page, 0, 'goods_unit', '斤')
  await type(page, 0, 'goods_cnt', '4')
  await type(page, 0, 'goods_price', '3')
  await enter(page, 0, 'goods_name', '珍珠米')
  await expect(page.locator('.sku-popup')).toContainText('没有单位“斤”')
  await button(page, '确认选择').tap()
  await expect(cell(page, 0, 'total_money')).toHaveText('180.00')
  await type(page, 1, 'goods_name', '红富士苹果5kg')
  // The goods are sold by the 斤, half a kilogram, so 2.5 kg has to become 5 斤 at 3.50. The apples
  // are sold by the 公斤 and keep their 5.
  await type(page, 2, 'goods_name', '雪梨2.5kg')
  await button(page, '提交订单').tap()
  await button(page, '是').tap()
  await button(page, '是').tap()
  await expect(page.locator('.sku-popup')).toContainText('斤 ×5')
  // Who goes back is asked the same again, and only once.
  await page.goBack()
  await button(page, '提交订单').tap()
  // One 是 is enough this time: the answer for the apples was kept, and only the pears, whose
  // question was left open, are asked about again.
  await button(page, '是').tap()
  await button(page, '确认选择').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  expect(data[0].orders_goods).toMatchObject([
    { goods_id: rice, goods_unit: '袋', goods_cnt: 4, goods_price: 4500, total_money: 18000 },
    { goods_id: apples, goods_unit: '公斤', goods_cnt: 5, goods_price: 800, total_money: 4000 },
    { goods_id: pears, goods_unit: '斤', goods_cnt: 5, goods_price: 350, total_money: 1750 },
  ])
})

test('the back key keeps the lines of a form in which a name is still being typed', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '糯米 1kg', price: '8' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await login(page, server, owner.username)
  // Opened first so that going back from the form leads to a page of the app.
  await openPage(page, '/pages_sales/orders/orders-list')
  const open = () => openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await open()
  await expect(button(page, '提交订单')).toBeEnabled()
  // Written without the space and in capitals, yet it must find 糯米 1kg; the 32.00 after reopening
  // is 4 × 8.00.
  await type(page, 0, 'goods_name', '糯米1KG')
  await type(page, 0, 'goods_cnt', '4')
  await type(page, 1, 'goods_name', '白菜')
  await page.waitForTimeout(KEPT)
  await page.goBack()
  // Waits again after leaving, so that anything the form still writes on its way out has happened
  // before it is opened anew.
  await page.waitForTimeout(KEPT)
  await open()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(cell(page, 0, 'total_money')).toHaveText('32.00')
  await expect(cell(page, 1, 'goods_name')).toHaveText('白菜')
})
