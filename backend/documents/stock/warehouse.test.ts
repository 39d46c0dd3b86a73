/*
 * Drives the stock documents of one company through its calls and reads stock, batches and serial
 * numbers back to see what each has done. The setup makes a second warehouse and two goods, milk
 * traced by batch and phones by serial number, which the tests share. Nothing is reset in between,
 * so the order matters: the milk that the transfer brings to the second warehouse is what both
 * stock-takings later count, and batches left in the first one turn up in the tabs further down.
 * Tests that need a clean start make goods of their own.
 */
import { beforeAll, expect, test } from 'vitest'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend, type Person } from '../../testing.ts'

const backend = testBackend()
let shop: ReturnType<typeof shopOf>
let company: string
let owner: Person
let milk: string
let phone: string
/**
 * The second warehouse has a fixed id because it is written straight into the table. The id of the
 * first is known only after the setup, so helpers must read it when they are called.
 */
let [front, back] = ['', 'second']

beforeAll(async () => {
  owner = await backend.owner()
  company = owner.company
  shop = shopOf(owner)
  backend.db.run(`insert into warehouse (company, id, name, create_time) values (:company, :back, '二号仓', 1)`, {
    company,
    back,
  })
  // The company already has a warehouse of its own, so the one that is not the inserted one is it.
  front = (await shop.warehouses()).find(({ _id }: any) => _id !== back)._id
  milk = await shop.goods('奶', { trace_type: 2, bn_trace: true })
  phone = await shop.goods('手机', { trace_type: 1, sn_trace: true })
})

/**
 * Books goods in with one line. The picks, a bnlist or an snlist, are spread over that line last,
 * so that they win over whatever the form helper put there.
 */
const into = (warehouse_id: string, goods: string, count: number, price: number, picks: object) =>
  shop.call('stockv2/orders/intoOrders', {
    data: {
      orders_date: Date.now(),
      stk_type: 9,
      warehouse_id,
      orders_goods: form([{ goods, count, price }], {}).orders_goods.map((line) => ({ ...line, ...picks })),
    },
  })
/**
 * Sorted by creation, so that a test can note the length, book something and slice off what is
 * new. Without a type the list also has batches that are down to 0.
 */
const batchesIn = async (warehouseId: string) =>
  (await shop.call('stockv2/trace/listBatch', { goodsId: milk, warehouseId, sortField: ['create_time', 'asc'] })).data

test('a transfer takes batches along, oldest first, at what they cost', async () => {
  await into(front, milk, 20, 5, {
    bnlist: [
      { bn: 'B2', expire_date: '2090-02-01', quantity: 12 },
      { bn: 'B1', expire_date: '2090-01-01', quantity: 3 },
      // A second batch of the same number and day is the same batch.
      { bn: 'B1', expire_date: '2090-01-01', quantity: 5 },
    ],
  })
  // One box is 12 pieces. The price of 99 is a decoy: what arrives must be worth what it cost on
  // intake, not what the transfer form says.
  const ordersId = await shop.call('stockv2/transfer/saveOrders', {
    data: {
      orders_date: Date.now(),
      out_warehouse_id: front,
      into_warehouse_id: back,
      orders_goods: form([{ goods: milk, count: 1, price: 99, unit: '箱' }], {}).orders_goods,
    },
  })
  const step = (name: string) => shop.call(`stockv2/transfer/${name}`, { ordersId })
  // Only an approved transfer can be carried out; a fresh one is refused.
  await expect(step('processOrders')).rejects.toThrow('状态已变更')
  await step('approvedOrders')
  // An empty warehouse id asks for the sum over the warehouses.
  const promised = async (warehouseId: string) =>
    (await shop.call('stockv2/goods/getGoodsSkuStockData', { goodsId: milk, warehouseId }))[0].holding_count
  // Approval promises the 12 pieces at the side they leave. The receiving side has no promise, but
  // it cannot be deleted while the transfer is still to come.
  expect([await promised(front), await promised(back), await promised('')]).toEqual([12, 0, 12])
  await expect(shop.call('stockv2/warehouse/delete', { id: back })).rejects.toThrow('尚未执行')
  await step('processOrders')
  // Carrying it out turns the promise into a movement, so nothing stays held. After that the
  // transfer can be neither repeated nor deleted.
  expect(await promised('')).toBe(0)
  await expect(step('processOrders')).rejects.toThrow('状态已变更')
  await expect(step('deleteOrders')).rejects.toThrow('已调拨')
  const held = async (warehouse: string) => (await batchesIn(warehouse)).map(({ bn, quantity }: any) => [bn, quantity])
  // B1 expires first and goes first, although it was entered after B2: its 3 + 5 = 8 pieces leave
  // whole, and B2 gives the other 4 of the 12, keeping 12 - 4 = 8.
  expect((await held(back)).sort()).toEqual([
    ['B1', 8],
    ['B2', 4],
  ])
  expect((await held(front)).sort()).toEqual([
    ['B1', 0],
    ['B2', 8],
  ])
  // The table counts in thousandths: 12 pieces are 12_000, and 12 × 5 = 60 is 60_000. At the price
  // on the transfer it would have been 12 × 99.
  expect(backend.db.all('select quantity, value from stock where warehouse = :back', { back })).toEqual([
    { quantity: 12_000, value: 60_000 },
  ])
  const [moved] = (await shop.call('stockv2/transfer/listOrders', { states: [2] })).data
  expect(moved).toMatchObject({ state: 2, out_warehouse_name: '默认仓库', into_warehouse_name: '二号仓' })
})

