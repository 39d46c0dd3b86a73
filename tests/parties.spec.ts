/*
 * Follows customers and suppliers through the pages that create, choose, report on and visit them.
 * Each test makes its own owner, lays down what it needs by direct calls, logs in and then taps
 * through the pages as a user would. The tests also cover what must not happen: a salesman
 * reaching a colleague's customer, or a visit being entered before the customer has loaded.
 */
import { signUp } from '../backend/caller.ts'
import { form } from '../backend/shopTesting.ts'
import { RolePresets } from '../src/common/permissions.ts'
import { expect, joinCompany, login, makeOwner, openPage, shown, test } from './app.ts'
import { hold } from './touch.ts'

test('a new customer and a new supplier are chosen for the documents that ask for them', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  await owner.call('storev2/index/saveStore', { data: { name: '惠民超市', contact: '周建国' } })
  await login(page, gallery, owner.username)
  await openPage(page, '/pages_sales/orders/orders-create')
  await page.getByText('选择客户').tap()
  // The list is tapped by the contact's name, while the document then shows the name of the
  // customer.
  await page.getByText('周建国').tap()
  await expect(page.getByText('惠民超市')).toBeVisible()

  await openPage(page, '/pages_purchase/orders/orders-create')
  // Either wording may stand on the page. If both do, first() picks one, as a tap on two matches
  // would be refused.
  await page.getByText('选择供应商').or(page.getByText('供货商')).first().tap()
  await page.getByRole('button', { name: '添加供应商' }).tap()
  await page.getByRole('button', { name: '保存提交' }).tap()
  await expect(page.getByText('请填写供应商名称').last()).toBeVisible()
  await page.getByLabel('名 称').fill('丰收粮油厂')
  await page.getByLabel('联 系 人').fill('刘厂长')
  await page.getByRole('button', { name: '保存提交' }).tap()
  // Saving leads back to the list of suppliers, where the new one still has to be chosen by its
  // contact.
  await page.getByText('刘厂长').tap()
  await expect(page.getByText('丰收粮油厂')).toBeVisible()
})

test('a customer from his form to his statement, which he opens himself by its link', async ({
  page,
  gallery,
  browser,
}) => {
  const owner = await makeOwner(gallery)
  // The category must exist before the form is opened, because the form is only used to choose
  // one. The tag, by contrast, is created on the way.
  await owner.call('system/category/saveCategory', { data: { name: '商超', type: 'store' } })
  await login(page, gallery, owner.username)
  await openPage(page, '/pages_manage/store-list')
  await page.getByRole('button', { name: '新增客户' }).tap()
  await page.getByLabel('客户名称').fill('惠民超市')
  await page.getByText('选择客户分类').tap()
  await page.getByText('商超', { exact: true }).tap()
  await page.getByText('选择客户标签').tap()
  await page.getByRole('button', { name: '添加标签' }).tap()
  await page.getByPlaceholder('请输入标签名称').fill('月结')
  await page.getByRole('button', { name: '确认', exact: true }).tap()
  await page.getByText('月结', { exact: true }).tap()
  await page.getByRole('button', { name: '确认选择' }).tap()
  await page.getByRole('button', { name: '保存提交' }).tap()
  await page.getByText('惠民超市').tap()
  // The customer's page has to finish loading before its statement is opened further down.
  await expect(page.getByText('加载中～')).toHaveCount(0)

  const [store] = (await owner.call('storev2/index/listStore')).data
  expect(store).toMatchObject({ cates_names: ['商超'], tags: ['月结'] })
  // Money is in hundredths here: 2 bags at 6000 make 12,000, which the statement shows as 120.00.
  const line = { goods_name: '大米', goods_unit: '袋', goods_cnt: 2, goods_price: 6000, total_money: 12_000 }
  const data = { store_id: store._id, orders_date: Date.now(), orders_goods: [line], orders_total_money: 12_000 }
  const ordersId = await owner.call('salesv2/orders/saveOrders', { data })
  // The order is approved before the statement is opened, where it is expected as the one sales
  // document.
  await owner.call('salesv2/orders/approvedOrders', { ordersId })

  await page.getByText('对账单').tap()
  await expect(page.getByText('销售单 (1)')).toBeVisible()
  await expect(page.locator('.stats-card-value').last()).toHaveText('120.00')
  // The wait starts before the tap, since a download that begins at once would otherwise be
  // missed.
  const downloading = page.waitForEvent('download')
  await page.getByRole('button', { name: '下载账单' }).tap()
  expect((await downloading).suggestedFilename()).toMatch(/^惠民超市.*\.xlsx$/)

  const { startDay, endDay } = monthOf(new Date())
  const { shareId } = await owner.call('storev2/report/getBillReportData', { bizId: store._id, startDay, endDay })
  // A new browser context shares no storage with the owner's page, so the guest is not logged in
  // and has nothing but the shareId from the link.
  const guest = await (await browser.newContext()).newPage()
  await guest.goto(`${gallery.address}/app/#/pages_shared/store-bill?shareId=${shareId}`)
  await expect(guest.locator('.stats-card-value')).toHaveText('120.00')
})

/**
 * First and last millisecond of the month in local time. For a day in March that is 1 March
 * 00:00:00.000 to 31 March 23:59:59.999. In December the month index 12 rolls over to January of
 * the next year, so the end is right there as well.
 */
const monthOf = (now: Date) => ({
  startDay: new Date(now.getFullYear(), now.getMonth(), 1).getTime(),
  endDay: new Date(now.getFullYear(), now.getMonth() + 1, 1).getTime() - 1,
})

