/*
 * Plays the stock documents through the browser: receipts, deliveries, returns, transfers and
 * counts, for goods kept plainly, by batch or by serial number. Each test makes its own owner and
 * shop, fills the forms with the small helpers below and then asks the server for the remaining
 * stock, because the screen alone does not prove what was booked. The later tests interrupt a form
 * by a held reply, a lost reply or a reload, and check that the draft returns and nothing is
 * booked twice.
 */
import type { Page } from '@playwright/test'
import type { Caller } from '../backend/caller.ts'
import { form } from '../backend/shopTesting.ts'
import { expect, login, makeOwner, openPage, shown, test } from './app.ts'
import { addGoods } from './goods.ts'
import { cell, enter } from './table.ts'

const UNITS = [
  { unit: '瓶', scale: 1 },
  { unit: '箱', scale: 12 },
]
/**
 * The title has to match in full, so a row whose text merely contains it is not taken.
 */
const row = (page: Page, title: string) =>
  shown(page).locator('.list-item', { has: page.getByText(title, { exact: true }) })
/**
 * Takes the last visible popup, since a unit or choice sheet can open above another. While one is
 * closing it may still be found here, which is why the helpers wait for the number of popups.
 */
const sheet = (page: Page) => page.locator('.au-popup:visible').last()
async function chooseWarehouse(page: Page, title: string, place = 0): Promise<void> {
  await row(page, title).tap()
  const option = sheet(page).locator('[role=option], li').nth(place)
  // The first option needs no tap, as it is already chosen when the sheet opens.
  if (place) await option.tap()
  await sheet(page).getByRole('button', { name: '确认' }).tap()
  // The next step would otherwise find the closing sheet instead of its own.
  await expect(page.locator('.au-popup:visible')).toHaveCount(0)
}
/** Picks one of each of these goods, "矿泉水 箱" in that unit. */
async function pickGoods(page: Page, ...picks: string[]): Promise<void> {
  await shown(page).getByRole('button', { name: '选商品' }).tap()
  // The pick is split at the blank, so a goods name with a blank in it cannot be used here.
  // Without a unit the second part is undefined, and one tap is the whole choice.
  for (const [name, unit] of picks.map((pick) => pick.split(' '))) {
    await sheet(page).locator('.goods-item', { hasText: name }).getByRole('button').last().tap()
    if (!unit) continue
    await sheet(page).getByRole('button', { name: unit, exact: true }).tap()
    await sheet(page).getByRole('button', { name: '确认选择' }).tap()
    // The unit sheet lies above the goods list. One popup left means that only the list is open
    // and the next goods can be tapped.
    await expect(page.locator('.au-popup:visible')).toHaveCount(1)
  }
  await sheet(page).getByRole('button', { name: '确定' }).tap()
  await expect(page.locator('.au-popup:visible')).toHaveCount(0)
}
async function openShop(owner: Caller, server: { db: any }) {
  // The second warehouse is written straight into the database. The id carries the company, so
  // several owners on one server do not collide.
  server.db.run(`insert into warehouse (company, id, name, create_time) values (:company, :id, '二号仓', 9e15)`, {
    company: owner.company,
    id: `second-${owner.company}`,
  })
  // Relies on the order of the list: the owner's first warehouse, then the one just added. The
  // option places in chooseWarehouse count the same way.
  const [front, back] = await owner.call<{ _id: string }[]>('stockv2/warehouse/list')
  const price = { price: '10', bid_price: '6' }
  // One kind of goods for each way of tracing: water by number alone, milk in batches with a
  // period of 21 days, the phone by serial number. All cost 6, which the sums in the tests rely
  // on.
  return {
    front: front!._id,
    back: back!._id,
    water: await addGoods(owner, { name: '矿泉水', ...price, unit_list: UNITS, cratePrice: '120' }),
    milk: await addGoods(owner, {
      name: '鲜牛奶',
      ...price,
      unit_list: [
        { unit: '个', scale: 1 },
        { unit: '箱', scale: 12 },
      ],
      trace_type: 2,
      bn_trace: true,
      bn_period: 21,
    }),
    phone: await addGoods(owner, { name: '老人手机', ...price, trace_type: 1, sn_trace: true }),
  }
}
const stockOf = async (owner: Caller, goodsId: string, warehouseId: string): Promise<number> => {
  const rows = await owner.call<{ remain_count: number }[]>('stockv2/goods/getGoodsSkuStockData', {
    goodsId,
    warehouseId,
  })
  // The server may answer with several rows for the same goods, so they are added up. No rows give
  // 0.
  return rows.reduce((all, { remain_count }) => all + remain_count, 0)
}

