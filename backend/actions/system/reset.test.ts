import { expect, test, vi } from 'vitest'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

test("a reset that breaks off leaves everything; a whole one the owner's way in", async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const data = form([{ goods: await shop.goods('水'), count: 1, price: 5 }], { store_id: await shop.store('王') })
  await call('salesv2/orders/saveOrders', { data })
  const clerk = backend.member(owner, 'sales-orders-create')
  const state = () =>
    ['trade', 'trade_line', 'goods', 'store', 'member', 'role', 'unit', 'subject'].map((table) =>
      backend.db.all(`select * from ${table}`),
    )
  const before = state()
  const clears = ['sales', 'goods', 'store', 'member', 'config']
  // Members go last of all.
  backend.db.script(`create trigger broken before delete on member begin select raise(abort, 'disk full'); end`)
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  await expect(call('system/reset/clearData', { clears })).rejects.toThrow('操作失败，请稍后再试')
  told.mockRestore()
  expect(state()).toEqual(before)

  backend.db.script('drop trigger broken')
  await call('system/reset/clearData', { clears })
  const [trade, lines, goods, stores, members, roles, units, subjects] = state()
  expect([trade, lines, goods, roles, units!.length]).toEqual([[], [], [], [], 11])
  expect(stores).toMatchObject([{ id: 'walkin' }])
  expect(members).toMatchObject([{ role: 'creator', account: owner.account }])
  expect(subjects).toEqual(before.at(-1))
  expect((await clerk.call('stockv2/warehouse/list')).message).toContain('请切换商户')
})

test('goods that were cleared hold nothing back, though an order still waits for them', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const data = form([{ goods: await shop.goods('水'), count: 4, price: 5 }], { store_id: await shop.store('王') })
  await call('salesv2/orders/approvedOrders', { ordersId: await call('salesv2/orders/saveOrders', { data }) })
  const held = async () => (await call('stockv2/report/getStockStatsData')).stock_holding_count
  expect(await held()).toBe(4)
  await call('system/reset/clearData', { clears: ['goods'] })
  expect(await held()).toBe(0)
})

test('customers whose salesman goes with the staff can still be handed over', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call } = shopOf(owner)
  const clerk = backend.member(owner, 'store-edit', 'store-query')
  await shopOf(clerk).store('王')
  await call('system/reset/clearData', { clears: ['member'] })
  const [left, boss] = await call('storev2/index/listMembers', { showCount: true })
  expect([left, boss]).toMatchObject([{ name: '店员', rel_count: 1 }, { rel_count: 0 }])
  await call('storev2/index/transferStore', { type: 'mb2mb', source: { id: left._id }, target: { id: boss._id } })
  expect(await call('storev2/index/listMembers', { showCount: true })).toEqual([{ ...boss, rel_count: 1 }])
})

test('what left and came in before the stock was cleared does so no second time, and can still be returned', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: warehouseId }] = await shop.warehouses()
  // Nothing but the purchase tells what it costs.
  const water = await shop.goods('水', { bid_price: '' })
  const [store_id, supplier_id] = [await shop.store('王'), await shop.supplier('厂')]
  const line = (count: number) => [{ goods: water, count, price: 10 }]
  const direct = { targetWarehouseId: warehouseId }
  const bought = await call('purchasev2/orders/saveOrders', { data: form(line(9), { supplier_id }, direct) })
  const sold = await call('salesv2/orders/saveOrders', { data: form(line(5), { store_id }, direct) })
  const lines = () =>
    backend.db.all('select kind, moved, rest, value from trade_line where orders in (:bought, :sold) order by kind', {
      bought,
      sold,
    })
  const before = lines()
  await call('system/reset/clearData', { clears: ['stock'] })
  // The second one finds no movements that it could go by.
  await call('system/reset/clearData', { clears: ['stock', 'finance'] })
  expect(lines()).toEqual(before)
  await expect(call('purchasev2/orders/applyStockOrders', { ordersId: bought, warehouseId })).rejects.toThrow('状态')

  const back = form(line(2), { store_id }, { ...direct, rel_orders_id: sold })
  await call('salesv2/refund/saveOrders', { data: back })
  expect(backend.db.all('select quantity, value from stock')).toEqual([{ quantity: 2000, value: 20_000 }])

  await call('system/reset/clearData', { clears: ['sales', 'purchase'] })
  expect(backend.db.all('select line from moved_part')).toEqual([])
})

test('goods keep what they have cost when their purchase is cleared, also when a receipt is taken back later', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const water = await shop.goods('水')
  const direct = { targetWarehouseId: warehouse_id }
  const bought = form([{ goods: water, count: 9, price: 10 }], { supplier_id: await shop.supplier('厂') }, direct)
  await call('purchasev2/orders/saveOrders', { data: bought })
  const never = { ...form([{ goods: water, count: 5, price: 20 }], {}), stk_type: 9, warehouse_id }
  const ordersId = await call('stockv2/orders/intoOrders', { data: never })
  const sold = form([{ goods: water, count: 5, price: 30 }], { store_id: await shop.store('王') }, direct)
  await call('salesv2/orders/saveOrders', { data: sold })
  await call('system/reset/clearData', { clears: ['purchase'] })
  await call('stockv2/orders/deleteOrders', { ordersId })
  expect(backend.db.all('select quantity, value from stock')).toEqual([{ quantity: 4000, value: 40_000 }])
})

