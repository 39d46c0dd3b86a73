/*
 * Follows owners and members through goods, categories, prices, areas, warehouses and orders, as a
 * signed-in person meets them. Each test makes an owner with a company of his own, so tests that
 * share a server do not see each other's goods. Starting data goes in through the owner's caller,
 * while the steps under test go through the page. Some tests step in on the call route to hold
 * back, fail or invent an answer. Pages stay in the document when others open over them, so many
 * lookups are limited to the uncovered one.
 */
import type { Page } from '@playwright/test'
import { expect, joinCompany, login, makeOwner, openPage, test } from './app.ts'
import { centre, swipe } from './touch.ts'
import { addCategories, addGoods } from './goods.ts'

/**
 * Without the limit to the page on top, the rows of a list lying beneath would be counted too.
 */
const rows = (page: Page) => page.locator('.page:not(.is-covered) .goods-row-name')
const choose = (page: Page, category: string) =>
  page.locator('.category-navs').getByRole('button', { name: category, exact: true }).tap()

test('goods are found by category, keyword and barcode; list, page and unit prices agree', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const ids = await addCategories(owner, '酒水', '酒水/啤酒', '厨具')
  // Added first, so it comes last: the list shows the newest goods on top.
  await addGoods(owner, { name: '炒锅', price: '88', cids: ids['厨具']! })
  await addGoods(owner, {
    name: '纯生啤酒',
    code: '6901234567892',
    price: '5.5',
    cratePrice: '60',
    market_price: '8',
    cids: ids['酒水/啤酒']!,
    cid_names: ['酒水', '啤酒'],
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 12, unit_desc: '(=12瓶)' },
    ],
  })
  await login(page, server, owner.username)
  await page.getByRole('button', { name: '商品管理' }).tap()
  await page.getByRole('button', { name: '商品列表' }).tap()
  await expect(rows(page)).toHaveText(['纯生啤酒', '炒锅'])

  await choose(page, '酒水')
  await choose(page, '啤酒')
  await expect(rows(page)).toHaveText(['纯生啤酒'])
  // Each choice went one level down, and the breadcrumb keeps the whole way from 全部.
  await expect(page.locator('.breadcrumb li')).toHaveText(['全部', '酒水', '啤酒'])
  await page.locator('.breadcrumb').getByRole('button', { name: '全部' }).tap()
  await expect(rows(page)).toHaveCount(2)
  await choose(page, '全部')
  await choose(page, '厨具')
  await expect(rows(page)).toHaveText(['炒锅'])
  // Back to all goods before the search, because the second keyword looks for a beer that is not
  // in 厨具.
  await choose(page, '全部')

  const search = page.getByPlaceholder('请输入关键字')
  // The first keyword is part of a name, the second is the whole barcode given as code above.
  for (const [keyword, found] of [
    ['炒', '炒锅'],
    ['6901234567892', '纯生啤酒'],
  ]) {
    await search.fill(keyword!)
    await search.press('Enter')
    await expect(rows(page)).toHaveText([found!])
  }

  await expect(page.locator('.goods-row')).toContainText('¥5.50/瓶')
  await page.locator('.goods-row').tap()
  await expect(page.locator('.goods-detail-price')).toContainText('¥5.50¥8.00')
  await page.getByText('查看详细').tap()
  const popup = page.getByRole('dialog')
  await expect(popup).toContainText('¥5.50')
  await popup.getByRole('button', { name: '箱(=12瓶)' }).tap()
  // The crate has a price of its own, 60, which is not twelve bottles at 5.50, or 66.
  await expect(popup).toContainText('¥60.00')
})

