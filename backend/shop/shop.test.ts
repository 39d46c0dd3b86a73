/*
 * Drives the shop and the trader's side of it end to end, through a test backend with a real
 * database behind it. A test opens its own shop with `openedShop`, plays strangers and buyers
 * through `call` and the trader through `trader` or `owner`, and judges by the replies. Forms come
 * from the builders `line` and `ordersForm`, which describe a valid order, so that a test
 * overrides just the field it is about. Where no action is used for a change, such as a proved
 * number or an older order, the database is written directly. The shops share nothing but the
 * counter behind the order numbers.
 */
import { expect, test } from 'vitest'
import { shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

const picture = '/file/cloud-file/x/ziruzu/1.png'
const shopForm = {
  name: '宏达订货店',
  telephone: '13800000001',
  imgs: [picture],
  address: '文三路100号一楼',
  biz_times: [{ weeks: [], times: ['08:00', '22:00'] }],
  biz_type: 11,
  biz_imgs: [picture],
}

/** A trader with an open shop, and how people stand in it. */
async function openedShop(settings: object = { openShops: true }) {
  const backend = testBackend({}, settings)
  const owner = await backend.owner()
  // Without a person the token is empty, which makes the caller a stranger. The default of `spsId`
  // is evaluated at the time of the call, so it finds the `shop` declared further down and
  // whatever id that holds by then.
  const call = async (person: Partial<Person> | undefined, action: string, data: unknown = {}, spsId = shop.id) => {
    const envelope = { action, data, companyId: person?.company, spsId }
    return (await backend.call({ name: 'ziruzu', envelope, token: person?.token ?? '', requestId: '' })).body
  }
  // Filled in later instead of being replaced: `call` and the tests hold this same object. The
  // shop is saved while the id is still empty, and calls made after the listing below carry the
  // real one.
  const shop = { id: '' }
  expect(await call(owner, 'shop/saveShop', shopForm)).toMatchObject({ code: 0 })
  const { data } = await call(owner, 'shop/listShop', { scope: 'manage' })
  shop.id = data[0]._id
  // Replaces the whole config instead of merging into it, so a second call drops what the first
  // one set. Without the inner `json()` the changes would be stored as a string, not as an object.
  // There is no condition, so it applies to whatever shops the test's database holds.
  const config = (changes: object) =>
    backend.db.run(`update shop set data = json_set(data, '$.config', json(:changes))`, {
      changes: JSON.stringify(changes),
    })
  return {
    backend,
    owner,
    trader: shopOf(owner),
    shop,
    call,
    config,
    // Lets a test write `using opened`, which closes the backend when the test ends, also when an
    // expectation has thrown.
    [Symbol.dispose]: () => backend[Symbol.dispose](),
  }
}

type Opened = Awaited<ReturnType<typeof openedShop>>

/**
 * One piece at a price in cents: 1000 is 10.00 yuan. `more` comes last and so wins over the
 * defaults. No `unit_scale` is sent unless a test adds it.
 */
const line = (goods_id: string, goods_price: number, more: object = {}) => ({
  goods_id,
  goods_name: '可乐',
  goods_unit: '瓶',
  goods_spec: '',
  goods_cnt: 1,
  goods_price,
  ...more,
})
/**
 * Counts through the whole file, so two forms never share a number. To repeat an order a test has
 * to send the same form again, since `placeOrder` recognises a repeat by buyer and number.
 */
let number = 0
/**
 * A pick-up order that passes the checks as it stands. The number is YDD and 17 digits, as the
 * schema demands. The total follows from the lines: 1.5 × 1000 + 1 × 12000 gives 13500; a test
 * that wants a wrong total passes its own in `more`.
 */
const ordersForm = (orders_goods: { goods_cnt: number; goods_price: number }[], more: object = {}) => ({
  orders_no: `YDD${String(++number).padStart(17, '0')}`,
  orders_date: Date.now(),
  deliver_type: 'takeself',
  store: { name: '散客', contact: '13900000002' },
  telephone: '13900000002',
  orders_goods,
  orders_remark: '放门口',
  orders_total_money: orders_goods.reduce((sum, line) => sum + line.goods_cnt * line.goods_price, 0),
  ...more,
})
/** The price of one spec. */
const sku = (name: string, price = '5') => ({
  unit: '瓶',
  scale: 1,
  name,
  skus: [name],
  price,
  market_price: '',
  bid_price: '',
  min_price: '',
})
/**
 * The empty `address` is enough for an order, because `partyOf` asks for either `locaname` or
 * `address`.
 */
const home = {
  name: '王芳',
  gender: '2',
  telephone: '13900000003',
  location: [120.1, 30.2],
  locaname: '文一路',
  address: '',
}

test('a stranger sees the goods of the shop alone, and never what they cost', async () => {
  using opened = await openedShop()
  const { trader, backend, call, config } = opened
  const id = await trader.goods('可乐')
  const foreign = await shopOf(await backend.owner()).goods('别家的')
  const { data } = await call(undefined, 'goods/listGoods', { showStock: true })
  expect(data).toMatchObject([{ _id: id, goods_id: id, name: '可乐', price: 1000, unit: '瓶' }])
  const { data: hot } = await call(undefined, 'goods/listGoods', { hot: true })
  const { data: one } = await call(undefined, 'goods/getGoods', { goodsId: id })
  // The other trader's goods is asked for by its id as well, and is left out of the answer without
  // an error.
  const { data: cart } = await call(undefined, 'goods/listGoods', { ids: [id, foreign] })
  expect(cart).toHaveLength(1)
  // The four ways to reach a goods are checked as raw text, so a cost that slipped into a nested
  // price row would be found too.
  for (const goods of [data[0], hot[0], one, cart[0]])
    expect(JSON.stringify(goods)).not.toMatch(/bid_price|min_price|cost|600/)
  // Stock stays hidden until the shop's config enables it. Then goods without any stock rows count
  // as 0, not as unknown, since `readShopGoods` falls back to 0 for ids that the sum does not
  // return.
  expect(one.stock_num).toBeUndefined()
  config({ enableStock: true })
  expect((await call(undefined, 'goods/getGoods', { goodsId: id })).data.stock_num).toBe(0)
})

test('one price for all specs is sent for every combination', async () => {
  using opened = await openedShop()
  const { trader, call } = opened
  const specs = [
    { name: '颜色', values: ['红', '蓝'] },
    { name: '尺码', values: ['S', 'M'] },
  ]
  await trader.goods('衬衫', { spec_list: specs })
  const { data } = await call(undefined, 'goods/listGoods')
  // Two units with one nameless price row apiece, times four combinations, make eight rows. They
  // keep the order of the units first and of the combinations within them; a box costs 12 × 1000 =
  // 12000.
  expect(data[0].sku_datas.map(({ name, unit, price }: any) => `${name} ${unit} ${price}`)).toEqual(
    [
      ['瓶', 1000],
      ['箱', 12000],
    ].flatMap(([unit, price]) => ['红/S', '红/M', '蓝/S', '蓝/M'].map((name) => `${name} ${unit} ${price}`)),
  )
})

test('a goods opens on specs that it still has', async () => {
  using opened = await openedShop()
  const { trader, call } = opened
  // Red still has a price row but is no longer among the values. `skusOf` drops it, so the goods
  // opens on blue at 600; if red were kept, the list would show 500.
  await trader.goods('气球', {
    spec_list: [{ name: '颜色', values: ['蓝'] }],
    sku_diff_price: true,
    unit_list: [{ unit: '瓶', scale: 1 }],
    sku_datas: [sku('红', '5'), sku('蓝', '6')],
  })
  const { data } = await call(undefined, 'goods/listGoods')
  expect(data).toMatchObject([{ price: 600, sku_datas: [{ name: '蓝' }] }])
})

test('an order is priced by the catalogue, stored once, and accepted once', async () => {
  using opened = await openedShop()
  const { trader, backend, owner, call } = opened
  const goods = await trader.goods('可乐')
  const buyer = backend.person()
  // Half pieces are allowed: 1.5 bottles and 1 box add up to a count of 2.5 and a total of 13500.
  const form = ordersForm([line(goods, 1000, { goods_cnt: 1.5 }), line(goods, 12000, { goods_unit: '箱' })])
  expect(await call(undefined, 'orders/createOrders', form)).toMatchObject({ code: 'uni-id-check-token-failed' })
  const { data: id } = await call(buyer, 'orders/createOrders', form)
  // The same number with another remark. The reply is the id of the first order, and the checks
  // below still find the first remark.
  const late = { ...form, orders_remark: '改过的备注' }
  expect(await call(buyer, 'orders/createOrders', late)).toMatchObject({
    data: id,
    message: '刚才的提交已经成功，这是当时的订单',
  })

  const orders = { _id: id, state: 0, goods_total_count: 2.5, orders_total_money: 13500, remark: '放门口' }
  expect((await call(buyer, 'orders/listOrders', { state: [] })).data).toMatchObject([orders])
  expect((await call(buyer, 'orders/listOrders', { state: 'history' })).data).toEqual([])
  // What every object has by itself is no tab.
  expect((await call(buyer, 'orders/listOrders', { state: 'valueOf' })).data).toMatchObject([orders])
  // A walk-in, although a telephone was typed: the buyer's account has proved no number, and for a
  // pick-up the typed one is not looked up among the customers.
  expect(await trader.call('salesv2/shops/listOrders', { state: 0 })).toMatchObject([{ ...orders, store_id: 'walkin' }])
  expect((await owner.call('salesv2/shops/approvedOrders', id)).code).toBe(0)
  // Accepting updates a row only while its state is 0, so the second attempt changes nothing and
  // is refused.
  expect((await owner.call('salesv2/shops/approvedOrders', id)).code).toBe('refused')
  expect((await call(buyer, 'orders/getOrders', id)).data.state).toBe(1)
  const other = await backend.owner()
  expect((await other.call('salesv2/shops/listOrders')).data).toEqual([])
  expect((await other.call('salesv2/shops/approvedOrders', id)).code).toBe('refused')
})

test('a buyer waits for the trader after twenty orders; a repeat of the last one is no further order', async () => {
  using opened = await openedShop()
  const { trader, backend, owner, call } = opened
  const goods = await trader.goods('可乐')
  const buyer = backend.person()
  const forms = Array.from({ length: 21 }, () => ordersForm([line(goods, 1000)]))
  const order = (form: object | undefined, who = buyer) => call(who, 'orders/createOrders', form)
  const replies = await Promise.all(forms.map((form) => order(form)))
  // The forms are sent together, yet the first twenty get through and the last does not: the limit
  // is reached at twenty waiting orders, before another is stored.
  expect(replies.map(({ code }) => code)).toEqual([...Array(20).fill(0), 'refused'])
  expect(replies[20]!.message).toContain('等商家受理')
  // `placeOrder` looks for the number before it counts what is waiting, so a buyer at his limit
  // still gets the answer to a lost reply.
  expect(await order(forms[19])).toMatchObject({ code: 0, data: replies[19]!.data })
  // The limit is counted per buyer. The number is looked up per buyer too, which is why the first
  // buyer can still place this same form below.
  expect(await order(forms[20], backend.person())).toMatchObject({ code: 0 })
  // Accepting one leaves nineteen waiting, which makes room for exactly one more; the order after
  // that is refused again.
  await owner.call('salesv2/shops/approvedOrders', replies[0]!.data)
  expect(await order(forms[20])).toMatchObject({ code: 0 })
  expect(await order(ordersForm([line(goods, 1000)]))).toMatchObject({ code: 'refused' })
  // Moves the orders back by the full day that `checkWaiting` looks at. Its comparison is strict,
  // so an order exactly one day old no longer counts.
  backend.db.run('update shop_order set create_time = create_time - 86400000 where buyer = :account', {
    account: buyer.account,
  })
  expect(await order(ordersForm([line(goods, 1000)]))).toMatchObject({ code: 0 })
})

test('what a phone makes up is refused', async () => {
  using opened = await openedShop()
  const { trader, backend, call, config } = opened
  const goods = await trader.goods('可乐')
  const foreign = await shopOf(await backend.owner()).goods('别家的')
  const buyer = backend.person()
  const order = async (form: object) => (await call(buyer, 'orders/createOrders', form)).message
  // The changed price is reported before the total is compared, so this gets the message about the
  // line and not the one about the sum.
  expect(await order(ordersForm([line(goods, 1)]))).toContain('现价10.00元/瓶')
  expect(await order(ordersForm([line(goods, 1000)], { orders_total_money: 1 }))).toContain('订单金额应为10.00元')
  expect(await order(ordersForm([line(foreign, 1000)]))).toContain('已下架')
  expect(await order(ordersForm([line(goods, 1000, { goods_unit: '吨' })]))).toContain('单位或规格')
  // The total is set to 0 because the computed one would be -1000, which the schema's minimum
  // rejects before the quantity is looked at.
  expect(await order(ordersForm([line(goods, 1000, { goods_cnt: -1 })], { orders_total_money: 0 }))).toContain('数量')
  expect(await order(ordersForm([line(goods, 1000)], { telephone: '12345' }))).toBe('请填写预留电话')
  expect(await order(ordersForm([line(goods, 1000)], { deliver_type: 'takeout', store: {} }))).toBe('请选择收货地址')
  config({ deliverTypes: ['takeout'] })
  expect(await order(ordersForm([line(goods, 1000)]))).toContain('不支持')
  config({ enableOrder: false })
  expect(await order(ordersForm([line(goods, 1000)]))).toContain('不接受订货')
  // The insert is the last step of `placeOrder`, so a refusal at any check leaves no order behind.
  expect((await call(buyer, 'orders/listOrders')).data).toEqual([])
})

// A box now costs 12 × 1000 = 12000. In the first row only the size differs from what the buyer
// saw, in the second the price as well, and the message has to name just what changed.
test.each([
  [12000, '“可乐”每箱现为12瓶，请确认后重新提交'],
  [11000, '“可乐”每箱现为12瓶，现价120.00元/箱，请确认后重新提交'],
])('an order for boxes of 24 at %d cents stops when they hold 12', async (price, message) => {
  using opened = await openedShop()
  const { trader, backend, call } = opened
  const goods = await trader.goods('可乐')
  const buyer = backend.person()
  const order = (unit_scale: number, price: number) =>
    call(buyer, 'orders/createOrders', ordersForm([line(goods, price, { goods_unit: '箱', unit_scale })]))
  expect(await order(24, price)).toMatchObject({ code: 'cart-changed', message })
  expect(await order(12, 12000)).toMatchObject({ code: 0 })
})

test('a combination that the trader has no price for is ordered for him to price', async () => {
  using opened = await openedShop()
  const { trader, backend, call } = opened
  const goods = await trader.goods('气球', {
    spec_list: [{ name: '颜色', values: ['红', '蓝'] }],
    sku_diff_price: true,
    unit_list: [{ unit: '瓶', scale: 1 }],
    sku_datas: [sku('红')],
  })
  const buyer = backend.person()
  // Blue has no price row, so it is sent at 0 and stored as `unpriced`; the total is 0 + 500 =
  // 500. Red shows that a priced line in the same order keeps its price.
  const form = ordersForm([line(goods, 0, { goods_spec: '蓝' }), line(goods, 500, { goods_spec: '红' })])
  const { data: id } = await call(buyer, 'orders/createOrders', form)
  expect((await call(buyer, 'orders/getOrders', id)).data.orders_goods).toMatchObject([
    { goods_spec: '蓝', goods_price: 0, unpriced: true },
    { goods_spec: '红', goods_price: 500 },
  ])
})

/** A customer with a price of his own, and the account that has proved his number. */
async function customer({ trader, backend, owner }: Opened, goods: string, own_price: number, combination = '') {
  // Saved with a space and a hyphen on purpose: `customerOf` has to match it with the bare digits
  // that `prove` writes.
  const store: string = await trader.call('storev2/index/saveStore', {
    data: { name: '王芳便利店', telephone: '139 0000-0003' },
  })
  const { company } = owner
  backend.db.run(
    `insert into setting (company, name, data) values (:company, 'salesOrdersForm', '{"storagePrice":true}')
     on conflict do update set data = '{"storagePrice":true}'`,
    { company },
  )
  // `own_price` is finer than cents by a factor of ten: 9000 is read back as 900, and 3333 as
  // 333.3. An empty combination prices the goods as a whole, a named one just that spec.
  backend.db.run(
    `insert into party_price (company, party, goods, combination, unit, own_price)
     values (:company, :store, :goods, :combination, '瓶', :own_price)`,
    { company, store, goods, combination, own_price },
  )
  return store
}
/**
 * Sets the number on the account itself, which is where `customerBehind` reads it. A number typed
 * into an order does not open a customer's prices.
 */
const prove = ({ backend }: Opened, { account }: Person) =>
  backend.db.run(`update account set mobile = '13900000003' where id = :account`, { account })

test('the customer whose number the account has proved pays his own price', async () => {
  using opened = await openedShop()
  const { trader, backend, call } = opened
  const goods = await trader.goods('可乐')
  const store = await customer(opened, goods, 9000)
  const buyer = backend.person()
  const price = async () => (await call(buyer, 'goods/listGoods')).data[0].price
  expect(await price()).toBe(1000)
  prove(opened, buyer)
  expect(await price()).toBe(900)
  const { data: id } = await call(buyer, 'orders/createOrders', ordersForm([line(goods, 900)]))
  // Whose number is among the customers is nobody's business but the trader's.
  expect((await call(buyer, 'orders/getOrders', id)).data).toMatchObject({
    store_id: '',
    store: { name: '散客' },
    orders_total_money: 900,
  })
  // He has it brought to a neighbour, who is a customer too.
  await trader.call('storev2/index/saveStore', { data: { name: '隔壁', telephone: '13900000009' } })
  const brought = { deliver_type: 'takeout', store: { ...home, name: '李雷', telephone: '13900000009' }, telephone: '' }
  // The neighbour's number would match a customer of its own, but `partyOf` prefers the number
  // that the account has proved, so the order stays with the buyer's store.
  expect((await call(buyer, 'orders/createOrders', ordersForm([line(goods, 900)], brought))).code).toBe(0)
  // Newest first, so the delivery precedes the pick-up. The trader reads his own name for the
  // customer in both, while the neighbour's telephone is kept for the delivery.
  expect(await trader.call('salesv2/shops/listOrders')).toMatchObject([
    { store_id: store, store: { name: '王芳便利店', telephone: '13900000009' } },
    { store_id: store, store: { name: '王芳便利店' }, telephone: '13900000002' },
  ])
})

test('a list shows the price of the specs on which a goods opens, the customer’s own too', async () => {
  using opened = await openedShop()
  const { trader, backend, call } = opened
  // The goods' own price equals that of the second spec, so a list price of 450 can only come from
  // the first one, on which the goods opens.
  const goods = await trader.goods('火锅底料', {
    price: '4.2',
    spec_list: [{ name: '口味', values: ['麻酱', '香辣'] }],
    sku_diff_price: true,
    unit_list: [{ unit: '瓶', scale: 1 }],
    sku_datas: [sku('麻酱', '4.5'), sku('香辣', '4.2')],
  })
  const buyer = backend.person()
  const row = async () => (await call(buyer, 'goods/listGoods')).data[0]
  expect(await row()).toMatchObject({ price: 450, sku_datas: [{ name: '麻酱', price: 450 }, { price: 420 }] })
  expect((await row()).is_store_price).toBeUndefined()

  await customer(opened, goods, 3333, '麻酱')
  prove(opened, buyer)
  // The customer's price is for the first spec alone: the second stays at 420. It also shows that
  // prices may hold a fraction of a cent.
  expect(await row()).toMatchObject({
    price: 333.3,
    is_store_price: true,
    sku_datas: [{ price: 333.3 }, { price: 420 }],
  })
})

test('addresses and orders are their own people’s; a shared card tells nobody where somebody lives', async () => {
  using opened = await openedShop()
  const { trader, backend, call } = opened
  const goods = await trader.goods('可乐')
  const [buyer, stranger] = [backend.person(), backend.person()]
  expect((await buyer.call('user/saveAddress', { addrId: '', data: { ...home, name: '王' } })).code).toBe('refused')
  await buyer.call('user/saveAddress', { addrId: '', data: home })
  const [address] = (await buyer.call('user/listAddress')).data
  expect(address).toMatchObject(home)
  // Somebody else's address is answered as if it were deleted, so the reply does not reveal that
  // the id exists.
  expect((await stranger.call('user/saveAddress', { addrId: address._id, data: home })).message).toBe('该地址已删除')
  await stranger.call('user/deleteAddress', { addrId: address._id })
  expect((await buyer.call('user/listAddress')).data).toHaveLength(1)

  const form = ordersForm([line(goods, 1000)], { deliver_type: 'takeout', store: home, telephone: '' })
  const { data: id } = await call(buyer, 'orders/createOrders', form)
  // A pick-up order keeps the telephone in several places: its own field, the contact, and the
  // buyer's name when he has no nickname. The check on the whole text below covers them together.
  const { data: fetched } = await call(buyer, 'orders/createOrders', ordersForm([line(goods, 1000)]))
  for (const person of [undefined, stranger]) {
    const { data } = await call(person, 'orders/getOrders', id)
    // An exact match, so that the location, `locaname` and `address` are proved absent and not
    // merely ignored. The contact is the recipient's name, which `partyOf` put there, and has no
    // digits to mask.
    expect(data.store).toEqual({ name: '王芳', gender: '2', contact: '王芳', telephone: '139****0003' })
    expect(JSON.stringify(await call(person, 'orders/getOrders', fetched))).not.toContain('13900000002')
  }
  expect((await call(stranger, 'orders/listOrders')).data).toEqual([])
})

test('a shop belongs to its company’s administrators, and opens when the operator says so', async () => {
  using opened = await openedShop({ openShops: [] })
  const { backend, owner, shop, call } = opened
  const clerk = backend.member(owner, 'online-orders-query')
  const other = await backend.owner()
  // Asks for an open state and for another company along with the new name. Of these, the owner's
  // save below takes effect for the name, while the state stays 0.
  const changed = { ...shopForm, _id: shop.id, name: '改名的店', state: 1, company: other.company }
  expect((await call(clerk, 'shop/saveShop', changed)).code).toBe('no-permission')
  expect((await call(clerk, 'shop/listShop', { scope: 'manage' })).code).toBe('no-permission')
  // A foreign administrator is told that the shop is gone, whereas the clerk of the same company
  // is told that he lacks permission.
  expect((await call(other, 'shop/saveShop', changed)).message).toBe('该门店已删除')
  expect((await call(other, 'shop/deleteShop', shop.id)).message).toBe('该门店已删除')
  expect((await call(owner, 'shop/saveShop', changed)).code).toBe(0)
  expect((await call(owner, 'shop/getShop', { shopId: shop.id })).data).toMatchObject({ name: '改名的店', state: 0 })
  // The owner has just read the closed shop; a stranger gets `shop-closed` from the shop and from
  // its goods alike, and the public list leaves it out.
  for (const action of ['shop/getShop', 'goods/listGoods', 'goods/getGoods']) {
    expect((await call(undefined, action, { shopId: shop.id })).code).toBe('shop-closed')
  }
  expect((await call(undefined, 'shop/listShop')).data).toEqual([])
  expect((await call(owner, 'shop/deleteShop', shop.id)).code).toBe(0)
  expect((await call(owner, 'shop/getShop', { shopId: shop.id })).code).toBe('shop-gone')
})
