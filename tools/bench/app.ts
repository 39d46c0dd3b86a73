/*
 * Measures the start of the app and the opening of one list. `benchApp` makes a category with rows
 * below it, adds up the scripts and styles of the home page as they come over the network, and
 * then times taps on that category. `benchStart` follows in a browser of its own, with a slow line
 * and a slow processor, and times the home page on a first visit and on a reload.
 */
import { chromium } from '@playwright/test'
import type { Caller } from '../../backend/caller.ts'
import { findChromium } from '../../build/chromium.ts'
import { openPhone, slowDown, untilPainted } from './browser.ts'
import { report } from './measure.ts'

const ROWS = 15

/** What a first visit loads, and how fast a list page stands after a tap. */
export async function benchApp(address: string, owner: Caller, username: string): Promise<void> {
  const save = (name: string, pid = '') => owner.call('goodsv2/category/saveCategory', { data: { name, pid }, id: '' })
  await save('粮油调味')
  const [top] = await owner.call<{ _id: string }[]>('goodsv2/category/listCategory', { parentId: '' })
  // The list was asked for before these are saved, and they hang below its first entry.
  for (let row = 1; row <= ROWS; row++) await save(`分类${row}`, top!._id)

  const { browser, page } = await openPhone(address, username)
  const sizes = new Map<string, number>()
  const session = await page.context().newCDPSession(page)
  await session.send('Network.enable')
  // Signing in has already loaded the app once. With the cache on, this second load would count
  // little or nothing.
  await session.send('Network.setCacheDisabled', { cacheDisabled: true })
  const kinds = new Map<string, string>()
  // What the page itself names. Other pages are fetched ahead as soon as the home page stands.
  session.on('Network.requestWillBeSent', ({ requestId, type, initiator }) => {
    if (initiator.type === 'parser') kinds.set(requestId, type ?? '')
  })
  session.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    // The type is known when a request starts and the size when it ends, so the request id joins
    // the two. `encodedDataLength` counts bytes as they were sent, still compressed.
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
    // The rows count on the uncovered page alone, so a list that was left behind cannot end the
    // timing early.
    const shown = `document.querySelectorAll('.page:not(.is-covered) .dictionary-row').length === ${ROWS}`
    times.push(await untilPainted(page, open, shown))
    // Each run goes back to the parent list, and the pause at the top of the loop lets that settle
    // before the next tap.
    await page.goBack()
  }
  report(`从点击到列表页画好（${ROWS} 行，CPU 放慢 4 倍）`, times)
  await browser.close()
  await benchStart(address)
}

/** How soon the tiles of the home page stand where reception is poor: for a newcomer, and at the next start. */
async function benchStart(address: string): Promise<void> {
  const browser = await chromium.launch({ executablePath: findChromium() })
  const first: number[] = []
  const next: number[] = []
  for (let run = 0; run < 7; run++) {
    // A new context has an empty cache, which makes its first load that of a newcomer. The reload
    // below stays in the same context and may use what the first load stored.
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
    const page = await context.newPage()
    const session = await context.newCDPSession(page)
    await session.send('Network.enable')
    // Latency is in milliseconds, throughput in bytes per second.
    const line = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000 }
    await session.send('Network.emulateNetworkConditions', line)
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await context.addInitScript('window.__name = (value) => value')
    // This runs again on the reload, where `window` is new, so `painted` cannot be left over from
    // the first load.
    await page.addInitScript(() => {
      const wait = () => {
        if (!document.querySelector('.home-tiles button')) return requestAnimationFrame(wait)
        // The timeout leaves the frame callback, so the clock is read after that frame had its
        // chance to be painted. `performance.now()` counts from the start of the navigation.
        setTimeout(() => Object.assign(window, { painted: performance.now() }))
      }
      wait()
    })
    const painted = async () => {
      await page.waitForFunction('window.painted')
      return page.evaluate<number>('window.painted')
    }
    await page.goto(address)
    first.push(await painted())
    await page.waitForTimeout(1500)
    await page.reload()
    next.push(await painted())
    await context.close()
  }
  report('首页磁贴画好（200 kB/s，往返 150 ms，CPU 放慢 4 倍），第一次打开', first)
  report('首页磁贴画好，再次打开', next)
  await browser.close()
}
