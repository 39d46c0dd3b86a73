/*
 * Tests goods from the saved form to what lists, scans and customers see. Form data mostly passes
 * through the phone's own getPostData, so the conversion from typed yuan to cents is tested along
 * with the backend. shop binds the goods calls to one person, which lets a test play owner, clerk
 * and stranger side by side. Where no call is convenient, rows are written straight into the
 * database in its own units: prices in tenths of a cent, quantities in thousandths.
 */
import { expect, test } from 'vitest'
import { getPostData, newGoodsForm } from '../../../src/pages_goods/components/edit/rules/form.ts'
import type { GoodsForm, GoodsSku, YuanText } from '../../../src/records/goods.ts'
import { testBackend, type Person } from '../../testing.ts'

/**
 * Prices are yuan as typed, and an empty text means that none was given. The last argument
 * overrides anything, for example to add a code or a spec value.
 */
const sku = (unit: string, scale: number, price: string, more: Partial<GoodsSku<YuanText>> = {}) => ({
  unit,
  scale,
  price,
  market_price: '',
  bid_price: '',
  min_price: '',
  ...more,
})
/**
 * A price typed as 5 leaves here as 500 cents.
 */
const goodsData = (fields: Partial<GoodsForm>) =>
  getPostData({ ...newGoodsForm(), name: '皮球', unit: '个', price: '5', ...fields })
const unit_list = [
  { unit: '个', scale: 1 },
  { unit: '箱', scale: 12, unit_desc: '(=12个)' },
]

/**
 * save converts form fields and returns the id alone, so a refusal shows up there as a missing id.
 * send posts data as it is and returns the whole answer, which is what tests of refusals need.
 */
function shop(who: Person) {
  const call = async (action: string, data: object) => await who.call(`goodsv2/${action}`, data)
  return {
    save: async (fields: Partial<GoodsForm>, goodsId = ''): Promise<string> =>
      (await call('index/saveGoods', { goodsId, data: goodsData(fields) })).data,
    send: (data: object, goodsId = '') => call('index/saveGoods', { goodsId, data }),
    get: async (goodsId: string, of = {}) => (await call('index/getGoods', { goodsId, ...of })).data,
    names: async (query: object) => (await call('index/listGoods', query)).data.data.map(({ name }: any) => name),
    call,
  }
}

test('a goods is found by name, its initials, spec and all its codes, in any letter case', async () => {
  using backend = testBackend()
  const { save, names, call } = shop(await backend.owner())
  await save({
    name: '皮球 100%',
    code: 'A-1',
    spec_list: [{ name: '颜色', values: ['红', '蓝'] }],
    unit_list,
    sku_datas: [
      sku('个', 1, '5', { name: '红', code: '6901' }),
      sku('个', 1, '6', { name: '蓝', skus: ['蓝'], code: 'Blue' }),
      ...['红', '蓝', '绿', '黑'].map((name) => sku('箱', 12, '72', { name, code: 'Blue' })),
    ],
  })
  // The code is typed in full-width digits and still collides with 6901, so codes are normalised
  // before they are compared.
  const rope = { goodsId: '', data: goodsData({ name: '跳绳', code: '６９０１', spec: '2米_长' }) }
  const refused = { code: 'code-taken', message: '“皮球 100%”已使用编号6901' }
  expect(await call('index/saveGoods', rope)).toMatchObject(refused)
  // With sharesCodes the user accepts the double use, and the same form goes through.
  await call('index/saveGoods', { ...rope, sharesCodes: true })
  // Percent and underscore must act as plain characters: as wildcards either would find both
  // goods. Ts is made of the initials of 跳绳, surrounding blanks are dropped, and 皮球100 matches
  // although the name has a blank before the 100. Where both goods match, the newer one comes
  // first.
  for (const [keyword, found] of [
    // Forms look for what was typed as a name.
    ['长'.repeat(200), []],
    ['皮球', ['皮球 100%']],
    [' a-1 ', ['皮球 100%']],
    ['bLUE', ['皮球 100%']],
    ['蓝', ['皮球 100%']],
    ['%', ['皮球 100%']],
    ['_', ['跳绳']],
    ['Ts', ['跳绳']],
    ['690', ['跳绳', '皮球 100%']],
    ['６９０', ['跳绳', '皮球 100%']],
    ['皮球100', ['皮球 100%']],
    ['足球', []],
  ] as const) {
    // The keyword is part of the compared pair, so a failure tells which one went wrong.
    expect([keyword, await names({ keyword })]).toEqual([keyword, found])
  }
  const scan = async (code: string) => (await call('index/getGoodsByCode', { code })).data
  // The code stands on one piece row and on four crate rows; the piece is chosen.
  expect(await scan('Blue')).toMatchObject({ name: '皮球 100%', spec: '蓝', unit: '个' })
  // Its own code comes before that of another's price row.
  expect(await scan('6901')).toMatchObject({ name: '跳绳', spec: '2米_长' })
  // Scanning is exact where searching is not: blue finds nothing here, though bLUE did as a
  // keyword.
  for (const code of ['', 'blue'])
    expect(await call('index/getGoodsByCode', { code })).toMatchObject({ code: 'refused' })
})