test('a batch comes in with days that there are, or with none', async () => {
  const batch = (prod_date: unknown, expire_date: unknown) =>
    into(front, milk, 1, 5, { bnlist: [{ bn: 'D', prod_date, expire_date, quantity: 1 }] })
  // Each is tried on both sides, since the two days are read separately. The last is a number that
  // a JavaScript Date can still hold, yet it lies far beyond a usable year.
  for (const day of ['9999-99-99', 'abc', '2027-02-30', '2027/13/1', 1e15]) {
    await expect(batch('', day)).rejects.toThrow('日期有误')
    await expect(batch(day, '')).rejects.toThrow('日期有误')
  }
  await expect(batch('2027-02-02', '2027-02-01')).rejects.toThrow('早于生产日期')

  const before = (await batchesIn(front)).length
  await batch('', null)
  // Production and expiry fall on the same day here, which is allowed: only an earlier expiry is
  // refused. The two also come in different forms, a string with slashes and a timestamp.
  await batch('2027/02/02', Date.parse('2027-02-02T00:00+08:00'))
  const [plain, dated] = (await batchesIn(front)).slice(before)
  // A missing day is stored as 0, whether it came as an empty string or as null.
  expect(plain).toMatchObject({ prod_date: 0, expire_date: 0 })
  // An expiry day lasts until its end in UTC+8: 23:59:59.999 there is 15:59:59.999 in UTC.
  // Midnight was sent, so the time of day is not kept as given.
  expect(new Date(dated.expire_date).toISOString()).toBe('2027-02-02T15:59:59.999Z')
  // Takes both batches out again, picked by their id. It is enough that neither call throws, and
  // the later tests find no D pieces left in the first warehouse.
  for (const batch of [plain, dated]) {
    await shop.call('stockv2/orders/outOrders', {
      data: {
        orders_date: Date.now(),
        stk_type: -9,
        warehouse_id: front,
        // What was stored once with its days the wrong way round can still leave.
        orders_goods: form([{ goods: milk, count: 1, price: 5 }], {}).orders_goods.map((line) => ({
          ...line,
          bnlist: [{ bn: 'D', bn_id: batch._id, prod_date: 2e12, expire_date: 1e12, quantity: 1 }],
        })),
      },
    })
  }
})

test('a box leaves in the pieces that its batches still hold', async () => {
  const tea = await shop.goods('茶', { trace_type: 2, bn_trace: true })
  const bnlist = [7, 5].map((quantity) => ({ bn: `T${quantity}`, quantity }))
  await into(front, tea, 12, 5, { bnlist })
  const { data: held } = await shop.call('stockv2/trace/listBatch', { goodsId: tea, warehouseId: front })
  // The line is one box throughout, while the unit of the picks varies. That shows that each pick
  // is converted by its own unit before the sums are compared.
  const out = (unit: string) =>
    shop.call('stockv2/orders/outOrders', {
      data: {
        orders_date: Date.now(),
        stk_type: -9,
        warehouse_id: front,
        orders_goods: form([{ goods: tea, count: 1, price: 5, unit: '箱' }], {}).orders_goods.map((line) => ({
          ...line,
          bnlist: held.map(({ _id, bn, quantity }: any) => ({ bn, bn_id: _id, quantity, unit })),
        })),
      },
    })
  // 7 + 5 = 12 picked boxes would be 144 pieces against the 12 of the line. Read as single
  // bottles, the same numbers fit exactly.
  await expect(out('箱')).rejects.toThrow('批次数量与出库数量不一致')
  await out('瓶')
  const left = await shop.call('stockv2/trace/listBatch', { goodsId: tea, warehouseId: front })
  expect(left.data.map(({ quantity }: any) => quantity)).toEqual([0, 0])
})