test('of two categories tapped one after the other the second is shown', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const ids = await addCategories(owner, '酒水', '厨具')
  for (let index = 0; index < 20; index++)
    await addGoods(owner, { name: `酒 ${index}`, price: '9', cids: ids['酒水']! })
  await addGoods(owner, { name: '炒锅', price: '88', cids: ids['厨具']! })
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-list')
  // The list loads 15 goods at a time, so 15 of the 21 show before a category is chosen.
  await expect(rows(page)).toHaveCount(15)

  // The empty function only satisfies the compiler, which cannot tell that the promise sets
  // release at once.
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/call/tessel', async (route) => {
    // Only a request that names the id of 酒水 is held; the one for 厨具 passes straight through and
    // can overtake it.
    if (route.request().postData()!.includes(ids['酒水']![0]!)) await held
    await route.continue()
  })
  await choose(page, '酒水')
  await choose(page, '厨具')
  // Let go only after the second tap, the older answer arrives late and must not replace the goods
  // of 厨具.
  release()
  await expect(rows(page)).toHaveText(['炒锅'])
  await expect(page.getByText('已经到底了')).toBeVisible()
})

test('goods that could not be loaded come with the next swipe at the end', async ({ page, server }) => {
  const owner = await makeOwner(server)
  for (let index = 0; index < 20; index++) await addGoods(owner, { name: `酒 ${index}`, price: '9' })
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-list')
  await expect(rows(page)).toHaveCount(15)
  let fails = true
  // The route is set once the first 15 goods are there, so the failure meets the next part of the
  // list. The variable is read anew for each request, so changing it later is enough to let calls
  // through.
  await page.route('**/call/tessel', (route) =>
    fails ? route.fulfill({ json: { code: 'failed', message: '操作失败' } }) : route.continue(),
  )
  await rows(page).last().scrollIntoViewIfNeeded()
  const swipeUp = () => swipe(page, { x: 300, y: 700 }, { x: 300, y: 200 })
  await swipeUp()
  await expect(page.getByText('操作失败')).toBeVisible()
  // The hint stays after the failure, so the next swipe can ask for the same goods again.
  await expect(page.getByText('上拉显示更多')).toBeVisible()
  fails = false
  await swipeUp()
  // The 15 from before and the 5 that had failed: nothing is missing, and nothing is listed twice.
  await expect(rows(page)).toHaveCount(20)
})

test('the category column shows what was changed on the pages of the categories', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addCategories(owner, '酒水', '厨具')
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-list')
  const column = page.locator('.category-navs button')
  await expect(column).toHaveText(['全部', '酒水', '厨具', '管理'])
  // The last button, 管理, opens the pages of the categories over the list.
  await column.last().tap()
  // A locator is looked up afresh at each use, so this one follows whichever page is on top.
  const shown = page.locator('.page:not(.is-covered)')
  await shown.getByText('厨具').tap()
  await shown.getByRole('button', { name: '添加分类' }).tap()
  await page.getByPlaceholder('请填写').fill('锅')
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(shown.getByText('锅', { exact: true })).toBeVisible()
  // The first step back leads from 厨具 to the page of all categories, the second to the goods list.
  await page.goBack()
  await expect(shown.getByText('已有分类')).toBeVisible()
  await page.goBack()
  await choose(page, '厨具')
  // The column now shows what lies under 厨具, including the 锅 added while the list was covered.
  await expect(column).toHaveText(['全部', '锅', '管理'])
})

test('a confirmed filter shows other fields, stays for the next visit and goes along with a search', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '炒锅', price: '88', code: 'CG-1', min_price: '70' })
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-list')
  const goods = page.locator('.page:not(.is-covered) .goods-row')
  await expect(goods).toContainText('进价 0.00 、 零售价 0.00')
  await page.getByRole('button', { name: '筛选' }).tap()
  const popup = page.getByRole('dialog')
  await popup.getByRole('button', { name: '重 置' }).tap()
  // After the reset these taps switch the picture off and the lowest price on. The search request
  // below shows the resulting fields: code, spec, price and min_price.
  for (const name of ['图片', '零售价', '最低售价']) await popup.getByRole('button', { name, exact: true }).tap()
  await popup.getByRole('button', { name: '确 认' }).tap()
  await expect(goods).toContainText('编号：CG-1')
  await expect(goods).toContainText('最低售价 70.00')
  await expect(goods.locator('.goods-picture')).toHaveCount(0)

  await page.getByRole('button', { name: '筛选' }).tap()
  await popup.getByRole('button', { name: '业务近期下单商品' }).tap()
  await popup.getByRole('button', { name: '确 认' }).tap()
  // Nothing has been ordered in this new company, so the narrowed list is empty.
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByPlaceholder('请输入关键字').fill('炒')
  // The wait starts before Enter is pressed, otherwise the request could be gone before anyone
  // listens. A request without a body is passed over.
  const sent = page.waitForRequest((request) => request.postData()?.includes('"keyword":"炒"') === true)
  await page.getByPlaceholder('请输入关键字').press('Enter')
  expect((await sent).postDataJSON().data).toMatchObject({
    dataType: 'bizsales',
    showFields: ['code', 'spec', 'price', 'min_price'],
  })

  await openPage(page, '/pages_manage/basic-index')
  await page.getByRole('button', { name: '商品列表' }).tap()
  // The chosen fields are still in force on the next visit, while the narrowing to recently
  // ordered goods is not, or the row would be missing.
  await expect(goods).toContainText('编号：CG-1')
})

