/*
 * Saves an order of 200 lines, opens it in a slowed browser and measures typing and scrolling in
 * it. Each typing run presses two keys in one cell: the first is timed until the cell shows it,
 * the second until the sum of the table has followed. The scrolling is timed by the page itself,
 * frame by frame.
 */
import type { Caller } from '../../backend/caller.ts'
import { openPhone, slowDown, untilPainted } from './browser.ts'
import { report } from './measure.ts'

const LINES = 200

/** How a document of many lines follows the finger. */
export async function benchLines(address: string, owner: Caller, username: string): Promise<void> {
  const orders_goods = Array.from({ length: LINES }, (_, line) => ({
    goods_name: `商品${line}`,
    goods_unit: '个',
    goods_cnt: 1,
    goods_price: 100,
    total_money: 100,
  }))
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '测量客户' } })
  const data = { orders_date: Date.now(), store_id, orders_goods, orders_total_money: LINES * 100 }
  const id = await owner.call<string>('salesv2/orders/saveOrders', { data })

  const { browser, page } = await openPhone(address, username)
  await page.evaluate((order) => (window.location.hash = `/pages_sales/orders/orders-create?id=${order}`), id)
  await page.getByText('商品3', { exact: true }).waitFor()
  await slowDown(page, 4)
  const digits: number[] = []
  const sums: number[] = []
  for (let run = 0; run < 15; run++) {
    await page.locator('.table-row').nth(2).locator('[data-column="goods_cnt"]').tap()
    await page.waitForTimeout(600)
    // The digits go from 2 to 8 and differ from one run to the next, so the state left by the last
    // run cannot satisfy the new conditions.
    const digit = 2 + (run % 7)
    const shown = `document.querySelector('.cell-input')?.value === '${digit}'`
    digits.push(await untilPainted(page, () => page.keyboard.press(String(digit)), shown))
    await page.waitForTimeout(600)
    // Run 0 types 2 and 1, so the cell holds 21 and the other 199 lines hold 1 each: 220 pieces at
    // 100 make 22000. Only digits are compared, so separators in the sum do not matter. Every run
    // types in the same cell, so earlier runs do not add up.
    const total = `${digit * 10 + 1 + LINES - 1}00`
    const summed = `document.querySelector('.table-sum').textContent.replace(/\\D/g, '').endsWith('${total}')`
    sums.push(await untilPainted(page, () => page.keyboard.press('1'), summed))
    await page.keyboard.press('Escape')
    await page.locator('.goods-head h2').tap()
  }
  report(`从按键到单元格显示数字（${LINES} 行，CPU 放慢 4 倍）`, digits)
  report(`从按键到表格合计更新（${LINES} 行，CPU 放慢 4 倍）`, sums)

  const frames = await page.evaluate(async () => {
    // The scrolling element is found by its size: taller than 300 pixels, with content over three
    // times its height.
    const scroller = [...document.querySelectorAll<HTMLElement>('.page:not(.is-covered) *')].find(
      (element) => element.scrollHeight > element.clientHeight * 3 && element.clientHeight > 300,
    )!
    const times: number[] = []
    let last = performance.now()
    for (let frame = 0; frame < 90; frame++) {
      scroller.scrollTop += 90
      await new Promise(requestAnimationFrame)
      times.push(performance.now() - last)
      last = performance.now()
    }
    return times
  })
  frames.sort((one, other) => one - other)
  // Of 90 sorted times this takes index 81.
  console.info(`滚动 ${LINES} 行：十帧中的九帧在 ${frames[Math.floor(frames.length * 0.9)]!.toFixed(0)} ms 内`)
  await browser.close()
}
