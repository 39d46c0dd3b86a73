/*
 * Exercises the customer map and the dialog that picks a place, with the phone's position and
 * navigation replaced by stubs inside the page. `makeStreet` saves the customers through server
 * calls, then `openMap` installs the stubs, logs in and opens the map. From there the page reads
 * its position from `window.phoneAt` and leaves the navigation target in `window.ledTo`, so a test
 * can change the one and inspect the other with `page.evaluate`. The stubs must be installed
 * before the app's scripts run, which is why `openMap` does that first.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import type { Drivers, Place, Position } from '../src/host/contract.ts'
import { expect, login, makeOwner, openPage, test, type Server } from './app.ts'
import { centre, swipe } from './touch.ts'

declare global {
  interface Window {
    hostDrivers?: Partial<Drivers>
    /** Where the phone is; nobody knows when it is missing. */
    phoneAt?: Position
    /**
     * The target last handed to the `show` stub; undefined until navigation has been asked for.
     */
    ledTo?: Position
  }
}

/**
 * The first customer has exactly these coordinates, hence his 0.00km. The picture path expected
 * further down depends on them too.
 */
const HERE = { longitude: 120.07, latitude: 30.29 }

/** Twenty customers in a row to the east, 96 m apart, the first of them right here, and one without a place. */
async function makeStreet(server: Server) {
  const owner = await makeOwner(server)
  await owner.call('storev2/index/saveStore', { data: { name: '没有位置' } })
  for (let number = 1; number <= 20; number++) {
    // One thousandth of a degree per house: number 20 stands at 120.07 + 0.019. At this latitude a
    // step is about 96 m, which the list rounds to 0.10km.
    const location = { latitude: HERE.latitude, longitude: HERE.longitude + (number - 1) / 1000, name: '', address: '' }
    const data = { name: `${number}号店`, address: `解放路${number}号`, location }
    await owner.call('storev2/index/saveStore', { data })
  }
  return owner
}

async function openMap(page: Page, server: Server, username: string, phoneAt?: Position) {
  // An init script runs again in each new document, so a reload sets `phoneAt` back to the value
  // passed here, whatever a test has assigned since.
  await page.addInitScript((phoneAt) => {
    window.phoneAt = phoneAt
    const place: Partial<Place> = {
      // Reads `phoneAt` at the time of the call, so a position assigned later counts from the next
      // request on.
      current: async () => window.phoneAt ?? Promise.reject({ message: 'getLocation:fail timeout' }),
      show: async (target) => void (window.ledTo = target),
    }
    window.hostDrivers = { place: place as Place }
  }, phoneAt)
  await login(page, server, username)
  await openPage(page, `/pages/test/map-index?title=${encodeURIComponent('解放路')}`)
  await expect(page.getByRole('heading', { name: '解放路' })).toBeVisible()
}

/**
 * The exact match matters: a search for 2号店 would otherwise find 12号店 as well.
 */
const row = (page: Page, name: string) => page.locator('.store-map-row', { has: page.getByText(name, { exact: true }) })
const groups = (page: Page) => page.locator('.map-group')
const pins = (page: Page) => page.locator('.map-pin')
const chosen = (page: Page) => page.locator('.map-pin.is-chosen')

test('marks join and part with the scale, map and list choose the same customer, and the phone leads to him', async ({
  page,
  server,
}) => {
  const { username } = await makeStreet(server)
  await openMap(page, server, username, HERE)
  await expect(page.getByText('展示客户 (21)')).toBeVisible()
  await expect(row(page, '1号店')).toContainText('0.00km')
  await expect(row(page, '2号店')).toContainText('0.10km')
  // Nobody has to scroll for the others.
  await expect(page.getByText('已经到底了')).toBeAttached()
  await expect(page.locator('.store-map-row').last()).toHaveText(/没有位置\s*未知km/)

  await row(page, '20号店').getByText('解放路20号').tap()
  await expect(chosen(page)).toHaveText('20号店')
  await page.getByRole('button', { name: '导航' }).tap()
  const ledTo = { name: '20号店', address: '解放路20号', latitude: HERE.latitude, longitude: HERE.longitude + 0.019 }
  expect(await page.evaluate(() => window.ledTo)).toEqual(ledTo)

  await page.locator('.aux-map').hover()
  const counted = async () => (await groups(page).allInnerTexts()).reduce((sum, count) => sum + Number(count), 0)
  // Each round zooms out one more step and gives the marks half a second to regroup. The customer
  // without a place is in no group, so the sum ends at 20 and not at 21.
  await expect(async () => {
    await page.mouse.wheel(0, 200)
    await page.waitForTimeout(500)
    // The chosen one also stands alone.
    expect([await counted(), await pins(page).count()]).toEqual([20, 1])
  }).toPass()
  await groups(page).first().tap()
  // The pattern fits numbers 1 to 19 but not 20, so this waits until the tap has replaced the
  // earlier choice.
  await expect(chosen(page)).toHaveText(/^1?\d号店/)
  const name = await chosen(page).innerText()
  await expect(row(page, name)).toHaveClass(/is-chosen/)
  await expect(row(page, name)).toBeInViewport()
})

