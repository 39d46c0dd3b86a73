/*
 * Checks purchasing from the buyer's side of the screen and, where the screen cannot tell, in the
 * stock behind it. The first test takes one order through delivery, return, resale and payment and
 * recomputes the supplier's statement, on the page and in the downloaded sheet. The others take up
 * a form left too early, a buyer without sight of purchase prices, and prices corrected after
 * approval. What a test is not about is set up by server calls, and the rest is tapped in as a
 * user would.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { readSheet } from 'read-excel-file/node'
import { form } from '../backend/shopTesting.ts'
import { RolePresets } from '../src/common/permissions.ts'
import { expect, joinCompany, login, makeOwner, openPage, shown, test } from './app.ts'
import { addGoods } from './goods.ts'
import { cell, enter } from './table.ts'

/**
 * The scale counts bottles, so prices per bottle grow with it: bought at 1.25 and sold at 2, a box
 * of 24 costs 30.00 and sells for 48.00.
 */
const UNITS = [
  { unit: '瓶', scale: 1 },
  { unit: '箱', scale: 24, unit_desc: '(=24瓶)' },
]
/**
 * Buttons that are in the document but not visible are left out, so a name need only be unique
 * among what can be seen.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true })
/**
 * With several popups open, the last in the document is taken.
 */
const sheet = (page: Page) => page.locator('.au-popup:visible').last()
/** Opens what a card keeps behind its three dots. */
async function choose(page: Page, entry: string): Promise<void> {
  await button(page, '更多操作').first().tap()
  await sheet(page).getByText(entry, { exact: true }).tap()
}
/** Pays or receives what the open form asks for, and has it count. */
async function settle(page: Page, field: string, amount: string): Promise<void> {
  // The amount is filled in only after the form shows what is outstanding.
  await expect(shown(page).getByText('待结金额')).toBeVisible()
  await shown(page).getByLabel(field).fill(amount)
  await button(page, '确认提交').tap()
  await button(page, '审核').tap()
  await button(page, '确认').tap()
  await expect(shown(page).getByText('已审核', { exact: true }).last()).toBeVisible()
}