test('a count needs a locked warehouse and sets the stock, whatever the phone took it to be', async () => {
  // The transfer has left 12 pieces here. The form claims 999 and a difference of 10 - 999 = -989,
  // both of which the server must replace with its own figures.
  const data = {
    orders_date: Date.now(),
    warehouse_id: back,
    orders_goods: form([{ goods: milk, count: 10, price: 5 }], {}).orders_goods.map((line) => ({
      ...line,
      stock_cnt: 999,
      diff_cnt: -989,
    })),
  }
  await expect(shop.call('stockv2/invetak/saveOrders', { data })).rejects.toThrow('请先锁定仓库')
  await shop.call('stockv2/warehouse/updateLock', { id: back, locked: true })
  await shop.call('stockv2/invetak/saveOrders', { data })
  const [taking] = (await shop.call('stockv2/invetak/listOrders')).data
  // 12 in stock and 10 counted leaves 2 missing at 5 each, which is 10, or 1000 in cents.
  expect(taking).toMatchObject({ state: 9, overage_money: 0, shortage_money: 1000 })
  expect(taking.orders_goods[0]).toMatchObject({ stock_cnt: 12, goods_cnt: 10 })
  await expect(shop.call('stockv2/invetak/deleteOrders', { ordersId: taking._id })).rejects.toThrow('不能作废')
  // The warehouse is still locked at this point, so the refusal comes from the goods: pieces with
  // serial numbers cannot be counted in bulk.
  const picked = { data: { ...data, orders_goods: form([{ goods: phone, count: 1, price: 5 }], {}).orders_goods } }
  await expect(shop.call('stockv2/invetak/saveOrders', picked)).rejects.toThrow('序列号')
  await shop.call('stockv2/warehouse/updateLock', { id: back, locked: false })
})

test('what a count finds too much is no expired batch, though that was the last to come', async () => {
  // 4 pieces are booked and 7 counted, so 3 are too many. They join the batch that has not
  // expired, 2 + 3 = 5, though the expired one came in later.
  const tofu = await shop.goods('豆腐', { trace_type: 2, bn_trace: true })
  await into(front, tofu, 2, 5, { bnlist: [{ bn: '新', expire_date: '2090-01-01', quantity: 2 }] })
  await into(front, tofu, 2, 5, { bnlist: [{ bn: '旧', expire_date: '2020-01-01', quantity: 2 }] })
  await shop.call('stockv2/warehouse/updateLock', { id: front, locked: true })
  await shop.call('stockv2/invetak/saveOrders', {
    data: form([{ goods: tofu, count: 7, price: 5 }], { warehouse_id: front }),
  })
  await shop.call('stockv2/warehouse/updateLock', { id: front, locked: false })
  const { data } = await shop.call('stockv2/trace/listBatch', { goodsId: tofu, type: 'normal' })
  expect(data).toMatchObject([{ bn: '新', quantity: 5 }])
})

test('what a storekeeper who sees no purchase prices finds missing is worth something to the owner', async () => {
  // A member of the same company with the rights to create and read stock-takings, but not the one
  // for purchase prices.
  const keeper = shopOf(backend.member(owner, 'stock-invetak-create', 'stock-invetak-query'))
  await shop.call('stockv2/warehouse/updateLock', { id: back, locked: true })
  const data = form([{ goods: milk, count: 7, price: 0 }], { warehouse_id: back })
  await keeper.call('stockv2/invetak/saveOrders', { data })
  await shop.call('stockv2/warehouse/updateLock', { id: back, locked: false })
  const newest = async ({ call }: typeof shop) => (await call('stockv2/invetak/listOrders')).data[0]
  // The first count left 10, so 3 are missing, and 3 × 500 = 1500: the loss is valued at what the
  // stock cost. The line itself shows 600 although the keeper sent 0, so the two figures are not
  // derived from each other.
  expect(await newest(shop)).toMatchObject({
    shortage_money: 1500,
    orders_goods: [{ stock_cnt: 10, goods_price: 600 }],
  })
  const seen = await newest(keeper)
  expect(seen).toMatchObject({ orders_goods: [{ stock_cnt: 10, goods_cnt: 7 }] })
  // Searches the whole answer as text, so that a field with such a name is caught at whatever
  // depth it sits.
  expect(JSON.stringify(seen)).not.toMatch(/price|money/)
})

