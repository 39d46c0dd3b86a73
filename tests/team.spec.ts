/*
 * Walks owners and clerks through whole journeys in a real browser: joining, losing access,
 * gaining rights, running a company and setting up roles. Each test makes its own owner and
 * company, prepares records by backend calls or straight SQL, then taps through the pages. Results
 * are checked on screen and, where the screen is not enough, in localStorage, in backend replies
 * or in the database. Steps within a test build on each other, so their order matters, while the
 * tests share no records.
 */
import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import sharp from 'sharp'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { collectAnswer, makeScene } from '../backend/accounts/scenes.ts'
import { form } from '../backend/shopTesting.ts'
import { RolePresets } from '../src/common/permissions.ts'
import type { Drivers } from '../src/host/contract.ts'
import { getThemeDefaults } from '../src/common/pageSettings/index.ts'
import type { MemberRow, Role } from '../src/records/member.ts'
import { signUp } from '../backend/caller.ts'
import { expect, joinCompany, login, makeOwner, openPage, readOutbox, test } from './app.ts'
import { addGoods } from './goods.ts'
import { centre, swipe } from './touch.ts'

declare global {
  interface Window {
    hostDrivers?: Partial<Drivers>
    /** The last card that went to a chat. */
    card?: { title: string; link: string }
  }
}

/**
 * The path is relative to the working directory, so the tests have to be started from the folder
 * that holds node_modules.
 */
const decoder = readFileSync('node_modules/zxing-wasm/dist/reader/zxing_reader.wasm')
// Handing over the decoder's bytes spares readBarcodes a download. Wrapping them in a new
// Uint8Array copies them, so its buffer holds exactly the file, whereas a Node Buffer may be a
// view into a larger block.
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(decoder).buffer } })

/** Pages below the top one stay as they are. */
const top = (page: Page) => page.locator('.page:not(.is-covered)')
/**
 * Covered pages stay in the document and may hold a button of the same name, hence the filter. The
 * search is not limited to the top page, and the exact name keeps 确认 from matching 确认授权.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).filter({ visible: true })
/**
 * Playwright ignores `exact` for a regular expression, so /^管理员/ also matches a label that goes on
 * after that word.
 */
const box = (page: Page, name: string | RegExp) => top(page).getByRole('checkbox', { name, exact: true })
const fill = (page: Page, placeholder: string, text: string) =>
  page.getByPlaceholder(placeholder, { exact: true }).filter({ visible: true }).fill(text)
/**
 * Tests compare these with an array, which checks the number and the order of the tiles as well as
 * their names.
 */
const tiles = (page: Page) => top(page).locator('.home-tiles b')

/** Calls the backend with the login of this phone. */
const callAs = (page: Page, action: string) =>
  page.evaluate(async (action) => {
    // This helper has to live inside the evaluated function, which runs in the page and sees
    // nothing of the test's scope. Stored values are JSON, so parsing strips the quotes that would
    // otherwise end up in the header.
    const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? '""')
    const envelope = { action, data: {}, companyId: stored('uni-id-company-id') }
    const headers = { 'content-type': 'application/json', authorization: stored('uni_id_token') }
    const reply = await fetch('/call/tessel', { method: 'POST', headers, body: JSON.stringify(envelope) })
    return (await reply.json()).data
  }, action)

