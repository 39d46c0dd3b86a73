/*
 * Fills in sales orders by taps and keys, and checks both the table on the page and what the
 * server has stored. Each test makes an owner of its own and saves goods, customers, older orders
 * or form settings through his calls before the form is opened. Amounts are typed and shown in
 * yuan but stored in cents. An unfinished order is kept in the browser and offered after a reload,
 * so several tests pause before they reload. Where the order of events matters, page.route holds
 * replies back or drops them.
 */
import type { Page } from '@playwright/test'
import { tableColumnPresets, type TableColumn } from '../src/common/tableColumns.ts'
import { getThemeDefaults } from '../src/common/pageSettings/index.ts'
import { expect, joinCompany, login, makeOwner, openPage, test, type Server } from './app.ts'
import { addGoods } from './goods.ts'
import { hold, tapFound } from './touch.ts'
import { cell, type } from './table.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true })
/**
 * Opens a new form without a customer. Tests that need one put storeId into the address instead,
 * or id to change a stored order.
 */
const openForm = async (page: Page, server: Server, username: string) => {
  await login(page, server, username)
  await openPage(page, '/pages_sales/orders/orders-create')
}
/**
 * The picker only collects goods; 确定 moves them into the table. This is enough for goods with one
 * unit and no spec, while others bring up a popup that has to be confirmed first. The name may be
 * any part of the card's text, such as 25kg.
 */
const pick = async (page: Page, name: string) => {
  await button(page, '选商品').tap()
  await page.locator('.goods-item', { hasText: name }).getByRole('button', { name: '添加' }).tap()
  await button(page, '确定').tap()
}
/**
 * The ! only quiets the type checker: a name that is not in SYSTEM_FIELDS gives undefined, which
 * spreads into an object without an error.
 */
const column = (name: string) => tableColumnPresets.SYSTEM_FIELDS.find((entry) => entry.name === name)!

// Three goods make four lines, since 豆油 is taken twice, once as a gift: 1056.00 + 615.00 + 0 +
// 33.15 = 1704.15, and 4.15 off leaves 1700.00. The stored order repeats these sums in cents.
test('an order in two units, with a spec, a gift, a discount and a column of the trader is right to the cent', async ({
  page,
  server,
}) => {
  test.setTimeout(90_000)
  const owner = await makeOwner(server)
  const units = [
    { unit: '桶', scale: 1 },
    { unit: '箱', scale: 4, unit_desc: '(=4桶)' },
  ]
  await addGoods(owner, { name: '大米', price: '52.80', code: '6901' })
  await addGoods(owner, { name: '豆油', price: '61.50', unit_list: units })
  await addGoods(owner, { name: '围裙', price: '12', spec_list: [{ name: '颜色', values: ['红', '蓝'] }] })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  // valueUsing lists the column that the expression in valueArgs reads: 1056.00 × 0.05 = 52.8. The
  // result stays in yuan even in the stored order, where total_money beside it is 105_600.
  const share: TableColumn = {
    name: 'share',
    label: '提成',
    width: '15',
    valueType: 'number',
    readonly: true,
    sum: true,
    valueFunc: 'comExpressionFunc',
    valueUsing: 'total_money',
    valueArgs: '{total_money} * 0.05',
  }
  const tableColumns = [...tableColumnPresets.salesOrdersTable, column('goods_ori_price'), column('goods_rate'), share]
  const tableItems = ['goods_name', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'goods_rate', 'share']
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns, tableItems }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })

  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await expect(page.getByText('惠民超市')).toBeVisible()
  await button(page, '选商品').tap()
  const card = (name: string) => page.locator('.goods-item', { hasText: name })
  await card('大米').locator('.goods-item-control button').tap()
  await card('豆油').locator('.goods-item-control button').tap()
  // The popup takes a second entry before it is confirmed: 添加 adds it and 赠 makes it the gift. So
  // 豆油 fills rows 1 and 2, and 围裙 stands in row 3.
  await button(page, '箱(=4桶)').tap()
  await button(page, '添加').tap()
  await button(page, '赠').tap()
  await button(page, '确认选择').tap()
  await card('围裙').locator('.goods-item-control button').tap()
  await button(page, '蓝').tap()
  await button(page, '确认选择').tap()
  await button(page, '确定').tap()

  // 大米 20 × 52.80, 豆油 2.5箱 × 246.00 and one for nothing, 围裙 3 × 13.00 at 85 %.
  await type(page, 0, 'goods_cnt', '20')
  await type(page, 1, 'goods_cnt', '2.5')
  await type(page, 3, 'goods_cnt', '3')
  await type(page, 3, 'goods_rate', '85')
  // Enter takes over the last field before the row is read. 13.00 × 0.85 gives 11.05, and three of
  // them 33.15.
  await page.keyboard.press('Enter')
  await expect(cell(page, 3, 'total_money')).toHaveText('33.15')
  await expect(cell(page, 3, 'goods_price')).toHaveText('11.05')
  await expect(cell(page, 0, 'share')).toHaveText('52.8')
  await expect(page.locator('.table-sum')).toContainText('1704.15')

  await page.getByPlaceholder('填写整单优惠金额').fill('4.15')
  // Two quick clicks must still save one order, which the total of 1 below checks.
  await button(page, '提交订单').dblclick()
  await expect(page.getByText('保存成功')).toBeVisible()

  const list = await owner.call<{ data: any[]; total: number }>('salesv2/orders/listOrders')
  expect(list.total).toBe(1)
  expect(list.data[0]).toMatchObject({
    store: { name: '惠民超市' },
    goods_total_money: 170_415,
    orders_total_money: 170_000,
    orders_goods: [
      { goods_name: '大米', goods_cnt: 20, total_money: 105_600, share: 52.8 },
      { goods_name: '豆油', goods_unit: '箱', goods_cnt: 2.5, goods_price: 24_600, total_money: 61_500 },
      { goods_name: '豆油', goods_unit: '箱', goods_cnt: 1, gift: true, total_money: 0, remark: '赠品' },
      { goods_name: '围裙', goods_spec: '蓝', goods_cnt: 3, goods_rate: 85, total_money: 3315 },
    ],
  })
})

