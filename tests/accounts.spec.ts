/*
 * Walks through the account pages in a browser against a running server: registration, sign-in by
 * password and SMS, the operator's word for a number, password changes, and sessions that end
 * halfway. Captchas and SMS codes come from readOutbox, whose reader hands out the next one of a
 * kind. What the pages cannot bring about is done in server.db, such as expired codes and ended
 * sessions, while page.route holds back, drops or fakes replies.
 */
import { randomInt } from 'node:crypto'
import type { Page } from '@playwright/test'
import type { Drivers } from '../src/host/contract.ts'
import { expect, login, makeOwner, openPage, readOutbox, test } from './app.ts'

declare global {
  interface Window {
    hostDrivers?: Partial<Drivers>
    /** How the stand-in for the phone operator's page ends: a failure's code, or "" for his word. */
    answer?: string
    closings?: number
  }
}

/**
 * Exact, since '登录' would otherwise also match '退出登录' and '密码登录'.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/** Pages below the top one stay as they are, so a field may be there twice. */
const field = (page: Page, placeholder: string) =>
  page.getByPlaceholder(placeholder, { exact: true }).filter({ visible: true })
const fill = (page: Page, placeholder: string, text: string) => field(page, placeholder).fill(text)

/** A number that no other test has sent a message to. */
const newMobile = () => `139${String(randomInt(1e8)).padStart(8, '0')}`

/** Answers the captcha and takes the code out of the SMS. */
async function fillSmsCode(page: Page, next: ReturnType<typeof readOutbox>) {
  // The captcha has to be in its field before the code is requested; the SMS is sent after that
  // tap.
  await fill(page, '请输入验证码', await next('captcha'))
  await button(page, '获取验证码').tap()
  await fill(page, '请输入短信验证码', await next('sms'))
}

test('a new account: taken name, short captcha, lost reply; then a number, another name, and out again', async ({
  page,
  server,
}) => {
  const next = readOutbox(server)
  const { username: taken } = await makeOwner(server)
  const mobile = newMobile()
  const accounts = () => server.db.one<{ count: number }>('select count(*) count from account')!.count
  const before = accounts()
  await page.goto(server.address)
  await page.getByText('您未登录系统').tap()
  await page.getByText('注册账号').tap()

  await fill(page, '请填写用户名（字母+数字）', '13800138000')
  // The spaces are meant: signing in further down uses 12345678 without them and must succeed.
  await fill(page, '请填写密码（8-16位）', ' 12345678 ')
  await button(page, '注册').tap()
  await expect(page.getByText('用户名不能是手机号')).toBeVisible()
  await fill(page, '请填写用户名（字母+数字）', taken.toUpperCase())
  await fill(page, '请输入验证码', (await next('captcha')).slice(0, 3))
  await button(page, '注册').tap()
  await expect(page.getByText('请填写验证码')).toBeVisible()
  await page.getByRole('checkbox').tap()
  await button(page, '换一张验证码').tap()
  await fill(page, '请输入验证码', await next('captcha'))
  await button(page, '注册').tap()
  await expect(page.getByText('该用户名已存在，请换一个')).toBeVisible()

  const name = `new${taken}`
  await fill(page, '请填写用户名（字母+数字）', name)
  await fill(page, '请输入验证码', await next('captcha'))
  // route.fetch lets the server finish the registration, then abort drops the reply: the account
  // exists while the page reports a failed connection. Once only, so the next try gets through.
  await page.route(
    '**/call/uni-id-co',
    async (route) => {
      await route.fetch()
      await route.abort('connectionreset')
    },
    { times: 1 },
  )
  await button(page, '注册').tap()
  await expect(page.getByText('网络连接失败，请检查网络后重试')).toBeVisible()
  await expect(page.getByPlaceholder('请填写用户名（字母+数字）')).toHaveValue(name)
  await fill(page, '请输入验证码', await next('captcha'))
  // The account stands, but cannot be loaded at once.
  await page.route('**/call/tessel', (route) => route.fulfill({ json: { code: 'failed', message: '操作失败' } }), {
    times: 1,
  })
  // The name exists by now, yet the same form must lead into that account instead of reporting it
  // as taken.
  await button(page, '注册').tap()
  await expect(page.getByText('操作失败')).toBeVisible()
  await button(page, '注册').tap()
  await expect(page.getByText('商品管理')).toBeVisible()
  expect(accounts()).toBe(before + 1)

  // Covered pages stay in the document with their own tab bar, so the search is limited to the
  // page on top.
  const tab = (name: string) => page.locator('.page:not(.is-covered) .tab-bar').getByText(name).tap()
  await tab('我的')
  await expect(page.getByText('账号认证')).toBeVisible()
  await fill(page, '请输入手机号', '1390013900')
  await button(page, '确认').tap()
  await expect(page.getByText('手机号码格式不正确')).toBeVisible()
  await fill(page, '请输入手机号', mobile)
  await fillSmsCode(page, next)
  await button(page, '确认').tap()
  await expect(page.getByText('已认证')).toBeVisible()

  await button(page, '退出登录').tap()
  await page.getByRole('dialog').getByText('退出登录').tap()
  await page.getByText('您未登录系统').tap()
  await signIn(page, mobile, '12345678')
  await expect(page.getByText('请先完善商户基本信息')).toBeVisible()
  await tab('我的')
  await page.getByText('已认证').tap()
  await expect(page.getByText(mobile)).toBeVisible()
  await page.getByText('昵 称').tap()
  await fill(page, '请输入要修改的昵称', '小陈')
  await button(page, '确认').tap()
  await expect(page.locator('.list-item', { hasText: '昵 称' })).toContainText('小陈')
  await button(page, '更换头像').tap()
  // The wait starts before the tap, or the event could pass unseen; it is awaited afterwards.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('从相册选择').tap()
  await (await chooser).setFiles('public/static/icon.png')
  await button(page, '确定').tap()
  await expect(button(page, '更换头像').locator('img')).toHaveAttribute('src', /\/file\/cloud-file\/user\/.+\.jpg$/)

  await page.getByText('注销账号').tap()
  await button(page, '下一步').tap()
  await button(page, '确认注销').tap()
  await expect(page.getByText('注销成功')).toBeVisible()
  await expect(page.getByText('+86')).toBeVisible()
  expect(await page.evaluate(() => localStorage.getItem('uni-id-userInfo'))).toBeNull()
  await button(page, '密码登录').tap()
  await signIn(page, name, '12345678')
  await expect(page.getByText('用户名或密码错误')).toBeVisible()
})

