/*
 * Drives the goods form in a browser and then asks the server, through the owner's own calls, what
 * was stored, so both the screen and the record are checked. The tests sign in a fresh owner, open
 * the form by its address and work through its sub-pages for units, specs, prices and packing
 * plans. Steps inside a test build on each other: the later steps of the first one reopen the
 * goods that its earlier steps made. Prices are typed in yuan and stored in hundredths, so 2.5
 * comes back as 250.
 */
import type { Page } from '@playwright/test'
import sharp from 'sharp'
import type { Goods } from '../src/records/goods.ts'
import type { Caller } from '../backend/caller.ts'
import { expect, login, makeOwner, openPage, test } from './app.ts'
import { addGoods } from './goods.ts'

const picture = (name: string, background: string) =>
  sharp({ create: { width: 1600, height: 1200, channels: 3, background } })
    .jpeg()
    .toBuffer()
    .then((buffer) => ({ name, mimeType: 'image/jpeg', buffer }))

/**
 * Exact names are needed because 确认 on the wheel and 确认完成 on the page behind it can be present
 * together, and a loose match would find both.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
/**
 * Covered pages stay in the document below the current one, so the heading is looked up only in
 * the page on top. This makes it the check for which page is open.
 */
const title = (page: Page, text: string) => expect(page.locator('.page:not(.is-covered) .page-bar h1')).toHaveText(text)

/** Turns a wheel to an option and takes it. */
async function chooseUnit(page: Page, name: string) {
  // The pattern is anchored so that 箱 does not match a longer unit name containing it. The name
  // goes in unescaped, so it must hold no characters that mean something in a regular expression.
  const option = page
    .locator('.van-picker-column__item', { hasText: new RegExp(`^${name}$`) })
    .filter({ visible: true })
  // The wheel may still be sliding when the option is first found, so the click waits until it has
  // come to rest.
  await (await option.elementHandle())!.waitForElementState('stable')
  // It may lie above or below what the wheel shows.
  await option.dispatchEvent('click')
  await button(page, '确认').tap()
}

async function addPictures(page: Page, ...files: { name: string; mimeType: string; buffer: Buffer }[]) {
  await page.getByText('添加图片').tap()
  // The wait starts before the tap that opens the chooser; started afterwards, it could miss the
  // event and run into the timeout.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('从相册选择').tap()
  await (await chooser).setFiles(files)
}

/** Saves; the form closes by itself. */
async function save(page: Page) {
  // The double click presses again while the first save may still be running. The first test then
  // expects a single goods on the server, so the second press must store nothing.
  await button(page, '保存提交').dblclick()
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(page.getByText('当前身份')).toBeVisible()
}

/**
 * The list supplies the ids, and each goods is then fetched whole, because the tests compare
 * fields such as sku_datas and pack_list. Promise.all keeps the order of the list. One page of 15
 * is enough, as no test here makes more than two goods.
 */
async function allGoods(owner: Caller): Promise<Goods[]> {
  const { data } = await owner.call<{ data: Goods[] }>('goodsv2/index/listGoods', { pageNo: 1, pageSize: 15 })
  return Promise.all(data.map(({ _id }) => owner.call<Goods>('goodsv2/index/getGoods', { goodsId: _id })))
}