// A pack holds 40 箱, so one pack costs 40 × 100 = 4000.00 and 3 packs make 120. Typing 50
// afterwards turns the packs into 50 / 40 = 1.25 and leaves the 50 alone; at 99 each that is
// 4950.00.
test('of packs and pieces what was typed last holds, and the other follows', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const pack_list = [{ name: '整托', pack_unit: '托', unit: '箱', value: 40, desc: '1托=40箱' }]
  await addGoods(owner, { name: '矿泉水', price: '100', unit_list: [{ unit: '箱', scale: 1 }], pack_list })
  const packs = tableColumnPresets.OTHER_FIELDS_LIST.find(({ name }) => name === '包装字段')!.children
  const tableColumns = [...tableColumnPresets.salesOrdersTable, ...packs]
  const tableItems = ['goods_name', 'pack_num', 'goods_cnt', 'goods_price', 'total_money']
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns, tableItems }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await button(page, '选商品').tap()
  await page.locator('.goods-item', { hasText: '矿泉水' }).tap()
  await button(page, '整托(1托=40箱)').tap()
  await button(page, '确认选择').tap()
  await button(page, '确定').tap()
  await expect(cell(page, 0, 'total_money')).toHaveText('4000.00')
  await type(page, 0, 'pack_num', '3')
  await page.keyboard.press('Enter')
  await expect(cell(page, 0, 'goods_cnt')).toHaveText('120')
  await type(page, 0, 'goods_cnt', '50')
  await type(page, 0, 'goods_price', '99')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data: orders } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  expect(orders[0].orders_goods).toMatchObject([{ goods_cnt: 50, pack_num: 1.25, total_money: 495_000 }])
})

// Only the price is typed, and tableItems is left at its default. The server still has to receive
// 4.00 - 4.76 = -0.76 and not the 0.24 that was stored before.
test('a column of the trader that is hidden in the form still follows a corrected price', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const profit: TableColumn = {
    name: 'profit',
    label: '毛利',
    width: '15',
    valueType: 'number',
    readonly: true,
    valueFunc: 'comExpressionFunc',
    valueUsing: 'goods_price,bid_price',
    valueArgs: '{goods_price} - {bid_price}',
  }
  const tableColumns = [...tableColumnPresets.salesOrdersTable, column('bid_price'), profit]
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  // The prices of a stored line are cents, while the column of the trader is in yuan: 500 and 476
  // go with 0.24.
  const line = { goods_name: '玉米面', goods_cnt: 1, goods_price: 500, total_money: 500, bid_price: 476, profit: 0.24 }
  const order = { orders_date: Date.now(), store_id, orders_goods: [line], orders_total_money: 500 }
  const id = await owner.call('salesv2/orders/saveOrders', { data: order })

  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?id=${id}`)
  await type(page, 0, 'goods_price', '4')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const saved = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  expect(saved.data[0].orders_goods).toMatchObject([{ goods_price: 400, bid_price: 476, profit: -0.76 }])
})

// No pause stands between the last key and the reload, so a kept result could lag behind the
// price. It has to fit the price that comes back.
test('a column of the trader comes back worked out when the form was left at once', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const twice: TableColumn = {
    name: 'twice',
    label: '双倍',
    width: '20',
    valueType: 'number',
    readonly: true,
    valueFunc: 'comExpressionFunc',
    valueUsing: 'goods_price',
    valueArgs: '{goods_price} * 2',
  }
  const tableColumns = [...tableColumnPresets.salesOrdersTable, twice]
  const tableItems = ['goods_name', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'twice']
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns, tableItems }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  await login(page, server, owner.username)
  await openPage(page, '/pages_sales/orders/orders-create')
  await type(page, 0, 'goods_name', '手工费')
  await type(page, 0, 'goods_price', '4')
  await expect(cell(page, 0, 'twice')).toHaveText('8')
  // The price field is still open, so the 0 lands behind the 4 and makes 40; the column has to go
  // from 8 to 80.
  await page.keyboard.type('0')
  await page.reload()
  await button(page, '确认').tap()
  await expect(cell(page, 0, 'goods_price')).toHaveText('40.00')
  await expect(cell(page, 0, 'twice')).toHaveText('80')
})

// One piece at 10.00 is raised to 7, which makes 70.00. After the reload the draft still has to
// know which order it changes: one order of 7000 cents is right, while a second one would mean
// that it was saved as new.
test('what was typed comes back after a reload, also into the order that was being changed', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '5' })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const line = { goods_name: '手工费', goods_cnt: 1, goods_price: 1000, total_money: 1000 }
  const order = { orders_date: Date.now(), store_id, orders_goods: [line], orders_total_money: 1000 }
  const id = await owner.call('salesv2/orders/saveOrders', { data: order })
  await login(page, server, owner.username)

  await openPage(page, `/pages_sales/orders/orders-create?id=${id}`)
  await type(page, 0, 'goods_cnt', '7')
  await expect(page.locator('.table-sum')).toContainText('70')
  // Gives the form time to keep the change in the browser before the page goes away.
  await page.waitForTimeout(500)
  await page.reload()
  await expect(page.getByText('发现未完成订单')).toBeVisible()
  await button(page, '确认').tap()
  await expect(cell(page, 0, 'goods_cnt')).toHaveText('7')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data, total } = await owner.call<{ data: any[]; total: number }>('salesv2/orders/listOrders')
  expect([total, data[0].orders_total_money]).toEqual([1, 7000])
})

// The first customer pays 9.50 and the second 10.00. Goods added in the picker can wait there when
// it is closed without 确定, so a change of customer has to drop them, or the first row could carry
// the 9.50.
test('what was picked for one customer does not reach the next one at his price', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '10' })
  await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  const member = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市', sale_grade: 3 } })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${member}`)
  await expect(page.getByText('该客户享受会员折扣')).toBeVisible()
  const add = page.locator('.goods-item', { hasText: '大米' }).getByRole('button', { name: '添加' })
  await button(page, '选商品').tap()
  await expect(page.locator('.goods-item')).toContainText('9.50')
  await add.tap()
  await button(page, '关闭').tap()
  await page.getByText('惠民超市').tap()
  await page.getByText('阿坤饭店').tap()
  await expect(page.getByText('该客户享受会员折扣')).toBeHidden()

  await button(page, '选商品').tap()
  await add.tap()
  await button(page, '确定').tap()
  await expect(cell(page, 0, 'goods_price')).toHaveText('10.00')
})

