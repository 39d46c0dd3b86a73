import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, test } from './app.ts'
import { centre } from './touch.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true })
const cell = (page: Page, row: number, column: string) =>
  page.locator('.table-row').nth(row).locator(`[data-column="${column}"]`)
const type = async (page: Page, row: number, column: string, text: string) => {
  await cell(page, row, column).tap()
  await page.keyboard.type(text)
}
/** What has been typed is kept once nobody types any more. */
const KEPT = 600

test('an unfinished order that cannot be held stays a draft, and one that is held late leaves the next one its own', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const [first, next] = await Promise.all(
    ['阿坤饭店', '老何餐馆'].map((name) => owner.call('storev2/index/saveStore', { data: { name } })),
  )
  await login(page, server, owner.username)
  const enter = async (store: unknown, name: string) => {
    await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
    const question = page.getByText('“阿坤饭店”的订单还未提交')
    if (store === next) {
      await expect(question).toBeVisible()
      await button(page, '取消').tap()
    }
    await type(page, 0, 'goods_name', name)
    await type(page, 0, 'goods_price', '9')
    await page.waitForTimeout(KEPT)
  }
  await enter(first, '手工费')
  await page.goBack()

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
  await expect(button(page, '提交订单')).toHaveCount(0)
  await enter(next, '包装费')
  answer()
  const held = () => owner.call<any[]>('salesv2/pending/listOrders')
  await expect.poll(held).toMatchObject([{ data: { orders_goods: [{ goods_name: '手工费' }] } }])
  await page.reload()
  await expect(page.getByText('“老何餐馆”的订单还未提交')).toBeVisible()
  await button(page, '确认').tap()
  await expect(cell(page, 0, 'goods_name')).toHaveText('包装费')
})

test('the next tap after an order was held, or a customer chosen, counts in the same place too', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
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
  await page.touchscreen.tap(party.x, searchY)
  await page.keyboard.type('fd')
  await expect(search).toHaveValue('fd')
  await page.waitForTimeout(1000)
  await page.touchscreen.tap(x, y)
  await expect(search).toBeHidden()
  await page.waitForTimeout(250)
  await page.touchscreen.tap(x, y)
  await page.keyboard.press('Control+A')
  await page.keyboard.type('包装费')
  await page.keyboard.press('Enter')
  await expect(cell(page, 0, 'goods_name')).toHaveText('包装费')
})