test('opening stock comes in with batches and serial numbers, and a sale takes the picked pieces out', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const { front, milk, phone } = await openShop(owner, server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_stock/orders/orders-into')
  await pickGoods(page, '鲜牛奶 个', '老人手机')
  // Neither line has its batches or serial numbers yet, so saving has to be refused.
  await shown(page).getByRole('button', { name: '保存提交' }).tap()
  await expect(page.getByText('批次数量不能为空')).toBeVisible()

  // Without a warehouse the quantity first asks for one, then goes on.
  await cell(page, 0, 'goods_cnt').tap()
  await sheet(page).getByRole('button', { name: '确认' }).tap()
  await expect(sheet(page)).toContainText('批次入库')
  await expect(sheet(page).getByPlaceholder('天数')).toHaveValue('21')
  await sheet(page).getByPlaceholder('填写批次号').fill('MILK-1')
  await sheet(page).getByPlaceholder('填写数量').fill('24')
  await sheet(page).getByRole('button', { name: '确认' }).tap()
  await expect(cell(page, 0, 'goods_cnt')).toContainText('24')

  await cell(page, 1, 'goods_cnt').tap()
  // What is given up does not come along when the sheet is opened again.
  await sheet(page).getByPlaceholder('请输入或扫描序列号').fill('SN7')
  await sheet(page).getByRole('tab', { name: '批量录入' }).tap()
  await sheet(page).getByPlaceholder('起始序号').fill('0001')
  await sheet(page).getByRole('button', { name: '取消' }).tap()
  await expect(page.getByText('尚未保存')).toBeVisible()
  await page.getByRole('button', { name: '离开' }).tap()
  await cell(page, 1, 'goods_cnt').tap()
  await expect(sheet(page).getByPlaceholder('起始序号')).toHaveValue('')
  await sheet(page).getByPlaceholder('起始序号').fill('0009')
  // Starting at 0009, two numbers are made, 0009 and 0010; the leading zeros stay.
  await sheet(page).getByPlaceholder('个数').fill('2')
  // The sheet has two buttons of this name. The one in the form makes the numbers, the one in the
  // footer takes them all over into the line.
  await sheet(page).locator('form').getByRole('button', { name: '确认' }).tap()
  await expect(sheet(page).getByPlaceholder('序列号', { exact: true })).toHaveCount(2)
  // What is still being typed comes along.
  await sheet(page).getByRole('tab', { name: '录入序列号' }).tap()
  await expect(sheet(page).getByPlaceholder('请输入或扫描序列号')).toHaveValue('')
  // Neither the gap nor the second SN2 counts, so this adds two numbers to the two made before.
  await sheet(page).getByPlaceholder('请输入或扫描序列号').fill('SN1,SN2,,SN2')
  await sheet(page).locator('footer').getByRole('button', { name: '确认' }).tap()
  await expect(cell(page, 1, 'goods_cnt')).toContainText('4')
  // 24 of milk and 4 phones at a cost of 6 each: 28 × 6 = 168.00.
  await expect(row(page, '总金额')).toContainText('168.00')
  // A double tap books once.
  await shown(page).getByRole('button', { name: '保存提交' }).dblclick()
  await expect(page.getByText('当前身份')).toBeVisible()
  expect([await stockOf(owner, milk, front), await stockOf(owner, phone, front)]).toEqual([24, 4])

  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '王老板' } })
  const data = form(
    [
      { goods: phone, count: 2, price: 10, unit: '个' },
      { goods: milk, count: 5, price: 10, unit: '个' },
    ],
    { store_id },
  )
  const ordersId = await owner.call('salesv2/orders/saveOrders', { data })
  await owner.call('salesv2/orders/approvedOrders', { ordersId })
  await openPage(page, `/pages_stock/orders/orders-out?ordersId=${ordersId}&ordersType=sales`)
  await expect(shown(page).getByText('王老板')).toBeVisible()
  await expect(row(page, '出库类型')).toContainText('销售出库')
  await chooseWarehouse(page, '出库仓库')
  await cell(page, 0, 'goods_cnt').tap()
  // SN9 was never booked in and must be refused, although it is typed by hand.
  await sheet(page).getByPlaceholder('输入或扫描序列号').fill('SN9')
  await page.keyboard.press('Enter')
  await expect(page.getByText('该序列号不在库：SN9')).toBeVisible()
  await sheet(page).getByRole('button', { name: '选择添加' }).tap()
  // One number that was typed and one that was made in the series. Their count has to match the 2
  // phones of the order.
  await sheet(page).getByRole('button', { name: /SN1/ }).tap()
  await sheet(page).getByRole('button', { name: /0010/ }).tap()
  await sheet(page).getByRole('button', { name: '添加（2）' }).tap()
  await sheet(page).locator('footer').getByRole('button', { name: '确认' }).tap()
  await cell(page, 1, 'goods_cnt').tap()
  await expect(sheet(page).getByPlaceholder('数量')).toHaveValue('5')
  await sheet(page).locator('footer').last().getByRole('button', { name: '确认' }).tap()
  await shown(page).getByRole('button', { name: '保存提交' }).tap()
  await expect(page.getByText('当前身份')).toBeVisible()
  // The delivery takes 5 of 24 and 2 of 4.
  expect([await stockOf(owner, milk, front), await stockOf(owner, phone, front)]).toEqual([19, 2])
  expect(await owner.call('salesv2/orders/getOrders', { ordersId })).toMatchObject({ state: 2, stock_state: 9 })

  // Milk that comes back is no fresher than when it left.
  const back = (more: object) => form([{ goods: milk, count: 2, price: 10, unit: '个' }], { store_id }, more)
  for (const [number, more] of [
    ['MILK-1', { rel_orders_id: ordersId }],
    // Without its order, too: it is what this customer has.
    ['MILK-1', {}],
  ] as const) {
    const refund = { ordersId: await owner.call('salesv2/refund/saveOrders', { data: back(more) }) }
    await owner.call('salesv2/refund/approvedOrders', refund)
    await openPage(page, `/pages_stock/orders/orders-into?ordersId=${refund.ordersId}&ordersType=sales-refund`)
    await expect(row(page, '入库类型')).toContainText('销售退货')
    await chooseWarehouse(page, '入库仓库')
    await cell(page, 0, 'goods_cnt').tap()
    // The batch and the quantity are filled in by the page, because the customer can only bring
    // back what was delivered to him.
    await expect(sheet(page).getByPlaceholder('填写批次号')).toHaveValue(number)
    await expect(sheet(page).getByPlaceholder('填写数量')).toHaveValue('2')
    await expect(sheet(page).getByText('选择到期日期')).toHaveCount(number ? 0 : 1)
    // Cancelling books nothing, so the second round begins with the same stock as the first.
    await sheet(page).getByRole('button', { name: '取消' }).tap()
  }
})

