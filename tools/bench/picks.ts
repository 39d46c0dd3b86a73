import { openPhone, slowDown, untilPainted } from './browser.ts'
import { report } from './measure.ts'

/** How fast goods stand in the picker over a form: when it opens, after a tap on a category, and one that is picked. */
export async function benchPicks(address: string, username: string): Promise<void> {
  const { browser, page } = await openPhone(address, username)
  await page.evaluate(() => (window.location.hash = '/pages_sales/orders/orders-create'))
  const row = page.getByRole('button', { name: '选商品' })
  await row.waitFor()
  await slowDown(page, 4)
  const popup = `document.querySelector('.goods-selecter:not([style*="none"])')`
  const cards = `${popup}?.querySelectorAll('.goods-item').length === 15`
  await page.waitForTimeout(500)
  report('商品选择器第一次打开到商品画好（CPU 放慢 4 倍）', [await untilPainted(page, () => row.tap(), cards)])

  const categories: number[] = []
  const picks: number[] = []
  for (let run = 0; run < 30; run++) {
    await page.waitForTimeout(500)
    const name = `大类${(run % 6) + 1}`
    const column = page.locator('.category-navs')
    // The column goes on to the categories below at once, together with the list that empties.
    const shown = `${cards} && ${popup}.querySelector('.category-navs').innerText.includes('${name}-1')`
    categories.push(await untilPainted(page, () => column.getByText(name, { exact: true }).tap(), shown))
    await column.getByText('全部').tap()
    await page.waitForTimeout(500)
    const add = page.locator('.goods-item').getByRole('button', { name: '添加' }).first()
    const before = await page.locator('.count-box').count()
    const counted = `document.querySelectorAll('.count-box').length === ${before + 1}`
    if (run < 5) picks.push(await untilPainted(page, () => add.tap(), counted))
  }
  report('商品选择器从点击分类到商品画好（CPU 放慢 4 倍）', categories)
  report('商品选择器从点击“+”到数量画好（CPU 放慢 4 倍）', picks)
  await browser.close()
}
