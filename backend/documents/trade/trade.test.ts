import { expect, onTestFinished, test, vi } from 'vitest'
import { RolePresets } from '../../../src/common/permissions.ts'
import { recount } from '../../ledgers/recount.ts'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

const now = Date.now()

test('from purchase to payment: stock, cost, arrears and states follow from what has happened', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: warehouseId }] = await shop.warehouses()
  const water = await shop.goods('矿泉水')
  const [store_id, supplier_id] = [await shop.store('王老板'), await shop.supplier('水厂')]

  const bought = await call('purchasev2/orders/saveOrders', {
    data: form(
      [{ goods: water, count: 10, unit: '箱', price: 60 }],
      { supplier_id },
      { targetWarehouseId: warehouseId },
    ),
  })
  expect(await call('purchasev2/orders/getOrders', { ordersId: bought })).toMatchObject({
    state: 2,
    stock_state: 9,
    settle_state: 0,
    unsettle_money: 60_000,
    supplier: { name: '水厂' },
    orders_goods: [{ goods_cnt: 10, stock_cnt: 10, refund_cnt: 0 }],
  })

  const sold = await call('salesv2/orders/saveOrders', {
    data: form(
      [
        { goods: water, count: 30, price: 10 },
        { goods: water, count: 1, unit: '箱', price: 110 },
      ],
      { store_id },
    ),
  })
  const read = () => call('salesv2/orders/getOrders', { ordersId: sold })
  expect(await read()).toMatchObject({
    state: 0,
    orders_no: expect.stringMatching(/^XSD\d{8}001$/),
    goods_total_count: 31,
  })
  await expect(call('salesv2/orders/applyStockOrders', { ordersId: sold, warehouseId })).rejects.toThrow('状态已变更')
  await call('salesv2/orders/approvedOrders', { ordersId: sold })
  await expect(call('salesv2/orders/approvedOrders', { ordersId: sold })).rejects.toThrow('状态已变更')
  await call('salesv2/orders/applyStockOrders', { ordersId: sold, warehouseId })
  // 42 bottles at 5 each.
  expect(await read()).toMatchObject({
    state: 2,
    orders_total_money: 41_000,
    orders_cost_money: 21_000,
    orders_profit_money: 20_000,
    orders_goods: [{ cost_price: 500 }, { cost_price: 6000 }],
    total_unsettle_money: 41_000,
  })

  const back = await call('salesv2/refund/saveOrders', {
    data: form([{ goods: water, count: 12, price: 10 }], { store_id }, { rel_orders_id: sold }),
  })
  await call('salesv2/refund/approvedOrders', { ordersId: back })
  await call('salesv2/refund/applyStockOrders', { ordersId: back, warehouseId })
  expect(await read()).toMatchObject({
    refund_total_money: 12_000,
    orders_cost_money: 15_000,
    orders_goods: [{ refund_cnt: 12, stock_cnt: 18 }, { refund_cnt: 0 }],
  })
  // Of the box single bottles may come back as well.
  const more = (count: number, unit = '瓶', price = 10) =>
    call('salesv2/refund/saveOrders', {
      data: form([{ goods: water, count, unit, price }], { store_id }, { rel_orders_id: sold }),
    })
  await expect(more(31)).rejects.toThrow('最多可退30瓶')
  const pieces = await more(23)
  await call('salesv2/refund/approvedOrders', { ordersId: pieces })
  expect(await read()).toMatchObject({ orders_goods: [{ refund_cnt: 30 }, { refund_cnt: 0.417, left_money: 6416.7 }] })
  // Seven of twelve have no exact count in boxes, and yet nothing stays behind.
  const rest = await more(0.583, '箱', 110)
  await call('salesv2/refund/approvedOrders', { ordersId: rest })
  await expect(more(1)).rejects.toThrow('最多可退0瓶')
  for (const ordersId of [rest, pieces]) await call('salesv2/refund/deleteOrders', { ordersId })

  // The return is set against the order, the rest is paid with a discount.
  const lines = (...ids: string[]) => ids.map((orders_id) => ({ orders_id }))
  const chargeoff = await call('finance/chargeoff/createOrders', {
    data: {
      orders_no: 'HXD20270101120000',
      orders_date: now,
      settle_type: 101,
      biz_type: 1,
      biz_id: store_id,
      orders_list: lines(back, sold),
      actual_money: 12_000,
    },
  })
  const receipt = {
    orders_no: 'SKD20270101120000',
    orders_date: now,
    settle_type: 10,
    biz_type: 1,
    biz_id: store_id,
    account_id: '12',
    orders_list: lines(sold),
    actual_money: 28_000,
    discount_money: 1000,
  }
  const paid = await call('finance/receipt/createOrders', { data: receipt })
  await call('finance/chargeoff/approvedOrders', { ordersId: chargeoff })
  await call('finance/receipt/approvedOrders', { ordersId: paid })
  expect(await read()).toMatchObject({
    settle_state: 9,
    unsettle_money: 0,
    settle_money: 28_000,
    settle_discount_money: 1000,
    settle_chargeoff_money: 12_000,
  })
  await expect(call('finance/receipt/createOrders', { data: receipt })).rejects.toThrow('已结清')
  await expect(call('salesv2/orders/deleteOrders', { ordersId: sold })).rejects.toThrow('已有结算记录')
  expect(recount(backend.db, owner.company)).toBe(0)

  await call('finance/receipt/deleteOrders', { ordersId: paid })
  await call('finance/chargeoff/deleteOrders', { ordersId: chargeoff })
  await call('salesv2/refund/deleteOrders', { ordersId: back })
  await call('salesv2/orders/deleteOrders', { ordersId: sold })
  await call('purchasev2/orders/deleteOrders', { ordersId: bought })
  expect(backend.db.all('select quantity, value from stock')).toEqual([{ quantity: 0, value: 0 }])
  expect(backend.db.all('select distinct balance from money_account')).toEqual([{ balance: 0 }])
  expect(backend.db.all('select distinct open - total open from trade')).toEqual([{ open: 0 }])
  expect(recount(backend.db, owner.company)).toBe(0)
})