test('goods are moved to another warehouse and counted there, in boxes and in pieces', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const { front, back, water } = await openShop(owner, server)
  const { orders_goods } = form([{ goods: water, count: 40, price: 6 }], {})
  const data = { orders_date: Date.now(), stk_type: 9, warehouse_id: front, orders_goods }
  await owner.call('stockv2/orders/intoOrders', { data })
  await login(page, server, owner.username)

  await openPage(page, '/pages_stock/transfer/orders-list')
  await shown(page).getByRole('button', { name: '新增调拨单' }).tap()
  // Goods cannot be picked before it is known which warehouse they leave, so this first tap only
  // brings up the request for one.
  await shown(page).getByRole('button', { name: '选商品' }).tap()
  await expect(page.getByText('请选择调出仓库').last()).toBeVisible()
  await chooseWarehouse(page, '调出仓库')
  await chooseWarehouse(page, '调入仓库', 1)
  // The phone is picked on purpose: goods with serial numbers are turned away here with a message,
  // while the water is taken.
  await pickGoods(page, '矿泉水 瓶', '老人手机')
  await expect(page.getByText('“老人手机”按序列号管理')).toBeVisible()
  await expect(cell(page, 0, 'stock_num')).toHaveText('40')
  await enter(page, 0, 'goods_cnt', '30')
  await shown(page).getByRole('button', { name: '确认提交' }).tap()
  const card = shown(page).locator('.warehouse-card')
  await expect(card).toContainText('待审核')
  // A transfer goes through three steps, each button appearing on the card in its turn. The stock
  // is compared after the last one.
  await card.getByRole('button', { name: '审核通过' }).tap()
  await card.getByRole('button', { name: '执行调拨' }).tap()
  await card.getByRole('button', { name: '处理完成' }).tap()
  await expect(card).toContainText('已完成')
  // 30 of the 40 have moved. The first warehouse keeps 10, and the sum stays the same.
  expect([await stockOf(owner, water, front), await stockOf(owner, water, back)]).toEqual([10, 30])
  await shown(page).getByRole('tab', { name: '待审核' }).tap()
  await expect(shown(page)).toContainText('暂无数据')
  await shown(page).getByRole('tab', { name: '已完成' }).tap()
  await expect(card).toHaveCount(1)

  await openPage(page, '/pages_stock/invetak/orders-list')
  await shown(page).getByRole('button', { name: '新增盘点单' }).tap()
  await chooseWarehouse(page, '盘点仓库', 1)
  await page.getByRole('button', { name: '快捷锁定' }).tap()
  await expect(page.getByText('仓库加锁成功')).toBeVisible()
  await pickGoods(page, '矿泉水 瓶')
  // A picked line starts with a count of 1, and 30 are on the books, so the difference is 1 - 30 =
  // -29.
  await expect(cell(page, 0, 'diff_cnt')).toHaveText('-29')
  await enter(page, 0, 'goods_cnt', '4')
  await pickGoods(page, '矿泉水 箱')
  await enter(page, 1, 'goods_cnt', '2')
  // Both lines are the same water: 4 bottles and 2 boxes of 12 make 28, against 30 on the books.
  // The whole difference stands in the first line and the second shows 0, so that it is not
  // counted twice.
  await expect(cell(page, 0, 'diff_cnt')).toHaveText('-2')
  await expect(cell(page, 1, 'diff_cnt')).toHaveText('0')
  // Two missing bottles at a cost of 6.
  await expect(shown(page).locator('.taking-sums')).toContainText('12.00')
  await shown(page).getByRole('button', { name: '保存提交' }).tap()
  await page.getByRole('button', { name: '确认', exact: true }).tap()
  // Putting the question off leaves the warehouse locked, which the switch at the end of the test
  // depends on.
  await page.getByRole('button', { name: '稍后', exact: true }).tap()
  await expect(card).toContainText('已完成')
  await expect(card).toContainText('盘亏12.00')
  expect(await stockOf(owner, water, back)).toBe(28)

  await shown(page).getByRole('button', { name: '锁定仓库' }).tap()
  const lock = sheet(page).getByRole('switch', { name: '锁定二号仓' })
  await expect(lock).toBeChecked()
  await lock.tap()
  await expect(lock).not.toBeChecked()
})