test('goods of a new supplier come in twice, go back in part, are sold on and paid; his statement is right in every cell', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '矿泉水', price: '2', bid_price: '1.25', unit_list: UNITS })
  await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await login(page, server, owner.username)

  await openPage(page, '/pages_purchase/supplier/supplier-list')
  await button(page, '添加供应商').tap()
  await shown(page).getByLabel('名 称').fill('丰收饮料厂')
  await button(page, '保存提交').tap()
  await button(page, '更多').tap()
  await sheet(page).getByText('进货开单').tap()

  // Ten boxes at 30.00, less 8.80.
  await button(page, '选商品').tap()
  await sheet(page).locator('.goods-item-control button').tap()
  await button(page, '箱(=24瓶)').tap()
  await button(page, '确认选择').tap()
  await button(page, '确定').tap()
  await enter(page, 0, 'goods_cnt', '10')
  await page.getByPlaceholder('填写整单优惠金额').fill('8.8')
  // A double tap must save one order; a second would add a row to the statement checked at the
  // end.
  await button(page, '提交订单').dblclick()

  await button(page, '审核').tap()
  await button(page, '入库').tap()
  await sheet(page).getByText('部份入库').tap()
  // Half a box is below the smallest amount, so the form stays open and takes the corrected 4.
  await cell(page, 0, 'goods_cnt').tap()
  await page.keyboard.type('0.5')
  await button(page, '保存提交').tap()
  await expect(page.getByText('不能低于最小值1')).toBeVisible()
  await enter(page, 0, 'goods_cnt', '4')
  await button(page, '保存提交').tap()
  // Whoever takes in the rest at one tap counts the boxes by this.
  await expect(shown(page)).toContainText('待入库 ×6 箱')
  await button(page, '入库').tap()
  // There is one warehouse only.
  await sheet(page).getByText('全部入库').tap()
  await expect(shown(page).getByText('已入库')).toBeVisible()

  await choose(page, '退 货')
  // Ten boxes were bought, so an eleventh cannot go back.
  await enter(page, 0, 'goods_cnt', '11')
  await expect(page.getByText('不能超过最大值10')).toBeVisible()
  // Three of ten boxes carry three tenths of the reduction: 90.00 less 2.64 makes 87.36, the sum
  // that the statement shows for the return.
  await enter(page, 0, 'goods_cnt', '3')
  await button(page, '提交订单').tap()
  await button(page, '审核').tap()
  await choose(page, '结 算')
  await sheet(page).getByText('收款结算').tap()
  // Only part of the 87.36 comes back in money; the rest goes on lowering what is owed to the
  // supplier.
  await settle(page, '收款金额', '20.5')
  await button(page, '返回').tap()
  await expect(shown(page)).toContainText('已退款 20.50')

  await openPage(page, '/pages_purchase/orders/orders-list')
  await choose(page, '转销售')
  await button(page, '确认').tap()
  await shown(page).getByText('请选择销售的客户').tap()
  await shown(page).getByText('惠民超市').tap()
  // Ten boxes at what he pays for them, not at what they were bought for.
  await expect(cell(page, 0, 'total_money')).toHaveText('480.00')
  await button(page, '提交订单').tap()
  await expect(shown(page).getByText('惠民超市')).toBeVisible()

  await openPage(page, '/pages_purchase/orders/orders-list')
  await choose(page, '付 款')
  await sheet(page).getByText('付款结算').tap()
  await settle(page, '付款金额', '100')

  await openPage(page, '/pages_purchase/supplier/supplier-list')
  await button(page, '更多').tap()
  await sheet(page).getByText('对账单').tap()
  await expect(shown(page).getByText('退款单 (1)')).toBeVisible()
  const labels = await shown(page).locator('.stats-card dl dt').allTextContents()
  const amounts = await shown(page).locator('.stats-card dl dd').allTextContents()
  const owed = await shown(page).locator('.stats-card-value').textContent()
  // The order is 300.00 less 8.80, so 291.20, and the return is 87.36. Payments count net: 100.00
  // paid less 20.50 received makes 79.50. What remains owed is 291.20 − 87.36 − 79.50 = 124.34.
  expect([...amounts, owed!.trim()].map(Number)).toEqual([0, 291.2, 87.36, 79.5, 124.34])

  // The wait begins before the tap, since a download that starts at once would otherwise be
  // missed.
  const downloading = page.waitForEvent('download')
  await button(page, '下载账单').tap()
  const file = await downloading
  expect(file.suggestedFilename()).toContain('丰收饮料厂')
  const rows = await readSheet(await readFile(await file.path()))
  // The sheet must repeat the card of the page, label by label, with the debt in the row after it.
  // The page gives texts and the sheet numbers, hence the conversion.
  expect(rows.slice(3, 8).map(([label, amount]) => [label, amount])).toEqual([
    ...labels.map((label, place) => [label, Number(amounts[place])]),
    ['应付欠款', Number(owed)],
  ])
  // Of each entry the kind, the change and the running balance are compared. Each balance is the
  // one before plus the change: 291.20 − 87.36 = 203.84, then + 20.50 = 224.34, then − 100.00 =
  // 124.34.
  expect(rows.slice(10).map(([, kind, , change, , balance]) => [kind, change, balance])).toEqual([
    ['购货单', 291.2, 291.2],
    // With its share of what the order was reduced by.
    ['购退单', -87.36, 203.84],
    ['收款单', 20.5, 224.34],
    ['付款单', -100, 124.34],
  ])
})

test('a supplier whose form was left while he was being saved stands in the list', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_purchase/supplier/supplier-list')
  await button(page, '添加供应商').tap()
  await shown(page).getByLabel('名 称').fill('丰收饮料厂')
  // Holds back only the call that saves the supplier, for a second and a half, so that the form is
  // left before the answer comes. Other calls pass at once.
  await page.route('**/call/**', async (route) => {
    if (route.request().postData()?.includes('saveSupplier')) await page.waitForTimeout(1500)
    await route.continue()
  })
  await button(page, '保存提交').tap()
  await page.goBack()
  // The empty list has to be seen first: it shows that the page was back before the supplier was
  // saved. He must then appear without a reload.
  await expect(shown(page).getByText('暂无数据')).toBeVisible()
  await expect(shown(page).getByText('丰收饮料厂')).toBeVisible()
})