test('what is left of a box leaves in whole pieces', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const water = await shop.goods('矿泉水')
  const [store_id, supplier_id] = [await shop.store('王老板'), await shop.supplier('水厂')]
  const box = { goods: water, count: 1, unit: '箱', price: 60 }
  await call('purchasev2/orders/saveOrders', {
    data: form([{ ...box, count: 9 }], { supplier_id }, { targetWarehouseId: warehouse_id }),
  })
  const stock = async () => (await call('stockv2/goods/getGoodsDetail', { goodsId: water })).stock_num
  for (const back of [1, 5, 7, 10]) {
    const before = await stock()
    const ordersId = await call('salesv2/orders/saveOrders', { data: form([box], { store_id }) })
    await call('salesv2/orders/approvedOrders', { ordersId })
    const returned = await call('salesv2/refund/saveOrders', {
      data: form([{ goods: water, count: back, price: 5 }], { store_id }, { rel_orders_id: ordersId }),
    })
    await call('salesv2/refund/approvedOrders', { ordersId: returned })
    const source = { stk_type: -1, rel_orders_type: 'sales', rel_orders_id: ordersId }
    const send = (unit: string, count: number) =>
      call('stockv2/orders/outOrders', {
        data: { warehouse_id, ...source, ...form([{ ...box, unit, count }], {}) },
      })
    await send('瓶', 1)
    const [line] = (await call('salesv2/orders/getOrders', { ordersId })).orders_goods
    await send('箱', line.goods_cnt - line.refund_cnt - line.stock_cnt)
    expect(await stock()).toBe(before - 12 + back)
    expect(await call('salesv2/orders/getOrders', { ordersId })).toMatchObject({ stock_state: 9 })
  }
})