test('stock forms that come back after a lost or late reply are booked once', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const { front, water, milk } = await openShop(owner, server)
  const submit = () => shown(page).getByRole('button', { name: '保存提交' }).tap()
  // Accepts the offer to go on with an unsaved form. The wait for the first goods name makes sure
  // that the lines are back before a test touches them.
  const goOn = async (kinds = 1) => {
    await expect(page.getByText(`还有${kinds}种商品未保存，是否继续？`)).toBeVisible()
    await page.getByRole('button', { name: '确认', exact: true }).tap()
    await expect(cell(page, 0, 'goods_name')).not.toHaveText('')
  }
  await login(page, server, owner.username)

  // The reply comes once the form was left and taken up again.
  let arrive = () => {}
  // Holds the reply until the test calls arrive. The executor runs at once, so the resolver is in
  // place before the route can need it.
  const late = new Promise<void>((resolve) => (arrive = resolve))
  await page.route('**/call/tessel', async (route) => {
    // Several calls share this address, so the body decides; only the booking is held back.
    if (!route.request().postData()?.includes('intoOrders')) return route.continue()
    // The request reaches the server and is booked there, while the page still waits for its
    // answer.
    const response = await route.fetch()
    await late
    await route.fulfill({ response })
  })
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '水厂' } })
  const lines = [
    { goods: water, count: 20, price: 70.37, unit: '箱' },
    { goods: milk, count: 3, price: 5, unit: '个' },
  ]
  const ordersId = await owner.call('purchasev2/orders/saveOrders', { data: form(lines, { supplier_id }) })
  await owner.call('purchasev2/orders/approvedOrders', { ordersId })
  const receipt = `/pages_stock/orders/orders-into?ordersId=${ordersId}&ordersType=purchase`
  await openPage(page, receipt)
  await chooseWarehouse(page, '入库仓库')
  // 4 of the 20 boxes ordered are received, which is 48 bottles.
  await enter(page, 0, 'goods_cnt', '4')
  await cell(page, 1, 'goods_cnt').tap()
  await sheet(page).getByRole('button', { name: '确认' }).tap()
  await submit()
  // Asks the server, since the page cannot know yet. Leaving before the booking is done would test
  // another case.
  await expect.poll(() => stockOf(owner, water, front)).toBe(48)
  await page.goBack()
  await openPage(page, receipt)
  await goOn(2)
  arrive()
  // The same form is sent a second time. The stock must stay at 48 and not become 96.
  await submit()
  await expect(page.getByText('当前身份')).toBeVisible()
  expect(await stockOf(owner, water, front)).toBe(48)
  await page.unroute('**/call/tessel')

  // What was changed since is a document of its own, if the user says so.
  await page.route('**/call/tessel', async (route) => {
    if (!route.request().postData()?.includes('outOrders')) return route.continue()
    // The server books the 5 bottles, then the page is told that the connection failed. From the
    // user's side this looks just like a request that never arrived.
    await route.fetch()
    await route.abort()
  })
  await openPage(page, '/pages_stock/orders/orders-out')
  await chooseWarehouse(page, '出库仓库')
  await pickGoods(page, '矿泉水 瓶')
  await enter(page, 0, 'goods_cnt', '5')
  await submit()
  await expect(page.getByText('网络连接失败')).toBeVisible()
  await page.reload()
  await goOn()
  await page.unroute('**/call/tessel')
  // The form now differs from what was booked under it, so the page may neither book it silently
  // nor treat it as the same.
  await enter(page, 0, 'goods_cnt', '6')
  await submit()
  const told = page.getByText('该单据已保存过')
  await expect(told).toBeVisible()
  // Whoever takes up the draft another day has forgotten what he read.
  await page.getByRole('button', { name: '关闭' }).tap()
  await page.goBack()
  await openPage(page, '/pages_stock/orders/orders-out')
  await goOn()
  await submit()
  await expect(told).toBeVisible()
  // Only the first delivery counts so far: 48 - 5 = 43.
  expect(await stockOf(owner, water, front)).toBe(43)
  await page.getByRole('button', { name: '查看单据' }).tap()
  await expect(shown(page).getByRole('button', { name: '作废单据' })).toBeVisible()
  await page.goBack()
  // Having looked at the saved document and come back, the user saves again. Now the changed form
  // is booked on its own: 43 - 6 = 37.
  await submit()
  await expect.poll(() => stockOf(owner, water, front)).toBe(37)
})