test('lists go on after the last row, pinned goods first and then the newest', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { save, names, call } = shop(owner)
  const ids: string[] = []
  for (let index = 0; index < 7; index++)
    ids.push(await save({ name: `货${index}`, cids: index % 2 ? ['top', 'sub'] : ['top'] }))
  // Integer division gives several goods the same creation time. Paging by time alone would skip
  // or repeat some of them, so this forces a second criterion.
  backend.db.run('update goods set create_time = rowid / 3')
  // Goods 1 is pinned and goods 4 deleted, which leaves six, with goods 1 at the head.
  await call('index/topGoods', { goodsId: ids[1], isTop: true })
  await call('index/deleteGoods', { goodsId: ids[4] })
  const all = await names({})
  expect(all[0]).toBe('货1')
  expect(all).toHaveLength(6)

  const seen: string[] = []
  // Each round passes the last id and the total of the previous one. Six goods in pages of two
  // take three full rounds, and the empty fourth ends the loop.
  for (let lastId = '', totalCount = 0; ;) {
    const { data, totalCount: total } = await call('index/listGoods', {
      lastId,
      totalCount,
      pageSize: 2,
      pageMode: 'scroll',
    })
    expect(total).toBe(6)
    if (!data.data.length) break
    seen.push(...data.data.map(({ name }: any) => name))
    lastId = data.data.at(-1)._id
    totalCount = total
  }
  expect(seen).toEqual(all)
  // The second page of four holds the remaining two, in the same order as the full list.
  expect(await names({ pageNo: 2, pageSize: 4 })).toEqual(all.slice(4))
  expect((await names({ cid: 'sub' })).sort()).toEqual(['货1', '货3', '货5'])
  // A category id must match as a whole; to is merely the beginning of top.
  expect(await names({ cid: 'to' })).toEqual([])

  await call('index/starGoods', { goodsId: ids[2], isStar: true })
  expect(await names({ isStar: true })).toEqual(['货2'])
  // Stars belong to the person: a colleague in the same company sees none.
  expect(await shop(backend.member(owner)).names({ isStar: true })).toEqual([])
  // A time of ordering is all it takes for goods to appear under bizsales.
  backend.db.run('update goods set order_time = :now where id = :id', { now: Date.now(), id: ids[3]! })
  expect(await names({ dataType: 'bizsales' })).toEqual(['货3'])
})