test('goods that came back count once: beside a gift of the same goods, and after the order itself was undone', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: warehouseId }] = await shop.warehouses()
  const water = await shop.goods('矿泉水')
  const [store_id, supplier_id] = [await shop.store('王老板'), await shop.supplier('水厂')]
  const bottles = (count: number, price = 10) => ({ goods: water, count, price })
  const targetWarehouseId = warehouseId
  await call('purchasev2/orders/saveOrders', { data: form([bottles(100)], { supplier_id }, { targetWarehouseId }) })
  const stock = async () => (await call('stockv2/goods/getGoodsDetail', { goodsId: water })).stock_num
  const sell = async () => {
    const ordersId = await call('salesv2/orders/saveOrders', { data: form([bottles(10), bottles(1, 0)], { store_id }) })
    await call('salesv2/orders/approvedOrders', { ordersId })
    return { ordersId, warehouseId }
  }
  const takeBack = (rel_orders_id: string, more: object = {}) =>
    call('salesv2/refund/saveOrders', { data: form([bottles(4)], { store_id }, { rel_orders_id, ...more }) })

  const early = await sell()
  const returned = await takeBack(early.ordersId)
  await call('salesv2/refund/approvedOrders', { ordersId: returned })
  await call('salesv2/orders/applyStockOrders', early)
  expect(await stock()).toBe(93)
  expect(await call('salesv2/orders/getOrders', early)).toMatchObject({ state: 2, stock_state: 9 })
  expect(await call('salesv2/refund/getOrders', { ordersId: returned })).toMatchObject({ stock_state: 9 })

  const undone = await sell()
  await call('salesv2/orders/applyStockOrders', undone)
  await takeBack(undone.ordersId, { targetWarehouseId })
  await call('salesv2/orders/cancelOrders', { ...undone, type: 'stock' })
  const cut = (count: number) =>
    call('salesv2/orders/saveOrders', { ...undone, data: form([bottles(count)], { store_id }) })
  await expect(cut(3)).rejects.toThrow('已出入库或退货4瓶')
  await cut(4)
  await call('salesv2/orders/applyStockOrders', undone)
  expect(await stock()).toBe(93)
})

test('who may only send what was sold does it in parts as well, and takes out nothing else', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const water = await shop.goods('矿泉水')
  const codes = RolePresets.warehouse.codes.filter((code) => code !== 'stock-out')
  const keeper = shopOf(backend.member(owner, ...codes))
  const into = form([{ goods: water, count: 10, price: 1 }], { warehouse_id }, { stk_type: 9 })
  await keeper.call('stockv2/orders/intoOrders', { data: into })
  const sold = { data: form([{ goods: water, count: 5, price: 10 }], { store_id: await shop.store('王老板') }) }
  const rel_orders_id = await call('salesv2/orders/saveOrders', sold)
  await call('salesv2/orders/approvedOrders', { ordersId: rel_orders_id })
  const out = (stk_type: number, source: object) =>
    keeper.call('stockv2/orders/outOrders', {
      data: form([{ goods: water, count: 2, price: 10 }], { warehouse_id }, { stk_type, ...source }),
    })
  await out(-1, { rel_orders_type: 'sales', rel_orders_id })
  await expect(out(-9, {})).rejects.toThrow('无操作权限')
  await expect(out(-9, { rel_orders_type: 'sales', rel_orders_id })).rejects.toThrow('无操作权限')
  expect((await call('stockv2/goods/getGoodsDetail', { goodsId: water })).stock_num).toBe(8)
})

test('a return is corrected down to what has come back of it', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const water = await shop.goods('矿泉水')
  const [store_id, supplier_id] = [await shop.store('王老板'), await shop.supplier('水厂')]
  const bottles = (count: number) => [{ goods: water, count, price: 10 }]
  const direct = { targetWarehouseId: warehouse_id }
  await call('purchasev2/orders/saveOrders', { data: form(bottles(100), { supplier_id }, direct) })
  const stock = async () => (await call('stockv2/goods/getGoodsDetail', { goodsId: water })).stock_num

  const rel_orders_id = await call('salesv2/orders/saveOrders', { data: form(bottles(10), { store_id }, direct) })
  const takeBack = (count: number, ordersId = '', more = {}) =>
    call('salesv2/refund/saveOrders', {
      ordersId,
      data: form(bottles(count), { store_id }, { rel_orders_id, ...more }),
    })
  const ordersId = await takeBack(6)
  await takeBack(5, ordersId)
  await call('salesv2/refund/approvedOrders', { ordersId })
  const source = { stk_type: 3, rel_orders_type: 'sales-refund', rel_orders_id: ordersId }
  await call('stockv2/orders/intoOrders', { data: form(bottles(3), { warehouse_id }, source) })
  await expect(takeBack(2, ordersId)).rejects.toThrow('已出入库或退货3瓶')
  // The form brings the warehouse along in which the first ones lie.
  await takeBack(3, ordersId, direct)
  expect(await call('salesv2/refund/getOrders', { ordersId })).toMatchObject({ stock_state: 9, unsettle_money: 3000 })
  expect(await stock()).toBe(93)
})

