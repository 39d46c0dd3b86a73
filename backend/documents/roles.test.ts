import { afterAll, expect, test } from 'vitest'
import { RolePresets, type PermissionCode } from '../../src/common/permissions.ts'
import { constant } from '../shared.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

const backend = testBackend()
afterAll(() => backend[Symbol.dispose]())
const owner = await backend.owner()
const shop = shopOf(owner)
const { call } = shop
const member = (...codes: PermissionCode[]) => backend.member(owner, ...codes)
const COLLECTS: PermissionCode[] = ['receipt-orders-query', 'receipt-orders-create', 'stock-stream']
const people = {
  salesman: member(...RolePresets.sales.codes),
  collector: member(...RolePresets.sales.codes, ...COLLECTS),
  storekeeper: member(...RolePresets.warehouse.codes),
  buyer: member(...RolePresets.purchase.codes),
  bookkeeper: member(...RolePresets.finance.codes),
  nobody: member('goods-query'),
}
const { salesman, collector, storekeeper } = people
const makeOwn = (table: 'store' | 'trade', id: string, { account }: Person) =>
  backend.db.run(`update ${table} set maker = :account where id = :id`, { account, id })

const [warehouse] = await shop.warehouses()
const goods = await shop.goods('大米')
/** A document whose goods have moved. */
async function make(kind: string, party: string, rel_orders_id = '') {
  const data = form([{ goods, count: 7, price: 12.34 }], { store_id: party, supplier_id: party, rel_orders_id })
  const ordersId = await call(`${kind}/saveOrders`, { data })
  await call(`${kind}/approvedOrders`, { ordersId })
  await call(`${kind}/applyStockOrders`, { ordersId, warehouseId: warehouse._id })
  const { stock_orders } = await call(`${kind}/getOrders`, { ordersId })
  return { kind, party, ordersId, stockId: stock_orders[0].orders_id as string }
}

/** How much somebody gets to know of a document, the same wherever he asks. */
async function known({ call: ask }: Person, { kind, party, ordersId, stockId }: Awaited<ReturnType<typeof make>>) {
  const levelOf = ({ code }: Record<string, any>, orders: Record<string, any>) => {
    if (code) return code === 'no-permission' ? '-' : code
    if (orders.orders_goods[0].goods_price) return 'all'
    return orders.orders_total_money ? 'sums' : 'goods'
  }
  const whole = await ask(`${kind}/getOrders`, { ordersId })
  const level = levelOf(whole, whole.data)
  const paper = await ask(`${kind}/getOrdersView`, { ordersId })
  expect(levelOf(paper, paper.data?.orders)).toBe(level)
  const list = await ask(`${kind}/listOrders`, { bizId: party, viewMode: 'settle' })
  // Who may read lists finds there what he may open, and nothing else.
  if (!list.code) expect(list.data.data.some(({ _id }: any) => _id === ordersId)).toBe(level !== '-')
  const { code, data: stock } = await ask('stockv2/orders/getOrders', { ordersId: stockId })
  if (!code)
    expect([!!stock.rel_orders_id, !!stock.biz_name, !!stock.rel_extend.name]).toEqual(Array(3).fill(level !== '-'))
  return level
}

test('each knows of a document what his work needs: in lists, opened, on paper and from its stock order', async () => {
  const supplier = await shop.supplier('北大荒米业')
  const [colleagues, collectors] = [await shop.store('东门粮店'), await shop.store('西门粮店')]
  makeOwn('store', collectors, collector)
  for (let left = 3; left; left--) await make('purchasev2/orders', supplier)
  const entered = await make('salesv2/orders', colleagues)
  makeOwn('trade', entered.ordersId, salesman)
  const walkIn = constant.WALK_IN_STORE_ID
  const table = [
    // salesman, collector, storekeeper, buyer, bookkeeper, nobody
    ['purchase', await make('purchasev2/orders', supplier), '- goods goods all all -'],
    ['its return', await make('purchasev2/refund', supplier), '- sums goods all all -'],
    ["a colleague's customer", await make('salesv2/orders', colleagues), '- - all - all -'],
    ['and his return', await make('salesv2/refund', colleagues), '- - all - all -'],
    ["the collector's customer", await make('salesv2/orders', collectors), '- all all - all -'],
    ['entered by the salesman', entered, 'all - all - all -'],
    ['and what came back of it', await make('salesv2/refund', colleagues, entered.ordersId), 'all - all - all -'],
    ['over the counter', await make('salesv2/orders', walkIn), 'all all all - all -'],
  ] as const
  for (const [name, document, levels] of table) {
    const found: string[] = []
    for (const person of Object.values(people)) found.push(await known(person, document))
    expect([name, found.join(' ')]).toEqual([name, levels])
  }
  // Nor does a search among stock orders tell whose goods they were.
  const search = async ({ call: ask }: Person) =>
    (await ask('stockv2/orders/listOrders', { keyword: '东门粮店' })).data.total
  expect([await search(collector), await search(storekeeper)]).toEqual([0, 4])
})

