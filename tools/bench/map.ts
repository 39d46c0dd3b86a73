/*
 * Serves a page of components with a map of 2000 customers and drags it at four zoom levels in a
 * slowed browser. `pull` sends the touches from outside while a loop inside the page notes the
 * time between frames. `benchMap` reports the slow end of those times beside the scale they belong
 * to, then zooms in once more.
 */
import { join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import { startServer } from '../../backend/server.ts'
import { findChromium } from '../../build/chromium.ts'
import prepare from '../../build/testSites.ts'
import { slowDown } from './browser.ts'

const STORES = 2000
const PULLS = 6

/** Pulls the map back and forth with a finger and answers how long its frames took, shortest first. */
async function pull(page: Page): Promise<number[]> {
  const session = await page.context().newCDPSession(page)
  // Not awaited yet: the loop has to run in the page while the touches below are sent. It ends
  // when `pulled` is set on the body.
  const frames = page.evaluate(async () => {
    const times: number[] = []
    let last = await new Promise<number>(requestAnimationFrame)
    while (!document.body.dataset.pulled) {
      const now = await new Promise<number>(requestAnimationFrame)
      times.push(now - last)
      last = now
    }
    // Left in place, the mark would end the next pull before it measured a frame.
    delete document.body.dataset.pulled
    return times
  })
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x = 0, y = 0) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] })
  for (let number = 0; number < PULLS; number++) {
    // The finger ends at 355, 370 or, the other way, at 35, 130, both inside the 390 by 844
    // screen. Turning each time brings the map back, so it does not wander off.
    const way = number % 2 ? -1 : 1
    await touch('touchStart', 195, 250)
    for (let step = 1; step <= 40; step++) {
      await touch('touchMove', 195 + way * step * 4, 250 + way * step * 3)
      await page.waitForTimeout(12)
    }
    await touch('touchEnd')
    await page.waitForTimeout(400)
  }
  await page.evaluate(() => (document.body.dataset.pulled = 'yes'))
  return (await frames).sort((one, other) => one - other)
}

/** How smoothly a map with many customers follows the finger, at each scale that joins them differently. */
export async function benchMap(dataFolder: string): Promise<void> {
  await prepare()
  // A second server with a folder of its own, so its data stay apart from those of the server that
  // is already running.
  const { address, stop } = await startServer({
    port: 0,
    dataFolder: join(dataFolder, 'map'),
    site: 'test-results/components',
  })
  const browser = await chromium.launch({ executablePath: findChromium() })
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  await context.addInitScript('window.__name = (value) => value')
  const page = await context.newPage()
  await page.goto(`${address}/#/components?only=map&count=${STORES}`)
  await page.locator('.map-group').first().waitFor()
  await slowDown(page, 4)
  for (let zoom = 0; zoom < 4; zoom++) {
    const frames = await pull(page)
    const slow = frames[Math.floor(frames.length * 0.9)]!.toFixed(0)
    const scale = await page.locator('.leaflet-control-scale-line').innerText()
    console.info(`${STORES} 家客户的地图（比例尺 ${scale}，CPU 放慢 4 倍）：十帧中的九帧在 ${slow} ms 内`)
    // The wheel acts where the mouse is, so the mouse has to be over the map first. Scrolling up
    // zooms in, and the pause lets the map settle before the next pull.
    await page.locator('.aux-map').hover()
    await page.mouse.wheel(0, -100)
    await page.waitForTimeout(1000)
  }
  await browser.close()
  await stop()
}