test('a price row keeps its id while it is edited, renamed or sent without it; a copy gets new ones', async () => {
  using backend = testBackend()
  const { save, send, get } = shop(await backend.owner())
  // Both rows need stable ids, because the rest of the test compares against these two.
  const id = await save({ unit_list, sku_datas: [sku('个', 1, '5'), sku('箱', 12, '60')] })
  const first = await get(id)
  const ids = first.sku_datas.map(({ sku_id }: any) => sku_id)
  expect(new Set(ids).size).toBe(2)

  // 个 becomes 只; the row of the crate was made anew on the phone.
  const [piece, crate] = first.sku_datas
  // Only the crate loses its id here, so it has to be recognised by its unit while the piece is
  // recognised by its id.
  const { sku_id: _, ...fresh } = crate
  await send(
    {
      ...first,
      unit: '只',
      unit_list: [{ unit: '只', scale: 1 }, unit_list[1]],
      sku_datas: [{ ...piece, unit: '只' }, fresh],
    },
    id,
  )
  const renamed = await get(id)
  expect(renamed.sku_datas.map(({ sku_id, unit }: any) => [sku_id, unit])).toEqual([
    [ids[0], '只'],
    [ids[1], '箱'],
  ])

  // Both rows at once without their ids, the base unit renamed again.
  const rows = renamed.sku_datas.map(({ sku_id: _, ...row }: any) => ({
    ...row,
    unit: row.unit === '只' ? '粒' : row.unit,
  }))
  // With no ids at all, the crate can be matched by its unit, and the piece only by being the base
  // unit before and after.
  await send({ ...renamed, unit: '粒', unit_list: [{ unit: '粒', scale: 1 }, unit_list[1]], sku_datas: rows }, id)
  expect((await get(id)).sku_datas.map(({ sku_id }: any) => sku_id)).toEqual(ids)

  // Sent without a goodsId, the same data makes new goods, and the row ids it carries must not be
  // taken over.
  const copy = await get((await send(renamed)).data)
  expect(copy.sku_datas.some(({ sku_id }: any) => ids.includes(sku_id))).toBe(false)
})

test('of two who change the same goods the later one is told, also when its prices came with the category', async () => {
  using backend = testBackend()
  const { save, send, get, call } = shop(await backend.owner())
  const id = await save({ cids: ['balls'] })
  // Two users open the same state of the goods.
  const [one, other] = [await get(id), await get(id)]
  expect(await send({ ...one, name: '足球' }, id)).toMatchObject({ code: 0 })
  const late = { code: 'refused', message: '商品已被他人修改，请重新打开' }
  // The second save is based on the state before the rename. It is refused as a whole, so the
  // price stays at 500.
  expect(await send({ ...other, price: 1 }, id)).toMatchObject(late)
  expect(await get(id)).toMatchObject({ name: '足球', price: 500 })

  const open = await get(id)
  const prices = {
    categoryIds: ['balls'],
    categoryName: '',
    price: 600,
    market_price: '',
    bid_price: '',
    min_price: '',
  }
  // A change through the category counts as a change of the goods too, so the form opened before
  // it is out of date.
  await call('batch/batchUpdateGoodsPrices', { type: 'category', data: prices })
  expect(await send(open, id)).toMatchObject(late)
  // Read again, the goods can be saved.
  expect(await send(await get(id), id)).toMatchObject({ code: 0 })
  // The outdated data is fine for a new copy, since there is nothing it could overwrite.
  expect(await send(open)).toMatchObject({ code: 0 })
})

