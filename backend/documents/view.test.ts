import { beforeAll, expect, test } from 'vitest'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

/** Documents as paper and pictures show them to the other side. */
const backend = testBackend()
let owner: Person
let shop: ReturnType<typeof shopOf>
const party = { store_id: '', supplier_id: '' }
const DAY = Date.UTC(2027, 0, 2)

beforeAll(async () => {
  owner = await backend.owner()
  shop = shopOf(owner)
  Object.assign(party, { store_id: await shop.store('老何'), supplier_id: await shop.supplier('粮油站') })
})
const view = (area: string, ordersId: string) => shop.call(`${area}/getOrdersView`, { ordersId, vtype: 'build' })

test('a sale shows what its customer may know, how it was paid, and a code that leads to its page', async () => {
  const goods = await shop.goods('大米')
  await shop.call('system/setting/saveThemeData', { name: 'salesOrdersPrint', data: { title: '送货单' } })
  const data = form([{ goods, count: 2, price: 50 }], party, { create_remark: '老赖' })
  const ordersId = await shop.call('salesv2/orders/saveOrders', { data })
  await shop.call('salesv2/orders/approvedOrders', { ordersId })
  const receipt = await shop.call('finance/receipt/createOrders', {
    data: {
      ...{ orders_no: 'SKD20270102120000', orders_date: DAY, settle_type: 10, biz_type: 1, biz_id: party.store_id },
      ...{ actual_money: 4000, account_id: '11', orders_list: [{ orders_id: ordersId }] },
    },
  })
  await shop.call('finance/receipt/approvedOrders', { ordersId: receipt })

  const paper = await view('salesv2/orders', ordersId)
  expect(paper).toMatchObject({
    bizInfo: { name: '老何' },
    printSet: { title: '送货单' },
    paintSet: { template: 'default', showWxQrcode: true },
    orders: { orders_total_money: 10_000, settle_money: 4000, settle_type: 10, goods_total_count: 2 },
  })
  expect(paper.orders.settle_type_text).not.toBe('')
  expect(paper.orders.orders_qrcode).toMatch(/^data:image/)
  expect(JSON.stringify(paper)).not.toMatch(/老赖|cost|profit|bid_price/)

  // What he owed before he paid, and what is left.
  expect(await view('finance/receipt', receipt)).toMatchObject({
    bizInfo: { name: '老何' },
    orders: { actual_money: 4000, prev_unsettle_money: 10_000, total_unsettle_money: 6000, approved_name: '老板' },
  })
  await expect(view('finance/payment', receipt)).rejects.toThrow('不存在')
})

test('an entry of the daily books is printed as a receipt or a payment, and a purchase without money where it is hidden', async () => {
  const entry = { orders_date: DAY, settle_type: 50, subject_id: '201', actual_money: 900, account_id: '10' }
  const ordersId = await shop.call('finance/dailyacc/createOrders', { data: { ...entry, vouchers: [], remark: '' } })
  const paid = await view('finance/payment', ordersId)
  expect(paid.orders).toMatchObject({ actual_money: 900, subject_name: '房租水电' })
  expect(paid).not.toHaveProperty('printSet')
  await expect(view('finance/receipt', ordersId)).rejects.toThrow('不存在')

  const bought = await shop.call('purchasev2/orders/saveOrders', {
    data: form([{ goods: await shop.goods('面粉'), count: 1, price: 30 }], party),
  })
  expect((await view('purchasev2/orders', bought)).orders).toMatchObject({
    orders_total_money: 3000,
    orders_qrcode: '',
  })
  const keeper = backend.member(owner, 'purchase-orders-query', 'purchase-orders-intostock')
  const { data } = await keeper.call('purchasev2/orders/getOrdersView', { ordersId: bought })
  expect(JSON.stringify(data.orders)).not.toMatch(/3000|:30\b/)
})

test('a document tells what is owed up to and including it, also before it is approved', async () => {
  const goods = await shop.goods('食盐')
  const parties = { store_id: await shop.store('老秦'), supplier_id: await shop.supplier('盐业') }
  for (const [area, approved, price, before, owed] of [
    ['salesv2/orders', true, 40, 0, 4000],
    ['salesv2/orders', false, 10, 4000, 5000],
    ['salesv2/refund', false, 15, 4000, 2500],
    ['purchasev2/orders', true, 30, 0, 3000],
    ['purchasev2/orders', false, 20, 3000, 5000],
    ['purchasev2/refund', false, 5, 3000, 2500],
  ] as const) {
    const data = form([{ goods, count: 1, price }], parties)
    const ordersId = await shop.call(`${area}/saveOrders`, { data })
    const owes = { area, prev_unsettle_money: before, total_unsettle_money: owed }
    expect({ area, ...(await view(area, ordersId)).orders }).toMatchObject(owes)
    if (!approved) continue
    await shop.call(`${area}/approvedOrders`, { ordersId })
    expect({ area, ...(await view(area, ordersId)).orders }).toMatchObject(owes)
  }
})