test('whoever may not see purchase prices reads purchases without money, and sales without what the goods cost', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const goods = await shop.goods('矿泉水')
  const parties = { store_id: await shop.store('王老板'), supplier_id: await shop.supplier('水厂') }
  const line = { bid_price: 777, last_bid_price: 888, own_column: 999, earned: 223 }
  const earned = {
    name: 'earned',
    label: '赚',
    width: '20',
    valueFunc: 'comExpressionFunc',
    valueUsing: 'goods_price,bid_price',
    valueArgs: '{goods_price} - {bid_price}',
  }
  await call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { tableColumns: [earned] } })
  // A column without a name would stop every sale.
  const broken = { name: 'salesOrdersForm', data: { tableColumns: [null] } }
  await expect(call('system/setting/saveThemeData', broken)).rejects.toThrow('有误')
  const data = (count: number, price: number, more: object = {}) => {
    const { orders_goods, ...rest } = form([{ goods, count, price }], parties, more)
    return { ...rest, orders_goods: orders_goods.map((one) => ({ ...one, ...line })) }
  }
  const read = async (by: Pick<typeof owner, 'call'>, action: string, ordersId: string) =>
    (await by.call(`${action}/getOrders`, { ordersId })).data

  const bought = await call('purchasev2/orders/saveOrders', { data: data(3, 5.55) })
  await call('purchasev2/orders/approvedOrders', { ordersId: bought })
  const back = await call('purchasev2/refund/saveOrders', { data: data(1, 5.55, { rel_orders_id: bought }) })
  const clerk = backend.member(owner, 'purchase-orders-intostock', 'sales-orders-query', 'sales-orders-create')
  for (const [action, id, count] of [
    ['purchasev2/orders', bought, 3],
    ['purchasev2/refund', back, 1],
  ] as const) {
    const told = await read(clerk, action, id)
    expect(told).toMatchObject({ supplier: { name: '水厂' }, orders_goods: [{ goods_name: '商品', goods_cnt: count }] })
    expect(JSON.stringify(told)).not.toMatch(/money|price|:(555|1665|777|888|999)\b/)
    for (const code of ['bid-price', 'purchase-refund-create'] as const) {
      expect(await read(backend.member(owner, code, 'query-orders-all'), action, id)).toMatchObject({
        orders_total_money: count * 555,
        orders_goods: [{ goods_price: 555 }],
      })
    }
  }
  // Who looks after what has come reads how much that is, in the list as in the document.
  const keeper = backend.member(owner, 'purchase-orders-query', 'purchase-orders-intostock', 'stock-into')
  const list = (await keeper.call('purchasev2/orders/listOrders', {})).data
  expect(JSON.stringify([list, await read(keeper, 'purchasev2/orders', bought)])).not.toMatch(/money|price/)

  const maker = shopOf(clerk)
  const sold = await maker.call('salesv2/orders/saveOrders', { data: data(2, 10) })
  // What he cannot know he cannot tell: the goods do.
  expect((await read(owner, 'salesv2/orders', sold)).orders_goods[0].bid_price).toBe(600)
  await call('salesv2/orders/saveOrders', { ordersId: sold, data: data(2, 10) })
  const [listed] = (await maker.call('salesv2/orders/listOrders')).data
  const own = await read(clerk, 'salesv2/orders', sold)
  for (const { orders_goods } of [listed, own]) {
    expect(orders_goods).toMatchObject([{ goods_price: 1000, own_column: 999 }])
    expect(JSON.stringify(orders_goods)).not.toMatch(/bid_price|earned/)
  }
  // He changes the order, and its figures stay for those who may see them.
  const [kept] = own.orders_goods
  await maker.call('salesv2/orders/saveOrders', { ordersId: sold, data: { ...own, update_time: 0 } })
  expect(await read(owner, 'salesv2/orders', sold)).toMatchObject({ orders_goods: [line] })
  const more = { ...kept, goods_cnt: 3, total_money: 3000 }
  await maker.call('salesv2/orders/saveOrders', {
    ordersId: sold,
    data: {
      ...own,
      update_time: 0,
      orders_goods: [{ ...kept, goods_unit: '箱', unit_scale: 12 }, more],
      orders_total_money: 5000,
    },
  })
  const [crate, bottles] = (await read(owner, 'salesv2/orders', sold)).orders_goods
  expect(bottles).toMatchObject({ goods_cnt: 3, bid_price: 777, last_bid_price: 888 })
  expect(crate).toMatchObject({ bid_price: 7200, earned: -62 })
  expect(bottles).toMatchObject({ earned: 2.23 })
})

