/*
 * Builds small businesses through the same actions that users call, then compares the reports with
 * figures worked out by hand. Prices in the forms are in whole units, while totals and money are
 * in cents, so a price of 110 shows up as 11_000. The order of the documents matters, because the
 * cost of a sale depends on what had been bought before it. The first test covers groupings,
 * profit and permissions, the second one debts, receipts and net assets.
 */
import { expect, test } from 'vitest'
import type { PermissionCode } from '../shared.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

const now = Date.now()
/**
 * A day on either side of now, so that everything dated now lies well inside.
 */
const period = { startDay: now - 86_400_000, endDay: now + 86_400_000 }

type Call = ReturnType<typeof shopOf>['call']

/** What the form for money sends, in cents; `kind` tells which documents it settles. */
async function writeMoney(call: Call, kind: 'receipt' | 'payment', data: object): Promise<string> {
  const no = `${kind === 'receipt' ? 'SKD' : 'FKD'}20270101${String(moneyOrders++).padStart(6, '0')}`
  // `data` is spread last and can replace the defaults, as the advance to a supplier does with its
  // own `biz_type`.
  return call(`finance/${kind}/createOrders`, {
    data: { orders_no: no, orders_date: now, biz_type: 1, account_id: '12', ...data },
  })
}
/**
 * Shared by both tests and both kinds, so that no number is given twice: the first receipt is
 * SKD20270101000001.
 */
let moneyOrders = 1
/**
 * Writing alone leaves the money waiting. Only the approval makes it settle documents.
 */
async function payNow(call: Call, kind: 'receipt' | 'payment', data: object): Promise<string> {
  const ordersId = await writeMoney(call, kind, data)
  await call(`finance/${kind}/approvedOrders`, { ordersId })
  return ordersId
}

/**
 * Sales, a return, a gift, fees and a discount, two units, goods that were bought at two prices, and money that was let
 * off while it was collected.
 */
async function smallBusiness(backend: ReturnType<typeof testBackend>) {
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  await call('goodsv2/category/saveCategory', { data: { name: '饮料', pid: '' } })
  await call('goodsv2/brand/saveBrand', { data: { name: '山泉' } })
  // There is no filter, so this gives the right id only while the table holds a single row.
  const idOf = (table: string) => backend.db.one<{ id: string }>(`select id from ${table}`)!.id
  // Water has a category but no brand, cups have a brand but no category. Each of these two
  // groupings thus gets a row without a name.
  const water = await shop.goods('矿泉水', { cids: [idOf('category')], cid_names: ['饮料'] })
  const cups = await shop.goods('纸杯', { brand_id: idOf('brand'), brand_name: '山泉' })
  const [wang, li, supplier_id] = [await shop.store('王老板'), await shop.store('李老板'), await shop.supplier('水厂')]
  const clerk = backend.member(owner)
  const { id: seller } = backend.db.one<{ id: string }>('select id from member where account = :account', {
    account: clerk.account,
  })!

  // Forms that name a `targetWarehouseId` count in the reports without a separate approval call.
  const buy = (lines: Parameters<typeof form>[0]) =>
    call('purchasev2/orders/saveOrders', { data: form(lines, { supplier_id }, { targetWarehouseId }) })
  // A box holds 12 bottles, so this brings 120 bottles at 5 and 10 cups at 3, for 630 in all.
  await buy([
    { goods: water, count: 10, unit: '箱', price: 60 },
    { goods: cups, count: 10, price: 3 },
  ])
  // 110 + 60 for the goods, 15 for the way, 5 off: 180. They cost 18 at 5 and 2 at 3.
  const first = form(
    [
      { goods: water, count: 1, unit: '箱', price: 110 },
      { goods: water, count: 6, price: 10 },
      { goods: cups, count: 2, price: 0 },
    ],
    { store_id: wang },
    { targetWarehouseId, orders_extend_fee: 1500, orders_discount_money: 500, orders_total_money: 18_000 },
  )
  const sold = await call('salesv2/orders/saveOrders', { data: first })
  // 102 left at 5 and as many at 7 are worth 6 each.
  await buy([{ goods: water, count: 102, price: 7 }])
  // Comes to 115. The goods cost 10 at 6 and 3 at 3, which is 69. Naming the clerk as seller gives
  // him the sale, though the owner enters it.
  const second = form(
    [
      { goods: water, count: 10, price: 10 },
      { goods: cups, count: 3, price: 5 },
    ],
    { store_id: li },
    { targetWarehouseId, sale_manid: seller },
  )
  const ordersId = await call('salesv2/orders/saveOrders', { data: second })
  const cost = { type: 'cost', items: [{ name: '装卸', value: 400 }] }
  // The 4 for handling raises the cost of this order from 69 to 73 and leaves its total at 115.
  await call('salesv2/orders/updateOrders', { ordersId, upDatas: [cost] })
  const back = form(
    [{ goods: water, count: 3, price: 10 }],
    { store_id: wang },
    { targetWarehouseId, rel_orders_id: sold },
  )
  // The return is tied to the first sale, so its 3 bottles come back at the 5 they cost then and
  // not at the present 6: 30 less in sales, 15 less in cost.
  const returned = await call('salesv2/refund/saveOrders', { data: back })
  // Approved, but the goods still lie here.
  const waiting = await call('salesv2/orders/saveOrders', {
    data: form([{ goods: cups, count: 1, price: 5 }], { store_id: wang }),
  })
  await call('salesv2/orders/approvedOrders', { ordersId: waiting })
  // A draft counts nowhere.
  await call('salesv2/orders/saveOrders', { data: form([{ goods: cups, count: 9, price: 5 }], { store_id: li }) })

  // Wang pays 100 and is let off 4.50; paid back for his return, he lets off 1.
  const money = (biz_id: string, order: string, actual_money: number, discount_money: number) => ({
    ...{ biz_id, actual_money, discount_money, orders_list: [{ orders_id: order }] },
  })
  await payNow(call, 'receipt', { settle_type: 10, ...money(wang, sold, 10_000, 450) })
  await payNow(call, 'payment', { settle_type: 11, ...money(wang, returned, 2900, 100) })
  // Money that waits, or was voided, has settled nothing.
  const voided = await payNow(call, 'receipt', { settle_type: 10, ...money(li, ordersId, 2000, 70) })
  // Had this receipt or the waiting one below counted, the 0.70 or 0.30 let off would lower Li's
  // profit of 42.
  await call('finance/receipt/deleteOrders', { ordersId: voided })
  await writeMoney(call, 'receipt', { settle_type: 10, ...money(li, ordersId, 4000, 30) })
  return { owner, call, water, wang, seller, clerk }
}

