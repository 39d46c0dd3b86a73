/*
 * Checks what holds for the app as a whole, mostly on the small unit and brand pages: lost
 * replies, failed loads, missing rights, unknown addresses and a change of account. Failures are
 * staged by intercepting requests in the browser, and changes from outside by writing to the
 * server's database or data folder. Pages are mostly opened by setting the hash, which moves
 * within the running app instead of loading it anew. Where storage matters, the result is also
 * read from the server.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, joinCompany, login, makeOwner, test } from './app.ts'
import { centre, swipe } from './touch.ts'

test('units are added, renamed, dragged into order and deleted', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  const rows = page.locator('.dictionary-row span')
  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-units'))
  await expect(rows).toHaveCount(11)

  await page.getByRole('button', { name: '添加单位' }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(page.getByText('请填写单位名称')).toBeVisible()
  await page.getByRole('button', { name: '添加单位' }).tap()
  await page.getByPlaceholder('请填写').fill('袋')
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(rows.last()).toHaveText('袋')

  // Matches by contained text, so a name used here must not occur inside the name of another unit.
  const row = (name: string) => page.locator('.dictionary-row', { hasText: name })
  await row('个').getByRole('button', { name: '修改' }).tap()
  await page.getByPlaceholder('请填写').fill('盒')
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(rows.nth(1)).toHaveText('盒')

  await page.getByRole('button', { name: '调整顺序' }).tap()
  // Moves the third row up by one: 听 changes places with 盒, which was renamed from 个 just before.
  await drag(page, 2, -1)
  // The dragged order stays on the screen, and what is on the screen is what gets stored.
  await page.getByRole('button', { name: '取销' }).tap()
  await expect(rows.nth(1)).toHaveText('听')
  await page.getByRole('button', { name: '调整顺序' }).tap()
  await page.getByRole('button', { name: '完成' }).tap()
  await expect(page.getByRole('button', { name: '调整顺序' })).toBeVisible()
  await expect(rows.nth(1)).toHaveText('听')

  await row('听').getByRole('button', { name: '删除' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
  // Eleven at the start, one added and one deleted. With 听 gone, 盒 is second again, and the server
  // must hold the same order as the screen.
  await expect(rows).toHaveCount(11)
  const stored = await owner.call<{ name: string }[]>('goodsv2/units/listUnit')
  expect(stored.slice(0, 3).map(({ name }) => name)).toEqual(['箱', '盒', '包'])
})

/** Moves a row with a finger past its neighbours. */
async function drag(page: import('@playwright/test').Page, from: number, rows: number) {
  const row = page.locator('.drag-list-item').nth(from)
  const { height } = (await row.boundingBox())!
  const start = await centre(row)
  // The extra tenth carries the row clearly past its neighbour instead of stopping exactly on its
  // place.
  await swipe(page, start, { x: start.x, y: start.y + rows * height * 1.1 })
}

test('a save whose reply is lost is repeated, stands once and reads as one success', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-brand'))
  let lost = 0
  await page.route('**/call/tessel', async (route) => {
    // Only the first saveBrand is disturbed; later ones, the repeat among them, pass through. The
    // counter is raised before anything is awaited, so a quick repeat cannot be caught as well.
    if (lost || !route.request().postData()!.includes('saveBrand')) return route.continue()
    lost++
    // The request really reaches the server and is carried out there; only then is the connection
    // cut for the page. The repeat therefore meets a brand that is already stored, and the list
    // must still hold one.
    await route.fetch()
    await route.abort('connectionreset')
  })
  await page.getByRole('button', { name: '添加品牌' }).tap()
  await page.getByPlaceholder('请填写').fill('海天')
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(page.locator('.dictionary-row')).toHaveCount(1)
  await expect(page.locator('.message-toast')).toHaveCount(0)
  expect(lost).toBe(1)
  expect(await owner.call('goodsv2/brand/listBrand')).toHaveLength(1)
})

test('a brand is stored once though the list cannot be loaded; a later try shows it', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  let fails = true
  await page.route('**/call/tessel', (route) =>
    fails && route.request().postData()!.includes('listBrand')
      ? route.fulfill({ json: { code: 'failed', message: '操作失败' } })
      : route.continue(),
  )
  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-brand'))
  await expect(page.getByText('品牌没有加载成功')).toBeVisible()
  await page.getByRole('button', { name: '添加品牌' }).tap()
  await page.getByPlaceholder('请填写').fill('海天')
  // Waits for the reload that follows the save. Without it the flag could be cleared too early,
  // and the list would load by itself instead of on the button.
  const loaded = page.waitForResponse((reply) => reply.request().postData()?.includes('listBrand') ?? false)
  await page.getByRole('button', { name: '确认' }).tap()
  await loaded
  // The prompt closes although the list failed, because the brand itself is stored; left open, it
  // would invite a second entry.
  await expect(page.getByPlaceholder('请填写')).toBeHidden()
  fails = false
  await page.getByRole('button', { name: '重新加载' }).tap()
  await expect(page.locator('.dictionary-row span')).toHaveText(['海天'])
})