test('a renamed spec value takes stock and documents along; goods that lie somewhere stay as they are counted', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  const colour = (name: string) => ({
    unit: '瓶',
    scale: 1,
    name,
    skus: [name],
    price: '10',
    market_price: '',
    bid_price: '',
    min_price: '',
  })
  const more = { spec_list: [{ name: '颜色', values: ['红', '蓝'] }], sku_datas: ['红', '蓝'].map(colour) }
  const shirt = await shop.goods('布', more)
  const supplier_id = await shop.supplier('厂')
  const lines = [
    { goods: shirt, count: 5, price: 3, spec: '红' },
    { goods: shirt, count: 7, price: 4, spec: '蓝' },
  ]
  const bought = await call('purchasev2/orders/saveOrders', {
    data: form(lines, { supplier_id }, { targetWarehouseId }),
  })
  // Both changes come from the same form.
  const { update_time: _, ...data } = await call('goodsv2/index/getGoods', { goodsId: shirt })
  const odd = form([{ goods: shirt, count: 1, price: 3, spec: '大红' }], { supplier_id })
  const orders_goods = [{ ...odd.orders_goods[0], goods_sku_id: data.sku_datas[0].sku_id }]
  await expect(call('purchasev2/orders/saveOrders', { data: { ...odd, orders_goods } })).rejects.toThrow('规格')
  const change = (fields: object) => call('goodsv2/index/saveGoods', { goodsId: shirt, data: { ...data, ...fields } })
  // Red and blue change names.
  await change({
    spec_list: [{ name: '颜色', values: ['蓝', '红'], origins: ['0/红', '0/蓝'] }],
    sku_datas: data.sku_datas.map((row: any) => ({ ...row, name: row.name === '红' ? '蓝' : '红', skus: [] })),
  })
  expect(backend.db.all('select combination, quantity from stock order by 1')).toEqual([
    { combination: '红', quantity: 7000 },
    { combination: '蓝', quantity: 5000 },
  ])
  const back = form(
    [{ goods: shirt, count: 5, price: 3, spec: '蓝' }],
    { supplier_id },
    { rel_orders_id: bought, targetWarehouseId },
  )
  await call('purchasev2/refund/saveOrders', { data: back })
  await expect(change({ trace_type: 2, bn_trace: true })).rejects.toThrow('仍有库存')
  await expect(call('goodsv2/index/deleteGoods', { goodsId: shirt })).rejects.toThrow('仍有库存')
})

test('crates do not turn into single bottles while some lie in stock or are on their way', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: warehouseId }] = await shop.warehouses()
  const price = { price: '10', market_price: '', bid_price: '', min_price: '' }
  const unit = { unit: '箱', scale: 1 }
  const beer = await shop.goods('啤酒', { unit: '箱', unit_list: [unit], sku_datas: [{ ...unit, ...price }] })
  const sellBottles = async () => {
    const data = await call('goodsv2/index/getGoods', { goodsId: beer })
    const unit_list = ['瓶', '箱'].map((unit, place) => ({ unit, scale: place ? 12 : 1 }))
    const sku_datas = [{ ...data.sku_datas[0], unit: '瓶' }]
    return call('goodsv2/index/saveGoods', { goodsId: beer, data: { ...data, unit: '瓶', unit_list, sku_datas } })
  }
  const lines = [{ goods: beer, count: 10, price: 36, unit: '箱' }]
  const order = form(lines, { supplier_id: await shop.supplier('厂') })
  const ordersId = await call('purchasev2/orders/saveOrders', { data: order })
  await expect(sellBottles()).rejects.toThrow('单据未出入库')
  await call('purchasev2/orders/approvedOrders', { ordersId })
  await call('purchasev2/orders/applyStockOrders', { ordersId, warehouseId })
  await expect(sellBottles()).rejects.toThrow('仍有库存')
  await call('purchasev2/orders/deleteOrders', { ordersId })
  expect(await sellBottles()).toBe(beer)
})

