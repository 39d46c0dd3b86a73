/*
 * Times the popups of the component page on a slowed-down phone, from the tap to the first
 * movement and to the finished content. It runs against a server of its own on a free port. One
 * tap feeds both lists: `untilMoving` listens inside the page while `untilPainted` performs the
 * tap and waits for `STANDS`.
 */
import { join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import { startServer } from '../../backend/server.ts'
import prepare from '../../build/testSites.ts'
import { findChromium } from '../../build/chromium.ts'
import { slowDown, untilPainted } from './browser.ts'
import { report } from './measure.ts'

const OPENINGS = 9
const STANDS = `document.querySelector('.page-layer .van-popup :is(.van-picker-column__item, .van-calendar__day)')`

/** Milliseconds from the next tap to the first frame in which a popup moves; the browser draws those frames by itself. */
const untilMoving = (page: Page): Promise<number> =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const wait = (tap: number) => {
          // `startTime` is not a number until the animation has really begun, so the check repeats
          // each frame. It shares the clock of the tap's `timeStamp`: a start at 1080 for a tap at
          // 1000 gives 1080 + 16 - 1000 = 96 ms.
          const start = document.querySelector('.page-layer .van-popup')?.getAnimations()[0]?.startTime
          if (typeof start === 'number') resolve(start + 16 - tap)
          else requestAnimationFrame(() => wait(tap))
        }
        window.addEventListener('pointerup', ({ timeStamp }) => wait(timeStamp), { once: true, capture: true })
      }),
  )

const row = (title: string) => (page: Page) => page.locator('.list-item', { hasText: title }).first()
const CASES = [
  { what: '日期滚轮', only: 'picker', open: row('单日') },
  { what: '日期区间滚轮', only: 'picker', open: row('日期区间') },
  { what: '日历', only: 'list-date', open: row('开单日期') },
  { what: '选项滚轮', only: 'select', open: (page: Page) => page.locator('.select-label').first() },
]

/** How soon a popup moves after the tap, and when its wheels or calendar stand, each opened for the first time. */
export async function benchPopups(dataFolder: string): Promise<void> {
  await prepare()
  const { address, stop } = await startServer({
    port: 0,
    dataFolder: join(dataFolder, 'popups'),
    site: 'test-results/components',
  })
  const browser = await chromium.launch({ executablePath: findChromium() })
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  await context.addInitScript('window.__name = (value) => value')
  const page = await context.newPage()
  await slowDown(page, 4)
  for (const { what, only, open } of CASES) {
    const moves: number[] = []
    const stands: number[] = []
    for (let opening = 0; opening < OPENINGS; opening++) {
      // Going from one hash to another would keep the document and its loaded modules; the blank
      // page between forces a fresh load.
      await page.goto('about:blank')
      await page.goto(`${address}/#/components?only=${only}`)
      await open(page).waitFor()
      await page.waitForTimeout(1500)
      // Started before the tap and awaited after it, since the promise settles only once the tap
      // has come.
      const moving = untilMoving(page)
      stands.push(await untilPainted(page, () => open(page).tap(), STANDS))
      moves.push(await moving)
    }
    report(`${what}动起来（CPU 放慢 4 倍）`, moves)
    report(`${what}画好（CPU 放慢 4 倍）`, stands)
  }
  await browser.close()
  await stop()
}