test('purchase prices stay with those who may see them, also when others save', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { save, get } = shop(owner)
  // The crate costs exactly twelve pieces, 36 for 12 times 3. The cases below depend on whether
  // that relation holds.
  const id = await save({
    unit_list,
    bid_price: '3',
    sku_datas: [sku('个', 1, '5'), sku('箱', 12, '60', { bid_price: '36' })],
  })
  // This clerk may edit goods but lacks the bid-price right.
  const clerk = shop(backend.member(owner, 'goods-edit'))
  const seen = await clerk.get(id)
  // The whole answer is searched as text, so the field may not turn up in a nested row either.
  expect(JSON.stringify(seen)).not.toContain('bid_price')
  expect(seen.sku_datas).toHaveLength(2)
  expect((await clerk.send({ ...seen, name: '足球' }, id)).code).toBe(0)
  // The clerk's form came without purchase prices, and saving it must not erase the stored ones.
  expect(await get(id)).toMatchObject({
    name: '足球',
    bid_price: 300,
    sku_datas: [{ bid_price: 300 }, { bid_price: 3600 }],
  })
  expect(await shop(backend.member(owner, 'goods-edit', 'bid-price')).get(id)).toMatchObject({ bid_price: 300 })

  // A price that he types for a piece is that of its crates, unless a crate has its own.
  const reprice = async (who: typeof clerk, prices: Record<string, number>) => {
    // Goods are read afresh for each save, otherwise the second call would be refused as outdated.
    const { sku_datas, ...data } = await who.get(id)
    const rows = sku_datas.map((row: any) => ({ ...row, bid_price: prices[row.unit] }))
    expect(await who.send({ ...data, sku_datas: rows }, id)).toMatchObject({ code: 0 })
    return (await get(id)).sku_datas.map(({ bid_price }: any) => bid_price)
  }
  // Twelve times 310 is 3720, so the crate follows the piece.
  expect(await reprice(clerk, { 个: 310, 箱: 3720 })).toEqual([310, 3720])
  // The owner gives the crate a price of its own, 3700 instead of 3720.
  expect(await reprice(shop(owner), { 个: 310, 箱: 3700 })).toEqual([310, 3700])
  // The clerk sends 3600 for the crate, but it keeps the 3700 he cannot see. Only the piece
  // changes.
  expect(await reprice(clerk, { 个: 300, 箱: 3600 })).toEqual([300, 3700])
  // The owner sees the prices, so what he sends is stored as it stands.
  expect(await reprice(shop(owner), { 个: 300, 箱: 3600 })).toEqual([300, 3600])

  // Rows that he makes anew cost what the goods did.
  const [piece, crate] = seen.sku_datas
  const colours = ['红', '蓝'].map((name) => ({ ...piece, sku_id: '', name, skus: [name] }))
  const spec_list = [{ name: '颜色', values: ['红', '蓝'] }]
  // The data in seen dates from before the repricing above; without the current update_time the
  // save would be refused.
  const { update_time } = await get(id)
  await clerk.send(
    { ...seen, update_time, spec_list, sku_datas: [...colours, { ...crate, sku_id: '', name: '红' }] },
    id,
  )
  // Both new colours take the 300 of the old piece, and the crate keeps its 3600.
  expect((await get(id)).sku_datas.map(({ bid_price }: any) => bid_price)).toEqual([300, 300, 3600])

  // A crate that holds less costs less, by the price of its own colour.
  const price = (name: string, bid_price: string) => ({ name, skus: [name], bid_price })
  // The blue crate costs 48, twelve times the blue piece at 4. The red piece at 3 is there to
  // expose a calculation with the wrong colour.
  const sku_datas = [
    sku('个', 1, '5', price('红', '3')),
    sku('个', 1, '5', price('蓝', '4')),
    sku('箱', 12, '60', price('蓝', '48')),
  ]
  const ball = await save({ unit_list, spec_list, sku_datas })
  const known = await clerk.get(ball)
  // The clerk shrinks the crate from 12 to 10. Ten blue pieces at 400 make 4000; the red price
  // would give 3000.
  const smaller = [known.unit_list[0], { unit: '箱', scale: 10, unit_desc: '(=10个)' }]
  expect(await clerk.send({ ...known, unit_list: smaller }, ball)).toMatchObject({ code: 0 })
  expect((await get(ball)).sku_datas.map(({ bid_price }: any) => bid_price)).toEqual([300, 400, 4000])
})

test('goods show what their category, brand and supplier are called by now', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { save, get, call } = shop(owner)
  // Saving brands and categories is not used to learn their ids here, so they are looked up by
  // name in the lists.
  const name = async (list: string, kind: string) =>
    (await call(`${list}`, {})).data.find((row: any) => row.name === kind)
  await call('brand/saveBrand', { data: { name: '双鱼' } })
  await call('category/saveCategory', { id: '', data: { name: '球类', pid: '' } })
  const supplier_id = (await owner.call('supplierv2/index/saveSupplier', { data: { name: '老周' } })).data
  const [brand, category] = [await name('brand/listBrand', '双鱼'), await name('category/listCategory', '球类')]
  // These names are stored with the goods at saving and are outdated after the three renames
  // below.
  const copied = { brand_name: '双鱼', supplier_name: '老周', cid_names: ['球类'] }
  const id = await save({ ...copied, brand_id: brand._id, supplier_id, cids: [category._id] })
  await call('brand/saveBrand', { id: brand._id, data: { name: '红双鱼' } })
  await call('category/saveCategory', { id: category._id, data: { name: '体育', pid: '' } })
  await owner.call('supplierv2/index/saveSupplier', { supplierId: supplier_id, data: { name: '周记体育' } })
  // The goods were not saved again, so the new names must come from the ids when the goods are
  // read.
  expect(await get(id)).toMatchObject({ brand_name: '红双鱼', supplier_name: '周记体育', cid_names: ['体育'] })
})