test('a goods with units, specs, prices, a plan and pictures is made, changed, copied and deleted', async ({
  page,
  server,
}) => {
  test.setTimeout(120_000)
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-edit?type=add')
  await title(page, '新增商品')

  await field(page, '编号').fill('6901234567892')
  await field(page, '名称').fill('运动水')
  await addPictures(page, await picture('a.jpg', '#c33'), await picture('b.jpg', '#33c'))
  await expect(page.getByText('2/3')).toBeVisible()
  // Name and MIME type claim a JPEG but the bytes are plain text, so the refusal has to come from
  // the content. The counter stays at 2/3: the file takes up no place.
  await addPictures(page, { name: 'c.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('no picture') })
  await expect(page.getByText('仅支持上传图片或视频')).toBeVisible()
  await expect(page.getByText('2/3')).toBeVisible()
  await field(page, '单位').fill('瓶')

  await test.step('units', async () => {
    await page.getByText('多单位', { exact: true }).tap()
    await button(page, '添加辅助单位').tap()
    await chooseUnit(page, '瓶')
    await expect(page.getByText('单位已存在')).toBeVisible()
    await button(page, '添加辅助单位').tap()
    await chooseUnit(page, '箱')
    await button(page, '确认完成').tap()
    await expect(page.getByText('换算关系必需设置')).toBeVisible()
    await field(page, '换算关系').fill('12')
    // The second tap finds the page gone and must not close the form with it.
    await button(page, '确认完成').dblclick()
    await title(page, '新增商品')
    await expect(page.getByText('瓶/箱(=12瓶)')).toBeVisible()
  })

  await test.step('specs', async () => {
    await page.getByText('多规格').tap()
    await button(page, '颜色').tap()
    await button(page, '颜色').tap()
    await expect(page.getByText('禁止重复添加')).toBeVisible()
    for (const value of ['橙', '黄', '绿', '青', '紫']) await button(page, `移除${value}`).tap()
    await button(page, '添加新属性').tap()
    await page.getByPlaceholder('填写属性名称').fill('尺码')
    await button(page, '确认').tap()
    await button(page, '完成').tap()
    await expect(page.getByText('每个规格下至少填写一个具体规格')).toBeVisible()
    // S is entered twice on purpose; the summary later reads 尺码:S/M, so the repeat must be
    // dropped. The last add button belongs to 尺码, the property added last.
    for (const value of ['S', 'S', 'M']) {
      await button(page, '添加属性值').last().tap()
      await page.getByPlaceholder('请填写属性值').fill(value)
      await button(page, '确认').tap()
    }
    // 重量 is the third property and reaches the limit: the button for a new one disappears and the
    // preset 大小 is refused. Deleting it again leaves two colours and two sizes, which makes four
    // combinations.
    await button(page, '重量').tap()
    await expect(button(page, '添加新属性')).toHaveCount(0)
    await button(page, '大小').tap()
    await expect(page.getByText('最多允许设置三个规格')).toBeVisible()
    await button(page, '删除规格').last().tap()
    await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
    await button(page, '完成').tap()
    await expect(page.getByText('尺码:S/M')).toBeVisible()
  })

  await test.step('prices', async () => {
    await button(page, '自定义价格设置').tap()
    await page.getByRole('switch', { name: '单品不同价格' }).tap()
    await button(page, '批量设置').tap()
    await field(page, '批发价').fill('2.5')
    await field(page, '进货价').fill('1.25')
    await button(page, '保存').tap()
    // Two decimal points make no number. The page has to stay open and keep the text as typed, so
    // that it can be corrected.
    await field(page, '蓝/M批发价').fill('3.1.5')
    await button(page, '完成').tap()
    await expect(page.getByText('请检查批发价，金额必需大于零')).toBeVisible()
    await expect(field(page, '蓝/M批发价')).toHaveValue('3.1.5')
    // Three decimals survive: 3.125 yuan is stored as 312.5, and the crate price derived from it
    // is 12 × 3.125 = 37.50, stored as 3750.
    await field(page, '蓝/M批发价').fill('3.125')
    await page.getByRole('tab', { name: '箱' }).tap()
    await page.getByRole('switch', { name: '自定义价格' }).tap()
    // A crate price follows the bottle until it is typed over: 12 × 2.50 = 30.00. Only 红/S is set
    // to 28 here, so the other crate rows keep their derived prices.
    await expect(field(page, '红/S批发价')).toHaveValue('30.00')
    await field(page, '红/S批发价').fill('28')
    await button(page, '完成').tap()
    await expect(page.getByText('2.5 ~ 3.125')).toBeVisible()
  })

  await test.step('a packing plan', async () => {
    await button(page, '自定义包装设置').tap()
    await button(page, '新增包装方案').tap()
    await chooseUnit(page, '箱')
    // The plan has an amount of its own, 24 bottles, although the unit 箱 stands for 12; both
    // figures must live side by side in the record.
    await field(page, '包装数量').fill('24')
    await button(page, '确认完成').tap()
    await expect(page.getByText('包装名称必需设置')).toBeVisible()
    await field(page, '包装名称').fill('大箱')
    await button(page, '确认完成').tap()
    await expect(page.getByText('大箱(1箱=24瓶)')).toBeVisible()
  })

  await save(page)
  const [made, ...others] = await allGoods(owner)
  expect(others).toEqual([])
  // The first property changes slowest: 红 with S and M, then 蓝 with S and M. The stored rows run
  // through this order once for the bottle and then once for the crate.
  const combinations = ['红/S', '红/M', '蓝/S', '蓝/M']
  expect(made).toMatchObject({
    ...{ name: '运动水', code: '6901234567892', unit: '瓶', unit_desc: '瓶/箱(=12瓶)', price_title: '2.5 ~ 3.125' },
    ...{ price: 250, market_price: '', bid_price: 125, sku_diff_price: true },
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 12, unit_desc: '(=12瓶)' },
    ],
    pack_list: [{ name: '大箱', pack_unit: '箱', unit: '瓶', value: 24, desc: '1箱=24瓶' }],
  })
  expect(made!.imgs).toHaveLength(2)
  expect(made!.img).toBe(made!.imgs[0])
  const rows = ({ sku_datas }: Goods) => sku_datas.map(({ unit, name, price }) => [unit, name, price])
  expect(rows(made!)).toEqual([
    ...[250, 250, 250, 312.5].map((price, place) => ['瓶', combinations[place], price]),
    ...[2800, 3000, 3000, 3750].map((price, place) => ['箱', combinations[place], price]),
  ])

  await test.step('changed: another base unit, a value less, a new price', async () => {
    await openPage(page, `/pages_goods/goods-edit?type=edit&id=${made!._id}`)
    await title(page, '编辑商品')
    await page.getByText('瓶/箱(=12瓶)').tap()
    await page.locator('.setting-card').first().tap()
    await chooseUnit(page, '听')
    await button(page, '确认完成').tap()
    await expect(page.getByText('基本单位已变更，请重设商品价格')).toBeVisible()
    await button(page, '确认').tap()
    await page.getByText('尺码:S/M').tap()
    await button(page, '移除M').tap()
    await button(page, '完成').tap()
    await expect(page.getByText('商品规格已变更，请重设商品价格')).toBeVisible()
    await button(page, '确认').tap()
    // Without M only 红/S and 蓝/S remain, both at 2.50, so the form shows one figure instead of a
    // range. Tapping that figure opens the prices.
    await page.getByText('2.50', { exact: true }).tap()
    await field(page, '红/S批发价').fill('2.6')
    await button(page, '完成').tap()
    // The save helper does not fit here, because a question comes before the success message: what
    // the new base unit means for the amounts. The answer that 1瓶 is 1听 keeps every conversion, so
    // the crate becomes 12听 and the plan 24听.
    await button(page, '保存提交').tap()
    await button(page, '选择').tap()
    await page.getByText('只是改名：1瓶 = 1听').tap()
    await expect(page.getByText('保存成功')).toBeVisible()
    const [changed] = await allGoods(owner)
    // The base price of 红/S rises to 260 while its crate stays at 2800, because that price was
    // typed by hand and no longer follows. 蓝/S still has 250, and its crate 12 × 250 = 3000.
    expect(rows(changed!)).toEqual([
      ['听', '红/S', 260],
      ['听', '蓝/S', 250],
      ['箱', '红/S', 2800],
      ['箱', '蓝/S', 3000],
    ])
    expect(changed).toMatchObject({
      price: 260,
      unit_desc: '听/箱(=12听)',
      pack_list: [{ unit: '听', desc: '1箱=24听' }],
    })
    // A combination has a row per unit, and find takes the first, that of the base unit. Its id
    // must survive the change of unit, specs and price; a new one would mean that the edit had
    // replaced the row.
    const idOf = (goods: Goods, name: string) => goods.sku_datas.find((row) => row.name === name)!.sku_id
    expect(idOf(changed!, '红/S')).toBe(idOf(made!, '红/S'))
  })

  await test.step('copied', async () => {
    await openPage(page, `/pages_goods/goods-edit?type=copyAdd&id=${made!._id}`)
    await title(page, '新增商品')
    await field(page, '名称').fill('运动水（大）')
    await save(page)
    const goods = await allGoods(owner)
    expect(goods.map(({ name }) => name).sort()).toEqual(['运动水', '运动水（大）'])
    // Both goods have two combinations in two units, so four rows each. Eight different ids show
    // that the copy got its own instead of sharing those of its source.
    expect(new Set(goods.flatMap(({ sku_datas }) => sku_datas.map(({ sku_id }) => sku_id))).size).toBe(8)
  })

  await test.step('deleted on another phone while it is being changed here', async () => {
    await openPage(page, `/pages_goods/goods-edit?type=edit&id=${made!._id}`)
    await field(page, '名称').fill('运动水 500ml')
    await owner.call('goodsv2/index/deleteGoods', { goodsId: made!._id })
    await button(page, '保存提交').tap()
    await expect(page.locator('.message-toast')).toContainText('删除')
    await expect(field(page, '名称')).toHaveValue('运动水 500ml')
    // The extra parameter makes the address differ from the one already open, so the form has to
    // load the goods again and finds it gone.
    await openPage(page, `/pages_goods/goods-edit?type=edit&id=${made!._id}&again=1`)
    await expect(page.getByText('商品没有加载成功')).toBeVisible()
    await expect(button(page, '保存提交')).toBeDisabled()
  })
})

