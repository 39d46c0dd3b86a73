/*
 * Walks one sales order through its whole life in the list by tapping its card, while the server
 * is changed behind the open page. Two orders are saved by direct calls first; the test then
 * follows the first card from approval to completion, back one step, through a late fee, and
 * narrows the list to the other order to void and delete it. The small helpers build locators that
 * are looked up anew at each use, so the steps depend on their order and on which card stands
 * first.
 */
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, shown, test } from './app.ts'
import { form } from '../backend/shopTesting.ts'

const cards = (page: Page) => shown(page).locator('main .orders-box')
const sheet = (page: Page, text: string) => page.locator('.au-popup:visible').getByText(text, { exact: true })
async function more(page: Page, text: string) {
  await cards(page).first().getByRole('button', { name: '更多操作' }).tap()
  await sheet(page, text).tap()
}

test('an order goes its whole way from the list, one step back, and gets a fee afterwards', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '王老板' } })
  const other = await owner.call('storev2/index/saveStore', { data: { name: '李记' } })
  // With a count of 2, a price of 10 makes an order of 20.00. Fee values are in hundredths
  // instead: 100 stands for 1.00.
  const save = (party: string, price: number) =>
    owner.call('salesv2/orders/saveOrders', {
      data: form([{ goods: '', count: 2, price }], { store_id: party }),
    })
  await save(other, 5)
  const ordersId = await save(store_id, 10)
  await login(page, server, owner.username)
  await openPage(page, '/pages_sales/orders/orders-list')
  await expect(cards(page)).toHaveCount(2)
  // This is a query, not a fixed element. It means the 王老板 order until the filter below leaves the
  // 李记 order as the first card.
  const card = cards(page).first()
  const button = (name: string) => card.getByRole('button', { name, exact: true })

  await shown(page).getByRole('tab', { name: '待审核' }).tap()
  await button('审核').tap()
  // Words without goods have no stock to wait for.
  await expect(card).toContainText('待发货')
  await button('发货').tap()
  await sheet(page, '标记发货完成').tap()
  await expect(card).toContainText('待签收')
  await button('完成').tap()
  await expect(card).toContainText('已完成')
  await more(page, '撤 销')
  await sheet(page, '撤销完成').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(card).toContainText('待签收')

  // The open list does not know what a colleague has added, and that the customer has signed.
  const items = [{ name: '搬运费', value: 100 }]
  await owner.call('salesv2/orders/updateOrders', { ordersId, upDatas: [{ type: 'fee', items, totalAmt: 100 }] })
  // The signature goes straight into the database, both as column and inside the JSON, so the open
  // page gets no word of it.
  const signed = `update trade set signed = 1, data = json_set(data, '$.signature_time', 1) where id = :ordersId`
  server.db.run(signed, { ordersId })
  await more(page, '补充资料')
  await sheet(page, '其他费用').tap()
  // Nothing was entered that could be lost.
  await sheet(page, '取消').tap()
  await expect(sheet(page, '其他费用')).toHaveCount(0)
  await more(page, '补充资料')
  await sheet(page, '其他费用').tap()
  await page.getByRole('button', { name: '添加其他费用' }).tap()
  await sheet(page, '确认提交').tap()
  await expect(page.getByText('请填写其他费用信息')).toBeVisible()
  // The colleague's fee fills a row of its own, so the new one has to go into the last.
  await page.getByPlaceholder('填写费用项').last().fill('运费')
  await page.getByPlaceholder('填写费用金额').last().fill('2.5')
  await sheet(page, '确认提交').tap()
  await expect(page.getByRole('alertdialog')).toContainText('重新签收')
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
  // 20.00 for the goods, 1.00 from the colleague and 2.50 typed here make 23.50. A sum of 22.50
  // would mean that the stale list had overwritten the colleague's fee.
  await expect(card).toContainText('23.50')

  await shown(page).getByRole('button', { name: '筛选' }).tap()
  await page.locator('.au-popup:visible').getByPlaceholder('输入单号/客户/备注查询').fill('李记')
  await sheet(page, '确 认').tap()
  await expect(cards(page)).toHaveCount(1)
  // The same menu entry asks a different question each time: the first removal voids the order and
  // keeps its card, the second takes it out of the list.
  const remove = async (question: string) => {
    await more(page, '删 除')
    await expect(page.getByRole('alertdialog')).toContainText(question)
    await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
  }
  await remove('单据将作废')
  await expect(card).toContainText('已废弃')
  await remove('删除后无法恢复')
  await expect(shown(page).getByText('暂无订单数据')).toBeVisible()
})
