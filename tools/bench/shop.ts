/*
 * Measures how quickly an anonymous visitor sees goods in a shop with 5000 of them. The owner
 * fills the catalogue, shops are switched on in `operator.json`, and the saved shop's id goes into
 * the link. Seven browser contexts then open that link over a slow line, and one more taps through
 * the categories with only the CPU slowed down.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from '@playwright/test'
import type { Caller } from '../../backend/caller.ts'
import type { Database } from '../../backend/database/index.ts'
import { findChromium } from '../../build/chromium.ts'
import { slowDown, untilPainted } from './browser.ts'
import { makeCatalogue } from './goods.ts'
import { report } from './measure.ts'

const GOODS = 5000
const picture = '/file/cloud-file/x/ziruzu/1.png'
const SHOP = {
  name: '测量订货店',
  telephone: '13888231066',
  imgs: [picture],
  address: '文二西路 118 号',
  biz_type: 11,
  biz_imgs: [picture],
}

/** How soon a stranger has goods to tap on, from a link and from a tap on a category. */
export async function benchShop(address: string, db: Database, owner: Caller, dataFolder: string): Promise<void> {
  await makeCatalogue(db, owner, GOODS)
  writeFileSync(join(dataFolder, 'operator.json'), '{"openShops":true}')
  await owner.callShop('shop/saveShop', SHOP)
  const [{ _id }] = await owner.callShop<[{ _id: string }]>('shop/listShop', { scope: 'manage' })
  const link = `${address}/#/pages_shops/goods-index?spsid=${_id}`

  const browser = await chromium.launch({ executablePath: findChromium() })
  // `bypassCSP` lets the string expressions below run in the page whatever its content policy
  // forbids.
  const open = () =>
    browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, bypassCSP: true })
  const first: number[] = []
  for (let run = 0; run < 7; run++) {
    // A new context has an empty cache, so each run downloads everything as a first visit does.
    const context = await open()
    await context.addInitScript('window.__name = (value) => value')
    const page = await context.newPage()
    const session = await context.newCDPSession(page)
    await session.send('Network.enable')
    const line = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000 }
    await session.send('Network.emulateNetworkConditions', line)
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await page.addInitScript(() => {
      const wait = () => {
        if (!document.querySelector('.shop-goods')) return requestAnimationFrame(wait)
        // The timeout lets the frame in which the goods were found be painted first;
        // `performance.now()` counts from the start of the navigation.
        setTimeout(() => Object.assign(window, { painted: performance.now() }))
      }
      wait()
    })
    await page.goto(link)
    await page.waitForFunction('window.painted')
    first.push(await page.evaluate<number>('window.painted'))
    await context.close()
  }
  report('从链接到店铺商品画好（200 kB/s，往返 150 ms，CPU 放慢 4 倍），第一次打开', first)

  const context = await open()
  await context.addInitScript('window.__name = (value) => value')
  const page = await context.newPage()
  await page.goto(link)
  const column = page.locator('.ordering-cates')
  await column.getByText('大类1').waitFor()
  await slowDown(page, 4)
  const times: number[] = []
  for (let run = 0; run < 20; run++) {
    await page.waitForTimeout(500)
    // Neighbouring runs name different categories: run 5 taps 大类6, run 6 大类1 again. Tapping the
    // selected one would let `shown` hold at once.
    const name = `大类${(run % 6) + 1}`
    const shown = `document.querySelector('.ordering-cates [aria-pressed=true]').innerText === '${name}'
      && document.querySelectorAll('.shop-goods').length >= 12`
    times.push(await untilPainted(page, () => column.getByText(name).tap(), shown))
  }
  report(`从点击店铺分类到商品画好（${GOODS} 种，CPU 放慢 4 倍）`, times)
  await browser.close()
}