test('taken on by a link, granted a role, and out at once: what a clerk sees on her own phone', async ({
  page,
  browser,
  server,
}) => {
  const owner = await makeOwner(server)
  const { company } = owner
  // A second warehouse has to exist before the clerk's rights are set, as the form below offers it
  // by name and her list must then hold nothing else.
  server.db.run(`insert into warehouse (company, id, name, create_time) values (:company, 'cold', '冷库', 1)`, {
    company,
  })
  const water = await addGoods(owner, { name: '矿泉水', price: '10', bid_price: '6' })
  const lines = [{ goods: water, count: 1, price: 10, unit: '个' }]
  await owner.call('salesv2/orders/saveOrders', { data: form(lines, { store_id: 'walkin' }) })
  // Init scripts run before the page's own on each load, so this is registered ahead of the login.
  // The stub keeps the shared card on window, where the test can pick it up.
  await page.addInitScript(() => {
    window.hostDrivers = {
      share: { card: async (card) => void (window.card = card), system: async () => {}, picture: async () => {} },
    }
  })
  await login(page, server, owner.username)

  await openPage(page, '/pages_basic/role/role-list')
  await button(page, '新增角色').tap()
  await fill(page, '请填写角色名称', '理货员')
  await top(page).getByRole('tab', { name: '商品' }).tap()
  await box(page, '商品模块').tap()
  // Rows repeat the box name 查询, so the row's text decides which one is tapped.
  await top(page).locator('.ui-row', { hasText: '商品信息' }).getByRole('checkbox', { name: '查询' }).tap()
  await top(page).getByRole('tab', { name: '销售' }).tap()
  await top(page).locator('.ui-row', { hasText: '销售开单' }).getByRole('checkbox', { name: '查询' }).tap()
  await button(page, '提交保存').tap()
  await expect(top(page).getByText('理货员（0）')).toBeVisible()

  await openPage(page, '/pages_basic/member/member-list')
  await button(page, '邀请成员').tap()
  await page.getByText('向员工发送邀请').tap()
  // The card appears only once the page has called the share driver, so this waits until
  // window.card is set.
  const card = await page.waitForFunction(() => window.card)
  const { title, link } = (await card.jsonValue())!
  expect(title).toBe('邀请你加入【宏达粮油副食商行】')

  // A new context has its own localStorage, which lets the owner and the clerk stay logged in side
  // by side.
  const her = await (await browser.newContext()).newPage()
  const next = readOutbox(server)
  await her.goto(server.address + link)
  await button(her, '跳转登录页').tap()
  await her.getByText('注册账号').tap()
  await fill(her, '请填写用户名（字母+数字）', `c${owner.username}`)
  await fill(her, '请填写密码（8-16位）', 'journey-1')
  // The code is awaited before fill is called, so the field stays untouched until the message has
  // come in.
  await fill(her, '请输入验证码', await next('captcha'))
  await her.getByRole('checkbox').tap()
  await button(her, '注册').tap()
  await expect(top(her).getByText('宏达粮油副食商行')).toBeVisible()
  // The login is done, and lies neither over the invitation nor below it.
  await button(her, '返回').tap()
  await expect(top(her).getByText('请先完善商户基本信息')).toBeVisible()
  await her.goto(server.address + link)
  await expect(top(her).getByText('宏达粮油副食商行')).toBeVisible()
  await fill(her, '填写您的姓名', '周小燕')
  await fill(her, '填写您的手机号', '13900001111')
  await button(her, '确认加入').tap()
  await button(her, '进入商户').tap()
  await expect(top(her).getByText('您还没有分配角色')).toBeVisible()
  // The used link in her chat still leads in.
  await openPage(her, link.replace('/#', ''))
  await expect(her.getByText('您已是【宏达粮油副食商行】的成员')).toBeVisible()
  await button(her, '进入商户').tap()
  await expect(top(her).getByText('您还没有分配角色')).toBeVisible()

  // Needs the member list on top. Waiting for the phone number makes sure the record is loaded
  // before a caller changes anything in the form.
  const edit = async () => {
    await top(page).locator('.member', { hasText: '周小燕' }).getByText('编辑').tap()
    await expect(top(page).getByLabel('手机号码')).toHaveValue('13900001111')
  }
  // The list was opened before she joined, so it is loaded again to show her.
  await page.reload()
  await edit()
  await box(page, '理货员').tap()
  await box(page, '批发价').tap()
  const warehouses = top(page).locator('.ui-row', { hasText: '仓库权限' })
  await warehouses.getByRole('checkbox', { name: '全部' }).tap()
  // 全部 is tapped before 冷库, and the warehouse call below must then return exactly one entry:
  // toMatchObject also compares the length of an array.
  await warehouses.getByRole('checkbox', { name: '冷库' }).tap()
  await button(page, '提交保存').tap()
  await expect(top(page).locator('.member', { hasText: '周小燕' })).toContainText('理货员')

  // Pulling down by 350 pixels refreshes her home page, so the new rights arrive without another
  // login.
  await swipe(her, { x: 195, y: 350 }, { x: 195, y: 700 })
  await expect(tiles(her)).toHaveText(['商品管理', '联系客服'])
  expect(await callAs(her, 'stockv2/warehouse/list')).toMatchObject([{ name: '冷库' }])
  expect((await callAs(her, 'salesv2/orders/listOrders')).data).toEqual([])
  // The same call gives the owner one order and the clerk none, which shows that her empty list
  // comes from her rights and not from a missing order.
  expect((await callAs(page, 'salesv2/orders/listOrders')).data).toHaveLength(1)
  await openPage(her, '/pages_goods/goods-list')
  await expect(top(her).getByText('矿泉水')).toBeVisible()
  await expect(top(her).locator('.goods-row')).toContainText('10.00')
  // The goods were saved with a bid_price of 6, so there is a purchase price to hide; she sees the
  // selling price of 10.00 alone.
  await expect(top(her).locator('.goods-row')).not.toContainText('进价')
  // Names to choose from are for everybody, the staff's records for administrators.
  await openPage(her, '/pages_basic/member/member-list?select=true')
  await expect(top(her).locator('.member')).toHaveText(['周小燕', '陈晓梅'])
  await openPage(her, '/pages_basic/member/member-list')
  await expect(her.getByText('无访问权限')).toBeVisible()

  await edit()
  await top(page).getByRole('switch', { name: '是否启用' }).tap()
  await button(page, '提交保存').tap()
  await expect(top(page).locator('.member', { hasText: '周小燕' })).toContainText('停用')
  await openPage(her, '/pages_goods/goods-list')
  await expect(her.getByRole('alertdialog')).toContainText('请切换商户')
  await her.getByRole('alertdialog').getByRole('button').tap()
  await expect(top(her).getByText('注册商户').first()).toBeVisible()
  // Serialising the whole storage covers every key at once, so no leftover of the company's name
  // can hide under an unexpected one.
  expect(await her.evaluate(() => JSON.stringify(localStorage))).not.toContain('宏达粮油')

  // openPage takes plain paths, so the link's '/#' is dropped. While she was an active member this
  // link led in; now that she is disabled it counts as used up.
  await openPage(her, link.replace('/#', ''))
  await expect(top(her).getByText('该二维码已被使用，请重新获取')).toBeVisible()
})