/**
 * Fills in the password form and sends it without waiting for the outcome, so it serves for
 * refused tries too. A tap toggles the consent box, and a second try on the same page would take
 * the consent back; hence the look at aria-checked first.
 */
async function signIn(page: Page, username: string, password: string) {
  await fill(page, '请输入手机号/用户名', username)
  await fill(page, '请输入用户密码', password)
  const consent = page.getByRole('checkbox')
  if ((await consent.getAttribute('aria-checked')) === 'false') await consent.tap()
  await button(page, '登录').tap()
}

test('wrong passwords until a captcha is asked for; forgotten, set and changed passwords', async ({ page, server }) => {
  const next = readOutbox(server)
  const { username } = await makeOwner(server)
  const mobile = newMobile()
  server.db.run('update account set mobile = :mobile where username = :username', { mobile, username })
  // A page that is not there does not keep anybody on the login page afterwards.
  await page.goto(`${server.address}/#/pages_auth/login-withpwd?uniIdRedirectUrl=%2Fpages%2Fnowhere`)
  const captcha = field(page, '请输入验证码')
  // Three wrong tries go without a captcha: its absence is checked before each one, and the button
  // must be ready again before the next. The fourth try has to fill it in.
  for (let tries = 0; tries < 3; tries++) {
    await expect(captcha).toHaveCount(0)
    await signIn(page, mobile, 'forgotten')
    await expect(button(page, '登录')).toBeEnabled()
  }
  await captcha.fill(await next('captcha'))
  await signIn(page, mobile, 'forgotten')
  // Takes out the captcha drawn after the failed try, which nobody fills in; otherwise fillSmsCode
  // would get this one instead of its own.
  await next('captcha')

  await page.getByText('找回密码').tap()
  await expect(field(page, '请输入手机号')).toHaveValue(mobile)
  await fillSmsCode(page, next)
  await fill(page, '请输入新密码', 'journey-2')
  await fill(page, '请再次输入新密码', 'journey-3')
  await button(page, '提交').tap()
  await expect(page.getByText('两次输入的密码不一致')).toBeVisible()
  await fill(page, '请再次输入新密码', 'journey-2')
  await button(page, '提交').tap()
  await expect(page.getByText('密码已重置，请登录')).toBeVisible()
  await signIn(page, mobile, 'journey-2')
  // The right new password is not enough yet: the captcha is still asked for after the reset.
  await captcha.fill(await next('captcha'))
  await button(page, '登录').tap()
  // No page has the address /pages/nowhere, so loginBack fails with replace and with openTab and
  // relaunches the home page.
  await expect(page.getByText('当前身份')).toBeVisible()

  await openPage(page, '/pages_auth/userinfo/change-pwd')
  const change = async (old: string) => {
    await fill(page, '请输入旧密码', old)
    await fill(page, '请输入新密码', 'journey-4')
    await fill(page, '请再次输入新密码', 'journey-4')
    await button(page, '提交').tap()
  }
  await change('short')
  await expect(page.getByText('密码为6 - 20位')).toBeVisible()
  // The owner's first password, replaced by journey-2 above, so it must be refused.
  await change('journey-1')
  await expect(page.getByRole('alertdialog').getByText('旧密码错误')).toBeVisible()
  await button(page, '确认').tap()
  await page.getByText('用短信验证码设置').tap()
  await fill(page, '请输入密码', 'journey-5')
  await fill(page, '请再次输入新密码', 'journey-5')
  await fillSmsCode(page, next)
  await button(page, '确认').tap()
  await expect(page.getByText('密码设置成功')).toBeVisible()
  await page.getByRole('alertdialog').getByRole('button').tap()
  await expect(page.getByText('当前身份')).toBeVisible()

  await openPage(page, '/pages_auth/userinfo/change-pwd')
  await change('journey-5')
  await signIn(page, username, 'journey-4')
  await expect(page.getByText('当前身份')).toBeVisible()
})