test('a member sees only his tiles; pages without the right turn him away', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const member = await makeOwner(server)
  // The member may look at goods and brands but change neither. So the brand page opens without
  // its add button, and the units page sends him back to the home page.
  joinCompany(server, owner.company, member.username, ['goods-query', 'goods-brand-query'])
  await login(page, server, member.username)
  await expect(page.getByText('您好小李')).toBeVisible()
  await expect(page.locator('.home-tiles button')).toHaveText([/商品管理/, /联系客服/])

  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-brand'))
  await expect(page.getByText('暂无品牌数据')).toBeVisible()
  await expect(page.getByRole('button', { name: '添加品牌' })).toHaveCount(0)
  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-units'))
  await expect(page.getByText('无访问权限')).toBeVisible()
  await expect(page.getByText('商品管理')).toBeVisible()
})

test('whoever has lost a right while the app is open stays where he was, also behind pages that he may not see', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const member = await makeOwner(server)
  joinCompany(server, owner.company, member.username, ['finance-manage', 'account-stats', 'receipt-orders-query'])
  await login(page, server, member.username)
  const tile = (name: string) => page.locator('.page:not(.is-covered)').getByRole('button', { name })
  await tile('财务管理').tap()
  await expect(tile('收款记录')).toBeVisible()
  // The right is taken away in the database while the finance page is open. That page is now
  // forbidden as well, so after the refusal the member has to land on the home page, with its
  // tiles already reduced to the new rights.
  server.db.run(`update member set grants = '["goods-query"]' where company = :company and name = '小李'`, {
    company: owner.company,
  })
  await tile('收款记录').tap()
  await expect(page.getByText('无访问权限')).toBeVisible()
  await expect(page.locator('.home-tiles button')).toHaveText([/商品管理/, /联系客服/])
  await expect(tile('商品管理')).toBeVisible()
})

test('a guest is asked to sign in; a page that is not there says so', async ({ page, server }) => {
  await page.goto(server.address)
  await page.getByText('商品管理').tap()
  await expect(page.getByText('您当前未登录，请登录后使用！')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).tap()
  const owner = await makeOwner(server)
  const operator = join(server.dataFolder, 'operator.json')
  // The notice has to be in place before the login, since the home page shows it right afterwards.
  // Its address leads to a page that does not exist.
  writeFileSync(operator, JSON.stringify({ notices: [{ text: '春季订货会', url: '/pages_common/nowhere' }] }))
  await login(page, server, owner.username)
  await page.getByText('春季订货会').tap()
  await expect(page.getByText('is not found')).toBeVisible()
  rmSync(operator)
  await page.getByRole('button', { name: '回到主页' }).tap()
  await expect(page.getByText('当前身份')).toBeVisible()
})

test('a page whose file was not fetched opens once the line is back', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  const files = /\/assets\/goods-brand-/
  await page.route(files, (route) => route.abort())
  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-brand'))
  const again = page.getByRole('button', { name: '重新加载' })
  for (let tries = 0; tries < 3; tries++) {
    // Each tap must cause a new request that fails again. If a failed load were merely remembered,
    // no request would follow and this wait would time out.
    const failed = page.waitForEvent('requestfailed')
    await again.tap()
    await failed
  }
  await page.unroute(files)
  await again.tap()
  await expect(page.getByRole('button', { name: '添加品牌' })).toBeVisible()
})

test('another window of the same browser starts anew when the account changes', async ({ page, server, context }) => {
  const owner = await makeOwner(server)
  const other = await makeOwner(server)
  await login(page, server, owner.username)
  // Both windows belong to one browser context and share its localStorage, so the second is signed
  // in without a login of its own.
  const second = await context.newPage()
  await second.goto(server.address)
  await expect(second.getByText('当前身份')).toBeVisible()
  await page.evaluate(() => (window.location.hash = '/pages_auth/login-withpwd'))
  await page.getByPlaceholder('请输入手机号/用户名').fill(other.username)
  await page.getByPlaceholder('请输入用户密码').fill('journey-1')
  await page.getByRole('checkbox').tap()
  await page.getByRole('button', { name: '登录', exact: true }).tap()
  // The second window still shows the old account and has to ask before it starts anew; after that
  // the stored company is that of the new account.
  await second.getByRole('button', { name: '确认' }).tap()
  await expect(second.getByText('当前身份')).toBeVisible()
  expect(await second.evaluate(() => JSON.parse(localStorage['uni-id-company-id']))).toBe(other.company)
})