test('what was picked to be sold is not taken back with a return', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '10' })
  await addGoods(owner, { name: '豆油', price: '60' })
  await openForm(page, server, owner.username)
  const add = (name: string) =>
    page.locator('.goods-item', { hasText: name }).getByRole('button', { name: '添加' }).tap()
  await button(page, '选商品').tap()
  await add('大米')
  await button(page, '关闭').tap()
  await button(page, '退').tap()
  await add('豆油')
  await button(page, '确定').tap()
  await expect(cell(page, 0, 'goods_name')).toHaveText('豆油')
  await expect(page.locator('.table-sum')).toContainText('-60.00')

  await button(page, '选商品').tap()
  await expect(page.getByText('(已选中1件)')).toBeVisible()
  await button(page, '确定').tap()
  await expect(cell(page, 1, 'goods_name')).toHaveText('大米')
  await expect(page.locator('.table-sum')).toContainText('-50.00')
})

// The reply for row 0 is held until row 1 has been filled in, and must not follow the cursor
// there. Row 0 then comes to 17 × 10.00 = 170.00, row 1 to 7 × 9.00 = 63.00, and the sum to
// 233.00.
test('found goods that come late go into the line that asked for them', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '10' })
  await openForm(page, server, owner.username)
  let arrive = () => {}
  // A promise runs its function at once, so arrive is already the real resolver when it is called
  // further down.
  const late = new Promise<void>((resolve) => (arrive = resolve))
  await page.route('**/*', async (route) => {
    // The closing quote limits this to calls whose name ends in getGoods. The search has to pass,
    // or there would be nothing to tap.
    if (route.request().postData()?.includes('index/getGoods"')) await late
    await route.continue()
  })
  await cell(page, 0, 'goods_name').tap()
  // The tap itself closes the list of what was found before.
  await page.waitForTimeout(200)
  await page.keyboard.type('大')
  await tapFound(page, '大米')
  await page.keyboard.type('17')
  await type(page, 1, 'goods_name', '手工费')
  await type(page, 1, 'goods_cnt', '7')
  await type(page, 1, 'goods_price', '9')
  arrive()
  await expect(cell(page, 0, 'total_money')).toHaveText('170.00')
  await expect(cell(page, 1, 'goods_name')).toHaveText('手工费')
  await expect(page.locator('.table-sum')).toContainText('233.00')
})

// A change of customer during sorting asks whether to clear the lines. Agreeing has to end the
// sorting as well as empty the table, or confirming the sort later could put the old lines back.
test('lines that are cleared while they are sorted do not come back', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await owner.call('storev2/index/saveStore', { data: { name: '阿坤饭店' } })
  await owner.call('storev2/index/saveStore', { data: { name: '老何餐馆' } })
  await openForm(page, server, owner.username)
  await type(page, 0, 'goods_name', '手工费')
  await type(page, 0, 'goods_price', '9')
  // The first customer is chosen for what stands there; another one may be asked other prices.
  await page.getByText('请选择销售的客户').tap()
  await page.getByText('老何餐馆').tap()
  await hold(cell(page, 1, 'goods_unit'))
  await page.getByText('排序').tap()
  await expect(button(page, '确认排序')).toBeVisible()
  await page.getByText('老何餐馆').tap()
  await page.getByText('阿坤饭店').tap()
  await button(page, '确认清空').tap()
  await expect(button(page, '确认排序')).toBeHidden()
  await expect(cell(page, 0, 'goods_name')).toHaveText('')
})

