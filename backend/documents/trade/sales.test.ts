import { expect, test } from 'vitest'
import { prepareGoodsPrices } from '../../../src/common/goodsUtils/index.ts'
import { discountRate, tableColumnPresets } from '../../shared.ts'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

const FORMULA = { width: '20', valueFunc: 'comExpressionFunc' }

test('who has the link of an order sees what the customer may see, and nothing of what it cost', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  const goods = await shop.goods('矿泉水')
  await call('purchasev2/orders/saveOrders', {
    data: form(
      [{ goods, count: 99, price: 5.55 }],
      { supplier_id: await shop.supplier('水厂') },
      { targetWarehouseId },
    ),
  })
  const line = { bid_price: 555, supplier_name: '水厂', earned: 445, twice: 890, weight: 3 }
  const sold = form([{ goods, count: 2, price: 10 }], { store_id: await shop.store('王老板') }, { targetWarehouseId })
  Object.assign(sold.orders_goods[0]!, line)
  const ordersId = await call('salesv2/orders/saveOrders', {
    data: { ...sold, create_remark: '老赖', remark: '下午送' },
  })
  await call('salesv2/orders/updateOrders', {
    ordersId,
    upDatas: [{ type: 'cost', items: [{ name: '油费', value: 777 }] }],
  })
  await call('deliver/orders/saveOrders', {
    data: { id: '', rel_id: ordersId, express_no: 'SF1234567890', express_name: '顺丰速运', express_fee: 1888 },
  })
  const share = async () => (await backend.guest('salesv2/orders/getOrdersWithShare', { ordersId })).data

  const plain = await share()
  expect(plain).toMatchObject({
    state: 2,
    publisher: { name: '测试商行', contact: '老板' },
    store: { name: '王老板' },
    remark: '下午送',
    orders_total_money: 2000,
    orders_goods: [{ goods_name: '商品', goods_cnt: 2, goods_price: 1000, total_money: 2000 }],
    deliver_orders: [{ express_no: 'SF1234567890', express_name: '顺丰速运' }],
    theme_data: null,
  })
  expect(plain).not.toHaveProperty('total_unsettle_money')

  // The seller shows himself columns that are none of the customer's business.
  const { SYSTEM_FIELDS } = tableColumnPresets
  const tableColumns = [
    ...SYSTEM_FIELDS,
    { ...FORMULA, name: 'earned', label: '赚', valueArgs: '{goods_price} - {bid_price}' },
    { ...FORMULA, name: 'twice', label: '双倍', valueArgs: '{earned} * 2' },
  ]
  const tableItems = tableColumns.map(({ name }) => name)
  await call('system/setting/saveThemeData', {
    name: 'salesOrdersDetail',
    data: { tableColumns, tableItems, showUnSettleAccumulate: true, showCostProfit: true },
  })
  const own = await share()
  expect(own).toMatchObject({ total_unsettle_money: 2000, orders_goods: [{ weight: 3 }] })
  expect(own.theme_data.tableColumns.map(({ name }: { name: string }) => name)).toContain('weight')
  for (const told of [plain, own]) {
    const { theme_data: _, ...orders } = told
    expect(JSON.stringify(orders)).not.toMatch(/老赖|油费|水厂|cost|profit|:(555|445|890|777|1888)\b/)
  }
  expect(await backend.guest('salesv2/orders/getOrdersWithShare', {})).toMatchObject({ code: 'document-gone' })
  expect(await backend.guest('salesv2/orders/getOrders', { ordersId })).toMatchObject({
    code: 'uni-id-check-token-failed',
  })
})