test('whoever is disabled in the middle of an order keeps none of it on his phone', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '矿泉水', price: '10' })
  // The defaults are spread first, so the saved settings are complete and differ in autoAmtZero
  // alone.
  const data = { ...getThemeDefaults('salesOrdersForm'), autoAmtZero: true }
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data })
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const username = `c${owner.username}`
  const clerk = await signUp(server.db, { username, password: 'journey-1', nickname: '' })
  joinCompany(server, owner.company, username, ['all-wh', 'price', 'goods-query', 'sales-orders-create'])
  await login(page, server, username)
  await openPage(page, `/pages_sales/orders/orders-create?storeId=${store}`)
  await expect(page.getByText('惠民超市')).toBeVisible()
  await button(page, '选商品').tap()
  await page.locator('.goods-item', { hasText: '矿泉水' }).locator('.goods-item-control button').tap()
  await button(page, '确定').tap()
  const draft = () => page.evaluate(() => localStorage.getItem('app-local-orders'))
  // The draft may be written a moment after the tap, hence the polling. It has to be there before
  // the clerk is disabled, or the null check at the end would prove nothing.
  await expect.poll(draft).toContain('矿泉水')
  // Written straight to the database, so the open page gets no notice and learns of it when the
  // order is submitted.
  server.db.run('update member set enabled = 0 where account = :account', { account: clerk.account })
  await button(page, '提交订单').tap()
  await expect(page.getByRole('alertdialog')).toContainText('请切换商户')
  await page.getByRole('alertdialog').getByRole('button').tap()
  await expect(top(page).getByText('注册商户').first()).toBeVisible()
  expect(await draft()).toBeNull()
})