test('the prices of two units follow each other until they are set apart', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-edit?type=add')
  await field(page, '名称').fill('啤酒')
  await button(page, '自定义包装设置').tap()
  await expect(page.getByText('请先设置商品单位')).toBeVisible()
  await field(page, '单位').fill('瓶')
  await field(page, '批发价').fill('-')
  await button(page, '保存提交').tap()
  await expect(page.getByText('请检查商品价格数据，批发价格必需设置')).toBeVisible()
  await field(page, '批发价').fill('5')

  // Serial numbers and several units exclude each other, and both directions are tried: with
  // serial numbers on, the unit page does not open; with two units set, the switch is refused and
  // stays off.
  await page.getByRole('switch', { name: '启用序列号' }).tap()
  await page.getByText('多单位', { exact: true }).tap()
  await expect(page.getByText('已启用序列号，不允许设置多单位')).toBeVisible()
  await page.getByRole('switch', { name: '启用序列号' }).tap()
  await page.getByText('多单位', { exact: true }).tap()
  await button(page, '添加辅助单位').tap()
  await chooseUnit(page, '箱')
  await field(page, '换算关系').fill('24')
  await button(page, '确认完成').tap()
  await page.getByRole('switch', { name: '启用序列号' }).tap()
  await expect(page.getByText('您已启用多单位，不允许启用序列号')).toBeVisible()
  await expect(page.getByRole('switch', { name: '启用序列号' })).not.toBeChecked()

  await button(page, '自定义价格设置').tap()
  await expect(field(page, '瓶批发价')).toHaveValue('5')
  await field(page, '瓶批发价').fill('2')
  await expect(field(page, '箱批发价')).toHaveValue('48.00')
  await page.getByRole('switch', { name: '自定义价格' }).tap()
  // From here the crate is priced by hand. Emptying the bottle price and typing 2 again must not
  // bring back 24 × 2 = 48.00, which is why 4500 is expected in the record.
  await field(page, '箱批发价').fill('45')
  await field(page, '瓶批发价').fill('')
  await button(page, '确定').tap()
  await expect(page.getByText('批发价必填，金额必需大于零')).toBeVisible()
  await field(page, '瓶批发价').fill('2')
  await button(page, '确定').tap()
  await save(page)
  const [beer] = await allGoods(owner)
  expect(beer).toMatchObject({ price: 200, price_title: '' })
  expect(beer!.sku_datas).toMatchObject([
    { unit: '瓶', scale: 1, price: 200 },
    { unit: '箱', scale: 24, price: 4500 },
  ])
})