test('a customer sees what was agreed with him, and only that counts as a price', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  // Agreed and last prices of a customer are tested with this setting switched on.
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice: true } })
  const { save, get } = shop(owner)
  const id = await save({ unit_list, sku_datas: [sku('个', 1, '5'), sku('箱', 12, '60')] })
  // For the piece only a last price is stored, for the crate an agreed one as well. Being tenths
  // of a cent, 4505 comes out as 450.5 and 54000 as 5400.
  backend.db.run(
    `insert into party_price (company, party, goods, combination, unit, last_price, own_price)
     values (:company, 'meier', :id, '', '个', 4505, null), (:company, 'meier', :id, '', '箱', 55000, 54000)`,
    { company: owner.company, id },
  )
  const goods = await get(id, { storeId: 'meier' })
  expect(goods).toMatchObject({
    last_price: 450.5,
    sku_datas: [{ last_price: 450.5 }, { biz_price: 5400, last_price: 5500 }],
  })
  // What the customer last paid for a piece is no agreement, so it must not appear as biz_price.
  expect(goods).not.toHaveProperty('biz_price')
  expect(goods.sku_datas[0]).not.toHaveProperty('biz_price')
  // Now the goods themselves carry last prices. They are shown when no customer is named.
  backend.db.run('update goods set last_price = 4000, last_bid_price = 3005')
  expect(await get(id)).toMatchObject({ last_price: 400, last_bid_price: 300.5 })
  // A customer who has bought nothing gets no last price at all, rather than that of somebody
  // else.
  expect(await get(id, { storeId: 'other' })).not.toHaveProperty('last_price')
})

test('a customer pays his price for a crate without a price row, also when it is larger or called otherwise', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  await owner.call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice: true } })
  const { save, get } = shop(owner)
  // The crate is listed as a unit but has no price row, so its price has to be worked out.
  const id = await save({ unit_list, sku_datas: [sku('个', 1, '5')] })
  // The second price is for a unit the goods do not have, and it must not produce a row.
  backend.db.run(
    `insert into party_price (company, party, goods, combination, unit, last_price, own_price)
     values (:company, 'meier', :id, '', '箱', 55000, 54000), (:company, 'meier', :id, '', '桶', 1, 1)`,
    { company: owner.company, id },
  )
  const piece = { unit: '个', price: 500 }
  // The ordinary price is 12 times 500, while the customer's two prices come from the table.
  const crate = { unit: '箱', scale: 12, price: 6000, biz_price: 5400, last_price: 5500 }
  // toMatchObject compares the length of arrays too, so an extra or missing row would fail.
  expect((await get(id, { storeId: 'meier' })).sku_datas).toMatchObject([piece, crate])
  // Without a customer nothing calls for a crate row, and only the piece is returned.
  expect((await get(id)).sku_datas).toMatchObject([piece])
  // The crate first grows from 12 to 24, then is renamed at the same size.
  for (const unit of ['箱', '件']) {
    await save({ unit_list: [unit_list[0]!, { unit, scale: 24 }], sku_datas: [sku('个', 1, '5')] }, id)
    // Twice the content doubles the customer's prices, 5400 to 10,800 and 5500 to 11,000, just as
    // 24 times 500 gives 12,000.
    const larger = { unit, scale: 24, price: 12_000, biz_price: 10_800, last_price: 11_000 }
    expect((await get(id, { storeId: 'meier' })).sku_datas).toMatchObject([piece, larger])
  }
})