test('signing in by SMS: an expired code, wrong ones until a captcha is asked for, and back to where it was asked', async ({
  page,
  server,
}) => {
  const next = readOutbox(server)
  const mobile = newMobile()
  await page.goto(
    server.address + '/#/pages_auth/login-withoutpwd?uniIdRedirectUrl=%2Fpages_auth%2Fuserinfo%2Fuserinfo',
  )
  await fill(page, '请输入手机号', mobile)
  await button(page, '获取验证码').tap()
  await page.getByRole('dialog').getByRole('button', { name: '同意' }).tap()
  // Masks digits four to seven: 13912345678 is shown as 139****5678.
  await expect(page.getByText(mobile.replace(/^(...)..../, '$1****'))).toBeVisible()
  await fillSmsCode(page, next)
  // A moment long past, so the code has run out; the next update moves the end to create_time +
  // 300000, and the same code is valid again.
  server.db.run('update sms_code set ends = 1')
  await button(page, '登录').tap()
  await expect(page.getByText('验证码已过期，请重新获取')).toBeVisible()

  server.db.run('update sms_code set ends = create_time + 300000')
  // Kept before the field is overwritten, as the outbox has already handed it out.
  const code = await page.getByPlaceholder('请输入短信验证码').inputValue()
  await fill(page, '请输入短信验证码', '12345')
  await button(page, '登录').tap()
  await expect(page.getByText('验证码为6位数字')).toBeVisible()
  // Six digits, so it passes as a code in form, unlike 12345; three such tries bring up the
  // captcha.
  await fill(page, '请输入短信验证码', '000000')
  for (let tries = 0; tries < 3; tries++) {
    await button(page, '登录').tap()
    await expect(button(page, '登录')).toBeEnabled()
  }
  await fill(page, '请输入短信验证码', code)
  await fill(page, '请输入验证码', await next('captcha'))
  await button(page, '确认').tap()
  await expect(page.getByText('登录成功')).toBeVisible()
  await expect(page.getByText('个人资料')).toBeVisible()
  await expect(page.getByText(mobile)).toBeVisible()
})