test('spec properties are added, changed and deleted; those of the system stay', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-props')
  const prop = (name: string) => page.locator('.prop', { hasText: name })
  await prop('颜色').getByRole('button', { name: '修改' }).tap()
  await expect(page.getByText('系统预设规格，禁止修改')).toBeVisible()

  const answer = async (text: string) => {
    await page.getByPlaceholder('请填写属性值').fill(text)
    await button(page, '确认').tap()
  }
  await button(page, '添加常用规格').tap()
  await button(page, '保存提交').tap()
  await expect(page.getByText('请先配置规格属性')).toBeVisible()
  await page.getByText('规格名称').tap()
  await answer('口味')
  await button(page, '添加属性值').tap()
  await answer('原味')
  await button(page, '保存提交').tap()
  await expect(prop('口味')).toContainText('原味')

  await prop('口味').getByRole('button', { name: '修改' }).tap()
  await button(page, '添加属性值').tap()
  await answer('柠檬')
  await button(page, '保存提交').tap()
  await expect(prop('口味')).toContainText('原味 | 柠檬')
  // Arrays have to match in length too, so this also states that the server lists the owner's own
  // property alone; the preset 颜色 on the page is not part of the answer.
  expect(await owner.call('goodsv2/props/listProps')).toMatchObject([{ name: '口味', values: ['原味', '柠檬'] }])

  await prop('口味').getByRole('button', { name: '删除' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: '确认' }).tap()
  await expect(prop('口味')).toHaveCount(0)
})

