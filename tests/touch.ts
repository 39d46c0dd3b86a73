import type { Locator, Page } from '@playwright/test'

interface Point {
  x: number
  y: number
}

/** Moves a finger over the screen. It rests before it lifts, unless it throws what it holds. */
export async function swipe(page: Page, from: Point, to: Point, { throwing = false } = {}): Promise<void> {
  const touch = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints })
  await send('touchStart', from)
  for (let part = 1; part <= 10; part++) {
    await send('touchMove', { x: from.x + ((to.x - from.x) * part) / 10, y: from.y + ((to.y - from.y) * part) / 10 })
  }
  if (!throwing) {
    await page.waitForTimeout(350)
    await send('touchMove', { x: to.x + 0.5, y: to.y + 0.5 })
  }
  await send('touchEnd')
  await touch.detach()
}

export async function centre(target: Locator): Promise<Point> {
  const { x, y, width, height } = (await target.boundingBox())!
  return { x: x + width / 2, y: y + height / 2 }
}

/** Rests a finger on the target for as long as a long press takes. */
export async function hold(target: Locator, ms = 700): Promise<void> {
  // A new page takes no touch in its first moments.
  await target.tap({ trial: true })
  const point = await centre(target)
  const touch = await target.page().context().newCDPSession(target.page())
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] })
  await target.page().waitForTimeout(ms)
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await touch.detach()
}

/** Taps on goods that were found while their name was typed. What has only just come under the finger takes no tap. */
export async function tapFound(page: Page, name: string | RegExp = ''): Promise<void> {
  const hit = page.locator('.goods-search').getByRole('button', { name })
  await hit.waitFor()
  await page.waitForTimeout(300)
  await hit.tap()
}