test('pickers are told what lies in one warehouse or in all, in base units', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { save, get, call } = shop(owner)
  const id = await save({
    code: 'A-1',
    spec: '2米',
    unit_list,
    sku_datas: [sku('个', 1, '5'), sku('箱', 12, '60', { code: 'A-12' })],
  })
  const { data } = await owner.call('stockv2/warehouse/list')
  // The first warehouse holds 30.5 without a combination and 1 in red, the second holds 12.
  for (const [warehouse, combination, quantity] of [
    [data[0]._id, '', 30_500],
    [data[0]._id, '红', 1000],
    ['second', '', 12_000],
  ] as const) {
    backend.db.run(
      `insert into stock (company, warehouse, goods, combination, quantity, update_time)
       values (:company, :warehouse, :id, :combination, :quantity, 0)`,
      { company: owner.company, warehouse, id, combination, quantity },
    )
  }
  // Thresholds are kept in thousandths like quantities: 90000 reads as 90 and 20500 as 20.5.
  backend.db.run('update goods set warning = 1, threshold_max = 90000, threshold_min = 20500')
  const list = async (query: object) => (await call('index/listGoods', query)).data.data[0]
  // All warehouses and combinations together: 30.5 + 1 + 12 = 43.5.
  expect(await list({ showStock: true })).toMatchObject({ stock_num: 43.5, stock_threshold_max: 90 })
  expect(await list({ showStock: true, warehouseId: 'second' })).toMatchObject({ stock_num: 12 })
  // A warehouse without stock rows yields 0, not a missing field.
  expect(await list({ showStock: true, warehouseId: 'empty' })).toMatchObject({ stock_num: 0 })
  // Stock is only told when asked for.
  expect(await list({})).not.toHaveProperty('stock_num')
  // Within the first warehouse both combinations count, 30.5 + 1 = 31.5.
  expect(await get(id, { warehouseId: data[0]._id })).toMatchObject({ stock_num: 31.5, stock_threshold_min: 20.5 })
  // The code belongs to the crate, yet the stock stays 12 base units and is not divided by the
  // crate's size.
  const scanned = await call('index/getGoodsByCode', { code: 'A-12', warehouseId: 'second' })
  expect(scanned.data).toMatchObject({ unit: '箱', spec: '2米', stock_num: 12 })

  const detail = (who: Person) => who.call('stockv2/warehouse/detail', { id: data[0]._id })
  expect((await detail(owner)).data).toMatchObject({ name: data[0].name, warehouse_name: data[0].name })
  // The id of a warehouse in another company is of no use to a stranger.
  expect(await detail(await backend.owner())).toMatchObject({ code: 'refused' })
})

test("customers' prices follow a renamed spec value, also when two change names, and go with a deleted one", async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { save, send, get } = shop(owner)
  const colour = (...values: string[]) => values.map((name) => sku('个', 1, '5', { name, skus: [name] }))
  // origins tells for each value which earlier one it was. It is left out when the goods are first
  // made.
  const specs = (values: string[], origins?: string[]) => [{ name: '颜色', values, ...(origins && { origins }) }]
  const id = await save({ spec_list: specs(['红', '蓝', '绿']), sku_datas: colour('红', '蓝', '绿') })
  // The three colours get the prices 1, 2 and 3 in tenths of a cent, so each can be recognised
  // afterwards.
  for (const [place, name] of ['红', '蓝', '绿'].entries()) {
    backend.db.run(
      `insert into party_price (company, party, goods, combination, unit, last_price, own_price)
       values (:company, 'meier', :id, :name, '个', :price, null)`,
      { company: owner.company, id, name, price: place + 1 },
    )
  }
  // Red and blue swap names, while the old green is dropped and a new value of the same name takes
  // its place.
  const data = goodsData({
    spec_list: specs(['蓝', '红', '绿'], ['0/红', '0/蓝', 'new']),
    sku_datas: colour('蓝', '红', '绿'),
  })
  expect(await send(data, id)).toMatchObject({ code: 0 })
  const stored = await get(id, { storeId: 'meier' })
  // The former red, now called blue, keeps its 0.1, and the former blue its 0.2. Renaming one
  // after the other in place would mix the two. The new green inherits nothing from the deleted
  // one.
  expect(stored.sku_datas.map(({ name, last_price }: any) => [name, last_price])).toEqual([
    ['蓝', 0.1],
    ['红', 0.2],
    ['绿', undefined],
  ])
  // The origins describe a single save and are not kept with the goods.
  expect(stored.spec_list[0]).not.toHaveProperty('origins')
})