test('the hub and the goods page offer a member what he may do', async ({ page, server }) => {
  const owner = await makeOwner(server)
  // The member starts as the owner of another company; joinCompany then moves the account over to
  // the first one with just three permission codes.
  const member = await makeOwner(server)
  const id = await addGoods(owner, { name: '炒锅', price: '88', bid_price: '60' })
  joinCompany(server, owner.company, member.username, ['goods-query', 'goods-units-query', 'goods-edit'])
  await login(page, server, member.username)
  await openPage(page, '/pages_manage/basic-index')
  await expect(page.locator('.box-button')).toHaveText(['添加商品', '商品列表', '计量单位', '规格属性'])
  await page.getByRole('button', { name: '商品列表' }).tap()
  // The goods has a purchase price of 60, but none of the three codes lets the member see it.
  await expect(page.locator('.goods-row')).not.toContainText('进价')
  await openPage(page, `/pages_goods/goods-detail?id=${id}`)
  // An owner is also offered 删除 here; this member is not.
  await expect(page.locator('.bottom-bar button')).toHaveText(['复制', '编辑商品'])
  await openPage(page, '/pages_basic/settings/goods-batch-priceset')
  // The page itself refuses, so knowing its address is not enough to get in.
  await expect(page.getByText('无访问权限')).toBeVisible()
})

test('what is edited, copied and deleted on the page of a goods shows in the list behind it', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '炒锅', price: '88' })
  await addGoods(owner, { name: '汤锅', price: '66' })
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-list')
  const shown = page.locator('.page:not(.is-covered)')
  const agree = () => page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
  // Works on whichever goods form is on top, so it serves both the edited and the copied goods.
  const save = async (name: string) => {
    await shown.getByLabel('名称').fill(name)
    await shown.getByRole('button', { name: '保存' }).tap()
  }
  await shown.getByText('炒锅').tap()
  await shown.getByRole('button', { name: '编辑商品' }).tap()
  await save('大炒锅')
  await expect(shown.getByRole('heading', { name: '大炒锅' })).toBeVisible()
  await page.goBack()
  // The new name appears in its old place: editing does not move a goods to the top.
  await expect(rows(page)).toHaveText(['汤锅', '大炒锅'])

  await shown.getByText('汤锅').tap()
  await shown.getByRole('button', { name: '复制' }).tap()
  await agree()
  await save('奶锅')
  // Saving a copy leads straight back to the list, without a step back, and the copy stands first
  // as the newest.
  await expect(rows(page)).toHaveText(['奶锅', '汤锅', '大炒锅'])

  await shown.getByText('汤锅').tap()
  await shown.getByRole('button', { name: '删除' }).tap()
  await expect(page.getByText('删除操作不可恢复，确认是否删除商品？')).toBeVisible()
  await agree()
  // Deleting leaves the page of the goods as well, since that goods no longer exists.
  await expect(rows(page)).toHaveText(['奶锅', '大炒锅'])

  await openPage(page, '/pages_goods/goods-detail')
  await expect(page.getByText('商品ID无效')).toBeVisible()
})

