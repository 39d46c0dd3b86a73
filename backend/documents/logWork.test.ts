import { expect, test } from 'vitest'
import { RolePresets } from '../../src/common/permissions.ts'
import { constant } from '../shared.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

const DAY = 86_400_000
const now = Date.now()
const periods = [1, 50].map((days) => ({ startDay: now - days * DAY, endDay: now + DAY }))

/** What a tap on a figure opens, as the phone asks for it. */
const LISTS: Record<string, [action: string, filter: object]> = {
  visit: ['storev2/bizLog/listBizLog', { logType: 'visit' }],
  sales: ['salesv2/orders/listOrders', { state: [1, 2, 3, 4, 9], viewMode: 'settle' }],
  'sales-refund': ['salesv2/refund/listOrders', { state: [1, 2, 3, 4, 9], viewMode: 'settle' }],
  receipt: ['finance/receipt/listOrders', { state: [1], bizType: 1, viewMode: 'settle' }],
  payment: ['finance/payment/listOrders', { state: [1], bizType: 1, viewMode: 'settle' }],
}

/** Two who sell, to a walk-in customer and to a deleted one too; drafts, voided documents and money of suppliers. */
async function busyShop(backend: ReturnType<typeof testBackend>) {
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const clerk = backend.member(
    owner,
    'sales-stats',
    'sales-orders-query',
    'sales-orders-create',
    'sales-orders-approve',
  )
  const water = await shop.goods('矿泉水')
  const [wang, li, gone] = [await shop.store('王老板'), await shop.store('李老板'), await shop.store('旧客户')]

  const trade = async (person: Person, actions: string, store_id: string, more: object = {}): Promise<string> => {
    const his = shopOf(person)
    const data = form([{ goods: water, count: 2, price: 10 }], { store_id }, more)
    const ordersId = await his.call(`${actions}/saveOrders`, { data })
    await his.call(`${actions}/approvedOrders`, { ordersId })
    return ordersId
  }
  const sell = (person: Person, store: string, more?: object) => trade(person, 'salesv2/orders', store, more)
  await sell(owner, wang, { orders_discount_money: 300, orders_total_money: 1700 })
  await sell(owner, gone)
  await sell(owner, wang, { orders_date: now - 40 * DAY })
  await sell(owner, constant.WALK_IN_STORE_ID)
  await sell(clerk, li)
  await sell(clerk, constant.WALK_IN_STORE_ID)
  await trade(owner, 'salesv2/refund', li)
  await call('salesv2/orders/deleteOrders', { ordersId: await sell(owner, li) })
  await call('salesv2/orders/saveOrders', { data: form([{ goods: water, count: 1, price: 10 }], { store_id: li }) })

  const pay = async (kind: string, settle_type: number, biz_type: number, biz_id: string, approves = true) => {
    const money = { orders_date: now, account_id: '12', orders_list: [], actual_money: 500 }
    const data = { ...money, orders_no: 'SKD20270101120000', settle_type, biz_type, biz_id }
    const ordersId = await call(`finance/${kind}/createOrders`, { data })
    if (approves) await call(`finance/${kind}/approvedOrders`, { ordersId })
  }
  await pay('receipt', 30, 1, wang)
  await pay('receipt', 30, 1, wang, false)
  await pay('payment', 40, 2, await shop.supplier('水厂'))

  for (const store_id of [wang, wang, li, gone]) {
    await call('storev2/bizLog/saveBizLogByVisit', { data: { store_id, log_date: now, content: '送样品' } })
  }
  await call('storev2/index/deleteStore', { storeId: gone })
  return { owner, clerk, call }
}

test('every figure of a member is the length of the list behind it, and their sum that of his log', async () => {
  using backend = testBackend()
  const { owner, call } = await busyShop(backend)
  for (const period of periods) {
    const works = await call('visits/report/listMemberWorks', period)
    expect(works.map(({ name }: { name: string }) => name)).toEqual(['老板', '店员'])
    for (const { _id: memberId, work_count } of works) {
      const details = await call('visits/report/getMemberWorkDetails', { ...period, memberId })
      const counts = Object.fromEntries(details.map(({ type, work_count }: any) => [type, work_count]))
      for (const [type, [action, filter]] of Object.entries(LISTS)) {
        const { data, total } = await call(action, { ...filter, ...period, memberId })
        expect([type, counts[type] ?? 0, data.length]).toEqual([type, total, total])
      }
      const log = await call('storev2/bizLog/listBizLog', { ...period, memberId })
      expect([work_count, log.data.length]).toEqual([log.total, log.total])
    }
  }
  const [{ store_count }] = await call('visits/report/listMemberWorks', periods[0])
  expect(store_count).toBe(3)
  const details = await call('visits/report/getMemberWorkDetails', { ...periods[0], memberId: '' })
  expect([details, (await owner.call('visits/report/getMemberWorkDetails')).data]).toEqual([[], []])
})

test('sales are counted as the reader finds them in the list behind; what he may not know is no 0', async () => {
  using backend = testBackend()
  const { owner, clerk } = await busyShop(backend)
  const bookkeeper = backend.member(owner, ...RolePresets.finance.codes)
  const counts = async (person: Person) => {
    const reply = await person.call('visits/report/listMemberSales', periods[1])
    for (const { _id: memberId, sales_count } of reply.data) {
      if (sales_count === undefined) continue
      const list = await person.call(LISTS.sales![0], { ...LISTS.sales![1], ...periods[1], memberId })
      expect(list.data.total).toBe(sales_count)
    }
    return reply.data.map(({ sales_count }: any) => sales_count)
  }
  expect(await counts(owner)).toEqual([4, 2, 0])
  expect(await counts(bookkeeper)).toEqual([4, 2, 0])
  expect(await counts(clerk)).toEqual([2, undefined, undefined])
  expect((await clerk.call('visits/report/listMemberWorks', periods[1])).code).toBe('no-permission')
})

test('the overview of a period, with all customers and with one', async () => {
  using backend = testBackend()
  const { call } = await busyShop(backend)
  expect(await call('visits/report/getWorkReportData', { ...periods[0], dateType: 'day' })).toEqual({
    sales_net_amount: 7700,
    sales_total_amount: 9700,
    sales_total_count: 5,
    sales_discount_amount: 300,
    refund_total_amount: 2000,
    refund_total_count: 1,
    store_total_count: 2,
    store_add_count: 2,
    store_visit_count: 2,
    store_sales_count: 3,
  })
  const [{ _id: storeId }] = (await call('storev2/index/listStore', { keyword: '王' })).data
  const month = { startDay: now - 50 * DAY, endDay: now - 30 * DAY, storeId }
  expect(await call('visits/report/getWorkReportData', month)).toMatchObject({
    sales_total_count: 1,
    store_total_count: 1,
    store_add_count: 0,
    store_visit_count: 0,
    store_sales_count: 1,
  })
})