// Both windows belong to one context and so share the login and localStorage. A draft kept under
// one common name would be overwritten by whichever window wrote last.
test('two windows keep a new order each, and a reload brings back its own', async ({ page, context, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  const other = await context.newPage()
  await other.goto(server.address)
  const question = (window: Page) => window.getByText('发现未完成订单')
  const enter = async (window: Page, name: string) => {
    await openPage(window, '/pages_sales/orders/orders-create')
    await window.waitForTimeout(800) // an unfinished order is offered after half a second
    await expect(question(window)).toBeHidden()
    await type(window, 0, 'goods_name', name)
    await window.waitForTimeout(600)
  }
  await enter(page, '手工费')
  await enter(other, '运费')
  // The reloads start only after both windows have typed, so that either draft has had its chance
  // to be overwritten by the other.
  for (const [window, name] of [
    [page, '手工费'],
    [other, '运费'],
  ] as const) {
    await window.reload()
    await expect(question(window)).toBeVisible()
    await button(window, '确认').tap()
    await expect(cell(window, 0, 'goods_name')).toHaveText(name)
  }

  await other.close()
  await page.reload()
  await button(page, '确认').tap()
  await expect(cell(page, 0, 'goods_name')).toHaveText('手工费')
})

// The codes are kept in localStorage, which both windows share. The second window empties the
// entry when it leaves its form, and the first one must still have SN-1.
test('the codes of an order stay when another window closes its own', async ({ page, context, server }) => {
  const owner = await makeOwner(server)
  const data = { ...getThemeDefaults('salesOrdersForm'), showGoodsIdentify: true }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  await openForm(page, server, owner.username)
  await page.getByText('商码追踪').tap()
  await button(page, '手动录入').tap()
  await page.getByPlaceholder('请输入条码信息').fill('SN-1')
  await button(page, '确认').tap()
  await page.goBack()

  const other = await context.newPage()
  await other.goto(`${server.address}/#/pages_sales/orders/orders-create`)
  await expect(other.getByText('商码追踪')).toBeVisible()
  await openPage(other, '/pages/home/home')
  // Until the entry is really empty, SN-1 in the first window would prove nothing.
  await expect.poll(() => other.evaluate(() => localStorage.getItem('sales-orders-identifys'))).toBe('[]')

  await page.getByText('商码追踪').tap()
  await expect(page.getByText('SN-1')).toBeVisible()
})

// A lost reply leaves the page in doubt while the server already has the order. The second try has
// to replace the held order, now at 9.00, and saving it for good has to take it off the list.
test('an order that is held again after lost replies stands in the list once, and goes when it is saved', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const held = () => owner.call<any[]>('salesv2/pending/listOrders')
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await type(page, 0, 'goods_name', '手工费')
  await page.route('**/call/*', async (route) => {
    if (!route.request().postData()?.includes('pending/saveOrders')) return route.continue()
    // fetch lets the server do its work and abort then hides the reply, so the page sees a failed
    // connection although the order is held.
    await route.fetch()
    await route.abort()
  })
  await button(page, '挂单').tap()
  await expect(page.getByText('网络连接失败')).toBeVisible()
  expect(await held()).toHaveLength(1)

  await page.unroute('**/call/*')
  await type(page, 0, 'goods_price', '9')
  await page.keyboard.press('Enter')
  await button(page, '挂单').tap()
  await expect(page.getByText('挂单成功')).toBeVisible()
  expect(await held()).toMatchObject([{ data: { orders_total_money: 900 } }])
  // The form is free for the next customer.
  await expect(cell(page, 0, 'goods_name')).toHaveText('')
  // A tap puts the order on hold, a long press opens the list of those held.
  await hold(button(page, '挂单'))
  await page.locator('.pending-order').tap()
  await expect(cell(page, 0, 'goods_name')).toHaveText('手工费')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect.poll(held).toEqual([])
})

// The first save arrives but its reply is lost, so the page takes the order for unsaved while it
// is stored and then approved. Saving the changed price has to be stopped, also after a reload, so
// the draft must keep what ties it to that order.
test('who goes on with an order that a colleague has approved meanwhile is told each time that he takes it up', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const orders = async () => (await owner.call<{ data: any[] }>('salesv2/orders/listOrders')).data
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await type(page, 0, 'goods_name', '手工费')
  await type(page, 0, 'goods_price', '9')
  await page.keyboard.press('Enter')
  await page.route('**/call/*', async (route) => {
    if (!route.request().postData()?.includes('orders/saveOrders')) return route.continue()
    await route.fetch()
    await route.abort()
  })
  await button(page, '提交订单').tap()
  await expect(page.getByText('网络连接失败')).toBeVisible()
  await page.unroute('**/call/*')
  await owner.call('salesv2/orders/approvedOrders', { ordersId: (await orders())[0]._id })

  await type(page, 0, 'goods_price', '8')
  await page.keyboard.press('Enter')
  // The strings only name the two rounds. Each round declines the question, loads the page anew
  // and takes up the draft, so the second one runs on what the first left behind.
  for (const _ of ['at once', 'another day']) {
    await button(page, '提交订单').tap()
    await expect(page.getByText('该单据已由他人保存')).toBeVisible()
    await button(page, '取消').tap()
    await page.reload()
    await button(page, '确认').tap()
    await expect(cell(page, 0, 'goods_name')).toHaveText('手工费')
  }
  expect(await orders()).toHaveLength(1)
})