test('a buyer who may not see purchase prices enters what the supplier asks, and orders nothing for 0.00', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '豆油', price: '30', bid_price: '20' })
  const supplier = await owner.call('supplierv2/index/saveSupplier', { data: { name: '油厂' } })
  // Only the name of this second user is needed; he is put into the first owner's company as a
  // buyer.
  const { username } = await makeOwner(server)
  // The extra right is put last, so it follows a comma in the stored list, and the update below
  // cuts it out together with that comma. The login comes in between, while he still has it.
  joinCompany(server, owner.company, username, [...RolePresets.purchase.codes, 'bid-price'])
  await login(page, server, username)
  // His phone still takes him for somebody who may see them.
  server.db.run(`update member set grants = replace(grants, ',"bid-price"', '') where company = :company`, {
    company: owner.company,
  })
  await openPage(page, `/pages_purchase/orders/orders-create?supplierId=${supplier}`)
  await button(page, '选商品').tap()
  await page.locator('.goods-item', { hasText: '豆油' }).getByRole('button', { name: '添加' }).tap()
  await button(page, '确定').tap()
  // The price stays empty. Neither the hidden 20 nor a zero may stand there, as a zero could be
  // submitted unnoticed.
  await expect(cell(page, 0, 'goods_price')).toHaveText('')
  await button(page, '提交订单').tap()
  await expect(page.getByText('#1行：请填写价格')).toBeVisible()
  await enter(page, 0, 'goods_price', '19')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
})

test('a price that is put right moves nothing of a purchase that has come in in part', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const noodles = await addGoods(owner, { name: '干拌面', price: '10', bid_price: '6' })
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '面厂' } })
  const [{ _id: warehouse_id }] = await owner.call('stockv2/warehouse/list')
  // Borrows form() for its goods lines alone, since a delivery lists its goods in the same shape
  // as an order.
  const lines = (count: number) => form([{ goods: noodles, count, price: 6, unit: '个' }], {}).orders_goods
  const data = form([{ goods: noodles, count: 10, price: 6, unit: '个' }], { supplier_id })
  const ordersId = await owner.call('purchasev2/orders/saveOrders', { ordersId: '', data })
  await owner.call('purchasev2/orders/approvedOrders', { ordersId })
  const part = {
    orders_date: Date.now(),
    stk_type: 2,
    warehouse_id,
    rel_orders_type: 'purchase',
    rel_orders_id: ordersId,
  }
  // Four of the ten ordered come in, booked against the purchase by its id.
  await owner.call('stockv2/orders/intoOrders', { data: { ...part, orders_goods: lines(4) } })
  const stock = async () => (await owner.call('stockv2/goods/getGoodsDetail', { goodsId: noodles })).stock_num
  expect(await stock()).toBe(4)

  await login(page, server, owner.username)
  await openPage(page, `/pages_purchase/orders/orders-create?id=${ordersId}`)
  await enter(page, 0, 'goods_price', '5')
  await button(page, '提交订单').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  // Saving the new price goes through an order that is already approved and partly delivered. The
  // four in stock may be neither taken back nor booked again.
  expect(await stock()).toBe(4)
})

test('goods that wait in an open form come in at the price that was put right meanwhile', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const noodles = await addGoods(owner, { name: '刀削面', price: '40', bid_price: '23' })
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '面厂' } })
  // An empty id creates the order and a known one overwrites it. Just the price of the first line
  // differs between calls; the second line keeps 20.
  const save = (ordersId: string, price: number, more = {}): Promise<string> => {
    const lines = [
      { goods: noodles, count: 10, price, unit: '个' },
      { goods: noodles, count: 2, price: 20, unit: '个' },
    ]
    return owner.call('purchasev2/orders/saveOrders', { ordersId, data: form(lines, { supplier_id }, more) })
  }
  const ordersId = await save('', 23)
  await owner.call('purchasev2/orders/approvedOrders', { ordersId })
  await login(page, server, owner.username)
  await openPage(page, `/pages_stock/orders/orders-into?ordersId=${ordersId}&ordersType=purchase`)
  // The sum of 10 × 23 shows that the form has loaded the old price before it is changed behind
  // its back.
  await expect(cell(page, 0, 'total_money')).toHaveText('230.00')
  const { update_time } = await owner.call<{ update_time: number }>('purchasev2/orders/getOrders', { ordersId })
  // The change carries the order's latest update_time, read just before, as a save from an
  // up-to-date form would.
  await save(ordersId, 24, { update_time })
  await enter(page, 1, 'goods_cnt', '1')
  await button(page, '保存提交').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const stock = server.db.all('select quantity, value from stock where goods = :noodles', { noodles })
  // Quantity and value are stored in thousandths. Ten at the new 24 and one at 20 make 260, so
  // 260_000; with the price that the open form had loaded it would be 250_000.
  expect(stock).toEqual([{ quantity: 11_000, value: 260_000 }])
})