test('a count that was left right after the last figure comes back with its difference', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await openShop(owner, server)
  await login(page, server, owner.username)
  const count = '/pages_stock/invetak/orders-create'
  await openPage(page, count)
  await chooseWarehouse(page, '盘点仓库')
  await page.getByRole('button', { name: '快捷锁定' }).tap()
  await pickGoods(page, '矿泉水 瓶')
  // Nothing is in stock, so the 1 of a freshly picked line is all surplus.
  await expect(cell(page, 0, 'diff_cnt')).toHaveText('+1')
  await enter(page, 0, 'goods_cnt', '430')
  // Reloaded straight after the figure was entered, with no pause in which a delayed save could
  // quietly finish.
  await page.reload()
  await page.getByRole('button', { name: '确认', exact: true }).tap()
  await expect(cell(page, 0, 'goods_cnt')).toHaveText('430')
  // The difference has to be that of 430 against 0. A draft saved between the figure and its
  // difference would come back with +1.
  await expect(cell(page, 0, 'diff_cnt')).toHaveText('+430')
})

test('goods that get serial numbers while their line waits can be picked in it', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const { front } = await openShop(owner, server)
  const radio = { name: '收音机', price: '10', bid_price: '6', unit_list: UNITS, cratePrice: '120' }
  const goodsId = await addGoods(owner, radio)
  await login(page, server, owner.username)
  await openPage(page, '/pages_stock/orders/orders-into')
  await chooseWarehouse(page, '入库仓库')
  await pickGoods(page, '收音机 箱')
  const goods = await owner.call<object>('goodsv2/index/getGoods', { goodsId })
  // The whole record is sent back with only the tracing changed. This happens behind the open
  // form, whose line still counts in plain boxes.
  await owner.call('goodsv2/index/saveGoods', { goodsId, data: { ...goods, trace_type: 1, sn_trace: true } })
  // The first attempt to save is where the page learns of the change, and the line then asks for
  // serial numbers.
  await shown(page).getByRole('button', { name: '保存提交' }).tap()
  await expect(page.getByText('“收音机”现在按序列号管理')).toBeVisible()
  await expect(cell(page, 0, 'goods_cnt')).toContainText('SN')
  await cell(page, 0, 'goods_cnt').tap()
  await sheet(page).getByRole('tab', { name: '批量录入' }).tap()
  await sheet(page).getByPlaceholder('起始序号').fill('0001')
  // One box was picked, so 12 numbers are needed, 0001 to 0012.
  await sheet(page).getByPlaceholder('个数').fill('12')
  await sheet(page).locator('form').getByRole('button', { name: '确认' }).tap()
  await sheet(page).locator('footer').getByRole('button', { name: '确认' }).tap()
  await shown(page).getByRole('button', { name: '保存提交' }).tap()
  await expect.poll(() => stockOf(owner, goodsId, front)).toBe(12)
})