test('without a position the last known one counts; without that the page says what is missing', async ({
  page,
  server,
}) => {
  const { username } = await makeStreet(server)
  await openMap(page, server, username)
  await expect(page.locator('.empty')).toHaveText('获取位置失败，请开启位置服务')
  await page.evaluate((place) => void (window.phoneAt = place), HERE)
  await page.getByText('回到我的位置').tap()
  await expect(row(page, '2号店')).toContainText('0.10km')
  // The init script starts again without a position, so the distance below comes from what the
  // page has kept.
  await page.reload()
  await expect(row(page, '2号店')).toContainText('0.10km')
})

test('the map is made of the pictures that the operator names, and credits them', async ({ page, server }) => {
  const { username } = await makeStreet(server)
  const operator = join(server.dataFolder, 'operator.json')
  // The credit contains markup on purpose: it has to show as plain text, tags included.
  writeFileSync(operator, JSON.stringify({ map: { url: 'https://map.test/{z}/{x}/{y}', credit: '<i>某地图</i>' } }))
  const pictures: string[] = []
  await page.route('https://map.test/**', (route) => {
    pictures.push(new URL(route.request().url()).pathname)
    return route.abort()
  })
  await openMap(page, server, username, HERE)
  await expect(page.getByText('<i>某地图</i>')).toBeVisible()
  // At zoom 14 the column is (120.07 + 180) / 360 × 16384 = 13656.5, cut to 13656.
  await expect.poll(() => pictures).toContain('/14/13656/6744')
  rmSync(operator)
})

test('a place is one that the user has zoomed in on, and two quick taps ask for it once', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await owner.call('system/setting/saveThemeData', { name: 'storeForm', data: { showLocation: true } })
  await login(page, server, owner.username)
  await openPage(page, '/pages_store/store-edit')
  // Both clicks happen within one task, before the page can draw the dialog between them.
  await page.getByText('地图定位').evaluate((title: HTMLElement) => (title.click(), title.click()))
  const chooser = page.getByRole('dialog', { name: '选择位置' })
  await expect(chooser.getByText('没有定位权限')).toBeVisible()
  await expect(chooser).toHaveCount(1)

  const map = chooser.locator('.leaflet-container')
  // Zooms in step by step until the place can be confirmed. The short inner timeout lets a failed
  // round go on to the next step quickly.
  const zoomIn = () =>
    expect(async () => {
      await map.hover()
      await page.mouse.wheel(0, -400)
      await page.waitForTimeout(300)
      await expect(chooser.getByRole('button', { name: '确定' })).toBeEnabled({ timeout: 100 })
    }).toPass()
  await zoomIn()
  await chooser.getByRole('button', { name: '取消' }).tap()
  await page.getByText('地图定位').tap()
  await expect(chooser.getByText('没有定位权限')).toBeVisible()

  const middle = await centre(map)
  // Moving the map is not enough to choose a place: without zooming in, the button stays disabled.
  await swipe(page, middle, { ...middle, x: middle.x - 60 })
  await expect(chooser.getByText('请放大地图')).toBeVisible()
  await expect(chooser.getByRole('button', { name: '确定' })).toBeDisabled()
  await zoomIn()
  await chooser.getByPlaceholder('例如：惠民生活超市').fill('惠民超市')
  await chooser.getByRole('button', { name: '确定' }).tap()
  await expect(chooser).toBeHidden()
  await expect(page.getByText('惠民超市')).toBeVisible()
})
