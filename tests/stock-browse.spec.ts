/*
 * Follows one kind of goods through the stock pages: 30 bottles are booked in through the server,
 * then looked up, recounted, repriced and restored in the browser. The steps build on each other,
 * because each expected number comes from the one before.
 */
import type { Page } from '@playwright/test'
import { form } from '../backend/shopTesting.ts'
import { expect, login, makeOwner, openPage, shown, test } from './app.ts'
import { addGoods } from './goods.ts'

/**
 * Sheets can lie on one another; the last visible one is taken as the top.
 */
const sheet = (page: Page) => page.locator('.au-popup:visible').last()
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })

test('what lies where is found from the hub, counted anew, priced by the box, and taken back by its order', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const unit_list = [
    { unit: '瓶', scale: 1 },
    { unit: '箱', scale: 12 },
  ]
  const water = await addGoods(owner, { name: '矿泉水', price: '10', bid_price: '6', unit_list, cratePrice: '120' })
  const [{ _id: warehouse_id }] = await owner.call('stockv2/warehouse/list')
  const { orders_goods } = form([{ goods: water, count: 30, price: 6 }], {})
  const data = { orders_date: Date.now(), stk_type: 9, warehouse_id, orders_goods }
  await owner.call('stockv2/orders/intoOrders', { data })

  await login(page, server, owner.username)
  await openPage(page, '/pages_manage/stock-index')
  // 30 bottles at a cost of 6 are worth 180.00. By the box that is 2 boxes and 6 bottles, at 12 ×
  // 6 = 72.00 a box.
  await expect(shown(page).locator('.stats-card').first()).toContainText('180.00')
  await button(page, '商品库存').tap()
  const card = shown(page).locator('.stock-card')
  await expect(card).toContainText('30瓶')
  await card.getByRole('button', { name: '切换单位' }).tap()
  await expect(card).toContainText('2箱6瓶')
  await expect(card).toContainText('72.00/箱')
  await card.locator('h3').tap()

  await button(page, '改库量').tap()
  const [crates, pieces] = ['箱', '瓶'].map((name) => sheet(page).getByRole('textbox', { name }))
  await expect(pieces!).toHaveValue('6')
  // With 2 boxes standing, 13 bottles make 37, which is carried over as 3 boxes and 1 bottle.
  await pieces!.fill('13')
  await pieces!.press('Enter')
  await expect(crates!).toHaveValue('3')
  await expect(pieces!).toHaveValue('1')
  // What is deleted counts 0; a field that was only looked into keeps its number.
  await pieces!.tap()
  await pieces!.press('Backspace')
  await crates!.tap()
  await expect(pieces!).toHaveValue('')
  await pieces!.fill('1')
  await expect(crates!).toHaveValue('3')
  await crates!.fill('2')
  // At once, before the fields have come to rest.
  await sheet(page).getByRole('button', { name: '保存提交' }).tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  await sheet(page).getByRole('button', { name: '取消' }).tap()
  await sheet(page).getByRole('button', { name: '关闭' }).tap()
  // 2 boxes and 1 bottle are 25.
  await expect(card).toContainText('25瓶')

  await card.getByRole('button', { name: '切换单位' }).tap()
  await button(page, '改成本价').tap()
  await expect(sheet(page)).toContainText('调整成本价(单位：箱)')
  await sheet(page).getByPlaceholder('请填写成本价').fill('10')
  await sheet(page).getByRole('button', { name: '确认' }).tap()
  // The cost was given for a box: 25 × 10 / 12 = 20.83.
  await expect(card).toContainText('合计 20.83')

  await shown(page).getByRole('tab', { name: '流水记录' }).tap()
  // The recount from 30 to 25 is the second row. Cancelling that document brings the 5 bottles
  // back.
  await expect(shown(page).locator('.flow-row').nth(1)).toContainText('-5瓶')
  await shown(page).locator('.flow-row').nth(1).tap()
  await button(page, '作废单据').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(card).toContainText('30瓶')
  const detail = await owner.call('stockv2/goods/getGoodsDetail', { goodsId: water })
  expect(detail.stock_num).toBe(30)
})
