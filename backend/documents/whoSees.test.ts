/*
 * Sets members with different rights before the same documents and customers and checks how much
 * each is told. The owner makes the data through call, which hands back the bare result; the
 * members' own calls return code and data, so a refusal can be looked at instead of thrown.
 * Backend, owner and the four role members are shared by all tests, so each test makes parties of
 * its own and asks for those, apart from the shared walk-in customer.
 */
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
/**
 * Mapping a tuple gives an array of open length; the cast restores the four places, so that each
 * name is a Person and not possibly undefined.
 */
const [salesman, storekeeper, buyer, bookkeeper] = (['sales', 'warehouse', 'purchase', 'finance'] as const).map(
  (role) => member(...RolePresets[role].codes),
) as [Person, Person, Person, Person]

async function trade(kind: 'salesv2/orders' | 'salesv2/refund' | 'purchasev2/orders', party: object): Promise<string> {
  const ordersId = await call(`${kind}/saveOrders`, { data: form([{ goods: '', count: 1, price: 30 }], party) })
  await call(`${kind}/approvedOrders`, { ordersId })
  return ordersId
}
/**
 * Completes the last digits of orders_no in pay, which keeps the numbers apart across tests.
 */
let number = 0
/** One document of money for several orders. */
async function pay(kind: 'receipt' | 'payment', biz_id: string, ids: string[], each = 3000): Promise<void> {
  // The last number is the side, as seenMoney counts them: 1 for a customer, 2 for a supplier. The
  // default of 3000 for each order is the 30.00 that trade sells or buys, so two orders are paid
  // in full with 6000.
  const [prefix, settle_type, biz_type] = kind === 'receipt' ? ['SKD', 10, 1] : ['FKD', 20, 2]
  const data = {
    ...{ orders_no: `${prefix}2027010212000${number++}`, orders_date: Date.now(), account_id: '10' },
    ...{ settle_type, biz_type, biz_id, actual_money: each * ids.length },
    orders_list: ids.map((orders_id) => ({ orders_id })),
  }
  const ordersId = await call(`finance/${kind}/createOrders`, { data })
  await call(`finance/${kind}/approvedOrders`, { ordersId })
}

test('what has settled a document is told to those who may see its money', async () => {
  const supplier_id = await shop.supplier('丰收饮料厂')
  const store_id = await shop.store('惠民超市')
  const bought = [await trade('purchasev2/orders', { supplier_id }), await trade('purchasev2/orders', { supplier_id })]
  const sold = [await trade('salesv2/orders', { store_id }), await trade('salesv2/orders', { store_id })]
  await pay('payment', supplier_id, bought)
  await pay('receipt', store_id, sold)
  const settled = async ({ call: ask }: Person, kind: string, [ordersId]: string[]) => {
    // The owner fetches the ids, so that somebody who is not told them still asks for the
    // settlement directly. Hiding them in the document would not be enough if the list gave them
    // away. One document of money settles both orders, so whoever may see it gets [1, 1].
    const ids = (await call(`${kind}/getOrders`, { ordersId })).settle_orders_ids
    const { settle_orders_ids: offered = [] } = (await ask(`${kind}/getOrders`, { ordersId })).data ?? {}
    return [offered.length, (await ask('finance/settle/listOrders', { ordersIds: ids })).data.total]
  }
  expect(await settled(storekeeper, 'purchasev2/orders', bought)).toEqual([0, 0])
  expect(await settled(salesman, 'purchasev2/orders', bought)).toEqual([0, 0])
  expect(await settled(buyer, 'purchasev2/orders', bought)).toEqual([1, 1])
  expect(await settled(salesman, 'salesv2/orders', sold)).toEqual([0, 0])
  expect(await settled(bookkeeper, 'salesv2/orders', sold)).toEqual([1, 1])
  expect(await settled(storekeeper, 'salesv2/orders', sold)).toEqual([1, 1])
})