test('a purchase price that a member may not see stays empty when his order comes back', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '10', bid_price: '6' })
  const tableColumns = [...tableColumnPresets.salesOrdersTable, column('bid_price')]
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns, tableItems: ['goods_name', 'bid_price'] }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  // makeOwner serves here just to get an account, which then joins the first company with the
  // rights listed. For this member the purchase price of 6 must not appear, neither after the pick
  // nor from the draft.
  const { username } = await makeOwner(server)
  joinCompany(server, owner.company, username, ['all-wh', 'price', 'goods-query', 'sales-orders-create'])
  await openForm(page, server, username)
  await pick(page, '大米')
  await expect(cell(page, 0, 'goods_name')).toHaveText('大米')
  await expect(cell(page, 0, 'bid_price')).toHaveText('')
  await page.waitForTimeout(600)
  await page.reload()
  await button(page, '确认').tap()
  // The name is awaited first, since an empty price proves nothing until the draft is back.
  await expect(cell(page, 0, 'goods_name')).toHaveText('大米')
  await expect(cell(page, 0, 'bid_price')).toHaveText('')
})

// The formula doubles the amount: 3 × 9.00 × 2 = 54.00. Quantity and price are there first, but
// the line counts only with a name, and the total falls back to 0.00 once the three characters are
// deleted.
test('a line that gets its name last counts from then on, and no longer once the name is gone', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const double = {
    ...column('total_money'),
    valueFunc: 'comTotalMoneyFunc',
    valueArgs: '{goods_cnt} * {goods_price} * 2',
  }
  const tableColumns = [...tableColumnPresets.salesOrdersTable.filter(({ name }) => name !== 'total_money'), double]
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  await openForm(page, server, owner.username)
  const total = page.locator('.list-item', { hasText: '订单总额' })
  await type(page, 0, 'goods_cnt', '3')
  await type(page, 0, 'goods_price', '9')
  await type(page, 0, 'goods_name', '手工费')
  await page.keyboard.press('Enter')
  await expect(total).toContainText('¥54.00')
  await cell(page, 0, 'goods_name').tap()
  for (let letter = 0; letter < 3; letter++) await page.keyboard.press('Backspace')
  await expect(total).toContainText('¥0.00')
})

// The formula reads the very column that it fills, so it has to start from the untaxed amount each
// time: 10.00 × 1.13 = 11.30, and at 50 % 5.00 × 1.13 = 5.65. Taxing that result again would give
// 6.38.
test('a total with tax is taxed once when a discount is typed', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '10' })
  const taxed = { ...column('total_money'), valueFunc: 'comTotalMoneyFunc', valueArgs: '{total_money} * 1.13' }
  const others = tableColumnPresets.salesOrdersTable.filter(({ name }) => name !== 'total_money')
  const tableColumns = [...others, taxed, column('goods_rate')]
  const tableItems = ['goods_name', 'goods_cnt', 'goods_price', 'total_money', 'goods_rate']
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns, tableItems }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  await openForm(page, server, owner.username)
  await pick(page, '大米')
  await expect(cell(page, 0, 'total_money')).toHaveText('11.30')
  await type(page, 0, 'goods_rate', '50')
  await page.keyboard.press('Enter')
  await expect(cell(page, 0, 'total_money')).toHaveText('5.65')
})

