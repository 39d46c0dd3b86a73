/*
 * Tries a list of deeds with a member of each ready-made role and compares who succeeded with a
 * table. openShop prepares one shop that all deeds share, together with helpers that make fresh
 * documents. Each deed first lets the owner or a colleague prepare what it needs and then makes
 * the decisive call as the person under test. The test turns the answers into a string of marks,
 * one for each role.
 */
import { expect, test } from 'vitest'
import { RolePresets } from '../../src/common/permissions.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

/**
 * The order fixes what the marks in may mean: '·✓··' is a deed that only purchase may do.
 */
const ROLES = ['sales', 'purchase', 'warehouse', 'finance'] as const
type Answer = Awaited<ReturnType<Person['call']>>

/** A shop with goods in stock, and a colleague whose documents lie around. */
async function openShop() {
  const backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: warehouseId }] = await shop.warehouses()
  const [water, store_id, supplier_id] = [await shop.goods('水'), await shop.store('王'), await shop.supplier('厂')]
  const bottle = [{ goods: water, count: 1, price: 10 }]
  const buy = (more = {}) => ({ data: form(bottle, { supplier_id }, more) })
  const sell = () => ({ data: form(bottle, { store_id }) })
  // The owner buys 99 bottles into the warehouse first, as handing goods out needs stock and each
  // sale takes one.
  await call('purchasev2/orders/saveOrders', {
    data: form([{ goods: water, count: 99, price: 6 }], { supplier_id }, { targetWarehouseId: warehouseId }),
  })
  const colleague = backend.member(owner, 'sales-orders-create', 'purchase-orders-create')
  const work = shopOf(colleague).call
  // The colleague enters the order and the owner approves it, so the person under test has no part
  // in it and needs no rights for the preparation.
  const order = async (kind: 'salesv2' | 'purchasev2', approved: boolean): Promise<string> => {
    const ordersId = await work(`${kind}/orders/saveOrders`, kind === 'salesv2' ? sell() : buy())
    if (approved) await call(`${kind}/orders/approvedOrders`, { ordersId })
    return ordersId
  }
  let number = 0
  // Payments and receipts share the counter, so no number comes twice: a first payment ends in
  // 000001, a receipt after it in 000002.
  const money = (prefix: string, settle_type: number, biz_type: number, biz_id: string, orders_id: string) => ({
    data: {
      orders_no: `${prefix}20270101${String(++number).padStart(6, '0')}`,
      orders_date: Date.now(),
      ...{ settle_type, biz_type, biz_id, account_id: '12' },
      orders_list: [{ orders_id }],
      actual_money: 1000,
    },
  })
  // A new approved order stands behind every payment, so one person's success leaves nothing
  // settled in the way of the next.
  const payment = async () => money('FKD', 20, 2, supplier_id, await order('purchasev2', true))
  const receipt = async () => money('SKD', 10, 1, store_id, await order('salesv2', true))
  return { backend, owner, colleague, call, warehouseId, water, order, buy, sell, payment, receipt }
}
type Shop = Awaited<ReturnType<typeof openShop>>

interface Deed {
  /** Who may, in the order of the roles. */
  may: string
  do(shop: Shop, call: Person['call']): Promise<Answer>
  /** What he gets to see, where the call itself is open to more people. */
  sees?(data: any, shop: Shop): boolean
}

/** Who may do what with a ready-made role: salesman, buyer, storekeeper, bookkeeper. */
const deeds: Record<string, Deed> = {
  'sells goods': { may: '✓···', do: (shop, call) => call('salesv2/orders/saveOrders', shop.sell()) },
  "approves a colleague's order": {
    may: '····',
    // The order stays unapproved, or there would be nothing left to approve.
    do: async (shop, call) => call('salesv2/orders/approvedOrders', { ordersId: await shop.order('salesv2', false) }),
  },
  "finds a colleague's order": {
    may: '··✓✓',
    async do(shop, call) {
      await shop.order('salesv2', false)
      return call('salesv2/orders/listOrders')
    },
    // The list may answer without a refusal and still leave out the colleague's order; that counts
    // as '·'.
    sees: ({ data }, { colleague }) => data.some((order: any) => order.create_uid === colleague.account),
  },
  'sees a purchase price': {
    may: '····',
    do: (shop, call) => call('goodsv2/index/getGoods', { goodsId: shop.water }),
    // The presence of the key decides, whatever the price is.
    sees: (goods) => 'bid_price' in goods,
  },
  'hands sold goods out': {
    may: '··✓·',
    do: async (shop, call) =>
      call('salesv2/orders/applyStockOrders', {
        ordersId: await shop.order('salesv2', true),
        warehouseId: shop.warehouseId,
      }),
  },
  'orders from a supplier': { may: '·✓··', do: (shop, call) => call('purchasev2/orders/saveOrders', shop.buy()) },
  'receives goods': {
    may: '··✓·',
    do: async (shop, call) =>
      call('purchasev2/orders/applyStockOrders', {
        ordersId: await shop.order('purchasev2', true),
        warehouseId: shop.warehouseId,
      }),
  },
  'enters a payment': {
    may: '···✓',
    do: async (shop, call) => call('finance/payment/createOrders', await shop.payment()),
  },
  'books a payment': {
    may: '····',
    async do(shop, call) {
      // The owner creates the payment, so only the right to book it is tested, and not the right
      // to enter it.
      const ordersId = await shop.call('finance/payment/createOrders', await shop.payment())
      return call('finance/payment/approvedOrders', { ordersId })
    },
  },
  'takes money from a customer': {
    may: '···✓',
    do: async (shop, call) => call('finance/receipt/createOrders', await shop.receipt()),
  },
  'adds a customer': { may: '✓···', do: (_, call) => call('storev2/index/saveStore', { data: { name: '李' } }) },
  'adds a supplier': { may: '·✓··', do: (_, call) => call('supplierv2/index/saveSupplier', { data: { name: '李' } }) },
  'invites somebody': {
    may: '····',
    do: (_, call) => call('commonv2/scene/createSceneQrCode', { scene: 'mbjoin', data: { multiple: false } }),
  },
}

test('the ready-made roles: who may do what', async () => {
  const shop = await openShop()
  // The backend is disposed of at the end of the test, even when an expectation fails.
  using backend = shop.backend
  // These four members are made once, in the order of ROLES, and go through all deeds with the
  // rights of their preset.
  const staff = ROLES.map((role) => backend.member(shop.owner, ...RolePresets[role].codes))
  const found: Record<string, string> = {}
  for (const [name, deed] of Object.entries(deeds)) {
    found[name] = ''
    // One after the other, since each turn appends its mark at the place of its role and all work
    // on the same shop.
    for (const person of staff) {
      const { code, message, data } = await deed.do(shop, person.call)
      // Any other refusal would pass for a missing right.
      expect([0, 'no-permission'], `${name}: ${message}`).toContain(code)
      // sees is asked only after code 0, so it need not cope with the data of a refusal. Without
      // sees, success alone earns the tick.
      found[name] += code === 0 && (deed.sees?.(data, shop) ?? true) ? '✓' : '·'
    }
  }
  // Comparing the whole table at the end shows every deed that differs in one run. A changed
  // preset shows up here as a changed mark.
  expect(found).toEqual(Object.fromEntries(Object.entries(deeds).map(([name, { may }]) => [name, may])))
})