test('parcels are entered, changed and followed; an order that is not approved cannot be sent off', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const goods = await shop.goods('矿泉水')
  const ordersId = await call('salesv2/orders/saveOrders', {
    data: form([{ goods, count: 2, price: 10 }], { store_id: await shop.store('王老板') }),
  })
  const parcel = { rel_type: 'sales', rel_id: ordersId, express_no: 'YT1', express_fee: 1250, create_uname: '别人' }
  await call('deliver/orders/saveOrders', { data: { ...parcel, id: '' } })
  const list = async () => (await call('salesv2/orders/getOrdersDelivers', { ordersId })).deliver_orders
  const [{ _id: id }] = await list()
  await call('deliver/orders/saveOrders', { data: { ...parcel, id, express_no: 'YT2', remark: '易碎' } })
  expect(await list()).toMatchObject([
    { _id: id, express_no: 'YT2', express_fee: 1250, remark: '易碎', create_uname: '老板', rel_id: ordersId },
  ])
  expect(await call('salesv2/orders/getOrders', { ordersId })).toMatchObject({ state: 0, deliver_state: 1 })
  await expect(call('salesv2/orders/deliverOrders', { ordersId })).rejects.toThrow('状态已变更')

  await call('salesv2/orders/approvedOrders', { ordersId })
  await call('salesv2/orders/deliverOrders', { ordersId })
  const { data: trace } = await backend.guest('deliver/orders/getOrdersTraces', { ordersId: id })
  expect(trace).toMatchObject({ express_no: 'YT2', state: 0 })
  expect(trace.traces.map(({ Action }: { Action: number }) => Action).sort()).toEqual([1, 2])

  const clerk = backend.member(owner, 'sales-orders-query')
  expect(await clerk.call('deliver/orders/deleteOrders', { ordersId: id })).toMatchObject({ code: 'no-permission' })
  await call('deliver/orders/deleteOrders', { ordersId: id })
  expect(await list()).toEqual([])
  expect(await backend.guest('deliver/orders/getOrdersTraces', { ordersId: id })).toMatchObject({ code: 'refused' })

  await call('deliver/orders/saveOrders', { data: { ...parcel, id: '' } })
  const [late] = await list()
  await call('salesv2/orders/deleteOrders', { ordersId })
  for (const id of ['', late._id]) {
    await expect(call('deliver/orders/saveOrders', { data: { ...parcel, id } })).rejects.toThrow('已作废')
  }
})

test('the records of a settlement tell what each has paid of a document', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const store_id = await shop.store('王老板')
  const goods = await shop.goods('矿泉水')
  const ordersId = await call('salesv2/orders/saveOrders', {
    data: form([{ goods, count: 2, price: 10 }], { store_id }),
  })
  await call('salesv2/orders/approvedOrders', { ordersId })
  for (const [no, actual_money] of [1500, 500].entries()) {
    const receipt = await call('finance/receipt/createOrders', {
      data: {
        orders_no: `SKD2027010112000${no}`,
        orders_date: Date.now() - no * 60_000,
        settle_type: 10,
        biz_type: 1,
        biz_id: store_id,
        account_id: '12',
        orders_list: [{ orders_id: ordersId }],
        actual_money,
      },
    })
    await call('finance/receipt/approvedOrders', { ordersId: receipt })
  }
  const { settle_orders_ids: ordersIds } = await call('salesv2/orders/getOrders', { ordersId })
  const read = (query: object) =>
    call('finance/settle/listOrders', { dateSort: 'asc', pageNo: 1, pageSize: 10, ...query })
  expect(await read({ ordersIds })).toMatchObject({
    total: 2,
    data: [
      { orders_type: 'receipt', orders_list: [{ orders_id: ordersId, settle_money: 500 }] },
      { actual_money: 1500, orders_list: [{ settle_money: 1500 }] },
    ],
  })
  expect(await read({ ordersIds: [] })).toEqual({ data: [], total: 0 })
})

test('money and returns that wait see what has become of their order before they count', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [wang, li] = [await shop.store('王老板'), await shop.store('李老板')]
  const goods = await shop.goods('矿泉水')
  const sale = (store_id: string, count = 2) => form([{ goods, count, price: 10 }], { store_id })
  const save = (store_id: string, ordersId = '') =>
    call('salesv2/orders/saveOrders', { data: sale(store_id), ...(ordersId && { ordersId }) })
  const sell = async () => {
    const ordersId = await save(wang)
    await call('salesv2/orders/approvedOrders', { ordersId })
    return ordersId
  }
  const receive = (ordersId: string) =>
    call('finance/receipt/createOrders', {
      data: {
        orders_no: 'SKD20270101120000',
        orders_date: Date.now(),
        settle_type: 10,
        biz_type: 1,
        biz_id: wang,
        account_id: '12',
        orders_list: [{ orders_id: ordersId }],
        actual_money: 2000,
      },
    })
  const giveBack = (ordersId: string) =>
    call('salesv2/refund/saveOrders', { data: { ...sale(wang, 1), rel_orders_id: ordersId, reason_type: 1 } })
  const approveReceipt = (ordersId: string) => call('finance/receipt/approvedOrders', { ordersId })
  const approveReturn = (ordersId: string) => call('salesv2/refund/approvedOrders', { ordersId })
  const remove = (ordersId: string) => call('salesv2/orders/deleteOrders', { ordersId })

  const moved = await sell()
  const [receipt, refund] = [await receive(moved), await giveBack(moved)]
  await save(li, moved)
  await expect(approveReceipt(receipt)).rejects.toThrow('已改属其他往来单位')
  await expect(approveReturn(refund)).rejects.toThrow('属于其他客户')
  await save(wang, moved)
  await approveReturn(refund)
  await expect(save(li, moved)).rejects.toThrow('单据已有退货，不能更换往来单位')

  const gone = await sell()
  const [late, back] = [await receive(gone), await giveBack(gone)]
  await remove(gone)
  await expect(approveReturn(back)).rejects.toThrow('已作废，不能退货')
  await remove(gone)
  await expect(approveReceipt(late)).rejects.toThrow('待结单据已删除')
  await expect(approveReturn(back)).rejects.toThrow('不存在或已删除')
  expect(await call('salesv2/refund/getOrders', { ordersId: back })).toMatchObject({ rel_orders_id: gone })
})