/**
 * Gives the whole reply with its code, so that refusals can be checked too. Without `version: 2`
 * the same action answers with bare totals and no details.
 */
const report = (person: Person, type: string, more: object = {}) =>
  person.call('salesv2/report/getSalesStatsData', { version: 2, type, ...period, ...more })

test('the sales come to the same total and profit by whatever they are grouped, as worked out by hand', async () => {
  using backend = testBackend()
  const { owner, call, water, wang, seller, clerk } = await smallBusiness(backend)
  // The columns are name, count, amount, cost, profit and rate. Wang's amount is 180 + 5 - 30 =
  // 155 and his cost 96 + 3 - 15 = 84. The profit also loses the 3.50 let off on balance: 155 - 84
  // - 3.50 = 67.50, which is 43.55% of 155. His count of 2 leaves the return out.
  const rows = {
    store: [
      ['王老板', 2, 15_500, 8400, 6750, 43.55],
      ['李老板', 1, 11_500, 7300, 4200, 36.52],
    ],
    member: [
      ['老板', 2, 15_500, 8400, 6750, 43.55],
      ['店员', 1, 11_500, 7300, 4200, 36.52],
    ],
    goods: [
      ['矿泉水', 25, 24_000, 13_500, 10_500, 43.75],
      ['纸杯', 6, 2000, 1800, 200, 10],
      ['', 0, 1000, 400, 250, 25],
    ],
    category: [
      ['饮料', 25, 24_000, 13_500, 10_500, 43.75],
      ['', 6, 3000, 2200, 450, 15],
    ],
    brand: [
      ['', 25, 25_000, 13_900, 10_750, 43],
      ['山泉', 6, 2000, 1800, 200, 10],
    ],
  }
  // What belongs to no goods gets a row without a name: 15 of fees less 5 of discount is 10, and
  // after 4 for handling and 3.50 let off, 2.50 of profit remains. By category or brand it joins
  // the goods that have none.
  for (const [type, expected] of Object.entries(rows)) {
    const { data } = await report(owner, type)
    const shown = data.details.map((one: Record<string, any>) => [
      one.biz_name ?? one[`${type}_name`] ?? '',
      one.total_count,
      one.total_amount,
      one.total_cost_amount,
      one.total_profit_amount,
      one.total_profit_rate,
    ])
    // The type is compared along with the rows so that a failure tells which grouping broke.
    expect({ type, shown }).toEqual({ type, shown: expected })
    // By every grouping: 155 + 115 = 270, cost 84 + 73 = 157, and 270 - 157 - 3.50 = 109.50.
    expect(data).toMatchObject({ total_amount: 27_000, total_cost_amount: 15_700, total_profit_amount: 10_950 })
  }

  const orders = await call('salesv2/orders/listOrders', { state: [1, 2, 3, 4, 9] })
  const profits = orders.data.map((order: Record<string, number>) => [
    order.orders_profit_money,
    order.orders_profit_rate,
  ])
  // Newest first, without the draft. The last is Wang's first order after its return: 180 - 30 =
  // 150, less 81 of cost and 3.50 let off, is 65.50, or 43.67% of 150.
  expect(profits).toEqual([
    [200, 40],
    [4200, 36.52],
    [6550, 43.67],
  ])
  const [day] = await call('salesv2/report/getSalesProfitReportData', { ...period, dateType: 'day' })
  // The discount is the 5 on the order plus the 3.50 let off on balance. The rate here divides by
  // sales before returns, 109.50 of 300, whereas the groupings above divide by what is left after
  // them.
  expect(day).toMatchObject({
    sales_total_amount: 30_000,
    sales_discount_amount: 850,
    sales_extend_fee: 1500,
    refund_total_amount: 3000,
    sales_profit_amount: 10_950,
    sales_profit_rate: 36.5,
  })
  expect(await call('visits/report/getWorkReportData', period)).toMatchObject({
    sales_net_amount: 27_000,
    sales_discount_amount: 850,
  })
  expect((await report(owner, 'store', { targetId: wang })).data.details[0]).toMatchObject({
    orders: { orders_amount: 18_500 },
    refund: { orders_amount: 3000 },
    total_discount_amount: 850,
  })
  expect(await call('salesv2/report/getSalesStatsData', period)).toEqual({
    total_amount: 27_000,
    orders_total_amount: 30_000,
    orders_total_count: 3,
    refund_total_amount: 3000,
    refund_total_count: 1,
  })
  // Wang has settled 100 - 29 = 71, with 4.50 - 1 = 3.50 let off, so 155 - 71 - 3.50 = 80.50 stays
  // open. Li's voided and waiting receipts leave his 115 untouched.
  expect(await call('finance/settle/listBizSettleStatsData', { bizType: 1, ...period })).toMatchObject([
    { biz_name: '李老板', total_amount: 11_500, net_settled_amount: 0, unsettle_amount: 11_500 },
    {
      biz_name: '王老板',
      total_amount: 15_500,
      net_settled_amount: 7100,
      net_settled_discount: 350,
      unsettle_amount: 8050,
    },
  ])
  expect(await call('finance/report/getRecPayStatsData', period)).toMatchObject({
    receipt_amount: 10_000,
    receipt_count: 1,
    payment_amount: 2900,
    payment_count: 1,
  })
  expect(await call('finance/report/listDateSettleGroupData', { dateType: 'month', ...period })).toMatchObject([
    { receipt_amount: 10_000, payment_amount: 2900 },
  ])

  // Every row splits into the same sum, by any road.
  const detail = (type: string, groupBy: string, targetId: string) =>
    call('salesv2/report/listSalesStatsDetail', { type, groupBy, targetId, ...period })
  for (const [type, targetId, groupings] of [
    ['store', wang, ['goods', 'date']],
    ['member', seller, ['store', 'goods', 'date']],
    ['goods', water, ['store', 'date']],
  ] as const) {
    // Narrowed to one target, the report has a single row, which the parts must add up to. Wang by
    // goods, for example: 140 of water, 5 of cups and 10 of fees less discount make 155.
    const { data: whole } = await report(owner, type, { targetId })
    for (const groupBy of groupings) {
      const parts: Record<string, number>[] = await detail(type, groupBy, targetId)
      const figures = ['total_amount', 'total_cost_amount', 'total_profit_amount']
      const sums = figures.map((name) => parts.reduce((all, part) => all + part[name]!, 0))
      expect([type, groupBy, ...sums]).toEqual([type, groupBy, ...figures.map((name) => whole.details[0][name])])
    }
  }
  // 240 of the 270 sold is 88.89%: the share is taken of all sales, even though only water is
  // asked for. The counts stay apart here, 18 + 10 sold and 3 returned.
  expect((await report(owner, 'goods', { targetId: water })).data.details[0]).toMatchObject({
    goods_name: '矿泉水',
    total_rate: 88.89,
    sales_count: 28,
    refund_count: 3,
  })

  const found = async (type: string, keyword: string) =>
    (await report(owner, type, { keyword })).data.details.map(
      (row: Record<string, string>) => row.biz_name ?? row.goods_name,
    )
  // A keyword matches the initials of the pinyin in either case, or a part of the name itself.
  expect([await found('store', 'wlb'), await found('goods', 'KQS'), await found('goods', '水')]).toEqual([
    ['王老板'],
    ['矿泉水'],
    ['矿泉水'],
  ])

  // A figure leads to the orders behind it, also where a colleague entered them.
  const listed = async (filters: object) => {
    const { data } = await call('salesv2/orders/listOrders', { state: [1, 2, 3, 4, 9], ...filters })
    return data.map((order: { orders_total_money: number }) => order.orders_total_money)
  }
  // The owner entered this order, so it is found only through its seller.
  expect(await listed({ memberId: seller, bySeller: true })).toEqual([11_500])
  expect(await listed({ goodsId: water })).toEqual([11_500, 18_000])

  const home = async (person: Person) => {
    const { data } = await person.call('app/dashboard/getHomeStatsDataBySimple', period)
    return [data.sales_total_amount, data.purchase_total_amount]
  }
  // Purchases are 630 + 714 = 1344. Sales are 300, since this figure doesn't take off returns.
  expect(await home(owner)).toEqual([30_000, 134_400])
  // Who sells reads what he has sold, but not what goods are bought for; who doesn't sell reads no 0.
  expect(await home(backend.member(owner, 'sales-orders-create'))).toEqual([0, undefined])
  expect(await home(clerk)).toEqual([undefined, undefined])

  expect((await report(clerk, 'store')).code).toBe('no-permission')
  const reader = backend.member(owner, 'sales-store-report', 'sales-report-all')
  const { data } = await report(reader, 'store')
  expect(data).toMatchObject({ total_amount: 27_000 })
  // Searching the whole text catches a cost or profit field at any depth, not just in the totals.
  expect(JSON.stringify(data)).not.toMatch(/cost|profit/)
  const beginner = backend.member(owner, 'sales-store-report')
  // Without 'sales-report-all' only his own sales count. He has none, so the report is empty
  // rather than refused.
  expect((await report(beginner, 'store')).data).toMatchObject({ total_amount: 0, details: [] })

  // Sales of colleagues, what goods have cost and what was bought are three things to be allowed.
  const figures = async (...codes: PermissionCode[]) => {
    const person = backend.member(owner, 'sales-profit-report', 'sales-purchase-report', ...codes)
    // No row at all becomes an empty object, so that its figures read as undefined.
    const day = async (name: string) =>
      (await person.call(`salesv2/report/${name}`, { ...period, dateType: 'year' })).data[0] ?? {}
    const [profit, purchase] = [await day('getSalesProfitReportData'), await day('getSalesPurchaseReportData')]
    // Cost, returned cost and rate must appear or be missing together with the profit. None of
    // them is 0 in this business, so truthiness is enough to tell.
    expect([profit.sales_total_cost, profit.refund_total_cost, profit.sales_profit_rate].map(Boolean)).toEqual(
      Array(3).fill(!!profit.sales_profit_amount),
    )
    return [
      [profit.sales_total_amount, profit.sales_profit_amount],
      [purchase.sales_total_amount, purchase.purchase_total_amount, purchase.interest_amount],
    ]
  }
  const nothing = undefined
  // Knowing prices doesn't open the documents of colleagues: with none of his own, he gets no row.
  expect(await figures('cost-price', 'bid-price')).toEqual([
    [nothing, nothing],
    [nothing, nothing, nothing],
  ])
  expect(await figures('sales-report-all', 'receipt-orders-create')).toEqual([
    [30_000, nothing],
    [30_000, nothing, nothing],
  ])
  // The interest is sales less purchases, 300 - 1344 = -1044, and goes below zero when more was
  // bought than sold.
  expect(await figures('sales-report-all', 'cost-price', 'bid-price')).toEqual([
    [30_000, 10_950],
    [30_000, 134_400, -104_400],
  ])
})