test('new prices for a category renew its goods in the list, ranges included', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const ids = await addCategories(owner, '酒水', '酒水/啤酒')
  const units = [
    { unit: '瓶', scale: 1 },
    { unit: '箱', scale: 12, unit_desc: '(=12瓶)' },
  ]
  // This one belongs to 酒水 alone, not to 酒水/啤酒, so the new price must pass it by.
  await addGoods(owner, { name: '黄酒', price: '20', cids: [ids['酒水']![0]!] })
  await addGoods(owner, {
    name: '啤酒',
    price: '5',
    cratePrice: '55',
    market_price: '8',
    cids: ids['酒水/啤酒']!,
    unit_list: units,
  })
  await login(page, server, owner.username)
  await openPage(page, '/pages_basic/settings/goods-batch-priceset')
  const field = (name: string) => page.getByLabel(name)
  const submit = () => page.getByRole('button', { name: '确认提交' }).tap()
  // Submitted with nothing filled in, the form complains about the category first.
  await submit()
  await expect(page.getByText('请选择商品分类', { exact: true })).toBeVisible()
  await page.getByText('选择分类').tap()
  // Confirmed without turning a wheel, the picker gives the category it opened on, 酒水/啤酒.
  await page.getByRole('button', { name: '确认', exact: true }).tap()
  await expect(page.getByText('酒水/啤酒')).toBeVisible()
  // Two points make it no number. The form must name the field and change no price.
  await field('批 发 价').fill('1.2.3')
  await submit()
  await expect(page.getByText('“批发价”不是数字，请检查')).toBeVisible()
  await field('批 发 价').fill('6.5')
  await submit()
  await expect(page.getByText('批量改价成功')).toBeVisible()
  // The field is emptied after success, so another tap does not send 6.5 again.
  await expect(field('批 发 价')).toHaveValue('')

  await openPage(page, '/pages_goods/goods-list')
  // Only the wholesale price was filled in, so the beer goes from 5 to 6.50 and keeps its retail
  // price of 8.00.
  await expect(page.locator('.page:not(.is-covered) .goods-row')).toHaveText([
    '啤酒¥6.50/瓶 进价 0.00 、 零售价 8.00',
    '黄酒¥20.00/个 进价 0.00 、 零售价 0.00',
  ])
})

test('areas are kept level by level and sorted by finger', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_basic/settings/areas')
  const names = page.locator('.page:not(.is-covered) .dictionary-row span')
  const add = async (name: string) => {
    await page.getByRole('button', { name: '添加区域' }).tap()
    await page.getByRole('textbox', { name: '请填写区域名称' }).fill(name)
    await page.getByRole('button', { name: '确认' }).tap()
    // Waiting for the new row keeps the next step from starting before this one is stored and
    // shown.
    await expect(names.last()).toHaveText(name)
  }
  await add('杭州')
  await add('宁波')
  await page.getByText('杭州').tap()
  await expect(page.getByRole('heading', { name: '杭州 - 二级区域' })).toBeVisible()
  // Added on the page of 杭州, so 余杭 becomes an area beneath it. The refusal to delete 杭州 further
  // down rests on this.
  await add('余杭')
  await page.getByText('余杭').tap()
  await expect(page.getByText('暂无区域数据')).toBeVisible()
  // Two levels were opened, so it takes two steps back to reach the top areas.
  await page.goBack()
  await page.goBack()

  await page.getByRole('button', { name: '调整顺序' }).tap()
  const from = await centre(page.locator('.drag-list-item', { hasText: '宁波' }))
  // 60 pixels up carry 宁波 past one neighbour, 杭州.
  await swipe(page, from, { ...from, y: from.y - 60 })
  await page.getByRole('button', { name: '完成' }).tap()
  // The button returns when sorting has ended; only then are the ordinary rows read.
  await expect(page.getByRole('button', { name: '调整顺序' })).toBeVisible()
  await expect(names).toHaveText(['宁波', '杭州'])

  const remove = async (name: string) => {
    await page.locator('.dictionary-row', { hasText: name }).getByRole('button', { name: '删除' }).tap()
    await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
  }
  // 杭州 still has 余杭 beneath it, so it is kept and the message points to the lower level. 宁波 has
  // none and goes.
  await remove('杭州')
  await expect(page.locator('.message-toast')).toContainText('下级')
  await remove('宁波')
  await expect(names).toHaveText(['杭州'])
})