// The quantity is left empty and the price holds just a point. Both have to go back to what they
// were, 2 and 9.90, so that the line still comes to 19.80 and is stored unchanged.
test('a quantity or price that is deleted on a card comes back instead of selling the line for nothing', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const data = { ...getThemeDefaults('salesOrdersForm'), tableMode: 'card' }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const line = { goods_name: '手工费', goods_cnt: 2, goods_price: 990, total_money: 1980 }
  const order = { orders_date: Date.now(), store_id, orders_goods: [line], orders_total_money: 1980 }
  const id = await owner.call('salesv2/orders/saveOrders', { data: order })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?id=${id}`)
  await page.locator('.order-cards').getByText('手工费').tap()
  const field = (label: string) => page.locator('.goods-edit .list-item', { hasText: label }).locator('input')
  await field('数量').tap()
  await page.keyboard.type('3')
  // The tap marks what stands in the field, so the 3 replaces the 2 and Backspace leaves nothing.
  await page.keyboard.press('Backspace')
  await field('单价').tap()
  await page.keyboard.type('.')
  await button(page, '保存').tap()
  await expect(page.getByText('单价“.”不是数字')).toBeVisible()
  await page.waitForTimeout(500)
  await button(page, '保存').tap()
  await expect(page.locator('.order-cards')).toContainText('19.80')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data: orders } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  expect(orders[0].orders_goods).toMatchObject([line])
})

// Three ways to miss a field are tried: a tap on the label, Enter across a field that can't be
// typed in, and a tap outside the fields. The name has to stay 大米 through all of them, and the
// quantity ends at 3, which makes 3 × 5.00 = 15.00.
test('what is typed on a card never ends in the name of its goods', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const data = { ...getThemeDefaults('salesOrdersForm'), tableMode: 'card' }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  const goods_id = await addGoods(owner, { name: '大米', price: '5' })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const line = { goods_id, goods_name: '大米', goods_unit: '个', goods_cnt: 1, goods_price: 500, total_money: 500 }
  const order = { orders_date: Date.now(), store_id, orders_goods: [line], orders_total_money: 500 }
  const id = await owner.call('salesv2/orders/saveOrders', { data: order })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?id=${id}`)
  await page.locator('.order-cards').getByText('大米').tap()
  const row = (label: string) => page.locator('.goods-edit .list-item', { hasText: label })
  // Quicker than the popup, and beside the field.
  await row('数量').getByText('数量').tap()
  await page.waitForTimeout(700)
  await page.keyboard.type('7')
  await expect(row('名称').locator('input')).toHaveValue('大米')
  // The unit of picked goods can't be typed: Enter leads past it.
  await row('名称').locator('input').press('Enter')
  await page.keyboard.press('ControlOrMeta+A')
  await page.keyboard.type('3')
  // Many tap beside it to put the keyboard away.
  await page.touchscreen.tap(195, 30)
  await button(page, '继续填写').tap()
  await button(page, '保存').tap()
  await expect(page.locator('.order-cards')).toContainText('15.00')
})

// With storagePrice the form goes by what this customer paid before. By the list a 箱 would cost 12
// × 5.00 = 60.00, but the stored order has it at 50.00.
test('a customer who buys by the crate gets his own price for it', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const units = [
    { unit: '瓶', scale: 1 },
    { unit: '箱', scale: 12, unit_desc: '(=12瓶)' },
  ]
  const goods_id = await addGoods(owner, { name: '啤酒', price: '5', unit_list: units })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const data = { ...getThemeDefaults('salesOrdersForm'), storagePrice: true }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  const line = { goods_id, goods_name: '啤酒', goods_unit: '箱', goods_cnt: 1, goods_price: 5000, total_money: 5000 }
  const order = { orders_date: Date.now(), store_id, orders_goods: [line], orders_total_money: 5000 }
  await owner.call('salesv2/orders/saveOrders', { data: order })

  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store_id}`)
  await button(page, '选商品').tap()
  await page.locator('.goods-item-control button').tap()
  await button(page, '箱(=12瓶)').tap()
  await button(page, '确认选择').tap()
  await button(page, '确定').tap()
  await expect(cell(page, 0, 'goods_price')).toHaveText('50.00')
})

test('another name typed over a picked article sends the article that is found for it, at its own price', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '豆沙', price: '10' })
  const goods_id = await addGoods(owner, { name: '豆油', price: '52.80' })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const tableColumns = [...tableColumnPresets.salesOrdersTable, column('goods_rate')]
  const tableItems = ['goods_name', 'goods_cnt', 'goods_price', 'total_money', 'goods_rate']
  const data = { ...getThemeDefaults('salesOrdersForm'), tableColumns, tableItems, storagePrice: true }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  const line = { goods_id, goods_name: '豆油', goods_unit: '个', goods_cnt: 1, goods_price: 5000, total_money: 5000 }
  const order = { orders_date: Date.now(), store_id, orders_goods: [line], orders_total_money: 5000 }
  await owner.call('salesv2/orders/saveOrders', { data: order })

  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store_id}`)
  await pick(page, '豆沙')
  await type(page, 0, 'goods_rate', '85')
  await page.keyboard.press('Enter')
  await expect(cell(page, 0, 'total_money')).toHaveText('8.50')
  await cell(page, 0, 'goods_name').tap()
  await page.waitForTimeout(200)
  await page.keyboard.press('ControlOrMeta+A')
  await page.keyboard.type('豆')
  await tapFound(page, '豆油')
  await expect(cell(page, 0, 'goods_name')).toHaveText('豆油')
  await expect(cell(page, 0, 'goods_rate')).toHaveText('94.7')
  await page.waitForTimeout(400) // the discount is worked out once the line has been left alone
  await expect(cell(page, 0, 'total_money')).toHaveText('50.00')
})

// The 3 typed right after the pick goes to the quantity and has to outlive the change of goods: 3
// × 38 = 114.00, where the first article made 3 × 178 = 534.00.
test('a picked article whose name is changed into that of another size can be replaced by it', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '糯米 25kg', price: '178' })
  await addGoods(owner, { name: '糯米 5kg', price: '38' })
  await openForm(page, server, owner.username)
  await pick(page, '25kg')
  await page.keyboard.type('3')
  await cell(page, 0, 'goods_name').tap()
  await page.waitForTimeout(200)
  // Backspace four times removes 25kg and keeps the space, so that 5kg completes the other name.
  for (const key of ['End', 'Backspace', 'Backspace', 'Backspace', 'Backspace']) await page.keyboard.press(key)
  await page.keyboard.type('5kg')
  await tapFound(page, '糯米 5kg')
  await expect(cell(page, 0, 'total_money')).toHaveText('114.00')
})