test('a form of money tells what is open with a supplier, and nothing of what the goods cost', async () => {
  const supplier_id = await shop.supplier('东海水产')
  // 7 × 12.34 makes 86.38, so 8638 is the sum that may be told and 1234 the price that may not.
  const data = form([{ goods: '', count: 7, price: 12.34 }], { supplier_id })
  const sums = async (person: Person, kind: string, ordersId: string) => {
    // The same document is read in three ways: by itself, as paper, and in the list of what can be
    // settled.
    const read = [
      (await person.call(`${kind}/getOrders`, { ordersId })).data,
      (await person.call(`${kind}/getOrdersView`, { ordersId })).data.orders,
      (await person.call(`${kind}/listOrders`, { bizId: supplier_id, viewMode: 'settle' })).data.data[0],
    ]
    expect(JSON.stringify(read)).not.toMatch(/price|1234/)
    // The amount stands under either name, depending on the reading. An expected undefined means
    // that the document came without its money: a missing entry would make the destructuring
    // throw.
    return read.map(({ orders_total_money, unsettle_money }) => orders_total_money ?? unsettle_money)
  }
  const cashier = member('receipt-orders-create')
  const clerk = member('chargeoff-orders-create')
  const [bought, back] = ['purchasev2/orders', 'purchasev2/refund']
  const ids: string[] = []
  for (const kind of [bought, back]) {
    const ordersId = await call(`${kind}/saveOrders`, { data })
    await call(`${kind}/approvedOrders`, { ordersId })
    ids.push(ordersId)
  }
  // Suppliers give money back for returns alone.
  expect(await sums(cashier, bought!, ids[0]!)).toEqual([undefined, undefined, undefined])
  expect(await sums(cashier, back!, ids[1]!)).toEqual([8638, 8638, 8638])
  // A charge-off can take up both sides, so this right shows the sum of the purchase as well as
  // that of the return.
  expect(await sums(clerk, bought!, ids[0]!)).toEqual([8638, 8638, 8638])
  expect(await sums(clerk, back!, ids[1]!)).toEqual([8638, 8638, 8638])
  // What is paid is offered no more.
  await pay('payment', supplier_id, [ids[0]!], 8638)
  // The purchase was paid with 8638 instead of the default 3000, which would have left 5638 open
  // and the sum still on offer.
  expect(await sums(clerk, bought!, ids[0]!)).toEqual([undefined, undefined, undefined])
})

test("a colleague's customer stays his; what was sold over the counter can be taken back by all", async () => {
  const store_id = await shop.store('西塘小炒')
  const walkIn = constant.WALK_IN_STORE_ID
  for (const party of [store_id, walkIn]) {
    const sold = await trade('salesv2/orders', { store_id: party })
    await trade('salesv2/refund', { store_id: party })
    await pay('receipt', party, [sold])
  }
  // A total of 0 says that the list may be asked but holds nothing for this person; undefined says
  // that the call gave no data at all.
  const seen = async (person: Person, bizId: string) => {
    const lists = ['salesv2/orders', 'salesv2/refund', 'finance/receipt'].map((list) =>
      person.call(`${list}/listOrders`, { bizId, viewMode: 'settle' }),
    )
    return (await Promise.all(lists)).map(({ data }) => data?.total)
  }
  const cashier = member(...RolePresets.sales.codes, 'receipt-orders-create', 'receipt-orders-query')
  // He may use all three lists, yet the customer is neither made nor looked after by him, and so
  // falls outside what knownStores lets through. The walk-in customer passes that same condition
  // by its id.
  expect(await seen(cashier, store_id)).toEqual([0, 0, 0])
  expect(await seen(cashier, walkIn)).toEqual([1, 1, 1])
  // Without a right on receipts the third list gives nothing, even for the walk-in customer.
  expect(await seen(salesman, walkIn)).toEqual([1, 1, undefined])
  expect(await seen(bookkeeper, store_id)).toEqual([1, 1, 1])
  // Who only reads sales has nothing to settle.
  expect(await seen(member('sales-orders-query', 'query-store-all'), store_id)).toEqual([0, undefined, undefined])
})

test("the creator's customer is everybody's until somebody looks after him; others read no remark of his", async () => {
  const whole = { remark: '信用差，别赊', max_debt_amount: 50_000 }
  const store_id = await call('storev2/index/saveStore', {
    data: { name: '周记', ...whole },
  })
  const read = async ({ call: ask }: Person) => (await ask('storev2/index/getStore', { storeId: store_id })).data
  const save = async ({ call: ask }: Person) =>
    (await ask('storev2/index/saveStore', { storeId: store_id, data: { name: '周记', ...whole } })).code
  // The name stays readable; the remark and the debt limit come back emptied, not refused.
  const nothing = { name: '周记', remark: '', max_debt_amount: '' }
  // Has to be read before the customer gets an owner below: what the company's creator made is
  // common only as long as nobody looks after it.
  expect(await read(salesman)).toMatchObject({ ...whole, is_common: true })
  expect(await read(storekeeper)).toMatchObject(nothing)
  expect(await save(salesman)).toBe(0)

  const colleague = member('store-edit')
  // The owner column holds a member's id, not his account, so the id is looked up first.
  backend.db.run('update store set owner = (select id from member where account = :account) where id = :store_id', {
    account: colleague.account,
    store_id,
  })
  // The same salesman who could read and save a moment ago now gets the emptied fields, and his
  // save is refused, while the colleague gains both.
  expect(await read(salesman)).toMatchObject({ ...nothing, is_common: false })
  expect(await save(salesman)).toBe('no-permission')
  expect(await read(colleague)).toMatchObject(whole)
  expect(await save(colleague)).toBe(0)
})