test('a new order that is sent twice with its id is one order', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const store_id = await shop.store('王老板')
  const goods = await shop.goods('矿泉水')
  const send = (count: number, new_id: string) =>
    call('salesv2/orders/saveOrders', { data: { ...form([{ goods, count, price: 10 }], { store_id }), new_id } })
  const [one, other] = ['a'.repeat(32), 'b'.repeat(32)]
  expect(await send(2, one)).toBe(one)
  await expect(send(3, one)).rejects.toThrow('该单据已保存过')
  expect(await send(3, other)).toBe(other)
  expect(await call('salesv2/orders/getOrders', { ordersId: one })).toMatchObject({ orders_total_money: 2000 })

  // The link of an order holds nothing but its id.
  const stranger = shopOf(await backend.owner())
  const lines = [{ goods: await stranger.goods('纯净水'), count: 1, price: 99 }]
  const data = { ...form(lines, { store_id: await stranger.store('李老板') }), new_id: one }
  await expect(stranger.call('salesv2/orders/saveOrders', { data })).rejects.toThrow('该单据已保存过')
})

test('an older order that is changed does not bring its prices back', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  await call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice: true } })
  const storeId = await shop.store('王老板')
  const goodsId = await shop.goods('矿泉水')
  const save = async (price: number, ordersId = '') => {
    const { update_time } = ordersId ? await call('salesv2/orders/getOrders', { ordersId }) : {}
    const data = { ...form([{ goods: goodsId, count: 2, price }], { store_id: storeId }), update_time }
    return call('salesv2/orders/saveOrders', { ordersId, data })
  }
  const prices = () => call('goodsv2/index/getGoods', { goodsId, storeId })
  const older = await save(8)
  await save(9)
  await save(8, older)
  expect(await prices()).toMatchObject({ biz_price: 900, last_price: 900 })
  await save(8.5, older)
  expect(await prices()).toMatchObject({ biz_price: 850, last_price: 850 })
})

test('a customer pays the usual price again once prices are no longer remembered', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const remember = (storagePrice: boolean) =>
    call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice } })
  const storeId = await shop.store('王老板')
  const goodsId = await shop.goods('矿泉水')
  const sell = (price: number) =>
    call('salesv2/orders/saveOrders', { data: form([{ goods: goodsId, count: 2, price }], { store_id: storeId }) })
  const prices = async () => {
    const { biz_price, last_price } = await call('goodsv2/index/getGoods', { goodsId, storeId })
    return [biz_price, last_price]
  }
  await remember(true)
  await sell(8)
  expect(await prices()).toEqual([800, 800])
  await remember(false)
  expect(await prices()).toEqual([undefined, 800])
  // What was agreed since is not undone by an older price.
  await sell(9)
  await remember(true)
  expect(await prices()).toEqual([undefined, 900])
})

test('an order that was deleted, or entered for the wrong customer, leaves him the price that he had', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  await call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice: true } })
  const [wang, li] = [await shop.store('王老板'), await shop.store('李老板')]
  const goodsId = await shop.goods('矿泉水')
  const save = (price: number, store_id: string, ordersId = '') =>
    call('salesv2/orders/saveOrders', { ordersId, data: form([{ goods: goodsId, count: 2, price }], { store_id }) })
  const priceOf = async (storeId: string) => (await call('goodsv2/index/getGoods', { goodsId, storeId })).biz_price

  const first = await save(9, wang)
  const wrong = await save(5, wang)
  await save(5, li, wrong)
  expect([await priceOf(wang), await priceOf(li)]).toEqual([900, 500])

  const typo = await save(0.9, wang)
  await call('salesv2/orders/deleteOrders', { ordersId: typo })
  expect(await priceOf(wang)).toBe(900)
  await save(8, wang, typo)
  expect(await priceOf(wang)).toBe(800)

  for (const ordersId of [typo, first]) await call('salesv2/orders/deleteOrders', { ordersId })
  expect(await priceOf(wang)).toBeUndefined()
})

