/*
 * Measures how long a sales order takes to become a picture, first on a phone and then straight at
 * the backend. A saved order of twenty lines is opened in a slowed-down browser, where the picture
 * button is tapped twelve times. The same order is then formatted and built into a board here, and
 * posted twenty times at once while a second loop keeps timing an unrelated request.
 */
import type { Caller } from '../../backend/caller.ts'
import { PAINTER_TEMPLATES } from '../../backend/shared.ts'
import { ordersDataFormatter } from '../../src/paper/document.ts'
import { openPhone, slowDown, untilPainted } from './browser.ts'
import { goodsData } from './goods.ts'
import { report } from './measure.ts'

const LINES = 20
const AT_ONCE = 20

async function makeOrder(owner: Caller): Promise<string> {
  const store_id = await owner.call<string>('storev2/index/saveStore', { data: { name: '图片客户' } })
  const goods_id = await owner.call<string>('goodsv2/index/saveGoods', { goodsId: '', data: goodsData(1, []) })
  const orders_goods = Array.from({ length: LINES }, (_, place) => ({
    ...{ goods_id, goods_name: `农夫山泉饮用天然水 ${place}`, goods_unit: '个' },
    ...{ goods_cnt: 12, goods_price: 200, total_money: 2400 },
  }))
  const data = { orders_date: Date.now(), store_id, orders_goods, orders_total_money: 2400 * LINES }
  return owner.call('salesv2/orders/saveOrders', { ordersId: '', data })
}

/** How soon an order is a picture, and what others feel while the backend draws many. */
export async function benchPictures(address: string, owner: Caller, username: string): Promise<void> {
  const ordersId = await makeOrder(owner)
  const { browser, page } = await openPhone(address, username)
  // Changing only the hash moves the running app to the order without loading the page again.
  await page.evaluate((id) => (window.location.hash = `/pages_sales/orders/orders-detail?id=${id}`), ordersId)
  const button = page.locator('.page:not(.is-covered)').getByRole('button', { name: '生图' })
  await button.waitFor()
  await slowDown(page, 4)
  const times: number[] = []
  for (let run = 0; run < 12; run++) {
    await page.waitForTimeout(500)
    // An img element can exist before its data does; `naturalWidth` stays 0 until the picture has
    // loaded, so the time includes that.
    times.push(await untilPainted(page, () => button.tap(), `document.querySelector('.picture img')?.naturalWidth > 0`))
    await page.goBack()
  }
  report(`从点击“生图”到图片画好（${LINES} 行，CPU 放慢 4 倍）`, times)
  await browser.close()

  const view = await owner.call('salesv2/orders/getOrdersView', { ordersId })
  const data = ordersDataFormatter.formatOrders('sales', view)
  const { data: boardData } = PAINTER_TEMPLATES.default!.build(data, { themeData: data.themeSet })
  const body = JSON.stringify({ boardData })
  const draw = () => fetch(`${address}/api/paint/build`, { method: 'POST', body })
  await draw() // the typefaces are read once
  const start = performance.now()
  // Counts the pictures still being drawn; the loop below samples other requests until it reaches
  // 0.
  let left = AT_ONCE
  const drawing = Array.from({ length: AT_ONCE }, async () => {
    const { status } = await draw()
    if (status !== 200) throw new Error(`picture: ${status}`)
    left--
  })
  const others: number[] = []
  while (left) {
    const asked = performance.now()
    await fetch(`${address}/call/tessel`, { method: 'POST', body: JSON.stringify({ action: 'app/mp/home' }) })
    others.push(performance.now() - asked)
    // One probe at a time, with 5 ms between them, adds little load of its own to what is
    // measured.
    await new Promise((go) => setTimeout(go, 5))
  }
  await Promise.all(drawing)
  console.info(`后台同时生成 ${AT_ONCE} 张图片：${Math.round(performance.now() - start)} ms`)
  report('其间其他请求的回复', others)
}
