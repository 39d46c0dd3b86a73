/*
 * Tries shared components on the gallery's components page, without signing in, and judges them by
 * what a finger does and the screen shows. Apart from the first, the tests pick their component
 * with the only parameter, act by taps or by swipes between measured points, and read the answer
 * that the page writes out. Where dates matter, the clock is fixed before the page opens; wake
 * then plays the return of a phone after that clock has been moved on.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { centre, swipe } from './touch.ts'

/**
 * The title must match exactly, so that a row whose title merely contains the word is not taken as
 * well.
 */
const row = (page: Page, title: string) => page.locator('.list-item', { has: page.getByText(title, { exact: true }) })

/** Turns a wheel of the open picker by so many rows. */
async function turn(page: Page, wheel: number, rows: number, throwing = false): Promise<void> {
  // Wheels are counted among the visible ones only, so those of a closed picker do not shift the
  // number.
  const column = page.locator('.van-picker-column:visible').nth(wheel)
  // Once the sheet has risen.
  await column.tap({ trial: true })
  const from = await centre(column)
  // A row counts as 44 pixels. Positive rows move the finger up and so bring later values: 2 rows
  // is 88 pixels up, -1 is 44 pixels down.
  await swipe(page, from, { x: from.x, y: from.y - rows * 44 }, { throwing })
}

const confirm = (page: Page) => page.getByRole('button', { name: '确认' }).tap()

// An error thrown on the page fails this test through the faults fixture, which runs for each test
// without being asked for.
test('the page to try shared components on opens without a fault', async ({ page, gallery }) => {
  await page.goto(`${gallery.address}/#/components`)
  await expect(page.locator('.components-section').last()).toBeVisible()
})

test('wheels pick a period, follow the length of the month and count a turn that still runs', async ({
  page,
  gallery,
}) => {
  await page.goto(`${gallery.address}/#/components?only=picker`)
  const answer = async (title: string) =>
    JSON.parse(await row(page, title).locator('.list-item-value').innerText()) as Record<string, string>[]
  await page.getByText('日期区间').tap()
  await turn(page, 1, 1)
  // Wheels 0 to 2 are the year, month and day of the start, 3 to 5 those of the end. One row on
  // brings the start to February 2024, a leap year, so its day wheel must offer 29 days.
  await expect(page.locator('.van-picker-column').nth(2).locator('li')).toHaveCount(29)
  await turn(page, 4, -1)
  await turn(page, 5, 2)
  await confirm(page)
  // The answer is read once without retrying, so the sheet has to be gone first.
  await expect(page.locator('.van-popup:visible')).toHaveCount(0)
  expect(await answer('日期区间')).toMatchObject([
    { year: '2024', month: '02', day: '29' },
    { year: '2024', month: '02', day: '29' },
  ])

  await page.getByText('单日').tap()
  await page.getByText('按月').tap()
  // By month there is no day wheel: two wheels for a single answer, and twice as many for a
  // period.
  await expect(page.locator('.van-picker-column:visible')).toHaveCount(2)
  await page.getByText('区间', { exact: true }).tap()
  await expect(page.locator('.van-picker-column:visible')).toHaveCount(4)
  await page.getByRole('button', { name: '取消' }).tap()
  await page.getByText('单日').tap()
  await expect(page.locator('.van-picker-column:visible')).toHaveCount(2)
  // The throw leaves the wheel running when the confirmation comes. How far it runs is not fixed,
  // so the check below asks only for a year after 2025.
  await turn(page, 0, 2, true)
  await confirm(page)
  await expect(row(page, '单日')).toContainText('"month":"01"')
  // Wrapping and flattening takes the first answer whether the page writes one object or a list of
  // them.
  const [single] = [await answer('单日')].flat()
  expect(Number(single!.year)).toBeGreaterThan(2025)
  expect(single).not.toHaveProperty('day')

  await page.getByText('单位', { exact: true }).tap()
  await expect(page.locator('.van-picker-column:visible li')).toHaveText(['箱', '个', '听', '包'])
  // Left while they run, the wheels show what they stand for when they come back.
  await turn(page, 0, -2, true)
  // A touch near the top left corner of the overlay misses the sheet and closes it without
  // confirming.
  await page.locator('.van-overlay:visible').tap({ position: { x: 20, y: 20 } })
  await expect(page.locator('.van-popup:visible')).toHaveCount(0)
  await page.getByText('单位', { exact: true }).tap()
  // 听 stands at index 2 of the four units, which is the [2] that the confirmation answers below.
  await expect(page.locator('.van-picker-column__item--selected:visible')).toHaveText('听')
  const height = async (selector: string) => (await centre(page.locator(`${selector}:visible`))).y
  const offset = async () =>
    Math.abs((await height('.van-picker-column__item--selected')) - (await height('.van-picker__frame')))
  // Selected and drawn in the frame are two things: the centre of the chosen item must also come
  // within 8 pixels of the frame's centre. It is polled because the wheel may still be settling.
  await expect.poll(offset).toBeLessThan(8)
  await confirm(page)
  await expect(row(page, '单位')).toContainText('[2]')
})