test('a serial or batch number is found where it lies, with or without blanks around it', async () => {
  await into(front, phone, 2, 900, { snlist: [{ sn: ' SN1 ' }, { sn: 'SN2' }] })
  const serial = async (keyword: string, warehouseId = front) =>
    (await shop.call('stockv2/trace/querySerialNo', { warehouseId, goodsId: phone, keyword })).state
  // Blanks and case make no difference. 1 means that the piece lies in the warehouse asked for; 0
  // covers both a piece that lies elsewhere and a number never seen.
  expect([await serial(' SN1'), await serial('sn1'), await serial('SN1', back), await serial('SN9')]).toEqual([
    1, 1, 0, 0,
  ])
  // The number is compared without regard to case and reported as it was first stored. The refused
  // intake adds no row, as the list below shows.
  await expect(into(front, phone, 1, 900, { snlist: [{ sn: 'sn1' }] })).rejects.toThrow('序列号SN1已在库中')
  const { data: rows } = await shop.call('stockv2/trace/listSerialNo', { warehouseId: front, state: 1, pageSize: 20 })
  expect(rows.map(({ sn }: any) => sn).sort()).toEqual(['SN1', 'SN2'])
  await into(front, milk, 1, 5, { bnlist: [{ bn: 'OLD', expire_date: '2020-01-01', quantity: 1 }] })
  const found = await shop.call('stockv2/trace/queryBatch', { warehouseId: front, goodsId: milk, keyword: 'OLD ' })
  // An expired batch can still be found by its number; state 2 marks it as expired.
  expect(found).toMatchObject({ bn: 'OLD', state: 2, quantity: 1 })
  const tab = async (type: string) =>
    (await shop.call('stockv2/trace/listBatch', { warehouseId: front, goodsId: milk, type })).data.map(
      ({ bn }: any) => bn,
    )
  // Emptied batches are on neither tab: B1 and both D batches are at 0 here and do not appear.
  expect([await tab('normal'), await tab('expire')]).toEqual([['B2'], ['OLD']])
})

test('a piece that came back and left again stays with the order that moved it last', async () => {
  const move = (action: string, stk_type: number, ...numbers: string[]): Promise<string> =>
    shop.call(`stockv2/orders/${action}`, {
      data: {
        ...{ orders_date: Date.now(), stk_type, warehouse_id: front },
        orders_goods: form([{ goods: phone, count: numbers.length, price: 900 }], {}).orders_goods.map((line) => ({
          ...line,
          snlist: numbers.map((sn) => ({ sn })),
        })),
      },
    })
  const undo = (ordersId: string) => shop.call('stockv2/orders/deleteOrders', { ordersId })
  // C1 goes in, out, in and out again, one call after the other. C2 never moves after the first
  // intake, so only C1 can stand in the way of undoing.
  const orders = [
    await move('intoOrders', 9, 'C1', 'C2'),
    await move('outOrders', -9, 'C1'),
    await move('intoOrders', 9, 'C1'),
    await move('outOrders', -9, 'C1'),
  ]
  const last = orders.pop()!
  await expect(undo(orders[1]!)).rejects.toThrow('序列号C1已有变动')
  await undo(last)
  // C1 is in stock again, just as after the first intake, but the second intake is what put it
  // there. Being present is therefore not enough: the order must be the last that moved the piece.
  await expect(undo(orders[0]!)).rejects.toThrow('序列号C1已有变动')
  // Undone one at a time, newest first, since each order frees the one before it. Starting them
  // together would lose that order.
  for (const order of orders.reverse()) await undo(order)
  // With the whole chain undone, C1 must be answered like a number that has never existed, with no
  // trace of its history.
  expect(await shop.call('stockv2/trace/querySerialNo', { warehouseId: front, goodsId: phone, keyword: 'C1' })).toEqual(
    await shop.call('stockv2/trace/querySerialNo', { warehouseId: front, goodsId: phone, keyword: 'never seen' }),
  )
})