// The code of an article stands in goods_no, and typing there searches as the name does. Name and
// price both have to change to those of 6902, or the line would mix two articles.
test('another number typed over that of a picked article finds the article it belongs to', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '10', code: '6901' })
  await addGoods(owner, { name: '豆油', price: '52.80', code: '6902' })
  const data = { ...getThemeDefaults('salesOrdersForm'), tableItems: ['goods_name', 'goods_no', 'goods_price'] }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  await openForm(page, server, owner.username)
  await pick(page, '大米')
  await cell(page, 0, 'goods_no').tap()
  // The tap itself closes the list of what was found before.
  await page.waitForTimeout(200)
  await page.keyboard.press('Control+A')
  await page.keyboard.type('6902')
  await tapFound(page, '豆油')
  await expect(cell(page, 0, 'goods_name')).toHaveText('豆油')
  await expect(cell(page, 0, 'goods_price')).toHaveText('52.80')
})

// The line is first a gift of 豆油, then 围裙 is put in its place. While the reply about 围裙 is on its
// way 10 is typed as the price, which has to win over the listed 12. The mark belongs to the gift
// and has to go with it, as a gift would count as 0 and not as 10.00.
test('on a slow line a found article keeps the price typed meanwhile; on the line of a gift it is none', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, {
    name: '豆油',
    price: '30',
    unit_list: [
      { unit: '桶', scale: 1 },
      { unit: '箱', scale: 4 },
    ],
  })
  await addGoods(owner, { name: '围裙', price: '12' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await expect(button(page, '提交订单')).toBeEnabled()
  // insertText enters the name in one go. The wait for the button makes sure that tapFound meets
  // the results of this search and not of the one before.
  const find = async (name: string) => {
    await cell(page, 0, 'goods_name').tap()
    // The tap itself closes an open list a moment later.
    await page.waitForTimeout(200)
    await page.keyboard.press('Control+A')
    await page.keyboard.insertText(name)
    await page.locator('.goods-search').getByRole('button', { name }).waitFor()
  }
  await find('豆油')
  await tapFound(page)
  await button(page, '赠').tap()
  await button(page, '确认选择').tap()
  const mark = page.locator('.table-row').first().getByText('赠', { exact: true })
  await expect(mark).toBeVisible()

  await find('围裙')
  let answer = () => {}
  const late = new Promise<void>((resolve) => (answer = resolve))
  // With times set to 1 just the next request is held back, and that has to be the one sent by the
  // tap. It works because find has already waited for the search to be answered.
  await page.route('**/call/tessel', (route) => late.then(() => route.continue()), { times: 1 })
  await tapFound(page)
  await type(page, 0, 'goods_price', '10')
  await page.keyboard.press('Enter')
  answer()
  // 豆油 has no unit 个, so this shows that the held reply has arrived. Checked earlier, the typed
  // price could not have been overwritten yet.
  await expect(cell(page, 0, 'goods_unit')).toHaveText('个')
  await expect(cell(page, 0, 'total_money')).toHaveText('10.00')
  await expect(mark).toBeHidden()
})