test('a warehouse is chosen in the filter, and by nobody without the right', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  // The test creates no warehouse: a new company already has one.
  const [warehouse] = await owner.call<{ _id: string; name: string }[]>('stockv2/warehouse/list')
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=goods-filter-popup')
  const row = (title: string) => page.locator('.list-item', { hasText: title }).locator('.list-item-value')
  await row('默认仓库').tap()
  await expect(row('默认仓库')).toHaveText(warehouse!.name)
  await row('商品筛选').tap()
  await page.getByRole('button', { name: '选择仓库' }).tap()
  await page.getByRole('button', { name: '确认', exact: true }).tap()
  await page.getByPlaceholder('请输入商品名称/条码查询').fill('大米')
  await page.getByPlaceholder('请输入商品名称/条码查询').press('Enter')
  // Choosing the warehouse and searching come out as one filter, so the keyword and the warehouse
  // id are both looked for in it.
  await expect(row('商品筛选')).toContainText('"keyword": "大米"')
  await expect(row('商品筛选')).toContainText(`"warehouseId": "${warehouse!._id}"`)

  const member = await makeOwner(gallery)
  joinCompany(gallery, owner.company, member.username, ['goods-query'])
  // This signs the owner out. The login helper begins with the text shown to someone who is not
  // signed in and would wait for it in vain otherwise.
  await page.evaluate(() => localStorage.clear())
  await login(page, gallery, member.username)
  await openPage(page, '/components?only=goods-filter-popup')
  await row('默认仓库').tap()
  await row('商品筛选').tap()
  await page.getByRole('button', { name: '选择仓库' }).tap()
  await expect(page.getByText('没有仓库查询权限')).toBeVisible()
  await expect(row('默认仓库')).toHaveText('')
})

test('the sales orders that hold a code are listed page by page', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  const asked: { code: string; pageNo: number; lastId: string }[] = []
  await page.route('**/call/tessel', async (route) => {
    const { action, data } = route.request().postDataJSON()
    // All calls share one address, so the action in the body decides; anything but this query goes
    // on to the real backend.
    if (action !== 'salesv2/orders/queryOrdersByCode') return route.continue()
    asked.push(data)
    // Of 20 orders page 1 has 20 left and shows 15, page 2 has 5 left. The ids count down, from
    // o20 to o6 and then from o5 to o1.
    const left = data.code ? 20 - 15 * (data.pageNo - 1) : 0
    const orders = Array.from({ length: Math.min(left, 15) }, (_, index) => ({
      _id: `o${left - index}`,
      create_time: left - index,
      orders_no: `XS${left - index}`,
      orders_date: Date.now(),
      orders_total_money: 12_050,
      orders_goods: [{ goods_name: '炒锅', goods_cnt: 2, goods_unit: '个', goods_price: 6025 }],
    }))
    await route.fulfill({ json: { code: 0, data: { data: orders, total: 20 }, totalCount: 20 } })
  })
  await openPage(page, '/pages_manage/basic-index')
  await page.getByRole('button', { name: '商码追踪' }).tap()
  await expect(page.getByText('暂无数据')).toBeVisible()
  // Opening the page must not send a query while no code has been entered.
  expect(asked).toEqual([])

  await page.getByPlaceholder('请输入条码信息').fill('SN-7')
  await page.getByRole('button', { name: '查询' }).tap()
  const cards = page.locator('.orders-card')
  await expect(cards).toHaveCount(15)
  await cards.last().scrollIntoViewIfNeeded()
  // The wheel scrolls whatever lies under the mouse, so the mouse is first moved over the list.
  await page.mouse.move(200, 500)
  await page.mouse.wheel(0, 3000)
  await expect(cards).toHaveCount(20)
  await expect(page.getByText('已经到底了')).toBeVisible()
  // Lists must match in length, so exactly two queries were sent. The second passes on the id of
  // the last order of page 1, o6.
  expect(asked).toMatchObject([{ code: 'SN-7' }, { code: 'SN-7', pageNo: 2, lastId: 'o6' }])
  await page.getByRole('button', { name: '清空' }).tap()
  await expect(page.getByText('暂无数据')).toBeVisible()
})