test('a corrected code finds nothing any more, though the crate once got a copy of it', async () => {
  using backend = testBackend()
  const { save, call } = shop(await backend.owner())
  // Only the piece's code varies; the crate keeps sending the wrong one.
  const rows = (piece: string) => [sku('个', 1, '5', { code: piece }), sku('箱', 12, '60', { code: 'wrong' })]
  const id = await save({ unit_list, sku_datas: rows('wrong') })
  // The user corrects the piece alone. The crate's code equals the piece's former one, so it is
  // taken for a copy and goes too.
  await save({ unit_list, sku_datas: rows('right') }, id)
  const scan = (code: string) => call('index/getGoodsByCode', { code })
  expect(await scan('right')).toMatchObject({ data: { unit: '个' } })
  expect(await scan('wrong')).toMatchObject({ code: 'refused' })

  // A code that was printed on the crate after all moves there.
  await save({ unit_list, sku_datas: [sku('个', 1, '5'), sku('箱', 12, '60', { code: 'right' })] }, id)
  // The piece no longer has the code, so the scan must find the crate.
  expect(await scan('right')).toMatchObject({ data: { unit: '箱' } })
})

test('what the phone should not have sent is refused or left out', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const other = shop(await backend.owner())
  const { save, send, get, call } = shop(owner)
  const id = await save({})
  const data = goodsData({})
  // Each case puts one faulty field into otherwise good data, so the message can only come from
  // that field. The last has three specs of 300 values, 27 million combinations against a limit of
  // 2000.
  for (const [message, fields] of [
    ['请检查商品价格数据，批发价格必需设置', { sku_datas: [{ ...data.sku_datas[0]!, price: 0 }] }],
    ['单位已存在，禁止重复添加', { unit_list: [unit_list[0], unit_list[0]] }],
    ['价格对应的单位已删除，请重新设置价格', { sku_datas: [{ ...data.sku_datas[0]!, unit: '箱' }] }],
    ['提交的数据有误，请检查后重试', { market_price: null }],
    ['金额格式有误', { market_price: 1.23 }],
    [
      '规格组合过多，最多2000种',
      { spec_list: ['a', 'b', 'c'].map((name) => ({ name, values: Array.from({ length: 300 }, (_, n) => `${n}`) })) },
    ],
  ] as const) {
    expect((await send({ ...data, ...fields }, id)).message).toBe(message)
  }
  // These fields belong to the server. The save goes on without them instead of failing.
  await send({ ...data, company: 'x', is_top: true, last_price: 1, stock_num: 99, create_time: 5, _id: 'y' }, id)
  const goods = await get(id)
  expect(goods).toMatchObject({ _id: id, is_top: false, stock_num: 0 })
  // The real creation time remains, not the 5 that was sent.
  expect(goods.create_time).toBeGreaterThan(5)
  for (const field of ['company', 'last_price']) expect(goods).not.toHaveProperty(field)

  // For another company the goods do not exist, and the message is the one for deleted goods.
  expect(await other.send(data, id)).toMatchObject({ code: 'refused', message: '该商品不存在或已删除' })
  expect(await other.get(id)).toBeUndefined()
  // The stranger's delete has no effect on them.
  await other.call('index/deleteGoods', { goodsId: id })
  expect(await get(id)).toBeTruthy()
  await call('index/deleteGoods', { goodsId: id })
  // Deleting twice is no failure, so a repeated tap does no harm.
  expect((await call('index/deleteGoods', { goodsId: id })).code).toBe(0)
  // Saving does not bring deleted goods back.
  expect(await send(data, id)).toMatchObject({ message: '该商品不存在或已删除' })
})

