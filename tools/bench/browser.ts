import { chromium, type Page } from '@playwright/test'
import { findChromium } from '../../build/chromium.ts'

export const PASSWORD = 'bench-pass-1'

/** A signed-in phone-sized page. */
export async function openPhone(address: string, username: string) {
  const browser = await chromium.launch({ executablePath: findChromium() })
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    timezoneId: 'Asia/Shanghai',
  })
  // The runner's compiler names functions through this helper, which the page does not have.
  await context.addInitScript('window.__name = (value) => value')
  const page = await context.newPage()
  await page.goto(address)
  await page.getByText('您未登录系统').tap()
  await page.getByPlaceholder('请输入手机号/用户名').fill(username)
  await page.getByPlaceholder('请输入用户密码').fill(PASSWORD)
  await page.getByRole('checkbox').tap()
  await page.getByRole('button', { name: '登录', exact: true }).tap()
  await page.getByText('当前身份').waitFor()
  return { browser, context, page }
}

export async function slowDown(page: Page, times: number): Promise<void> {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: times })
}

/** Milliseconds from the tap or key that `act` does until `shown` (run in the page) holds and is painted. */
export async function untilPainted(page: Page, act: () => Promise<void>, shown: string): Promise<number> {
  // Ready before the key comes: keys and scripts take different ways into the page.
  const clock = await page.evaluateHandle((shown) => {
    // oxlint-disable-next-line no-implied-eval -- the condition comes from the measurement beside this one
    const holds = new Function(`return ${shown}`) as () => boolean
    const time = new Promise<number>((resolve) => {
      const wait = (start: number) => {
        if (!holds()) return requestAnimationFrame(() => wait(start))
        // This runs right before the frame is painted, a task from here right after.
        setTimeout(() => resolve(performance.now() - start))
      }
      const begin = new AbortController()
      for (const input of ['pointerup', 'keydown']) {
        const start = ({ timeStamp }: Event) => (begin.abort(), wait(timeStamp))
        window.addEventListener(input, start, { capture: true, signal: begin.signal })
      }
    })
    return { time }
  }, shown)
  await act()
  return clock.evaluate(({ time }) => time)
}