test('a piece whose sale is undone can be sold again, though its spec was renamed meanwhile', async () => {
  const spec = { unit: '瓶', scale: 1, name: '红', skus: ['红'], price: '10' }
  const watch = await shop.goods('手表', {
    sn_trace: true,
    spec_list: [{ name: '颜色', values: ['红', '蓝'] }],
    sku_datas: [spec, { ...spec, name: '蓝', skus: ['蓝'] }].map((row) => ({
      ...row,
      market_price: '',
      bid_price: '',
      min_price: '',
    })),
  })
  const move = (action: string, stk_type: number, spec: string): Promise<string> => {
    const [line] = form([{ goods: watch, count: 1, price: 900, spec }], {}).orders_goods
    const orders_goods = [{ ...line, snlist: [{ sn: 'W1' }] }]
    const data = { orders_date: Date.now(), stk_type, warehouse_id: front, orders_goods }
    return shop.call(`stockv2/orders/${action}`, { data })
  }
  await move('intoOrders', 9, '红')
  const found = (goodsSpec: string) =>
    shop.call('stockv2/trace/querySerialNo', { warehouseId: front, goodsId: watch, goodsSpec, keyword: 'W1' })
  expect([(await found('红')).state, (await found('蓝')).state]).toEqual([1, 0])
  const ordersId = await move('outOrders', -9, '红')
  const data = await shop.call('goodsv2/index/getGoods', { goodsId: watch })
  Object.assign(data.sku_datas[0], { name: '酒红', skus: ['酒红'] })
  // The origins tie the new value to the old one, which makes this a renaming instead of one spec
  // removed and another added.
  data.spec_list = [{ name: '颜色', values: ['酒红', '蓝'], origins: ['0/红', '0/蓝'] }]
  await shop.call('goodsv2/index/saveGoods', { goodsId: watch, data })
  await shop.call('stockv2/orders/deleteOrders', { ordersId })
  // The undone sale was made under the old name, yet the piece must lie under the new one, or this
  // sale would not find it.
  expect(await move('outOrders', -9, '酒红')).not.toBe('')
})

test('a batch names who has delivered it, also after it was brought to another warehouse', async () => {
  const supplier_id = await shop.supplier('南山牧场')
  const lines = [{ goods: milk, count: 6, price: 4 }]
  const ordersId = await shop.call('purchasev2/orders/saveOrders', { data: form(lines, { supplier_id }) })
  await shop.call('purchasev2/orders/approvedOrders', { ordersId })
  await shop.call('stockv2/orders/intoOrders', {
    data: {
      orders_date: Date.now(),
      stk_type: 2,
      warehouse_id: front,
      rel_orders_type: 'purchase',
      rel_orders_id: ordersId,
      orders_goods: form(lines, {}).orders_goods.map((line) => ({
        ...line,
        bnlist: [{ bn: 'FARM', expire_date: '2080-01-01', quantity: 6 }],
      })),
    },
  })
  // Two pieces are enough for FARM to travel: it expires before B2, and the only batch that
  // expires sooner, OLD, holds a single piece.
  const orders_goods = form([{ goods: milk, count: 2, price: 4 }], {}).orders_goods
  const transfer = await shop.call('stockv2/transfer/saveOrders', {
    data: { orders_date: Date.now(), out_warehouse_id: front, into_warehouse_id: back, orders_goods },
  })
  await shop.call('stockv2/transfer/approvedOrders', { ordersId: transfer })
  await shop.call('stockv2/transfer/processOrders', { ordersId: transfer })
  const { _id: id } = (await batchesIn(back)).find(({ bn }: any) => bn === 'FARM')
  expect(await shop.call('stockv2/trace/getBatchDetail', { id })).toMatchObject({
    supplier_name: '南山牧场',
  })
})