test('a right that was just given counts with the next tap, and every box leads to its page', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const username = `c${owner.username}`
  const clerk = await signUp(server.db, { username, password: 'journey-1', nickname: '' })
  joinCompany(server, owner.company, username, ['goods-query'])
  await login(page, server, username)
  await expect(tiles(page)).toHaveText(['商品管理', '联系客服'])
  const grants = ['goods-query', 'sales-manage', 'sales-profit-report', 'stock-manage', 'stock-orders']
  // The grants change behind the open home page, and the column holds them as JSON text. The tap
  // on 商品管理 that follows is what makes the page notice.
  server.db.run('update member set grants = :grants where account = :account', {
    account: clerk.account,
    grants: JSON.stringify(grants),
  })
  await tiles(page).getByText('商品管理').tap()
  await page.goBack()
  // The tiles keep the page's own order: sales comes first here although goods-query leads the
  // grants.
  await expect(tiles(page)).toHaveText(['销售管理', '商品管理', '库存管理', '联系客服'])
  await tiles(page).getByText('销售管理').tap()
  await button(page, '利润报表').tap()
  await expect(top(page).locator('.figure-grid').first()).toContainText('--')
  // Two steps back: from the report to the sales page, and from there to the tiles.
  await page.goBack()
  await page.goBack()
  await tiles(page).getByText('库存管理').tap()
  await button(page, '出入库单').tap()
  await expect(top(page).getByText('暂无')).toBeVisible()
})