test('a line that was taken off an order again leaves the customer the price that he had', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  await call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice: true } })
  const store_id = await shop.store('王老板')
  const [water, tea] = [await shop.goods('矿泉水'), await shop.goods('茶')]
  const save = (prices: Record<string, number>, ordersId = '') => {
    const lines = Object.entries(prices).map(([goods, price]) => ({ goods, count: 2, price }))
    return call('salesv2/orders/saveOrders', { ordersId, data: form(lines, { store_id }) })
  }
  const priceOf = async (goodsId: string) =>
    (await call('goodsv2/index/getGoods', { goodsId, storeId: store_id })).biz_price
  const older = await save({ [water]: 9, [tea]: 5 })
  await save({ [tea]: 6 })
  const ordersId = await save({ [water]: 0.9, [tea]: 5.5 })
  await save({ [tea]: 5.5 }, ordersId)
  expect([await priceOf(water), await priceOf(tea)]).toEqual([900, 550])
  // What an older order was changed to last stands, whatever else is changed on it.
  for (const price of [8, 7]) await save({ [water]: 9, [tea]: price }, older)
  await save({ [water]: 9.5, [tea]: 7 }, older)
  expect([await priceOf(water), await priceOf(tea)]).toEqual([950, 700])
})

test.each([
  ['what everybody pays', {}, 10, 110, 110],
  ['what his grade makes of it', { sale_grade: 2 }, 9, 110, 99],
  ['twelve times what a bottle costs him, if that is less', {}, 8, 110, 96],
  ['twelve times what a bottle costs him, where crates are no cheaper', {}, 11, 120, 132],
])('who has bought a bottle pays for a crate %s', async (_, grade, bottle, crate, expected) => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  await call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice: true } })
  const store = await call('storev2/index/saveStore', { data: { name: '王老板', ...grade } })
  const prices = { name: '', skus: [], market_price: '', bid_price: '', min_price: '' }
  const goodsId = await shop.goods('矿泉水', {
    sku_datas: [
      { ...prices, unit: '瓶', scale: 1, price: '10' },
      { ...prices, unit: '箱', scale: 12, price: String(crate) },
    ],
  })
  const data = form([{ goods: goodsId, count: 1, price: bottle }], { store_id: store })
  await call('salesv2/orders/saveOrders', { data })

  const goods = await call('goodsv2/index/getGoods', { goodsId, storeId: store })
  prepareGoodsPrices(goods, { storeId: store, mainUnit: '箱', discountRate: discountRate(grade) })
  expect(goods.main_price).toBe(expected * 100)
})

test('a sale stays that of its salesman, whoever fetches its goods back or finishes what he has held before he left', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [goods, store_id] = [await shop.goods('矿泉水'), await shop.store('王老板')]
  const salesman = backend.member(owner, 'sales-orders-create')
  const driver = backend.member(owner, 'sales-refund-create', 'query-orders-all')
  const idOf = ({ account }: { account: string }) =>
    backend.db.one<{ id: string }>('select id from member where account = :account', { account })!.id
  const sale = (more: object = {}) => ({
    ordersId: '',
    data: form([{ goods, count: 5, price: 10 }], { store_id }, more),
  })
  const sellerOf = async (area: string, ordersId: string) => (await call(`${area}/getOrders`, { ordersId })).sale_manid

  const sold = (await salesman.call('salesv2/orders/saveOrders', sale())).data
  await call('salesv2/orders/approvedOrders', { ordersId: sold })
  for (const [more, seller] of [
    [{ rel_orders_id: sold }, salesman],
    [{ rel_orders_id: sold, sale_manid: idOf(driver) }, driver],
    [{}, driver],
  ] as const) {
    const { data: back } = await driver.call('salesv2/refund/saveOrders', sale(more))
    expect(await sellerOf('salesv2/refund', back)).toBe(idOf(seller))
  }

  const [id, held_id] = [idOf(salesman), '0123456789abcdef'.repeat(2)]
  const held = sale({ new_id: held_id })
  const data = { ordersType: 'sales', remark: '王老板', data: held.data }
  await salesman.call('salesv2/pending/saveOrders', { ordersId: held_id, data })
  await call('organization/member/delete', { id })
  expect(await sellerOf('salesv2/orders', await call('salesv2/orders/saveOrders', held))).toBe(id)
})