test('a return names the batches that its customer still has', async () => {
  const yoghurt = await shop.goods('酸奶', { trace_type: 2, bn_trace: true })
  // The number doubles as the day of the month, so it must be a single digit from 1 to 9.
  const batch = (bn: string, quantity: number) => ({ bn, expire_date: `2080-01-0${bn}`, period_num: 21, quantity })
  await into(front, yoghurt, 12, 5, { bnlist: [batch('2', 6), batch('1', 6)] })
  const { data: held } = await shop.call('stockv2/trace/listBatch', { goodsId: yoghurt, warehouseId: front })
  const move = (action: string, type: number, kind: string, id: string, bnlist: { quantity: number }[]) => {
    // The line counts what its picks add up to, because picks that do not match their line are
    // refused.
    const count = bnlist.reduce((all, { quantity }) => all + quantity, 0)
    const [line] = form([{ goods: yoghurt, count, price: 10 }], {}).orders_goods
    const source = { rel_orders_type: kind, rel_orders_id: id }
    const data = { orders_date: Date.now(), stk_type: type, warehouse_id: front, ...source }
    return shop.call(`stockv2/orders/${action}`, { data: { ...data, orders_goods: [{ ...line, bnlist }] } })
  }
  const store_id = await shop.store('王')
  const trade = async (kind: string, count: number, more = {}): Promise<string> => {
    const data = form([{ goods: yoghurt, count, price: 10 }], { store_id }, more)
    const ordersId = await shop.call(`salesv2/${kind}/saveOrders`, { data })
    await shop.call(`salesv2/${kind}/approvedOrders`, { ordersId })
    return ordersId
  }
  const sold = await trade('orders', 8)
  const picks = held.map(({ _id, bn }: any) => ({ bn, bn_id: _id, quantity: bn === '1' ? 6 : 2 }))
  await move('outOrders', -1, 'sales', sold, picks)

  const batchesOf = async (ordersId: string) => {
    const { orders_goods } = await shop.call('salesv2/refund/getOrders', { ordersId })
    return orders_goods[0].bn_list.map(({ bn, quantity }: any) => [bn, quantity])
  }
  const first = await trade('refund', 5, { rel_orders_id: sold })
  // The return is for 5, but it is offered all 8 pieces sold, batch by batch: what the customer
  // holds decides, not what the return asks for.
  expect(await batchesOf(first)).toEqual([
    ['1', 6],
    ['2', 2],
  ])
  // These picks carry no batch id, only the number and the expiry day. They leave the customer 6 -
  // 3 = 3 of batch 1 and none of batch 2, which then drops out of the next return.
  await move('intoOrders', 3, 'sales-refund', first, [batch('1', 3), batch('2', 2)])
  expect(await batchesOf(await trade('refund', 3, { rel_orders_id: sold }))).toEqual([['1', 3]])
})

test('a stock form that is sent again is the document that it has made, unless it was changed or that was voided', async () => {
  const water = await shop.goods('水')
  // The date is taken once, so that a repeated form is the same down to its timestamp.
  const head = { orders_date: Date.now(), warehouse_id: front }
  const stock = async () =>
    (await shop.call('stockv2/goods/getGoodsSkuStockData', { goodsId: water, warehouseId: front }))[0].remain_count
  const send = async (action: string, place: number, count: number, more = {}, options = {}) => {
    const { orders_goods } = form([{ goods: water, count, price: 6 }], {})
    // The form brings the id of its document along, the digit of its place 32 times over. That is
    // what ties a repeat to the first sending.
    const data = { ...head, ...more, new_id: String(place).repeat(32), orders_goods }
    // Calls through the owner and not the shop helper, since the code beside the data matters here
    // and the request ids have to be passed.
    return owner.call(`stockv2/${action}`, { data }, options)
  }
  const lock = (locked: boolean) => shop.call('stockv2/warehouse/updateLock', { id: front, locked })
  // The last value is the stock after each step: 8 in, 8 out, a transfer that is only saved and so
  // moves nothing, and a count that sets it to 8.
  for (const [place, [action, more, left]] of [
    ['orders/intoOrders', { stk_type: 9 }, 8],
    ['orders/outOrders', { stk_type: -9 }, 0],
    ['transfer/saveOrders', { out_warehouse_id: front, into_warehouse_id: back }, 0],
    ['invetak/saveOrders', {}, 8],
  ].entries() as Iterable<[number, [string, object, number]]>) {
    if (action.startsWith('invetak')) await lock(true)
    const first = await send(action, place, 8, more, { requestId: `first-${place}` })
    expect(await send(action, place, 8, more, { requestId: `next-${place}`, earlier: [`first-${place}`] })).toEqual(
      first,
    )
    // The same id with 9 instead of 8 is answered with the document that exists, and the stock
    // check after it shows that neither repeat was booked.
    expect(await send(action, place, 9, more)).toMatchObject({ code: 'saved-already', data: { id: first.data } })
    expect(await stock()).toBe(left)
  }
  await lock(false)
  await shop.call('stockv2/orders/deleteOrders', { ordersId: '1'.repeat(32) })
  // Even the unchanged form does not bring a voided document back to life; the answer says that it
  // was voided.
  expect(await send('orders/outOrders', 1, 8, { stk_type: -9 })).toMatchObject({ data: { isVoided: true } })
})