test('a phone whose operator vouches for its number; without his word the SMS form takes over', async ({
  page,
  server,
}) => {
  // Runs before the page's own scripts, so the driver is there when the app starts.
  await page.addInitScript(() => {
    window.hostDrivers = {
      operator: {
        prepare: () => Promise.resolve(),
        // An empty or unset answer resolves as the operator's word; any other text becomes the
        // code of the failure.
        login: () => (window.answer ? Promise.reject({ message: 'closed', code: window.answer }) : Promise.resolve({})),
        close: () => (window.closings = (window.closings ?? 0) + 1),
      },
    }
  })
  const { username } = await makeOwner(server)
  await login(page, server, username)
  await openPage(page, '/pages_auth/userinfo/userinfo')
  const form = field(page, '请输入手机号')
  let closings = 0
  // Each pair holds the answer and whether the SMS form opens after it: 30003 is the one that
  // leaves it closed.
  for (const [answer, opens] of [
    ['30002', true],
    ['30003', false],
    ['30001', true],
    // Our backend has no line to the operator, so it refuses his word.
    ['', true],
  ] as const) {
    await page.evaluate((answer) => (window.answer = answer), answer)
    await page.getByText('手机号码').tap()
    // Waiting for the close first gives the next check its weight: a form that is not there yet
    // would also count as 0.
    await expect.poll(() => page.evaluate(() => window.closings)).toBe(++closings)
    await expect(form).toHaveCount(opens ? 1 : 0)
    if (opens) await button(page, '取消').tap()
    await expect(form).toHaveCount(0)
  }
})

test('a session that ends in a form: the same person goes on with it, another one starts at home', async ({
  page,
  server,
}) => {
  const [owner, other] = [await makeOwner(server), await makeOwner(server)]
  // Ends the session on the server alone; the page notices with its next request.
  const endSession = () => server.db.run('delete from session where account = :account', { account: owner.account })
  const price = field(page, '填写批发价/售价')
  const signInAgain = async (username: string) => {
    await expect(page.getByText('您的登录已失效')).toBeVisible()
    await button(page, '确认').tap()
    await signIn(page, username, 'journey-1')
  }
  await login(page, server, owner.username)
  await page.getByText('商品管理').tap()
  await page.getByText('商品列表').tap()
  await button(page, '添加商品').tap()
  await fill(page, '填写商品名称', '酱油')
  await fill(page, '填写商品单位', '瓶')
  await price.fill('5')
  endSession()
  await button(page, '保存提交').tap()
  await signInAgain(owner.username)
  await expect(price).toHaveValue('5')

  // What is typed while the save is on its way would be lost.
  let answer = () => {}
  const slow = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/call/tessel', (route) => slow.then(() => route.continue()), { times: 1 })
  const sent = page.waitForRequest('**/call/tessel')
  await button(page, '保存提交').tap()
  await sent
  // A tap that does not get through within a second is the proof that the form is blocked.
  await expect(price.tap({ timeout: 1000 })).rejects.toThrow()
  answer()
  const goods = page.getByText('酱油').filter({ visible: true })
  await expect(goods).toBeVisible()

  // A login that was left behind answers the question, and leaves the page alone.
  endSession()
  await goods.tap()
  let signedIn = () => {}
  const late = new Promise<void>((resolve) => (signedIn = resolve))
  await page.route('**/call/uni-id-co', (route) => late.then(() => route.continue()), { times: 1 })
  await signInAgain(owner.username)
  // Leaves the login page while its request is still held, so isAwaited gives false and goOn moves
  // no page.
  await page.goBack()
  await button(page, '重新加载').tap()
  await expect(page.getByText('您的登录已失效')).toBeVisible()
  // The held login completes: the question closes by itself, and the product is loaded by the tap
  // on reload.
  signedIn()
  await expect(page.getByText('您的登录已失效')).toBeHidden()
  await button(page, '重新加载').tap()
  await expect(page.getByRole('heading', { name: '酱油' })).toBeVisible()

  endSession()
  await button(page, '编辑商品').tap()
  await signInAgain(other.username)
  await expect(page.getByText('当前身份')).toBeVisible()
  // Not limited to visible text, so pages kept below the home page would be found too.
  await expect(page.getByText('酱油')).toHaveCount(0)
})