// The form asks for the customer in the address when it opens. His reply is held until another one
// has been chosen, and must then not replace that choice.
test('a customer chosen while the one of the address is still on the way stays', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const first = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await owner.call('storev2/index/saveStore', { data: { name: '东门小店' } })
  await login(page, server, owner.username)
  let answer = () => {}
  const late = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/call/tessel', async (route) => {
    if (route.request().postData()?.includes('storev2/index/getStore')) await late
    await route.continue()
  })
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${first}`)
  await page.locator('.orders-form').getByText('选择', { exact: true }).tap()
  await page.getByText('东门小店').tap()
  const party = page.locator('.orders-form').getByText('东门小店')
  await expect(party).toBeVisible()
  // Listening starts before the reply is let go, as otherwise it could pass unnoticed.
  const answered = page.waitForResponse((reply) => !!reply.request().postData()?.includes('storev2/index/getStore'))
  answer()
  await (await answered).finished()
  await expect(button(page, '提交订单')).toBeEnabled()
  // The same check as before, but only now has the late reply been received, so an overwritten
  // choice would show.
  await expect(party).toBeVisible()
})

// Nothing is tapped in the list of results. The 6.00 shows that the article itself was taken, as a
// name that is merely typed brings no price.
test('a name that is confirmed with Enter still finds its article', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '香醋', price: '6' })
  await openForm(page, server, owner.username)
  await cell(page, 0, 'goods_name').tap()
  await page.waitForTimeout(200)
  await page.keyboard.type('香醋')
  await page.keyboard.press('Enter')
  await expect(cell(page, 0, 'goods_price')).toHaveText('6.00')
})

// Each call waits 600 ms and a key takes about 100 ms. After the Enter behind smm, six more keys
// reach the Enter behind nm in the next line, so a reply can come when the typing is already a
// line further. It has to find the line that asked.
test('lines that are typed faster than the line answers get their own goods each', async ({ page, server }) => {
  const owner = await makeOwner(server)
  for (const name of ['丝苗米', '糯米', '黑米']) await addGoods(owner, { name, price: '6' })
  await openForm(page, server, owner.username)
  await page.route('**/call/tessel', async (route) => {
    await new Promise((go) => setTimeout(go, 600))
    await route.continue()
  })
  await cell(page, 0, 'goods_name').tap()
  await page.waitForTimeout(200)
  // The goods are typed by the first letters of their pinyin, smm for 丝苗米. Enter leads from the
  // name to the quantity, then to the price and on to the next line.
  for (const key of [
    ...'smm',
    'Enter',
    '2',
    'Enter',
    'Enter',
    ...'nm',
    'Enter',
    '6',
    'Enter',
    'Enter',
    ...'hm',
    'Enter',
    '3',
  ])
    await page.keyboard.press(key, { delay: 100 })
  for (const [line, name, count] of [
    [0, '丝苗米', '2'],
    [1, '糯米', '6'],
    [2, '黑米', '3'],
  ] as const) {
    await expect(cell(page, line, 'goods_name')).toHaveText(name)
    // No Enter follows the last 3, so that quantity is left out of the comparison.
    if (line < 2) await expect(cell(page, line, 'goods_cnt')).toHaveText(count)
    await expect(cell(page, line, 'goods_price')).toHaveText('6.00')
  }
})

// Both names are typed before a unit has been chosen for either. The popup for 豆油 has to wait
// until the one for 香醋 is confirmed, and each choice has to go to the line that asked for it.
test('goods of several units that are typed quickly are asked about one after the other', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const unit_list = [
    { unit: '瓶', scale: 1 },
    { unit: '箱', scale: 24 },
  ]
  for (const name of ['香醋', '豆油']) await addGoods(owner, { name, price: '6', unit_list })
  await openForm(page, server, owner.username)
  await cell(page, 0, 'goods_name').tap()
  await page.waitForTimeout(200)
  for (const key of [...'xc', 'Enter', '2', 'Enter', 'Enter', ...'dy', 'Enter', '3']) await page.keyboard.press(key)
  for (const name of ['香醋', '豆油']) {
    await expect(page.locator('.sku-popup').getByRole('heading', { name })).toBeVisible()
    await button(page, '确认选择').tap()
  }
  for (const [line, name] of ['香醋', '豆油'].entries()) {
    await expect(cell(page, line, 'goods_name')).toHaveText(name)
    await expect(cell(page, line, 'goods_price')).toHaveText('6.00')
  }
})

// The discount rate of 8 turns 5.00 into 4.00. The line whose price was set to 0 by hand is left
// alone by the update, so the order comes to 400 cents.
test('who is chosen last pays his own prices, gifts stay free, and nothing is saved before that is answered', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '5' })
  await addGoods(owner, { name: '醋', price: '3' })
  await owner.call('storev2/index/saveStore', { data: { name: '惠民超市', sale_grade: 9, sale_discount_rate: 8 } })
  await openForm(page, server, owner.username)
  await pick(page, '大米')
  await pick(page, '醋')
  await type(page, 1, 'goods_price', '0')
  await page.keyboard.press('Enter')
  let answer = () => {}
  const late = new Promise<void>((resolve) => (answer = resolve))
  // Set up after the goods have been picked, so that their own requests are not held back.
  await page.route('**/call/tessel', async (route) => {
    if (route.request().postData()?.includes('goodsv2/index/getGoods')) await late
    await route.continue()
  })
  await page.locator('.orders-form').getByText('选择', { exact: true }).tap()
  await page.getByText('惠民超市').tap()
  // Tapped while the new prices are still missing. The save has to wait for the reply and for the
  // answer to 更新单价, or the order would be stored at 5.00.
  await button(page, '提交订单').tap()
  answer()
  await button(page, '更新单价').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data } = await owner.call<{ data: any[] }>('salesv2/orders/listOrders')
  expect(data[0]).toMatchObject({
    orders_total_money: 400,
    orders_goods: [{ goods_price: 400 }, { goods_price: 0, total_money: 0 }],
  })
})

// Taking 99 off an order of 5.00 is refused. The line is then removed, and the removal has to
// reach the draft as well: an empty form is no unfinished order and must not be offered after the
// reload.
test('no more is let off than is asked for, and lines that were taken out do not come back', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '大米', price: '5' })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await pick(page, '大米')
  await page.getByPlaceholder('填写整单优惠金额').fill('99')
  await button(page, '提交订单').tap()
  await expect(page.getByText('“整单优惠”不能大于订单金额，请检查')).toBeVisible()
  await page.getByLabel('移除第1行').tap()
  await button(page, '确认').tap()
  await expect(cell(page, 0, 'goods_name')).toHaveText('')
  // The draft is written with a delay, and a reload before that could bring back the older one.
  await page.waitForTimeout(600)
  await page.reload()
  await expect(button(page, '提交订单')).toBeEnabled()
  // A question that is yet to come would pass as hidden, so the time at which it is offered has to
  // go by first.
  await page.waitForTimeout(500)
  await expect(page.getByText('还未提交')).toBeHidden()
})