// Wang buys for 200, pays 60 with 10 let off and returns goods for 50, so he owes 80. Li pays his
// 30 in full. The supplier is still owed 40.
test('arrears, months, receipts and net assets agree with the documents', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [water, biz_id, paid, supplier_id] = [
    await shop.goods('矿泉水'),
    await shop.store('王老板'),
    await shop.store('李老板'),
    await shop.supplier('水厂'),
  ]
  // `actions` is the path that sales, returns and purchases each have for the same two calls.
  // These forms name no warehouse, so the approval is called separately.
  const save = async (actions: string, count: number, party: object) => {
    const data = form([{ goods: water, count, price: 10 }], party)
    const ordersId: string = await call(`${actions}/saveOrders`, { data })
    await call(`${actions}/approvedOrders`, { ordersId })
    return ordersId
  }
  const pay = (party: string, order: string, actual_money: number, discount_money = 0) =>
    payNow(call, 'receipt', {
      ...{ settle_type: 10, biz_id: party, orders_list: [{ orders_id: order }], actual_money, discount_money },
    })
  const receipt = await pay(biz_id, await save('salesv2/orders', 20, { store_id: biz_id }), 6000, 1000)
  await save('salesv2/refund', 5, { store_id: biz_id })
  await pay(paid, await save('salesv2/orders', 3, { store_id: paid }), 3000)
  await save('purchasev2/orders', 4, { supplier_id })

  // 200 - 50 = 150, less 60 paid and 10 let off, leaves 80. Two documents are open, the order in
  // part and the return as a whole.
  const owed = { total_amount: 15_000, net_settled_discount: 1000, net_unsettle_amount: 8000, net_unsettle_count: 2 }
  const all = await call('finance/settle/listBizSettleStatsData', { bizType: 1, ...period })
  expect(all).toMatchObject([
    { biz_name: '王老板', ...owed },
    { biz_name: '李老板', unsettle_amount: 0 },
  ])
  // The totals still include Li's settled 30 although `filterZero` is set: 150 + 30 = 180, from
  // three documents.
  expect(await call('finance/settle/getBizSettleStatsData', { bizType: 1, filterZero: true, ...period })).toEqual({
    total_amount: 18_000,
    total_count: 3,
    settled_amount: 9000,
    settled_discount: 1000,
    unsettle_amount: 8000,
  })
  expect(await call('salesv2/report/listSalesDateData', { storeId: biz_id, ...period })).toMatchObject([
    { total_amount: 15_000, net_settled_amount: 6000, net_settled_discount: 1000, net_unsettle_amount: 8000 },
  ])
  // 90 in the account, plus 80 owed by customers, less 40 owed to the supplier. Goods in stock are
  // not part of it.
  expect(await call('finance/report/getTotalStatsData', period)).toEqual({
    net_assets_amount: 9000 + 8000 - 4000,
    accounts_receivable_amount: 8000,
    accounts_payable_amount: 4000,
  })
  expect(await call('finance/report/getRecPayStatsData', period)).toMatchObject({
    receipt_amount: 9000,
    receipt_datas: [{ settle_type: 10, actual_amount: 9000 }],
    payment_amount: 0,
  })
  const query = { bizId: biz_id, bizType: 1, dateType: 'month', ...period }
  // Only Wang's 60 is left of the 90 received, because the query names him.
  expect(await call('finance/report/listDateSettleGroupData', query)).toMatchObject([{ receipt_amount: 6000 }])
  // `settle_money` is what was really paid on the order, without the 10 let off.
  const settled = await call('finance/settle/listOrders', { ordersIds: [receipt] })
  expect(settled).toMatchObject({ total: 1, data: [{ actual_money: 6000, orders_list: [{ settle_money: 6000 }] }] })

  // What was paid ahead is no gain and no loss.
  for (const [kind, ids, actual_money] of [
    ['receipt', { settle_type: 30, biz_id }, 1000],
    ['payment', { settle_type: 40, biz_type: 2, biz_id: supplier_id }, 700],
  ] as const) {
    await payNow(call, kind, { ...ids, actual_money })
    // The receipt adds 10 to the account and takes 10 off as unused advance. The payment then
    // takes out 7 and adds 7 back the same way, so the sum stays at 130 both times.
    expect((await call('finance/report/getTotalStatsData', period)).net_assets_amount).toBe(13_000)
  }
  const one = { bizType: 1, bizId: biz_id, ...period }
  // An advance is shown beside the debt and doesn't reduce it until it is used.
  expect(await call('finance/settle/listBizSettleStatsData', one)).toMatchObject([{ ...owed, advance_amount: 1000 }])

  const cashier = backend.member(owner, 'settle-store-stats')
  const ask = (bizType: number) => cashier.call('finance/settle/listBizSettleStatsData', { bizType, ...period })
  // The permission covers customers, type 1, and not suppliers, type 2, though both go through the
  // same action.
  expect([(await ask(1)).code, (await ask(2)).code]).toEqual([0, 'no-permission'])
})