test('an owner signs, tells where he is, lets an office computer in, renames his company and starts afresh', async ({
  page,
  context,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '矿泉水', price: '10' })
  await login(page, server, owner.username)

  await openPage(page, '/pages_mine/userinfo/user-signature')
  const sign = async () => {
    await button(page, '新增签名').tap()
    // The area's centre is measured once, so it must have come to rest; a moving sheet would put
    // the stroke elsewhere.
    await page.waitForTimeout(400)
    const { x, y } = await centre(page.getByLabel('签名区域'))
    await swipe(page, { x: x - 80, y: y - 30 }, { x: x + 60, y: y + 40 })
    await button(page, '完成').tap()
  }
  // Only the first upload is refused. The route has to be set before signing, and 重试 then reaches
  // the real backend with the same drawing.
  await page.route('**/upload/**', (route) => route.fulfill({ json: { code: 'refused', message: '文件过大' } }), {
    times: 1,
  })
  await sign()
  await expect(page.getByText('文件过大')).toBeVisible()
  await expect(top(page).getByText('暂无签名数据')).toBeVisible()
  await button(page, '重试').tap()
  const picture = top(page).getByRole('img', { name: '签名' })
  const { body, type } = await picture.evaluate(async (image: HTMLImageElement) => {
    const reply = await fetch(image.src)
    // The bytes travel out of the page as a plain array of numbers and become a Buffer again for
    // sharp.
    return { body: [...new Uint8Array(await reply.arrayBuffer())], type: reply.headers.get('content-type') }
  })
  expect(type).toBe('image/png')
  // Channel 3 is alpha. A minimum of 0 means that some pixels are fully clear, a maximum of 255
  // that the ink is solid; a painted background would make the image opaque.
  const { channels, isOpaque } = await sharp(Buffer.from(body)).stats()
  // Ink on nothing.
  expect([isOpaque, channels[3]!.min, channels[3]!.max]).toEqual([false, 0, 255])

  await openPage(page, '/pages_mine/userinfo/user-vcard')
  const code = await top(page).getByRole('img', { name: '二维码' }).getAttribute('src')
  // The source is a data URL, so the part after the comma is the picture in base64.
  const [card] = await readBarcodes(Buffer.from(code!.split(',')[1]!, 'base64'))
  // The text is compared as a string, so the order of the keys counts too: t before id.
  expect(card!.text).toBe(JSON.stringify({ t: 'u', id: owner.account }))

  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ longitude: -0.1276, latitude: 51.5072 })
  // Plays the waiting device: it creates the scene in the database, opens the page that a scan
  // would lead to, and returns a function that asks for the answer. The page's address carries the
  // scene's id but not its secret.
  const open = async (kind: 'local' | 'pclogin') => {
    const scene = makeScene(server.db, { kind }, Date.now())
    await openPage(page, `/pages_shared/qrcode-authorize?scene=${kind}&sceneId=${scene.id}`)
    return () => collectAnswer(server.db, scene.id, scene.secret, Date.now())
  }
  const place = await open('local')
  await button(page, '获取定位').tap()
  await button(page, '取消').tap()
  await expect(page.getByText('设置定位失败')).toBeVisible()
  // Cancelling leaves the scene unanswered, and asking early does not spoil it: the same function
  // delivers the place after the second try.
  expect(place()).toBeUndefined()
  await button(page, '获取定位').tap()
  await fill(page, '街道、门牌号', '解放路118号')
  await button(page, '确定').tap()
  await expect(page.getByText('已设置完成')).toBeVisible()
  expect(place()).toMatchObject({ longitude: '-0.1276', latitude: '51.5072', address: '解放路118号' })
  await expect(page.getByText('当前身份')).toBeVisible()
  const session = await open('pclogin')
  await button(page, '确认授权').tap()
  await expect(page.getByText('已扫码成功')).toBeVisible()
  // The computer gets a session of its own, not a copy of the phone's token.
  expect(session()!.token).not.toBe(await page.evaluate(() => JSON.parse(localStorage.getItem('uni_id_token')!)))
  await expect(page.getByText('当前身份')).toBeVisible()

  await openPage(page, '/pages_mine/company/company')
  // Two characters fall just short of the minimum of 3, while 宏达行 below has exactly three and is
  // accepted.
  await fill(page, '请填写完整商户名称', '宏达')
  await fill(page, '请填写联系电话', '0571-88231066')
  await button(page, '提交保存').tap()
  await expect(page.getByText('请填写完整商户名称(3~18个字符)')).toBeVisible()
  await fill(page, '请填写完整商户名称', '宏达行')
  await button(page, '提交保存').tap()
  await expect(top(page).getByText('宏达行')).toBeVisible()

  await openPage(page, '/pages_mine/setting/sys-reset')
  await button(page, '系统重置').tap()
  await expect(page.getByText('未勾选任何清除项')).toBeVisible()
  await top(page).getByText('清除商品').tap()
  // A draft would name goods that have gone.
  const draft = () => page.evaluate(() => localStorage.getItem('app-local-orders'))
  // A planted draft gives the reset something to remove; without it the null check below would
  // pass anyway.
  await page.evaluate(() => localStorage.setItem('app-local-orders', '{"sales":{}}'))
  await button(page, '系统重置').tap()
  await button(page, '确认').tap()
  await page.waitForTimeout(400)
  const [gap, piece] = await Promise.all([centre(page.locator('.slider-gap')), centre(page.locator('.slider-piece'))])
  // Both centres are measured before the drag. The piece keeps its own height and moves sideways
  // until its centre meets that of the gap.
  await swipe(page, piece, { x: gap.x, y: piece.y })
  await expect(page.getByText('数据已清除完成')).toBeVisible()
  expect(await draft()).toBeNull()
  await expect(top(page).getByRole('checkbox', { checked: true })).toHaveCount(0)
  expect(server.db.all('select name from goods where company = :company', { company: owner.company })).toEqual([])
})