test.each([6, 24])(
  'crates leave and come back with the 12 bottles they were sold with, though new ones hold %d',
  async (scale) => {
    using backend = testBackend()
    const { call, ...shop } = shopOf(await backend.owner())
    const [{ _id: warehouse_id }] = await shop.warehouses()
    const beer = await shop.goods('啤酒', { spec: '500ml' })
    const stock = async () => (await call('stockv2/goods/listGoods')).data[0].stock_num
    const change = async (fields: object) => {
      const data = await call('goodsv2/index/getGoods', { goodsId: beer })
      const next = (row: { unit: string }) => (row.unit === '瓶' ? row : { ...row, ...fields })
      const [unit_list, sku_datas] = [data.unit_list.map(next), data.sku_datas.map(next)]
      await call('goodsv2/index/saveGoods', { goodsId: beer, data: { ...data, unit_list, sku_datas } })
    }
    const supplier_id = await shop.supplier('厂')
    const bottles = [{ goods: beer, count: 60, price: 5 }]
    await call('purchasev2/orders/saveOrders', {
      data: form(bottles, { supplier_id }, { targetWarehouseId: warehouse_id }),
    })

    const store = { store_id: await shop.store('王') }
    const crates = (count: number) => [{ goods: beer, count, price: 100, unit: '箱', spec: '500ml' }]
    const ordersId = await call('salesv2/orders/saveOrders', { data: form(crates(3), store) })
    await call('salesv2/orders/approvedOrders', { ordersId })
    await change({ scale })
    const source = { stk_type: -1, rel_orders_type: 'sales', rel_orders_id: ordersId }
    await call('stockv2/orders/outOrders', { data: form(crates(1), { warehouse_id }, source) })
    expect(await stock()).toBe(48)
    await call('salesv2/orders/applyStockOrders', { ordersId, warehouseId: warehouse_id })
    expect(await stock()).toBe(24)
    await change({ unit: '件' })
    const back = form(crates(3), store, { rel_orders_id: ordersId, targetWarehouseId: warehouse_id })
    await call('salesv2/refund/saveOrders', { data: back })
    expect(await stock()).toBe(60)
  },
)

test('a goods that was deleted when it was sold out is there again when a customer brings some back', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  const pot = await shop.goods('锅')
  const supplier_id = await shop.supplier('厂')
  const store_id = await shop.store('王')
  const pots = (count: number, more: object) => form([{ goods: pot, count, price: 36 }], more, { targetWarehouseId })
  await call('purchasev2/orders/saveOrders', { data: pots(5, { supplier_id }) })
  const rel_orders_id = await call('salesv2/orders/saveOrders', { data: pots(5, { store_id }) })
  await call('goodsv2/index/deleteGoods', { goodsId: pot })
  await call('salesv2/refund/saveOrders', { data: pots(2, { store_id, rel_orders_id }) })
  expect((await call('stockv2/goods/listGoods')).data).toMatchObject([{ _id: pot, stock_num: 2 }])
  await call('salesv2/orders/saveOrders', { data: pots(2, { store_id }) })
})

