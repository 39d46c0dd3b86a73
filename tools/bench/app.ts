import type { Caller } from '../../backend/caller.ts'
import { openPhone, slowDown, untilPainted } from './browser.ts'
import { report } from './measure.ts'

const ROWS = 15

/** What a first visit loads, and how fast a list page stands after a tap. */
export async function benchApp(address: string, owner: Caller, username: string): Promise<void> {
  const save = (name: string, pid = '') => owner.call('goodsv2/category/saveCategory', { data: { name, pid }, id: '' })
  await save('粮油调味')
  const [top] = await owner.call<{ _id: string }[]>('goodsv2/category/listCategory', { parentId: '' })
  for (let row = 1; row <= ROWS; row++) await save(`分类${row}`, top!._id)

  const { browser, page } = await openPhone(address, username)
  const sizes = new Map<string, number>()
  const session = await page.context().newCDPSession(page)
  await session.send('Network.enable')
  await session.send('Network.setCacheDisabled', { cacheDisabled: true })
  const kinds = new Map<string, string>()
  session.on('Network.responseReceived', ({ requestId, type }) => kinds.set(requestId, type))
  session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (/Script|Stylesheet/.test(kinds.get(requestId) ?? '')) sizes.set(requestId, encodedDataLength)
  })
  await page.goto(address)
  await page.getByText('联系客服').waitFor()
  const total = [...sizes.values()].reduce((sum, size) => sum + size, 0)
  console.info(`首页首次加载的脚本和样式：${(total / 1024).toFixed(1)} KB（压缩后）`)
  await session.send('Network.setCacheDisabled', { cacheDisabled: false })

  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-category'))
  await page.getByText('粮油调味').waitFor()
  await slowDown(page, 4)
  const times: number[] = []
  for (let run = 0; run < 20; run++) {
    await page.waitForTimeout(500)
    const open = () => page.locator('.page:not(.is-covered)').getByText('粮油调味').tap()
    const shown = `document.querySelectorAll('.page:not(.is-covered) .dictionary-row').length === ${ROWS}`
    times.push(await untilPainted(page, open, shown))
    await page.goBack()
  }
  report(`从点击到列表页画好（${ROWS} 行，CPU 放慢 4 倍）`, times)
  await browser.close()
}