test('a gift names the supplier to those who may open the purchase that it came with', async () => {
  const supplier_id = await shop.supplier('五常米业')
  const spoon = await shop.goods('饭勺')
  const [bought, given] = form(
    [
      { goods, count: 7, price: 12.34 },
      { goods: spoon, count: 1, price: 0 },
    ],
    {},
  ).orders_goods
  for (const orders_goods of [[bought, given], [given]]) {
    const data = form([{ goods, count: 7, price: 12.34 }], { supplier_id })
    const rel_orders_id = await call('purchasev2/orders/saveOrders', { data })
    await call('purchasev2/orders/approvedOrders', { ordersId: rel_orders_id })
    const source = {
      stk_type: 2,
      rel_orders_type: 'purchase',
      rel_orders_id,
      biz_id: supplier_id,
      biz_name: '五常米业',
    }
    await call('stockv2/orders/intoOrders', {
      data: { orders_date: Date.now(), warehouse_id: warehouse._id, orders_goods, ...source },
    })
  }
  const { data: moves } = await call('stockv2/goods/listGoodsStream', { goodsId: spoon, pageNo: 1, pageSize: 20 })
  expect(moves).toHaveLength(2)
  const named = ({ call: ask }: Person) =>
    Promise.all(
      moves.map(
        async ({ orders_id }: any) => !!(await ask('stockv2/orders/getOrders', { ordersId: orders_id })).data.biz_name,
      ),
    )
  expect([await named(salesman), await named(storekeeper)]).toEqual([
    [false, false],
    [true, true],
  ])
})

test('debts, statements and money of customers are for those who look after them, of 散客 for all', async () => {
  const [mine, colleagues] = [await shop.store('南门面馆'), await shop.store('北门面馆')]
  const settles: PermissionCode[] = ['store-query', 'store-bill', 'settle-store-stats', 'receipt-orders-query']
  const [seller, chief] = [member(...settles), member(...settles, 'query-store-all')]
  makeOwn('store', mine, seller)
  const receipts = new Map<string, string>()
  for (const biz_id of [mine, colleagues, constant.WALK_IN_STORE_ID]) {
    const ordersId = await call('salesv2/orders/saveOrders', {
      data: form([{ goods: '', count: 1, price: 30 }], { store_id: biz_id }),
    })
    await call('salesv2/orders/approvedOrders', { ordersId })
    const paid = { orders_no: 'SKD20270102120000', orders_date: Date.now(), settle_type: 30, biz_type: 1 }
    const data = { ...paid, biz_id, actual_money: 1000, account_id: '10' }
    receipts.set(biz_id, await call('finance/receipt/createOrders', { data }))
  }
  const listed = async ({ call: ask }: Person) =>
    (await ask('finance/settle/listBizSettleStatsData', { bizType: 1 })).data.map(({ biz_id }: any) => biz_id)
  const theirs = [mine, constant.WALK_IN_STORE_ID]
  expect(await listed(seller)).toEqual(expect.arrayContaining(theirs))
  expect(await listed(seller)).not.toContain(colleagues)
  expect(await listed(chief)).toEqual(expect.arrayContaining([...theirs, colleagues]))

  const pages = async ({ call: ask }: Person, bizId: string) => {
    const query = { bizId, storeId: bizId, bizType: 1, dateType: 'month' }
    const replies = await Promise.all([
      ask('finance/settle/listBizSettleStatsData', query),
      ask('finance/report/listDateSettleGroupData', query),
      ask('salesv2/report/listSalesDateData', query),
      ask('storev2/report/getBillReportData', query),
      ask('storev2/report/exportBillReportData', query),
      ask('storev2/report/getHomeStatsData', query),
      ask('finance/receipt/getOrders', { ordersId: receipts.get(bizId) }),
      ask('finance/receipt/getOrdersView', { ordersId: receipts.get(bizId) }),
    ])
    return [...new Set(replies.map(({ code }) => code))]
  }
  for (const bizId of theirs) expect(await pages(seller, bizId)).toEqual([0])
  expect(await pages(seller, colleagues)).toEqual(['no-permission'])
  expect(await pages(chief, colleagues)).toEqual([0])
})