test('a statement agrees with the orders, whether these or their receipts are cleared', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [water, store_id] = [await shop.goods('水'), await shop.store('王')]
  const sell = async (count: number): Promise<string> => {
    const data = form([{ goods: water, count, price: 10 }], { store_id })
    const ordersId = await call('salesv2/orders/saveOrders', { data })
    await call('salesv2/orders/approvedOrders', { ordersId })
    return ordersId
  }
  const receive = async (no: number, orders_id: string, actual_money: number, discount_money = 0) => {
    const party = { settle_type: 10, biz_type: 1, biz_id: store_id, account_id: '12', orders_date: Date.now() }
    const orders_list = [{ orders_id }]
    const data = { ...party, orders_no: `SKD2027010100000${no}`, orders_list, actual_money, discount_money }
    const ordersId: string = await call('finance/receipt/createOrders', { data })
    await call('finance/receipt/approvedOrders', { ordersId })
    return ordersId
  }
  /** By the statement, and by the orders themselves. */
  const owed = async () => {
    const { statsData } = await call('storev2/report/getBillReportData', {
      bizId: store_id,
      startDay: 0,
      endDay: Date.now() + 1,
    })
    const orders = backend.db.all<{ open: number }>('select open from trade where state > 0 order by open, total')
    return [statsData.end_unsettle_amount, ...orders.map(({ open }) => open / 10)]
  }
  const [paid, half, open] = [await sell(5), await sell(4), await sell(3)]
  await receive(1, paid, 4900, 100)
  await receive(2, half, 1000)
  expect(await owed()).toEqual([6000, 0, 3000, 3000])
  await call('system/reset/clearData', { clears: ['finance'] })
  await call('system/reset/clearData', { clears: ['finance', 'stock'] })
  expect(await owed()).toEqual([6000, 0, 3000, 3000])

  // No receipt is left that could be voided first.
  await call('salesv2/orders/deleteOrders', { ordersId: half })
  const ordersId = await receive(3, open, 3000)
  expect(await owed()).toEqual([0, 0, 0])
  const debt = async () => {
    const { orders } = await call('finance/receipt/getOrdersView', { ordersId })
    return [orders.prev_unsettle_money, orders.total_unsettle_money]
  }
  expect(await debt()).toEqual([3000, 0])

  // The receipt of an order that is gone is no credit.
  await call('system/reset/clearData', { clears: ['sales'] })
  expect(await owed()).toEqual([0])
  await call('system/reset/clearData', { clears: ['finance'] })
  expect(backend.db.all('select * from settle_line')).toEqual([])
})

const ordersOf = { sales: 'orders', refund: 'refund' } as const
test.each(['sales', 'refund'] as const)('what was set off is owed again when its %s is deleted', async (gone) => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [water, store_id] = [await shop.goods('水'), await shop.store('王')]
  const save = async (kind: string, count: number): Promise<string> => {
    const data = form([{ goods: water, count, price: 10 }], { store_id })
    const ordersId = await call(`salesv2/${kind}/saveOrders`, { data })
    await call(`salesv2/${kind}/approvedOrders`, { ordersId })
    return ordersId
  }
  const settle = async (kind: string, no: string, settle_type: number, ids: string[], actual_money: number) => {
    const party = { settle_type, biz_type: 1, biz_id: store_id, account_id: '12', orders_date: Date.now() }
    const data = { ...party, orders_no: no, orders_list: ids.map((orders_id) => ({ orders_id })), actual_money }
    const ordersId = await call(`finance/${kind}/createOrders`, { data })
    await call(`finance/${kind}/approvedOrders`, { ordersId })
    return ordersId
  }
  const documents = { sales: await save('orders', 10), refund: await save('refund', 4) }
  const other = await save('orders', 3)
  await settle('chargeoff', 'HXD20270101000001', 101, [documents.refund, documents.sales], 4000)
  // An advance has paid two orders: the other one stays paid.
  const ordersId = await settle('receipt', 'SKD20270101000001', 30, [], 9000)
  await call('finance/receipt/chargeOffOrders', { ordersId })
  const open = () => backend.db.all('select id, open from trade where state > 0 order by total desc')
  expect(open()).toMatchObject([{ open: 0 }, { open: 0 }, { open: 0 }])
  await call('system/reset/clearData', { clears: ['finance'] })

  await call(`salesv2/${ordersOf[gone]}/deleteOrders`, { ordersId: documents[gone] })
  const left = gone === 'sales' ? documents.refund : documents.sales
  expect(open()).toEqual([
    { id: left, open: 40_000 },
    { id: other, open: 0 },
  ])
})

test('wages still name who got them when the staff is cleared', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call } = shopOf(owner)
  backend.member(owner)
  const {
    data: [{ _id: biz_id }],
  } = await call('organization/member/list', { simple: true })
  const data = { orders_date: Date.now(), settle_type: 50, subject_id: '202', actual_money: 5000, account_id: '10' }
  const ordersId = await call('finance/dailyacc/createOrders', { data: { ...data, biz_type: 3, biz_id } })
  await call('finance/dailyacc/approvedOrders', { ordersId })
  await call('system/reset/clearData', { clears: ['member'] })
  const paid = await call('finance/settle/listBizSettleStatsData', { bizType: 3, startDay: '', endDay: '' })
  expect(paid).toMatchObject([{ biz_name: '店员', payment_amount: 5000 }])
})