test('one tap makes one role; what has no box stays with it; an administrator needs no other role', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_basic/role/role-list')
  // The second tap of a double tap lands where the sheet rises, and must not choose from it.
  await button(page, '自动生成').tap({ trial: true })
  // Raw touches at fixed coordinates skip Playwright's waiting, so the second one hits whatever
  // lies there 200 ms later, as a finger would.
  const { x, y } = await centre(button(page, '自动生成'))
  await page.touchscreen.tap(x, y)
  await page.waitForTimeout(200)
  await page.touchscreen.tap(x, y)
  // On a busy machine it comes late, and closes the sheet.
  await expect(async () => {
    // The whole block is retried until the sheet is gone. It also passes when the late tap has
    // already closed it, and the short timeouts leave room for another round.
    const cancel = button(page, '取消')
    if (await cancel.isVisible()) await cancel.tap({ timeout: 1000 })
    await expect(cancel).toBeHidden({ timeout: 1000 })
  }).toPass()
  expect((await owner.call<{ data: Role[] }>('organization/role/list')).data).toEqual([])
  await button(page, '新增角色').tap()
  await fill(page, '请填写角色名称', '仓管')
  await top(page).getByText('一键推荐设置').tap()
  await page.getByText('仓管权限', { exact: true }).tap()
  await top(page).getByRole('tab', { name: '功能' }).tap()
  await box(page, '商码追踪').tap()
  await button(page, '提交保存').evaluate((save: HTMLButtonElement) => {
    // Both clicks happen within one script run, before the page can redraw the button, which
    // separate taps could not guarantee.
    save.click()
    save.click()
  })
  await expect(top(page).locator('.role')).toHaveText([/^仓管（0）/])
  const [role] = (await owner.call<{ data: Role[] }>('organization/role/list')).data
  const { codes } = RolePresets.warehouse
  // The tap on 商码追踪 took xcode-query out of the preset; all its other codes must survive, with or
  // without a box. Both sides are sorted because order does not matter, and filter returns a new
  // array, so the shared preset is not reordered.
  expect(role!.permissions.sort()).toEqual(codes.filter((code) => code !== 'xcode-query').sort())

  await owner.call('organization/role/save', { data: { name: '临时工' } })
  await openPage(page, '/pages_basic/member/member-create')
  await fill(page, '填写成员姓名', '小赵')
  await fill(page, '填写成员手机号', '13900002222')
  await fill(page, '信用额度/最大欠款额度', '12.5')
  await box(page, '仓管').tap()
  await box(page, '临时工').tap()
  const [gone] = (await owner.call<{ data: Role[] }>('organization/role/list', { keyword: '临时工' })).data
  // The role disappears while the open form still has it ticked, so saving must fail, drop that
  // box and keep the tick on 仓管.
  await owner.call('organization/role/delete', { id: gone!._id })
  await button(page, '提交保存').tap()
  await expect(page.getByText('所选角色已删除，请重新选择')).toBeVisible()
  await expect(box(page, '临时工')).toHaveCount(0)
  await expect(box(page, '仓管')).toBeChecked()
  await box(page, /^管理员/).tap()
  await expect(box(page, '仓管')).not.toBeChecked()
  await expect(box(page, '进货价')).toHaveClass(/--disabled/)
  await button(page, '提交保存').tap()
  await expect(page.getByText('保存成功')).toBeVisible()
  const { data: rows } = await owner.call<{ data: MemberRow[] }>('organization/member/list', { keyword: '小赵' })
  // The 12.5 typed above comes back as 1250, that is, in hundredths. 仓管 is absent from role_ids,
  // since the administrator role stands alone.
  expect(await owner.call('organization/member/detail', { id: rows[0]!._id })).toMatchObject({
    credit_amount: 1250,
    role_ids: ['manager-admin'],
    permissions: ['all-wh', 'all-price'],
  })
  await openPage(page, `/pages_basic/member/member-create?id=${rows[0]!._id}`)
  await box(page, /^管理员/).tap()
  // The detail above named manager-admin alone, yet taking that tick away must bring the earlier
  // choice of 仓管 back.
  await expect(box(page, '仓管')).toBeChecked()
})