test('a reset clears what was ticked; what stays adds up, and still names whom it named', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  const water = await shop.goods('水')
  const [supplier_id, store_id] = [await shop.supplier('厂'), await shop.store('王')]
  const bought = await call('purchasev2/orders/saveOrders', {
    data: form([{ goods: water, count: 9, price: 3 }], { supplier_id }, { targetWarehouseId }),
  })
  await call('salesv2/orders/saveOrders', {
    data: form([{ goods: water, count: 2, price: 5 }], { store_id }, { targetWarehouseId }),
  })
  const clear = (...clears: string[]) => call('system/reset/clearData', { clears })
  await expect(clear('goods')).rejects.toThrow('清除库存')
  await clear('stock', 'sales', 'store', 'supplier', 'goods', 'member')
  const read = () => call('purchasev2/orders/getOrders', { ordersId: bought })
  expect(await read()).toMatchObject({
    state: 2,
    stock_state: 9,
    supplier: { name: '厂' },
    orders_goods: [{ stock_cnt: 9 }],
  })
  expect(backend.db.all('select id from store')).toEqual([{ id: 'walkin' }])
  expect((await call('supplierv2/index/listSupplier')).data).toEqual([])
  await clear('purchase')
  expect((await call('purchasev2/orders/listOrders')).data).toEqual([])
  await expect(clear()).rejects.toThrow('未勾选')
})

test('a code finds the sales orders by which its goods have left', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const phone = await shop.goods('手机', { code: '690001', sn_trace: true })
  const milk = await shop.goods('牛奶', { code: '690002', bn_trace: true })
  const store_id = await shop.store('王老板')
  const move = (way: string, goods: string, picks: object, source: object = {}) =>
    call(`stockv2/orders/${way}Orders`, {
      data: {
        orders_date: now,
        stk_type: way === 'into' ? 9 : -9,
        warehouse_id,
        orders_goods: form([{ goods, count: 1, price: 10 }], {}).orders_goods.map((line) => ({ ...line, ...picks })),
        ...source,
      },
    })
  const sell = async (goods: string, more: object = {}) => {
    const id = await call('salesv2/orders/saveOrders', {
      data: form([{ goods, count: 1, price: 10 }], { store_id }, more),
    })
    await call('salesv2/orders/approvedOrders', { ordersId: id })
    return { id, source: { stk_type: -1, rel_orders_type: 'sales', rel_orders_id: id } }
  }
  const found = async (code: string, who = owner) =>
    (await who.call('salesv2/orders/queryOrdersByCode', { code })).data.data.map(({ _id }: { _id: string }) => _id)

  await move('into', phone, { snlist: [{ sn: 'SN1' }] })
  await move('into', milk, { bnlist: [{ bn: 'B7', expire_date: '2099-01-01', quantity: 1 }] })
  const first = await sell(phone, { orders_identifys: [{ scan_type: 'custom', content: 'BOX-1' }] })
  await move('out', phone, { snlist: [{ sn: 'SN1' }] }, first.source)
  const second = await sell(milk)
  const { id: bn_id } = backend.db.one<{ id: string }>('select id from batch', {})!
  await move('out', milk, { bnlist: [{ bn: 'B7', bn_id, quantity: 1 }] }, second.source)

  for (const code of ['BOX-1', '690001', 'SN1']) expect(await found(code)).toEqual([first.id])
  for (const code of ['690002', 'B7']) expect(await found(code)).toEqual([second.id])
  for (const code of ['', '690', '%']) expect(await found(code)).toEqual([])
  expect(await found('SN1', backend.member(owner, 'xcode-query'))).toEqual([])
})