test('a double tap confirms an answer once', async ({ page, gallery }) => {
  await page.goto(`${gallery.address}/#/components?only=input-modal`)
  await row(page, '品牌').tap()
  await page.getByPlaceholder('请填写').fill('千禾')
  // The point is measured once and touched twice directly. A tap on the locator would wait for the
  // button to be ready, and so could not strike while the dialog is closing.
  const { x, y } = await centre(page.getByRole('button', { name: '确认' }))
  await page.touchscreen.tap(x, y)
  await page.touchscreen.tap(x, y)
  await expect(page.locator('.au-popup')).toBeHidden()
  await expect(page.locator('.input-modal-answers')).toHaveText('千禾')
})

/**
 * The parameter types give both cases the same shape, although they name different tabs.
 */
const tabs = (now: string, periods: Record<string, string>) => ({ now, periods })
// Weeks run from Monday to Sunday. 2027-01-01 is a Friday, so its week starts in the old year, on
// 2026-12-28. 2028-03-05 is a Sunday and still belongs to the week from 02-28, across the leap
// day.
for (const { now, periods } of [
  tabs('2027-01-01T00:30:00', {
    '昨 日': '2026-12-31 00:00:00 ~ 2026-12-31 23:59:59 day yesterday',
    '本 周': '2026-12-28 00:00:00 ~ 2027-01-03 23:59:59 day currWeek',
    '上 月': '2026-12-01 00:00:00 ~ 2026-12-31 23:59:59 day prevMonth',
    '去 年': '2026-01-01 00:00:00 ~ 2026-12-31 23:59:59 month prevYear',
  }),
  tabs('2028-03-05T23:30:00', {
    '本 周': '2028-02-28 00:00:00 ~ 2028-03-05 23:59:59 day currWeek',
    '上 月': '2028-02-01 00:00:00 ~ 2028-02-29 23:59:59 day prevMonth',
  }),
]) {
  test(`the date navigator on ${now} keeps to weeks, months and years`, async ({ page, gallery }) => {
    // The offset matters this close to midnight: 00:30 on 2027-01-01 at +08:00 is still 16:30 on
    // 2026-12-31 in UTC, so a day reckoned in UTC would give other periods.
    await page.clock.setFixedTime(new Date(`${now}+08:00`))
    await page.goto(`${gallery.address}/#/components?only=date-nav`)
    const answer = page.locator('.date-nav-answer')
    await expect(answer).toHaveText('')
    for (const [name, period] of Object.entries(periods)) {
      await page.getByRole('tab', { name }).tap()
      await expect(answer).toHaveText(period)
    }
  })
}

test('the date navigator offers any period, and stays where it was when none is picked', async ({ page, gallery }) => {
  await page.clock.setFixedTime(new Date('2027-01-05T10:00:00+08:00'))
  await page.goto(`${gallery.address}/#/components?only=date-nav`)
  const answer = page.locator('.date-nav-answer')
  const custom = page.getByRole('button', { name: '自定义' }).first()
  await custom.tap()
  await expect(custom).toHaveAttribute('aria-pressed', 'true')
  await page.getByRole('tab', { name: '按年' }).tap()
  // A raw touch waits for nothing and may come before the sheet can be closed, so it is repeated
  // until the button is released. The short inner timeout keeps each try brief.
  await expect(async () => {
    await page.touchscreen.tap(200, 300)
    await expect(custom).toHaveAttribute('aria-pressed', 'false', { timeout: 500 })
  }).toPass()
  await expect(page.getByRole('tab', { name: '今 日' })).toHaveAttribute('aria-selected', 'true')

  await custom.tap()
  // The 按年 chosen before the sheet was left is not remembered; it opens by day again.
  await expect(page.getByRole('tab', { name: '按日' })).toHaveAttribute('aria-selected', 'true')
  await page.getByRole('tab', { name: '按月' }).tap()
  await page.getByRole('button', { name: '区间' }).tap()
  await confirm(page)
  await expect(answer).toHaveText('2027-01-01 00:00:00 ~ 2027-01-31 23:59:59 day custom')

  await page.getByRole('button', { name: '按月' }).tap()
  await page.getByRole('button', { name: '按周' }).tap()
  // Leaving the custom period for weeks gives the week of the fixed day: 2027-01-05 is a Tuesday,
  // so it runs from Monday the 4th to Sunday the 10th.
  await expect(answer).toHaveText('2027-01-04 00:00:00 ~ 2027-01-10 23:59:59 day currWeek')
  await expect(page.getByRole('button', { name: '上 周' })).toBeVisible()
})

