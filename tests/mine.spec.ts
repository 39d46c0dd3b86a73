import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import sharp from 'sharp'
import { startServer } from '../backend/server.ts'
import { signUp } from '../backend/caller.ts'
import { expect, login, makeOwner, openPage, test } from './app.ts'

/**
 * Covered pages stay in the document with their own tab bars, so the search is limited to the page
 * on top.
 */
const tab = (page: Page, name: string) => page.locator('.page:not(.is-covered) .tab-bar').getByText(name).tap()

/** Opens the tab of a signed-in person without a number, who is asked for it once in each start. */
async function openMine(page: Page) {
  // The question has to appear, or this helper fails; where nobody is signed in, the tests use
  // `tab` alone. Cancelling it uncovers the page for the taps that follow.
  await tab(page, '我的')
  await expect(page.getByText('账号认证')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).tap()
  await expect(page.getByText('账号认证')).toBeHidden()
}

/**
 * Returns right after the last tap without waiting for a result, so the caller has to expect what
 * comes next.
 */
async function signIn(page: Page, username: string, password: string) {
  await page.getByPlaceholder('请输入手机号/用户名').fill(username)
  await page.getByPlaceholder('请输入用户密码').fill(password)
  await page.getByRole('checkbox').tap()
  await page.getByRole('button', { name: '登录', exact: true }).tap()
}