test('a barcode that another article has fills nothing in, and is asked about when it is saved unseen', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const code = '6902265150015'
  await addGoods(owner, { name: '生抽', price: '8', code, producer: '海天味业', spec: '500ml' })
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-edit?type=add&barcode=123')
  await field(page, '名称').fill('酱油')
  await field(page, '编号').press('Enter')
  await expect(page.getByText('未查询到该条码的商品信息')).toBeVisible()
  // The code belongs to 生抽, which has the spec 500ml. The notice must copy nothing over: the typed
  // name stays and the spec remains empty.
  await field(page, '编号').fill(code)
  await field(page, '编号').press('Enter')
  await expect(page.getByText('“生抽”已使用该编号')).toBeVisible()
  await page.getByRole('button', { name: '知道了' }).tap()
  await expect(field(page, '名称')).toHaveValue('酱油')
  await expect(field(page, '规格')).toHaveValue('')

  // The reload gives a form on which the notice has not been shown. This time the code is filled
  // in without Enter, so it is not looked up and the clash first comes up on saving, as a question
  // the owner can overrule.
  await page.reload()
  await field(page, '名称').fill('酱油')
  await field(page, '编号').fill(code)
  await field(page, '单位').fill('瓶')
  await field(page, '批发价').fill('9')
  await page
    .getByRole('button', { name: /保存|提交/ })
    .last()
    .tap()
  await page.getByRole('button', { name: '仍要保存' }).tap()
  // The tap returns before the save is done, so the list is asked again and again until both names
  // are there.
  await expect.poll(async () => (await allGoods(owner)).map(({ name }) => name).sort()).toEqual(['生抽', '酱油'])

  // The code of a single spec finds one goods only, too.
  await openPage(page, '/pages_goods/goods-edit?type=add')
  await field(page, '名称').fill('醋')
  await field(page, '单位').fill('瓶')
  await page.getByText('多规格').tap()
  await button(page, '颜色').tap()
  await button(page, '完成').tap()
  await button(page, '自定义价格设置').tap()
  await page.getByRole('switch', { name: '单品不同价格' }).tap()
  await page.getByRole('switch', { name: '单品不同编码' }).tap()
  await field(page, '红商品编码').fill(code)
  await field(page, '红商品编码').press('Enter')
  await expect(page.getByText('”已使用该编号')).toBeVisible()
})