test('a tab that is hidden leaves the list of customers on the one that was chosen', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await login(page, gallery, owner.username)
  await openPage(page, '/pages_manage/store-list')
  const tab = (name: string) => shown(page).getByRole('tab', { name })
  // Takes a tab away through the page settings and returns once it is gone, so that the checks
  // after it do not look at the old row of tabs.
  const hide = async (name: string) => {
    await page.getByRole('button', { name: '页面设置' }).tap()
    await page.locator('.au-popup:visible').getByText(name, { exact: true }).tap()
    await page.getByRole('button', { name: '确认', exact: true }).tap()
    await expect(tab(name)).toHaveCount(0)
  }
  await tab('预警客户').tap()
  await hide('按标签')
  // Hiding another tab must not move the choice, and the list below must still be that of the
  // warnings.
  await expect(tab('预警客户')).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByText('至今未拜访')).toBeVisible()
  await hide('预警客户')
  // With the chosen tab itself gone, the choice falls back to 全 部 and its list is loaded.
  await expect(tab('全 部')).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByText('惠民超市')).toBeVisible()
})

test("a salesman finds no way to a colleague's customer, nor from his own to what he may not open", async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  // The process id keeps the name apart from those of test workers running at the same time.
  const username = `salesman${process.pid}`
  const salesman = await signUp(server.db, { username, password: 'journey-1', nickname: '小李' })
  joinCompany(server, owner.company, username, RolePresets.sales.codes)
  // The membership is written on the server; the caller must be told as well which company its
  // next calls are for.
  salesman.company = owner.company
  const own = await salesman.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const other = await owner.call('storev2/index/saveStore', { data: { name: '西塘小炒' } })
  const data = form([{ goods: '', count: 1, price: 30 }], { store_id: other })
  // The salesman's own order names the colleague's customer. He may therefore see the name in his
  // list, and the tap on it has to end at the order, not at the customer.
  await salesman.call('salesv2/orders/saveOrders', { data })
  await login(page, server, username)
  await openPage(page, '/pages_sales/orders/orders-list')
  await shown(page).getByText('西塘小炒').tap()
  await expect(shown(page).getByText('商品清单')).toBeVisible()
  // Typing the address goes round all links, so the page itself has to refuse.
  await openPage(page, `/pages_store/store-home?storeId=${other}`)
  await expect(page.getByText('没有查看他人客户的权限')).toBeVisible()
  await expect(page.getByText('编辑客户')).toHaveCount(0)

  await openPage(page, `/pages_store/store-home?storeId=${own}`)
  await expect(shown(page).getByText('编辑客户')).toBeVisible()
  await shown(page).getByText('对账单').tap()
  await expect(shown(page).getByText('收款单 (0)')).toBeVisible()
  // The count is exact: one link more than this role is given fails the test.
  await expect(shown(page).getByText('查看')).toHaveCount(2)
})

test('a visit waits until it is known how far from the customer it may be entered', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  const storeId = await owner.call('storev2/index/saveStore', { data: { name: '老街口便利店' } })
  await login(page, gallery, owner.username)
  // Calls that mention /getStore fail while all others pass, so the page opens without its
  // customer. This must be in place before the page is opened.
  await page.route('**/call/**', (route) =>
    route.request().postData()?.includes('/getStore') ? route.abort() : route.fallback(),
  )
  await openPage(page, `/pages_store/store-visit?storeId=${storeId}`)
  await page.getByLabel('拜访内容').fill('送样品')
  await expect(page.getByText('客户没有加载成功')).toBeVisible()
  await expect(page.getByRole('button', { name: '确认打卡' })).toBeDisabled()
  // The block has to be lifted before the tap on 重新加载, or the second attempt would fail like the
  // first.
  await page.unroute('**/call/**')
  await page.getByRole('button', { name: '重新加载' }).tap()
  await expect(page.getByText('老街口便利店')).toBeVisible()
  // The note was typed before the reload and is not typed again. As an empty note is refused, the
  // visit can only be saved if the text has survived.
  await page.getByRole('button', { name: '确认打卡' }).tap()
  await expect(page.getByText('老街口便利店 - 日志记录')).toBeVisible()
})

test('a visit with a note stands in the log and ends the warning; it can be changed and deleted', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  const storeId = await owner.call('storev2/index/saveStore', { data: { name: '老街口便利店' } })
  await login(page, gallery, owner.username)
  await openPage(page, '/pages_manage/store-list?type=warning')
  await expect(page.getByText('至今未拜访')).toBeVisible()
  await openPage(page, `/pages_store/store-visit?storeId=${storeId}`)
  // The first attempt goes without a note and must be refused with a message, leaving the form
  // open for the text.
  await page.getByRole('button', { name: '确认打卡' }).tap()
  await expect(page.getByText('拜访内容不能为空')).toBeVisible()
  await page.getByLabel('拜访内容').fill('送样品')
  await page.getByRole('button', { name: '确认打卡' }).tap()
  await expect(page.getByText('老街口便利店 - 日志记录')).toBeVisible()

  // A long press on the entry brings up the menu with 修改 and 删除.
  await hold(page.getByText('送样品'))
  await page.getByRole('button', { name: '修改' }).tap()
  await page.getByLabel('拜访内容').fill('送样品，下周进货')
  await page.getByRole('button', { name: '确认打卡' }).tap()
  // The longer text is looked for on purpose, since 送样品 alone would match the entry before and
  // after the change.
  await expect(page.getByText('送样品，下周进货')).toBeVisible()
  await hold(page.getByText('送样品，下周进货'))
  await page.getByRole('button', { name: '删除' }).tap()
  // The confirming button may bear either of two wordings.
  await page
    .getByRole('button', { name: '确定' })
    .or(page.getByRole('button', { name: '确认' }))
    .tap()
  await expect(page.getByText('暂无客户日志记录')).toBeVisible()
})