test('new prices for a category reach its goods, their price rows and titles, and no others', async () => {
  using backend = testBackend()
  const { save, get, call } = shop(await backend.owner())
  // The fractional size of 12.5 makes the crate's new price end in half a cent.
  const rows = [sku('个', 1, '5', { market_price: '8' }), sku('箱', 12.5, '60', { market_price: '90' })]
  const scaled = [unit_list[0]!, { unit: '箱', scale: 12.5 }]
  const inside = await save({
    unit_list: scaled,
    sku_datas: rows,
    market_price: '8',
    cids: ['top', 'sub'],
    price_title: '5 ~ 60',
  })
  // Shares the upper category only, and so must keep its price of 500.
  const beside = await save({ cids: ['top', 'else'] })
  // An empty text leaves a price as it is, whereas 0 sets it to 0. Arguments override these
  // defaults.
  const change = (data: object) =>
    call('batch/batchUpdateGoodsPrices', {
      type: 'category',
      data: {
        categoryIds: ['top', 'sub'],
        categoryName: '',
        price: 655,
        market_price: '',
        bid_price: 0,
        min_price: '',
        ...data,
      },
    })
  expect((await change({})).code).toBe(0)
  // The crate follows the piece: 12.5 times 655 is 8187.5. Market prices were left empty, so 800
  // and 9000 stay.
  expect(await get(inside)).toMatchObject({
    price: 655,
    market_price: 800,
    bid_price: 0,
    // The range is that of a piece: a crate for 81.875 is no dearer bottle.
    price_title: '',
    sku_datas: [
      { price: 655, market_price: 800 },
      { price: 8187.5, market_price: 9000 },
    ],
  })
  expect((await get(beside)).price).toBe(500)
  // The selling price must be above 0, and null is refused where an empty text would mean no
  // change.
  for (const [message, data] of [
    ['请选择商品分类', { categoryIds: [] }],
    ['商品批发价不能为空', { price: 0 }],
    ['价格项不能为负数', { min_price: -1 }],
    ['提交的数据有误，请检查后重试', { min_price: null }],
  ] as const) {
    expect((await change(data)).message).toBe(message)
  }
})

test('a known barcode fills the form, an unknown one is a failure', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  // The code is that of the goods and no price row has a name, so the spec in the answer is the
  // goods' own.
  await shop(owner).save({ name: '酱油', code: '690123', brand_name: '海天', producer: '海天味业', spec: '500ml' })
  const query = (barcode: string) => owner.call('commonv2/query/queryBarCode', { barcode })
  expect((await query('690123')).data).toMatchObject({
    name: '酱油',
    brand: '海天',
    manuName: '海天味业',
    spec: '500ml',
    image: '',
  })
  // A barcode must match in full: 69012 is only the beginning of the stored one.
  for (const code of ['', '69012']) expect((await query(code)).code).toBe('refused')
})

test('spec properties are kept in the order of their making', async () => {
  using backend = testBackend()
  const { call } = shop(await backend.owner())
  // The property's own id is sent as pid too; the list below shows that an empty pid is stored.
  const save = (name: string, values: string[], id = '') =>
    call('props/saveProps', { id, data: { pid: id, name, values } })
  const list = async () => (await call('props/listProps', {})).data
  // The same value twice within one property is refused.
  expect((await save('口味', ['甜', '甜'])).code).toBe('refused')
  await save('口味', ['甜', '辣'])
  const [{ _id: id }] = await list()
  // Saving with an id replaces name and values but keeps the id.
  await save('味道', ['辣'], id)
  expect(await list()).toEqual([{ _id: id, pid: '', code: '', name: '味道', values: ['辣'] }])
  await call('props/deleteProps', { id })
  expect(await list()).toEqual([])
  // A deleted property is not made anew by saving under its old id.
  expect((await save('味道', ['辣'], id)).code).toBe('refused')
})

test('every company has an open warehouse; a member with grants for single ones sees only those', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const list = async (who: Person) => (await who.call('stockv2/warehouse/list')).data
  const [warehouse] = await list(owner)
  expect(warehouse).toEqual({ _id: expect.any(String), name: '默认仓库', sort: 100, state: 1 })
  const clerk = backend.member(owner)
  // Without a grant for a single warehouse the clerk sees them all.
  expect(await list(clerk)).toHaveLength(1)
  // Replaces the clerk's grants by this one code, so the steps below do not add up.
  const grant = (code: string) =>
    backend.db.run('update member set grants = :codes where account = :account', {
      account: clerk.account,
      codes: JSON.stringify([code]),
    })
  grant('wh-other')
  // One grant for some other warehouse is enough to hide this one.
  expect(await list(clerk)).toEqual([])
  grant(`wh-${warehouse._id}`)
  expect(await list(clerk)).toHaveLength(1)
})