test('a goods whose settings were only looked at is left without a question', async ({ page, server }) => {
  const owner = await makeOwner(server)
  // addGoods adds one yuan per combination, so 红 costs 31 and 蓝 32, the range that the form shows
  // below.
  const goodsId = await addGoods(owner, {
    ...{ name: '汗衫', price: '31', cratePrice: '280', spec_list: [{ name: '颜色', values: ['红', '蓝'] }] },
    unit_list: [
      { unit: '件', scale: 1 },
      { unit: '包', scale: 10, unit_desc: '(=10件)' },
    ],
    pack_list: [{ name: '大包', pack_unit: '包', unit: '件', value: 20, desc: '1包=20件' }],
  })
  await login(page, server, owner.username)
  await openPage(page, `/pages_goods/goods-edit?type=edit&id=${goodsId}`)
  await expect(page.locator('.list-item', { hasText: '批发价' }).first()).toContainText(/31 ~ 32\s*元\/件/)
  // Confirming a sub-page hands its state back to the form even when nothing was touched. That
  // state must equal what was loaded, or the form would count as changed and ask before it is left
  // at the end of the test.
  for (const [open, confirm] of [
    ['多单位', '确认完成'],
    ['多规格', '完成'],
    ['自定义价格设置', '完成'],
    ['自定义包装设置', '确认完成'],
  ] as const) {
    await page.getByText(open, { exact: true }).tap()
    await button(page, confirm).tap()
    await title(page, '编辑商品')
  }
  await button(page, '自定义价格设置').tap()
  await button(page, '批量设置').tap()
  const sheet = page.locator('.au-popup')
  await expect(sheet.getByText('元/件')).toHaveCount(4)
  // A typed price counts as a change, so cancelling asks first. Once it is dropped, the sheet must
  // open empty and close without a question.
  await sheet.getByPlaceholder('填写售价/批发价').fill('35')
  await sheet.getByRole('button', { name: '取消' }).tap()
  await expect(page.getByText('尚未保存')).toBeVisible()
  await button(page, '离开').tap()
  await button(page, '批量设置').tap()
  await expect(sheet.getByPlaceholder('填写售价/批发价')).toHaveValue('')
  await sheet.getByRole('button', { name: '取消' }).tap()
  await expect(sheet).toBeHidden()
  await button(page, '取消').last().tap()
  await title(page, '编辑商品')
  await button(page, '取消').last().tap()
  await expect(page.getByText('当前身份')).toBeVisible()
})

test('units and prices that were set are not dropped unasked', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_goods/goods-edit?type=add')
  const goBack = () => page.locator('.page:not(.is-covered)').getByRole('button', { name: '返回' }).tap()
  const asked = async (answer: string) => {
    await expect(page.getByText('尚未保存')).toBeVisible()
    await button(page, answer).tap()
  }
  await field(page, '单位').fill('瓶')

  // Chosen by taps alone.
  await page.getByText('多单位', { exact: true }).tap()
  await goBack()
  await title(page, '新增商品')
  await page.getByText('多单位', { exact: true }).tap()
  await button(page, '添加辅助单位').tap()
  await chooseUnit(page, '箱')
  // The unit was picked on the wheel without a single key press, yet it counts as input and must
  // not be dropped silently.
  await goBack()
  await asked('继续填写')
  await field(page, '换算关系').fill('12')
  await button(page, '确认完成').tap()

  await button(page, '自定义价格设置').tap()
  await field(page, '瓶批发价').fill('2')
  await page.locator('.au-popup').getByRole('button', { name: '取消' }).tap()
  await asked('继续填写')
  await button(page, '确定').tap()

  // What was confirmed in the sub-pages is now unsaved input of the form itself. Choosing to
  // continue must keep it, as the unit text shows; only the second answer drops it.
  await button(page, '取消').last().tap()
  await asked('继续填写')
  await expect(page.getByText('瓶/箱(=12瓶)')).toBeVisible()
  await button(page, '取消').last().tap()
  await asked('离开')
  await expect(page.getByText('当前身份')).toBeVisible()
})