/**
 * Plays a phone that is put away and taken up again. The property set on the document hides the
 * browser's own value; it must be configurable, or setting it the second time would throw.
 */
const wake = (page: Page) =>
  page.evaluate(() => {
    for (const state of ['hidden', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { value: state, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })

test('a month that ends while the phone lies on the counter is not shown beside the figures of the next', async ({
  page,
  gallery,
}) => {
  await page.clock.setFixedTime(new Date('2026-12-31T23:58:00+08:00'))
  await page.goto(`${gallery.address}/#/components?only=date-nav`)
  await page.getByRole('button', { name: '本 月' }).tap()
  await expect(page.getByRole('button', { name: '2026/12' })).toBeVisible()
  // Moving the fixed clock sends the page no event, so it has to be woken before it can notice the
  // new month.
  await page.clock.setFixedTime(new Date('2027-01-01T00:02:00+08:00'))
  await wake(page)
  await expect(page.getByRole('button', { name: '2027/01' })).toBeVisible()
})

test('a day from the calendar keeps the time of now', async ({ page, gallery }) => {
  await page.clock.setFixedTime(new Date('2027-01-05T10:00:00+08:00'))
  await page.goto(`${gallery.address}/#/components?only=list-date`)
  await page.getByText('交货日期').tap()
  // Of the header's arrows, number 1 goes back a month, here to December 2026, and number 2 below
  // goes forward again to January.
  await page.locator('.van-calendar__header-action').nth(1).tap()
  await page.getByText('31', { exact: true }).tap()
  await confirm(page)
  await expect(row(page, '交货日期')).toContainText('2026年12月31日 10:00')
  await row(page, '交货日期').tap()
  await page.locator('.van-calendar__header-action').nth(2).tap()
  // Without the exact match 15 and 25 would be found too.
  await page.getByText('5', { exact: true }).tap()
  await confirm(page)
  await expect(row(page, '交货日期')).toContainText('2027年01月05日')
  // Overnight the day moves on that nobody has chosen.
  await page.clock.setFixedTime(new Date('2027-01-06T08:00:00+08:00'))
  await wake(page)
  // Only the order date follows the clock to the 6th; the delivery date, picked by hand, stays on
  // the 5th.
  await expect(row(page, '开单日期')).toContainText('2027-01-06')
  await expect(row(page, '交货日期')).toContainText('2027年01月05日')
})

test('an item is dragged past its neighbour; with sorting off touches do nothing', async ({ page, gallery }) => {
  await page.goto(`${gallery.address}/#/components?only=drag-list`)
  const items = page.locator('.drag-list-item')
  const order = page.locator('.drag-order')
  const drag = async (item: number, by: number) => {
    const from = await centre(items.nth(item))
    await swipe(page, from, { x: from.x, y: from.y + by })
  }
  // 20 pixels are too few to pass a neighbour. Below, 60 pixels up move the item one place and 120
  // down move it two, from first to third.
  await drag(2, 20)
  await expect(order).toHaveText('大米 面粉 食用油 酱油 香醋')
  await drag(2, -60)
  await expect(order).toHaveText('大米 食用油 面粉 酱油 香醋')
  await drag(0, 120)
  await expect(order).toHaveText('食用油 面粉 大米 酱油 香醋')
  await page.getByRole('switch').tap()
  // The same drag that moved an item two places before must now leave the order alone.
  await drag(0, 120)
  await expect(order).toHaveText('食用油 面粉 大米 酱油 香醋')
})

test('a number goes on as it is typed, whatever the page makes of it; leaving the field shows that', async ({
  page,
  gallery,
}) => {
  await page.goto(`${gallery.address}/#/components?only=list-item`)
  const field = page.getByLabel('折扣')
  await field.tap()
  // After Backspace the field holds 1. with a bare point. If the page wrote its number back at
  // that moment, the point would be lost and the 7 would make 17.
  for (const key of ['1', '.', '5', 'Backspace', '7']) await page.keyboard.press(key)
  await expect(field).toHaveValue('1.7')
  await field.blur()
  await expect(field).toHaveValue('1.7')
  await field.tap()
  await page.keyboard.type('999')
  // Typing after the tap replaces the 1.7 that stood there. The 999 may stay while the field is in
  // use; the limit of 10 shows only on leaving it.
  await expect(field).toHaveValue('999')
  await field.blur()
  await expect(field).toHaveValue('10')
})

test('the slider check passes within ten pixels, and draws a new gap after a miss', async ({ page, gallery }) => {
  // On a screen this narrow the picture could outgrow the dialog, which is checked below before
  // the sliding starts.
  await page.setViewportSize({ width: 320, height: 640 })
  await page.goto(`${gallery.address}/#/components?only=slider-verify`)
  const heard = row(page, '安全校验').locator('.list-item-value')
  const left = async (part: string) => (await page.locator(part).boundingBox())!.x
  const drop = async (off: number, handle = '.slider-piece') => {
    // The way is measured anew for each drop, since the gap moves after a miss. With off at 12 the
    // piece lands 12 pixels right of the gap, with -12 as far to the left.
    const way = (await left('.slider-gap')) - (await left('.slider-piece')) + off
    const from = await centre(page.locator(handle))
    await swipe(page, from, { x: from.x + way, y: from.y })
  }
  await page.getByText('安全校验', { exact: true }).tap()
  // The boxes below are read at once, without waiting for the popup to come to rest.
  await page.waitForTimeout(400)
  const [dialog, picture] = await Promise.all(
    ['.au-popup', '.slider-picture'].map((part) => page.locator(part).boundingBox()),
  )
  expect(picture!.x + picture!.width).toBeLessThan(dialog!.x + dialog!.width)
  await drop(12)
  await expect(heard).toHaveText('验证失败')
  await expect(page.locator('.message-toast')).toHaveText('请拖动下方滑块完成图像拼图')
  // After a miss the piece is back at the left edge of the picture.
  expect(await left('.slider-piece')).toBe(await left('.slider-picture'))
  await drop(-12)
  await expect(heard).toHaveText('验证失败 验证失败')
  // Nine pixels off is near enough. This time the bar's handle is dragged, by the same way, so the
  // piece has to follow it pixel for pixel.
  await drop(9, '.slider-bar i')
  await expect(heard).toHaveText('验证失败 验证失败 done 验证通过 关闭')
  await expect(page.locator('.slider-picture')).toBeHidden()
})

test('a select is searched; a choice in a tree starts the wheels below anew', async ({ page, gallery }) => {
  await page.goto(`${gallery.address}/#/components?only=select`)
  await row(page, '单位').getByRole('button').tap()
  await page.getByPlaceholder('请输入关键词搜索').fill('包')
  await page.getByRole('button', { name: '搜索' }).tap()
  await expect(page.locator('.van-picker-column:visible li')).toHaveText(['包'])
  await confirm(page)
  await expect(row(page, '单位').getByRole('button')).toHaveText('包')

  const path = row(page, '分类').getByRole('button')
  await expect(path).toHaveText('酒水 / 白酒')
  await path.tap()
  // One row back goes from 酒水 to 粮油, and the wheel below starts at its first entry, 大米.
  await turn(page, 0, -1)
  await confirm(page)
  await expect(path).toHaveText('粮油 / 大米')
  await path.tap()
  // Two rows on from 粮油, past 酒水, lies 其他, whose path is a single name.
  await turn(page, 0, 2)
  await confirm(page)
  await expect(path).toHaveText('其他')
})

test('a document is copied as text, or its link where the phone cannot share; who cancels is left alone', async ({
  page,
  gallery,
  context,
}) => {
  // The test reads the clipboard from within the page, which the browser allows only with this
  // permission.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto(`${gallery.address}/#/components?only=share`)
  const copied = () => page.evaluate(() => navigator.clipboard.readText())
  await page.getByText('分享单据').tap()
  await page.getByRole('button', { name: '复制文本' }).tap()
  await page.getByText('备注:送货到后门').tap()
  await page.getByRole('button', { name: '移除' }).tap()
  await expect(page.getByRole('button', { name: '移除' })).toHaveCount(0)
  await page.getByRole('button', { name: '确认复制' }).tap()
  await expect(page.getByText('复制成功')).toBeVisible()
  const lines = (await copied()).split('\r\n')
  expect(lines).toHaveLength(9)
  // The goods line puts the spec in brackets and joins count and unit: 10kg, 20 and 袋 become
  // (10kg) 20袋.
  expect(lines.slice(2, 5)).toEqual(['周建国 13805710001', '-'.repeat(28), '#1 东北长粒香大米(10kg) 20袋'])

  await page.getByText('分享单据').tap()
  await page.getByRole('button', { name: '微信分享' }).tap()
  await expect(page.getByText('链接已复制')).toBeVisible()
  expect(await copied()).toMatch(/^http.*#\/pages_sales\/orders\/orders-detail\?share=true&id=/)
  await expect(page.getByText('{"shared":true}')).toBeVisible()

  await page.evaluate(() => {
    navigator.share = async () => {
      throw new DOMException('', 'AbortError')
    }
  })
  await page.getByText('分享单据').tap()
  await page.getByRole('button', { name: '更多' }).tap()
  await expect(page.getByText('{"shared":false,"message":"share:fail cancel"}')).toBeVisible()
  // Checked after the answer has appeared, so that a failure message would have had its chance to
  // show.
  await expect(page.getByText('分享失败')).toHaveCount(0)
})