test('goods that left in two parts come back one by one; what is learnt later changes what is owed', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const water = await shop.goods('矿泉水')
  const [supplier_id, store_id] = [await shop.supplier('厂'), await shop.store('王')]
  await call('purchasev2/orders/saveOrders', {
    data: form([{ goods: water, count: 9, price: 3 }], { supplier_id }, { targetWarehouseId: warehouse_id }),
  })
  const ordersId = await call('salesv2/orders/saveOrders', {
    data: form([{ goods: water, count: 5, price: 10 }], { store_id }, { remark: '急' }),
  })
  const read = () => call('salesv2/orders/getOrders', { ordersId })
  await call('salesv2/orders/approvedOrders', { ordersId })
  const part = {
    orders_date: now,
    stk_type: -1,
    warehouse_id,
    rel_orders_type: 'sales',
    rel_orders_id: ordersId,
    orders_goods: form([{ goods: water, count: 2, price: 10 }], {}).orders_goods,
  }
  await call('stockv2/orders/outOrders', { data: part })
  await call('salesv2/orders/applyStockOrders', { ordersId, warehouseId: warehouse_id })

  const { stock_orders_ids: ids, stock_orders } = await read()
  const named = (ordersIds: string[]) => call('stockv2/orders/getSimpleOrdersList', { ordersIds })
  expect(await named([...ids].reverse())).toEqual(
    stock_orders.map(({ orders_id, orders_no }: any) => ({ _id: orders_id, orders_no })),
  )
  expect(await named([])).toEqual([])

  const items = [{ name: '运费', value: 1250 }]
  const party = { name: '王老板', contact: '', telephone: '138', address: '后门' }
  const upDatas = [
    { type: 'fee', items, totalAmt: 1 },
    { type: 'cost', items: [{ name: '油费', value: 300 }], totalAmt: 300 },
    { type: 'bizInfo', ...party },
    { type: 'remark', remark: '' },
  ]
  const { update_time } = await read()
  await call('salesv2/orders/updateOrders', { ordersId, upDatas, update_time })
  // Fees are replaced as a whole: another phone that has not seen these would throw them away.
  await expect(call('salesv2/orders/updateOrders', { ordersId, upDatas, update_time })).rejects.toThrow('他人修改')
  expect(await read()).toMatchObject({
    orders_extend_fees: items,
    orders_total_money: 6250,
    unsettle_money: 6250,
    orders_cost_money: 1800,
    store: party,
    remark: '',
  })

  await call('salesv2/orders/cancelOrders', { ordersId, type: 'stock', relOrdersId: ids[0] })
  expect(await named(ids)).toMatchObject([{ _id: ids[1] }])
  expect(await read()).toMatchObject({ state: 1, orders_goods: [{ stock_cnt: 3 }] })
  await expect(call('salesv2/orders/updateOrders', { ordersId, upDatas })).rejects.toThrow('状态已变更')

  // Whoever changes the order now keeps what it has cost.
  const data = form([{ goods: water, count: 6, price: 10 }], { store_id })
  Object.assign(data.orders_goods[0]!, { goods_no: 'SP-01' })
  await call('salesv2/orders/saveOrders', { ordersId, data })
  expect(await read()).toMatchObject({ orders_inner_cost: 300, orders_cost_money: 2100, approved_uname: '老板' })
  const listed = async (keyword: string, keytype = 'goods') =>
    (await call('salesv2/orders/listOrders', { keytype, keyword })).total
  expect([await listed('sp-01'), await listed('ＳＰ-０1'), await listed('sp-02')]).toEqual([1, 1, 0])
  expect([await listed('KQS'), await listed('kqh')]).toEqual([1, 0])
  expect([await listed('W', 'store'), await listed('kqs', 'store')]).toEqual([1, 0])
})

test('old debts that are entered late come first where the oldest is paid first', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const store_id = await shop.store('王老板')
  const days = [20, 3, 11, 3]
  const ids: string[] = []
  for (const day of days) {
    vi.setSystemTime(Date.now() + 1000)
    const orders_date = Date.UTC(2026, 10, day)
    const data = form([{ goods: '', count: 1, price: 10 }], { store_id }, { orders_date })
    ids.push(await call('salesv2/orders/saveOrders', { data }))
    await call('salesv2/orders/approvedOrders', { ordersId: ids.at(-1) })
  }
  /** Read two by two, as the picker does. */
  const listed = async (query: object) => {
    const read = async (lastId = '') => {
      const page = { pageNo: 1, pageSize: 2, lastId, totalCount: 4 }
      return (await call('salesv2/orders/listOrders', { ...page, ...query })).data.map(
        ({ _id }: { _id: string }) => _id,
      )
    }
    const first = await read()
    return [...first, ...(await read(first[1]))].map((id) => ids.indexOf(id))
  }
  expect(await listed({ dateSort: 'asc', settleState: 'unsettle' })).toEqual([1, 3, 2, 0])
  expect(await listed({ dateSort: 'desc' })).toEqual([0, 2, 3, 1])
  expect(await listed({})).toEqual([3, 2, 1, 0])
})