test('a fresh account registers its business, changes style and theme, runs a second one and leaves', async ({
  page,
  server,
}) => {
  // The process number keeps the names of parallel workers apart.
  const username = `fresh${process.pid}`
  // The account exists but has no company yet, so the journey starts at registration. The returned
  // caller serves to count the companies at the end.
  const owner = await signUp(server.db, { username, password: 'journey-1', nickname: '' })
  await page.goto(server.address)
  await page.getByText('您未登录系统').tap()
  await signIn(page, username, 'journey-1')

  await page.getByText('点击注册').tap()
  // Submitted after each field, so that the messages come one at a time: no name, a name of three
  // characters where four are the minimum, no contact.
  const submit = () => page.getByRole('button', { name: '确认提交' }).tap()
  await submit()
  await expect(page.getByText('请填写商户或公司名称')).toBeVisible()
  await page.getByPlaceholder('建议填写完整商户名称').fill('老王店')
  await submit()
  await expect(page.getByText('名称长度4～32字符')).toBeVisible()
  await page.getByPlaceholder('建议填写完整商户名称').fill('老王五金批发')
  await submit()
  await expect(page.getByText('请填写负责人或联系人')).toBeVisible()
  await page.getByPlaceholder('建议填写商户联系人').fill('王建国')
  await page.getByText('选择行业').first().tap()
  await page.getByRole('dialog').getByText('五金建材').tap()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
  await expect(page.getByText('五金建材').first()).toBeVisible()
  await submit()
  await expect(page.getByText('当前身份：创建者')).toBeVisible()
  await expect(page.getByText('老王五金批发')).toBeVisible()

  await openMine(page)
  await expect(page.getByText('Quovix用户')).toBeVisible()
  await expect(page.getByText('未认证')).toBeVisible()
  await expect(page.getByRole('button', { name: '系统重置' })).toBeVisible()
  // Not a boolean but a prepared assertion: each `toHaveClass` on it looks at the html element
  // anew and waits for the class.
  const isDark = expect(page.locator('html'))
  const theme = (name: string) => page.locator('.grid-button', { hasText: name })
  // The button is labelled with the theme in force. It is therefore found by the old name, and the
  // change is complete when it carries the new one.
  const chooseTheme = async (from: string, to: string) => {
    await theme(from).tap()
    await page.getByRole('dialog').getByText(to).tap()
    await expect(theme(to)).toBeVisible()
  }
  await chooseTheme('浅色模式', '深色模式')
  await isDark.toHaveClass(/van-theme-dark/)
  // Back to light first, so that the dark class below can come only from the change of the system.
  await chooseTheme('深色模式', '浅色模式')
  // A change of the system takes the place of what was chosen.
  await page.emulateMedia({ colorScheme: 'dark' })
  await isDark.toHaveClass(/van-theme-dark/)
  await expect(theme('深色模式')).toBeVisible()

  await page.getByRole('button', { name: '切换风格' }).tap()
  await page.getByRole('radio', { name: '简 约' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
  await expect(page.locator('.company-line')).toContainText('老王五金批发')
  await expect(page.locator('.home-tiles')).toHaveCount(0)

  await page.locator('.company-line').tap()
  await page.getByRole('button', { name: '注册新商户' }).tap()
  // This name has 24 characters: within the limit of 32, yet long enough to strain the layout.
  await page.getByPlaceholder('建议填写完整商户名称').fill('老王日化用品批发零售服务中心第二分公司仓储配送部')
  await page.getByPlaceholder('建议填写商户联系人').fill('王建国')
  await submit()
  // The style belongs to the company: the new one begins with the standard home.
  await expect(page.locator('.company-card')).toContainText('老王日化用品批发零售服务中心第二分公司仓储配送部')
  // A long name is cut and never widens the page.
  const { x, width } = (await page.getByRole('button', { name: '切换商户' }).boundingBox())!
  expect(x + width).toBeLessThan(390)
  await page.getByRole('button', { name: '切换商户' }).tap()
  await page.getByRole('dialog').getByText('老王五金批发').tap()
  // The plain home comes back together with its company, without being chosen again.
  await expect(page.locator('.company-line')).toContainText('老王五金批发')
  expect((await owner.call<object[]>('user/getUserCompanys')).length).toBe(2)

  await openMine(page)
  await page.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('dialog').getByText('退出登录').tap()
  await expect(page.getByText('您未登录系统')).toBeVisible()
  await tab(page, '我的')
  await expect(page.getByText('游客您好')).toBeVisible()
  await expect(page.getByText('商户管理')).toHaveCount(0)
  await page.getByText('我的名片').tap()
  await expect(page.getByText('您当前未登录，请登录后使用！')).toBeVisible()
})

test('a company whose registration got no answer stands once after a second tap', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  // The handler reads this flag at each request, so setting it to false lets the second attempt
  // through without removing the route.
  let cut = true
  await page.route('**/call/tessel', async (route) => {
    if (!cut || !route.request().postData()!.includes('createCompany')) return route.continue()
    // The request is really carried out here, so the server has the company. Aborting afterwards
    // loses just the answer, and the page sees a broken connection.
    await route.fetch()
    await route.abort('connectionreset')
  })
  await openPage(page, '/pages/mine/company-register')
  await page.getByPlaceholder('建议填写完整商户名称').fill('老街口便利店')
  await page.getByPlaceholder('建议填写商户联系人').fill('李强')
  await page.getByRole('button', { name: '确认提交' }).tap()
  await expect(page.getByText('网络连接失败，请检查网络后重试')).toBeVisible({ timeout: 15_000 })
  cut = false
  await page.getByRole('button', { name: '确认提交' }).tap()
  await expect(page.locator('.company-card')).toContainText('老街口便利店')
  // Two are the company that came with `makeOwner` and the new one; a third would mean that the
  // second tap had registered it again.
  expect(await owner.call<object[]>('user/getUserCompanys')).toHaveLength(2)
})

test('a company stands once when its registration was reloaded away, and shows as soon as it is there', async ({
  page,
  server,
}) => {
  const username = `again${process.pid}`
  const owner = await signUp(server.db, { username, password: 'journey-1', nickname: '' })
  await page.goto(server.address)
  await page.getByText('您未登录系统').tap()
  await signIn(page, username, 'journey-1')
  await page.getByText('点击注册').tap()
  const register = async () => {
    await page.getByPlaceholder('建议填写完整商户名称').fill('老街口便利店')
    await page.getByPlaceholder('建议填写商户联系人').fill('李强')
    await page.getByRole('button', { name: '确认提交' }).tap()
  }
  const companies = () => owner.call<object[]>('user/getUserCompanys')
  // The request reaches the server, but the route is neither fulfilled nor aborted, so the page
  // waits without an answer. With `times: 1` this catches the very next call, so it has to stand
  // directly before `register`.
  await page.route('**/call/tessel', (route) => void route.fetch(), { times: 1 })
  await register()
  // The reload must not come before the server has stored the company, or the second registration
  // would simply be the first.
  await expect.poll(companies).toHaveLength(1)
  await page.reload()
  await register()
  await expect(page.locator('.company-card')).toContainText('老街口便利店')
  expect(await companies()).toHaveLength(1)

  // Makes the phone forget its company while the sign-in stays. After the reload the card can only
  // be filled from the server.
  await page.evaluate(() => ['uni-id-company-id', 'uni-id-company-info'].forEach((key) => localStorage.removeItem(key)))
  await page.reload()
  await expect(page.locator('.company-card')).toContainText('老街口便利店')
})

// The company id is planted in every stored value, so one search through the whole storage shows
// whether anything of the first account is left.
test('the second account on a phone finds nothing of the first', async ({ page, server }) => {
  const first = await makeOwner(server)
  const username = `second${process.pid}`
  await signUp(server.db, { username, password: 'journey-2', nickname: '' })
  await login(page, server, first.username)
  // What weeks of work leave behind.
  await page.evaluate((company) => {
    const keep = (key: string, value: unknown) => localStorage.setItem(key, JSON.stringify(value))
    keep('sales-orders-local', { company, store: '惠民超市' })
    keep('sales-orders-identifys', [{ company }])
    keep('app-local-orders', [{ company }])
    keep('app-print-template', { company })
    keep('app-theme-data', { storeList: { showRecrecy: true, company } })
    // The two printers are told apart by type: the bluetooth one has to outlive the change of
    // account, the cloud one bears the company's id and has to go.
    keep('app-printer-list', [
      { printerId: 'own', type: 'bluetooth' },
      { printerId: company, type: 'cloud' },
    ])
    keep('app-printer', { printerId: company, type: 'cloud' })
  }, first.company)
  // The app starts anew with the planted values in place, as it would after weeks of use.
  await page.reload()
  await expect(page.getByText('当前身份')).toBeVisible()

  await openMine(page)
  await expect(page.getByText('商户管理')).toBeVisible()
  await page.getByRole('button', { name: '退出登录' }).tap()
  await page.getByRole('dialog').getByText('切换账号').tap()
  await signIn(page, username, 'journey-2')

  await expect(page.getByText('请先完善商户基本信息')).toBeVisible()
  await openMine(page)
  await expect(page.getByText('Quovix用户')).toBeVisible()
  await expect(page.getByText('商户管理')).toHaveCount(0)
  await tab(page, '首页')
  await page.getByText('商品管理').tap()
  await expect(page.getByText('您未加入任何商户')).toBeVisible()

  // Keys and values end up in one string, so a trace in either is found.
  const left = await page.evaluate(() => JSON.stringify({ ...localStorage }))
  for (const trace of [first.company, first.username, '陈晓梅', '宏达', '惠民']) {
    expect(left).not.toContain(trace)
  }
  // Shows that the storage was not simply emptied: the phone's own printer is still there.
  expect(left).toContain('bluetooth')
})

test.describe('what the operator has set', () => {
  // Presents the browser as an Android phone for this group, which later downloads the Android
  // app.
  test.use({
    userAgent: 'Mozilla/5.0 (Linux; Android 14; M2012K11AC) AppleWebKit/537.36 Chrome/120 Mobile Safari/537.36',
  })

  test('reaches the phone; what he has not set says so', async ({ page }) => {
    const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
    // Port 0 lets the system pick a free port, so this server does not collide with others that
    // are running.
    const server = await startServer({ port: 0, dataFolder, site: 'dist' })
    await page.goto(server.address)
    await expect(page.getByText('商品管理')).toBeVisible()
    // With an empty data folder there is neither banner nor notice, and what has no setting
    // answers with a message.
    await expect(page.locator('.banner, .notice')).toHaveCount(0)
    await tab(page, '我的')
    await page.getByRole('button', { name: '使用教程' }).tap()
    await expect(page.getByText('暂未设置')).toBeVisible()

    // One black square serves both as the service code and as the banner; only its address is
    // checked, not what it shows.
    const code = sharp({ create: { width: 200, height: 200, channels: 3, background: '#000' } })
    await code.png().toFile(join(dataFolder, 'code.png'))
    const settings = {
      telephone: '40012345678',
      helpUrl: `${server.address}/qv-app/service-agreement.html`,
      serviceCodeUrl: 'code.png',
      android: { downloadUrl: 'https://download.invalid/quovix.apk' },
      banner: [{ img: 'code.png', url: '/pages_mine/about/about' }],
      notices: [{ text: '周六盘点，暂停发货' }],
    }
    // Written while the server is running: a reload of the page has to be enough to bring the
    // settings to the phone.
    writeFileSync(join(dataFolder, 'operator.json'), JSON.stringify(settings))
    await page.reload()
    await page.getByRole('button', { name: '使用教程' }).tap()
    await expect(page.frameLocator('iframe').getByRole('heading', { name: '服务条款' })).toBeVisible()
    await expect(page.locator('.page:not(.is-covered) h1')).toHaveText('Quovix帮助指引')
    await page.getByRole('button', { name: '返回' }).tap()

    await page.getByRole('button', { name: '客服咨询' }).tap()
    // The number is stored without spaces and shown in groups: 40012345678 becomes 400 1234 5678.
    await expect(page.getByText('400 1234 5678')).toBeVisible()
    await page.getByText('加入我们').tap()
    await expect(page.getByText('暂未设置')).toBeVisible()
    await page.getByText('客服微信').first().tap()
    await expect(page.locator('.van-image-preview img')).toHaveAttribute('src', /code\.png\?v=\d+$/)
    // Going back closes the picture preview, which would otherwise lie over the page.
    await page.goBack()

    await openPage(page, '/pages_mine/installapp/app-index')
    // The app comes from another origin, so the made-up answer needs this header for the page to
    // be allowed to read it.
    await page.route('https://download.invalid/*', (route) =>
      route.fulfill({ body: 'app', headers: { 'access-control-allow-origin': '*' } }),
    )
    // The wait begins before the tap and is awaited after it, or a quick download could be missed.
    const downloaded = page.waitForEvent('download')
    await page.getByRole('button', { name: 'Android端' }).tap()
    expect((await downloaded).suggestedFilename()).toBe('quovix.apk')
    await expect(page.getByRole('button', { name: 'Android端' })).toBeVisible()

    await openPage(page, '/pages/home/home')
    await expect(page.getByText('周六盘点，暂停发货')).toBeVisible()
    await page.locator('.banner img').tap()
    await expect(page.getByText('为商贸公司')).toBeVisible()

    // The server goes first, so that its folder is no longer in use when it is deleted.
    await server.stop()
    rmSync(dataFolder, { recursive: true, force: true })
  })
})

test('while another company is on its way nobody goes on in the old one', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const form = { name: '老王五金批发', contact: '老王', telephone: '', trade: 10 }
  await owner.call('company/createCompany', form)
  await login(page, server, owner.username)
  const open = page.getByRole('button', { name: '切换商户' })
  const popup = page.getByRole('dialog').filter({ hasText: '注册新商户' })
  await open.tap()
  await expect(popup.getByText('宏达粮油副食商行')).toBeVisible()
  // Gives the popup time to settle before the tap beside it, which has to close it without
  // switching.
  await page.waitForTimeout(400)
  await page.touchscreen.tap(195, 800)
  await expect(popup).toBeHidden()

  // Does nothing until the handler below holds a `setDefault` request; from then on it lets that
  // request go.
  let release = () => {}
  await open.tap()
  await page.route('**/call/tessel', async (route) => {
    if (route.request().postData()!.includes('setDefault')) await new Promise<void>((go) => (release = go))
    await route.continue()
  })
  await popup.getByText('宏达粮油副食商行').tap()
  await expect(page.getByText('正在切换')).toBeVisible()
  await page.touchscreen.tap(290, 820)
  await page.goBack()
  // Long enough for a notice that was closed by the tap or by going back to disappear, so that the
  // next line proves it has stayed.
  await page.waitForTimeout(400)
  await expect(page.getByText('正在切换')).toBeVisible()
  release()
  await expect(page.locator('.company-card')).toContainText('宏达粮油副食商行')
  await expect(page.getByText('正在切换')).toBeHidden()
})
