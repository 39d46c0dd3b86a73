/*
 * Takes one sales order from approval to payment and checks what its page shows at each stage. The
 * order is saved and approved through server calls, the owner's page adds a parcel and marks it as
 * sent, a second browser context signs for it, and the owner's page is then loaded again to show
 * the signature and the money. Each stage builds on the one before, and the row of reached steps
 * is compared along the way.
 */
import type { Page } from '@playwright/test'
import { form } from '../backend/shopTesting.ts'
import { expect, login, makeOwner, openPage, shown, test } from './app.ts'
import { addGoods } from './goods.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true })
const steps = (page: Page) => shown(page).locator('.is-reached')

test('an order is sent off, opened by its link without a login, signed there, and read with its money', async ({
  page,
  server,
  browser,
}) => {
  test.setTimeout(90_000)
  const owner = await makeOwner(server)
  const goods = await addGoods(owner, { name: '大米', price: '52.80' })
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const data = form([{ goods, count: 20, price: 52.8, unit: '个' }], { store_id }, { create_remark: '老赖' })
  const id = await owner.call('salesv2/orders/saveOrders', { data })
  await owner.call('salesv2/orders/approvedOrders', { ordersId: id })

  await login(page, server, owner.username)
  await openPage(page, `/pages_sales/orders/orders-detail?id=${id}`)
  await expect(shown(page).locator('.page-bar')).toContainText('惠民超市-销售单-XSD')
  await expect(steps(page)).toHaveText(['下单', '审核'])
  await expect(shown(page)).toContainText('老赖')

  await button(page, '更多').tap()
  await button(page, '添加物流/快递单').tap()
  const parcel = page.locator('.au-popup', { hasText: '添加新快递单' })
  // The number alone makes the form name a company; the taps that follow replace it by hand.
  await parcel.getByPlaceholder('填写快递单号').fill('JT5123456789012')
  await expect(parcel).toContainText('极兔速递')
  await page.getByText('请选择').tap()
  await page.getByText('申通快递').tap()
  await button(page, '保存提交').tap()
  // Opened again, the parcel keeps the company that was chosen by hand.
  await shown(page).locator('.ui-card').getByRole('button', { name: '更多' }).tap()
  await button(page, '修 改').tap()
  await expect(parcel).toContainText('申通快递')
  await button(page, '关闭').tap()
  await button(page, '标记为已发货').tap()
  await expect(shown(page)).toContainText('待签收')
  await expect(button(page, '标记为已发货')).toBeDisabled()
  await button(page, '返回').tap()
  await expect(steps(page)).toHaveText(['下单', '审核', '出库', '发货'])

  // A context of its own shares no cookies or storage with the owner's page, so this visitor is
  // not logged in.
  const customer = await (await browser.newContext({ hasTouch: true, isMobile: true })).newPage()
  await customer.goto(`${server.address}/app/#/pages_sales/orders/orders-detail?share=true&id=${id}`)
  await expect(steps(customer)).toHaveText(['下单', '发货'])
  // An empty page would pass this too, so it comes after the steps have been found.
  await expect(customer.locator('body')).not.toContainText(/老赖|收款结算|查看出库单/)
  await button(customer, '点击签收').tap()
  // Until the board has risen, the pen would miss it.
  await customer.locator('canvas').hover()
  const { x, y } = (await customer.locator('canvas').boundingBox())!
  await customer.mouse.move(x + 40, y + 40)
  await customer.mouse.down()
  await customer.mouse.move(x + 140, y + 90, { steps: 5 })
  await customer.mouse.up()
  await button(customer, '完成').tap()
  await button(customer, '确认签收').tap()
  await expect(customer.getByAltText('客户签名')).toBeVisible()
  await expect(steps(customer)).toHaveText(['下单', '发货', '签收'])
  await customer.context().close()

  // The receipt counts in cents: 100_000 is the 1000.00 read below, a part of the order's 20 ×
  // 52.80 = 1056.00. It is tied to the order through orders_list and approved before the page is
  // loaded again.
  const receipt = await owner.call('finance/receipt/createOrders', {
    data: {
      orders_no: 'SKD20270101120000',
      orders_date: Date.now(),
      settle_type: 10,
      biz_type: 1,
      biz_id: store_id,
      account_id: '12',
      orders_list: [{ orders_id: id }],
      actual_money: 100_000,
    },
  })
  await owner.call('finance/receipt/approvedOrders', { ordersId: receipt })
  await page.reload()
  await expect(page.getByAltText('客户签名')).toBeVisible()
  await page.getByText('查看结算单').tap()
  await expect(page.locator('.au-popup:visible')).toContainText(/SKD20270101120000.*收款金额1000.00/s)
})
