/*
 * Tries the stock actions from outside, through the same calls that a phone makes, and looks into
 * the database only where no action shows or sets the state. Most tests start from waterShop,
 * whose two warehouses hold the same water at different costs, and then book receipts, sales,
 * corrections and deletions in turn. Amounts are typed in yuan through form and read back in
 * cents, so 6 yuan appear as 600. Within a test the steps build on each other: the expected
 * numbers hold only in the order in which they stand.
 */
import { expect, test } from 'vitest'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

/**
 * Builds a receipt with stk_type 9. Some tests spread its data and put another stk_type over it.
 */
const into = (warehouse_id: string, orders_goods: object[]) => ({
  data: { orders_date: Date.now(), stk_type: 9, warehouse_id, orders_goods },
})

/** A shop with two warehouses: 30 bottles of water at 6 yuan in the first, 24 at 3 in the second. */
async function waterShop(backend: ReturnType<typeof testBackend>) {
  const owner = await backend.owner()
  const shop = shopOf(owner)
  await shop.call('stockv2/warehouse/save', { data: { name: '后仓', sort: 100 } })
  // The shop starts with a warehouse of its own, so the one just saved comes second.
  const [first, second] = (await shop.warehouses()).map(({ _id }: { _id: string }) => _id)
  const water = await shop.goods('水')
  // Makes the lines for water alone. Count and price belong to the unit that is named, so 36 for a
  // 箱 is 3 for each of its 12 bottles.
  const line = (count: number, price: number, unit = '瓶') =>
    form([{ goods: water, count, price, unit }], {}).orders_goods
  await shop.call('stockv2/orders/intoOrders', into(first, line(30, 6)))
  // 2 boxes of 12 are 24 bottles, and 36 yuan a box is 3 a bottle: the 24 at 3 yuan that the tests
  // count on.
  await shop.call('stockv2/orders/intoOrders', into(second, line(2, 36, '箱')))
  // Without a warehouse it reads the goods in both; with one, the result has the row of that
  // warehouse alone.
  const stock = (warehouseId = '') =>
    shop.call('stockv2/goods/getGoodsSkuStockData', { goodsId: water, warehouseId, allSku: true })
  return { ...shop, owner, first, second, water, line, stock }
}

test('the stock of a goods reads the same in the list, on its page and in the figures of the warehouses', async () => {
  using backend = testBackend()
  const { call, owner, first, second, water } = await waterShop(backend)
  // The sale is approved but not shipped. The stock therefore stays at 54, and the 4 bottles
  // appear as held back.
  const sale = form([{ goods: water, count: 4, price: 10 }], { store_id: 'walkin' })
  await call('salesv2/orders/approvedOrders', { ordersId: await call('salesv2/orders/saveOrders', { data: sale }) })

  const { data } = await call('stockv2/goods/listGoods')
  const detail = await call('stockv2/goods/getGoodsDetail', { goodsId: water })
  // A sale holds nothing back in any one warehouse.
  const skus = (await call('stockv2/goods/listGoodsSkus')).data
  expect(skus.map(({ holding_count }: any) => holding_count)).toEqual([0, 0])
  // The row of the list must be contained in the detail page, field by field, so the two can't
  // drift apart.
  expect(detail).toMatchObject(data[0])
  // 30 × 600 + 24 × 300 = 25200, and divided by 54 that is 466.7 a bottle or 5600 a box. At 10
  // yuan a bottle 54 sell for 54000, which leaves 28800, or 53.33 percent. 54 bottles are 4.5
  // boxes.
  expect(detail).toMatchObject({
    stock_num: 54,
    unit: '瓶',
    cost_price: 466.7,
    cost_amount: 25200,
    sales_amount: 54000,
    profit_amount: 28800,
    profit_rate: 53.33,
    holding_count: 4,
    unit_stats: [{ remain_count: 54 }, { unit: '箱', remain_count: 4.5, cost_price: 5600, price: 12000 }],
    stocks: [
      { _id: first, remain_count: 30, cost_amount: 18000 },
      { _id: second, remain_count: 24, cost_amount: 7200 },
    ],
  })
  const stats = await Promise.all(
    ['', first, second].map((warehouseId) => call('stockv2/report/getStockStatsData', { warehouseId })),
  )
  // The figures for the empty id are the sum of the two warehouses: 18000 + 7200 = 25200 and 30 +
  // 24 = 54.
  expect(stats.map(({ stock_remain_cost, stock_remain_count }) => [stock_remain_cost, stock_remain_count])).toEqual([
    [25200, 54],
    [18000, 30],
    [7200, 24],
  ])

  // This member may look at the stock but has no right to costs. He gets the true count, and zeros
  // where money would stand.
  const clerk = shopOf(backend.member(owner, 'stock-query'))
  const [seen] = (await clerk.call('stockv2/goods/listGoods')).data
  expect(seen).toMatchObject({ stock_num: 54, cost_price: 0, cost_amount: 0, profit_amount: 0, bid_price: 0 })
})

// One member looks at the same lists three times, with no warehouse grants written yet, with one
// warehouse, and with none. Each time the counts of six lists and the figures for water are
// compared at once, so a list that forgets the limit shows up.
test('who was granted one warehouse sees what lies there, and nothing of the others', async () => {
  using backend = testBackend()
  const { call, owner, first, second, water, line, goods } = await waterShop(backend)
  await call('stockv2/warehouse/save', { data: { name: '冷库', sort: 100 } })
  const third = (await call('stockv2/warehouse/list'))[2]._id
  const milk = await goods('奶', { trace_type: 2, bn_trace: true })
  const phone = await goods('手机', { trace_type: 1, sn_trace: true })
  // place is 0 for the first warehouse and 1 for the second. The batches B0 and B1 and the serial
  // numbers S0 and S1 thus tell where they lie.
  for (const [place, warehouse] of [first, second].entries()) {
    const [batched, numbered] = form(
      [
        { goods: milk, count: 1, price: 5 },
        { goods: phone, count: 1, price: 5 },
      ],
      {},
    ).orders_goods
    const lines = [
      { ...batched, bnlist: [{ bn: `B${place}`, quantity: 1 }] },
      { ...numbered, snlist: [{ sn: `S${place}` }] },
    ]
    await call('stockv2/orders/intoOrders', into(warehouse, lines))
  }
  // These transfers are saved and have moved nothing by the time of the checks: water still counts
  // 54, in two places. One touches the second warehouse, the other does not.
  for (const [from, to] of [
    [first, second],
    [first, third],
  ]) {
    const data = { orders_date: Date.now(), out_warehouse_id: from, into_warehouse_id: to, orders_goods: line(1, 0) }
    await call('stockv2/transfer/saveOrders', { data })
  }
  for (const id of [first, second]) {
    // The stocktaking is saved while its warehouse is locked, and the lock is taken off before the
    // next steps.
    await call('stockv2/warehouse/updateLock', { id, locked: true })
    // The counts are the ones that are there, 30 and 24. The stocktakings are listed later, but
    // water gets no further movement from them.
    const data = { orders_date: Date.now(), warehouse_id: id, orders_goods: line(id === first ? 30 : 24, 0) }
    await call('stockv2/invetak/saveOrders', { data })
    await call('stockv2/warehouse/updateLock', { id, locked: false })
  }

  const keeper = backend.member(
    owner,
    'stock-query',
    'stock-stream',
    'stock-manage',
    'stock-transfer-query',
    'stock-invetak-query',
    'stock-warning',
    'stock-warehouse-create',
  )
  // Gathers what the keeper sees as plain numbers. With no warehouse the list of goods is empty
  // and the detail page is refused, hence the optional access and the catch with empty stocks.
  const seen = async () => {
    const { call } = shopOf(keeper)
    const counts = await Promise.all(
      [
        'goods/listGoodsSkus',
        'orders/listOrders',
        'trace/listSerialNo',
        'trace/listBatch',
        'transfer/listOrders',
        'invetak/listOrders',
      ].map(async (action) => (await call(`stockv2/${action}`, { pageSize: 50 })).total),
    )
    const [listed] = (await call('stockv2/goods/listGoods', { keyword: '水' })).data
    const [sold] = (await call('goodsv2/index/listGoods', { keyword: '水', showStock: true })).data
    const detail = await call('stockv2/goods/getGoodsDetail', { goodsId: water }).catch(() => ({ stocks: [] }))
    const stats = await call('stockv2/report/getStockStatsData')
    const flow = await call('stockv2/goods/listGoodsStream', { goodsId: water })
    return {
      counts,
      water: [listed?.stock_num, sold.stock_num, detail.stock_num, detail.stocks.length, flow.total],
      all: stats.stock_remain_count,
    }
  }
  // Writes the grants straight into the member's row, replacing the whole list. A warehouse is
  // granted by a code made of 'wh-' and its id.
  const grant = (codes: string[]) =>
    backend.db.run('update member set grants = :codes where account = :account', {
      account: keeper.account,
      codes: JSON.stringify(codes),
    })
  // Six rows are three goods in two warehouses, and four stock orders are the two of waterShop and
  // the two from the loop. 58 pieces are 54 bottles plus two each of milk and phones.
  expect(await seen()).toEqual({ counts: [6, 4, 2, 2, 2, 2], water: [54, 54, 54, 2, 2], all: 58 })
  grant([`wh-${second}`])
  // Half of it is left: one transfer of two, as the other runs from the first warehouse to the
  // third. 26 pieces are 24 bottles, one milk and one phone.
  expect(await seen()).toEqual({ counts: [3, 2, 1, 1, 1, 1], water: [24, 24, 24, 1, 1], all: 26 })
  // The owner looks up the batch id, because the keeper could not find that of the first warehouse
  // himself.
  const batchOf = async (warehouseId: string) => ({
    id: (await call('stockv2/trace/listBatch', { warehouseId })).data[0]._id,
  })
  const read = shopOf(keeper).call
  expect(await read('stockv2/trace/getBatchDetail', await batchOf(second))).toMatchObject({ bn: 'B1' })
  await expect(read('stockv2/trace/getBatchDetail', await batchOf(first))).rejects.toThrow('没有仓库“默认仓库”的权限')
  // S0 was received in the first warehouse, which the keeper no longer sees.
  const serial = { goodsId: phone, sn: 'S0' }
  await expect(read('stockv2/trace/getSerialDetail', serial)).rejects.toThrow('没有仓库“默认仓库”的权限')
  // Asking a list for a warehouse that was not granted gives an empty list, where the pages of a
  // batch or a serial number refuse.
  expect((await shopOf(keeper).call('stockv2/goods/listGoods', { warehouseId: first })).data).toEqual([])
  grant([])
  // The stock is undefined and not 0: the rows are missing altogether, so nobody takes the goods
  // for sold out.
  expect(await seen()).toEqual({ counts: [0, 0, 0, 0, 0, 0], water: [undefined, undefined, undefined, 0, 0], all: 0 })

  // The bounds of a goods are those of the whole shop.
  await call('stockv2/warning/updateGoodsWarn', {
    goodsId: water,
    enableWarn: true,
    thresholdMax: 99,
    thresholdMin: 30,
  })
  // 54 bottles lie within 30 and 99, so there is nothing to warn of. Measured against the keeper's
  // own view of none, water would have been below its minimum.
  expect((await read('stockv2/warning/listGoodsWarn', { type: 'threshold' })).total).toBe(0)

  // Who opens a warehouse works in it.
  await read('stockv2/warehouse/save', { data: { name: '后院' } })
  // Creating the warehouse has granted it to the keeper. It is the only one he sees, and the first
  // one stays closed to him.
  expect((await read('stockv2/warehouse/list')).map(({ name }: { name: string }) => name)).toEqual(['后院'])
  await expect(read('stockv2/warehouse/save', { id: first, data: { name: '前院' } })).rejects.toThrow(
    '没有该仓库的权限',
  )
})

test('lists sorted by stock go on after their last row, in one warehouse or in all', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  // Two goods share the count 3, so that a page can end between equals. The one with 0 is never
  // booked in and has no row in the list of specs.
  for (const [place, count] of [3, 3, 70, 0, 12].entries()) {
    const id = await goods(`货${place}`)
    const lines = form([{ goods: id, count, price: 1 }], {}).orders_goods
    if (count) await call('stockv2/orders/intoOrders', into(first, lines))
  }
  // With all warehouses the list of goods adds water up to 54, while the list of specs has a row
  // for each warehouse, 24 and 30. In the first warehouse both say 30.
  for (const [action, all] of [
    ['listGoods', { '': [0, 3, 3, 12, 54, 70], [first]: [0, 3, 3, 12, 30, 70] }],
    ['listGoodsSkus', { '': [3, 3, 12, 24, 30, 70], [first]: [3, 3, 12, 30, 70] }],
  ] as const) {
    for (const [warehouseId, counts] of Object.entries(all)) {
      for (const stockNumSort of ['asc', 'desc']) {
        const found: number[] = []
        // Pages of two are read until as many rows are found as expected. Rising by goods, the
        // pages are 0 and 3, then 3 and 12, so the second must go on behind the right one of the
        // two threes.
        for (let lastId = ''; found.length < counts.length;) {
          const { data } = await call(`stockv2/goods/${action}`, { warehouseId, stockNumSort, lastId, pageSize: 2 })
          // An empty page would leave found as short as it was, and the loop would not end; this
          // stops it.
          expect(data.length).toBeGreaterThan(0)
          found.push(...data.map(({ stock_num }: { stock_num: number }) => stock_num))
          lastId = data.at(-1)._id
        }
        expect(found).toEqual(stockNumSort === 'asc' ? counts : counts.toReversed())
      }
    }
  }
})

test('a search in the stock of specs finds the one that is meant, or all of a goods', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  // A spec row that uses its code as sku_id too, which lets the test search by code and still keep
  // the two colours apart.
  const row = (name: string, code: string) => ({
    ...{ unit: '瓶', scale: 1, name, skus: [name], code, sku_id: code },
    ...{ price: '10', market_price: '', bid_price: '', min_price: '' },
  })
  const shirt = await goods('T恤', {
    spec_list: [{ name: '颜色', values: ['大红', '天蓝'] }],
    sku_datas: [row('大红', '6901'), row('天蓝', '6902')],
  })
  const line = (spec: string) => ({ goods: shirt, count: 1, price: 3, spec })
  await call('stockv2/orders/intoOrders', into(first, form([line('大红'), line('天蓝')], {}).orders_goods))
  // Returns the specs that were found in sorted order, so the order of the list does not matter.
  const found = async (keyword: string) =>
    (await call('stockv2/goods/listGoodsSkus', { keyword })).data.map((one: any) => one.spec).sort()
  const all = await found('T恤')
  expect(all).toHaveLength(2)
  // place points into the sorted specs: 大红 comes first and 天蓝 second. Name and code of a colour
  // must lead to that one alone.
  for (const [place, keywords] of [
    [0, ['大红', '6901']],
    [1, ['天蓝', '6902']],
  ] as const) {
    // The keyword stands on both sides of the comparison, so that a failure tells which search
    // went wrong.
    for (const keyword of keywords) expect([keyword, await found(keyword)]).toEqual([keyword, [all[place]]])
  }
  // Letters are enough: tx are the initials of T恤, and they find both colours.
  expect(await found('tx')).toEqual(all)
})

test('serial numbers, batches and movements go on behind their last row when more have come in since', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const milk = await goods('奶', { trace_type: 2, bn_trace: true })
  const phone = await goods('手机', { trace_type: 1, sn_trace: true })
  // One receipt brings two batches of milk and one phone, so it adds two rows to the batches, two
  // to the movements of milk and one to the serial numbers.
  const receive = async (name: string) => {
    const lines = form(
      [milk, milk, phone].map((id) => ({ goods: id, count: 1, price: 5 })),
      {},
    ).orders_goods
    const picks = [`${name}-1`, `${name}-2`].map((bn) => ({ bnlist: [{ bn, quantity: 1 }] }))
    // The picks are joined to the lines by position: two of milk first, then the phone.
    const picked = [...picks, { snlist: [{ sn: name }] }].map((pick, place) => ({ ...lines[place], ...pick }))
    await call('stockv2/orders/intoOrders', into(first, picked))
  }
  const names = ['A', 'B', 'C', 'D']
  for (const name of names) await receive(name)
  const twice = names.flatMap((name) => [`${name}-1`, `${name}-2`])
  // The four receipts are the newest stock orders, so a page of four leaves out those of
  // waterShop.
  const orders = (await call('stockv2/orders/listOrders', { pageSize: 4 })).data.map(({ orders_no }: any) => orders_no)
  // Each receipt moved milk twice, so its number is expected twice among the movements.
  for (const [action, goodsId, field, all] of [
    ['trace/listSerialNo', phone, 'sn', names],
    ['trace/listBatch', milk, 'bn', twice],
    ['goods/listGoodsStream', milk, 'orders_no', [...orders, ...orders].sort()],
  ] as const) {
    // The rounds before have each left a receipt of their own. This counts the rows that came from
    // them: 0 for serial numbers, 2 for batches, 4 for movements.
    const newest = (await call(`stockv2/${action}`, { goodsId, pageSize: 100 })).data.length - all.length
    const found: string[] = []
    for (let lastId = '', pageNo = 1; ; pageNo++) {
      const { data } = await call(`stockv2/${action}`, { goodsId, pageNo, lastId, pageSize: 3 })
      found.push(...data.map((row: any) => row[field]))
      // A page with fewer than three rows is the last one. Where the rows fill whole pages, as 12
      // movements do, an empty page ends it.
      if (data.length < 3) break
      lastId = data.at(-1)._id
      // New rows arrive at the top after the first page. Counting pages alone would now show rows
      // a second time; going on behind lastId does not.
      if (pageNo === 1) await receive(`${field}-new`)
    }
    // The newest stand first, so the leading rows from earlier rounds are cut off. What was
    // received during this round must not appear, nor may a row be missing or doubled.
    expect(found.slice(newest).sort()).toEqual(all)
  }
})

test('a corrected table changes what was typed, not what has been sold since it was loaded', async () => {
  using backend = testBackend()
  const { call, first, second, water, line, stock, owner } = await waterShop(backend)
  // Keeps what the table showed at the start, 30 bottles at 600. update sends this old row again
  // and again, the way a phone does that was left open.
  const loaded = (await stock(first)).map((row: any) => ({
    ...row,
    loaded_count: row.remain_count,
    loaded_price: row.cost_price,
  }))
  const update = (changes: object, by = call, warehouseId = first) =>
    by('stockv2/goods/updateGoodsStock', { goodsId: water, warehouseId, stockData: [{ ...loaded[0], ...changes }] })
  const takeOut = (...of: Parameters<typeof line>) =>
    call('stockv2/orders/outOrders', { data: { ...into(first, line(...of)).data, stk_type: -9 } })
  // 3 boxes are 36 bottles and 30 are there, which the message puts as 2 boxes and 6 bottles.
  await expect(takeOut(3, 0, '箱')).rejects.toThrow('仅剩2箱6瓶')
  // Each line alone would fit, 24 bottles and 9 bottles, but together they are 33 and 30 are
  // there. The lines of an order have to be added up before the check.
  const twice = { ...into(first, [...line(2, 0, '箱'), ...line(9, 0)]).data, stk_type: -9 }
  await expect(call('stockv2/orders/outOrders', { data: twice })).rejects.toThrow('仅剩30瓶')
  await takeOut(5, 0)
  // Count and price equal what was loaded, so nothing was typed, and the 25 that are left after
  // the outgoing order stay 25.
  await update({})
  expect(await stock(first)).toMatchObject([{ remain_count: 25 }])
  // Only the price was typed. It applies to what is there now, 25 × 700 = 17500, not to the 30
  // that were loaded.
  await update({ cost_price: 700 })
  expect(await stock(first)).toMatchObject([{ remain_count: 25, cost_price: 700, cost_amount: 17500 }])
  // 29 of the 30 that were loaded: the 5 that have left would be back.
  await expect(update({ remain_count: 29 })).rejects.toThrow('库存刚刚有变动')
  // With a loaded_count of 25 that matches the stock, the count may be changed, to 20 × 700 =
  // 14000.
  await update({ remain_count: 20, loaded_count: 25 })
  expect(await stock(first)).toMatchObject([{ remain_count: 20, cost_price: 700, cost_amount: 14000 }])

  await expect(call('stockv2/orders/intoOrders', into(first, line(1, -6)))).rejects.toThrow('成本价不能小于零')
  const keeper = shopOf(backend.member(owner, 'stock-into'))
  // A negative count in a receipt takes goods out, which needs the right for that as well.
  await expect(keeper.call('stockv2/orders/intoOrders', into(first, line(-5, 6)))).rejects.toThrow('没有出库权限')

  await expect(update({ remain_count: 9 }, call, '')).rejects.toThrow('请选择仓库')
  // The row was loaded for the first warehouse with 30, and the second holds 24, so it is refused
  // as out of date.
  await expect(update({ remain_count: 9 }, call, second)).rejects.toThrow('库存刚刚有变动')
  const counter = shopOf(backend.member(owner, 'stock-edit-count'))
  await expect(update({ cost_price: 800 }, counter.call)).rejects.toThrow('没有修改成本价的权限')

  // 10.00 yuan for a dozen, which the phone rounds to 83.3 cents a bottle.
  const price = { goodsId: water, costPrice: 83.3, unit: '箱', unitScale: 12, unitPrice: 1000 }
  // 1000 / 12 = 83.33… is used instead of the 83.3. So the box reads 1000 again, and the 20 and 24
  // bottles are worth 1666.7 and 2000.
  await call('stockv2/goods/updateGoodsCostPrice', price)
  const { unit_stats, stocks } = await call('stockv2/goods/getGoodsDetail', { goodsId: water })
  expect(unit_stats[1].cost_price).toBe(1000)
  expect(stocks.map(({ cost_amount }: any) => cost_amount)).toEqual([1666.7, 2000])

  const { data: moves } = await call('stockv2/goods/listGoodsStream', { goodsId: water, pageNo: 1, pageSize: 20 })
  // Adds the movements up in bottles, with the sign from stk_type and a box as 12. 30 + 24
  // received, 5 taken out and 5 corrected away give 44, which is the 20 and 24 in stock.
  const sum = moves.reduce(
    (all: number, { stk_type, goods_cnt, goods_unit }: any) =>
      all + (stk_type < 0 ? -goods_cnt : goods_cnt) * (goods_unit === '箱' ? 12 : 1),
    0,
  )
  expect(sum).toBe(44)
  // The _id of a movement is that of its order. Nothing is expected of the result; the step passes
  // when taking back the newest one is not refused.
  await call('stockv2/orders/deleteOrders', { ordersId: moves[0]._id })
})

test('goods that somebody books in who sees no purchase prices cost what the others there do', async () => {
  using backend = testBackend()
  const { call, owner, first, water, line, stock } = await waterShop(backend)
  const keeper = shopOf(backend.member(owner, 'stock-into'))
  const worth = async () => (await stock(first))[0].cost_amount
  // An empty price, unlike a 0, means that none was typed.
  const unpriced = (count: number) => line(count, 0).map((one) => ({ ...one, goods_price: '' }))
  await keeper.call('stockv2/orders/intoOrders', into(first, unpriced(10)))
  // The 10 bottles join the 30 at the going 600, and 40 × 600 = 24000.
  expect(await worth()).toBe(24000)
  await keeper.call('stockv2/orders/intoOrders', into(first, line(1, 5)))
  // A price that the keeper does type counts: one bottle at 500 makes 24500.
  expect(await worth()).toBe(24500)
  // A 0 that was typed is a gift.
  await call('stockv2/orders/intoOrders', into(first, line(10, 0)))
  expect(await worth()).toBe(24500)

  // For a purchase they cost what that says.
  const supplier_id = await shopOf(owner).supplier('水厂')
  const bought = form([{ goods: water, count: 10, price: 6 }], { supplier_id })
  const ordersId = await call('purchasev2/orders/saveOrders', { data: bought })
  await call('purchasev2/orders/approvedOrders', { ordersId })
  const [picked] = line(10, 0)
  const { data } = into(first, [{ ...picked!, goods_price: '' as never }])
  const source = { stk_type: 2, rel_orders_type: 'purchase', rel_orders_id: ordersId }
  const buyer = shopOf(backend.member(owner, 'purchase-orders-intostock'))
  const before = await worth()
  await buyer.call('stockv2/orders/intoOrders', { data: { ...data, ...source } })
  // 10 bottles at the 600 of the purchase are 6000. At the average of the 51 that lie there it
  // would have been about 4800, so the price does come from the purchase.
  expect((await worth()) - before).toBe(6000)
})

test('a mistyped price that was taken back does not price what is found later', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const tea = await goods('茶')
  // The action decides the sign of stk_type, -9 for outgoing and 9 for incoming.
  const move = (action: string, count: number, price: number) =>
    call(`stockv2/orders/${action}`, {
      data: {
        ...into(first, form([{ goods: tea, count, price }], {}).orders_goods).data,
        stk_type: action === 'outOrders' ? -9 : 9,
      },
    })
  // Books one piece in at 1600 yuan and deletes that receipt at once.
  const mistype = async () => call('stockv2/orders/deleteOrders', { ordersId: await move('intoOrders', 1, 1600) })
  const cost = async () =>
    (await call('stockv2/goods/getGoodsSkuStockData', { goodsId: tea, warehouseId: first }))[0].cost_price
  await mistype()
  // Nothing was ever kept in stock, and the cost reads 600, not the 160000 of the deleted receipt.
  expect(await cost()).toBe(600)
  await move('intoOrders', 5, 7)
  await move('outOrders', 5, 0)
  await mistype()
  // All five pieces at 7 yuan have left again, and yet 700 remains the cost for later ones. The
  // second mistyped receipt does not replace it.
  expect(await cost()).toBe(700)

  // What was found while it stood there was worth as much.
  const milk = await goods('奶')
  const typo = await call(
    'stockv2/orders/intoOrders',
    into(first, form([{ goods: milk, count: 10, price: 600 }], {}).orders_goods),
  )
  const [row] = await call('stockv2/goods/getGoodsSkuStockData', { goodsId: milk, warehouseId: first })
  // Ten were loaded and twelve are typed, so two are found while the wrong price of 60000 still
  // stands.
  const stockData = [{ ...row, remain_count: 12, loaded_count: 10, loaded_price: row.cost_price }]
  await call('stockv2/goods/updateGoodsStock', { goodsId: milk, warehouseId: first, stockData })
  // The ten go with their receipt. The two that were found stay and fall back to 600 each, 1200
  // together.
  await call('stockv2/orders/deleteOrders', { ordersId: typo })
  expect(await call('stockv2/goods/getGoodsSkuStockData', { goodsId: milk, warehouseId: first })).toMatchObject([
    { remain_count: 2, cost_amount: 1200 },
  ])
})

test('a mistyped count that is put right leaves the batches with their days', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const fish = await goods('鱼丸', { trace_type: 2, bn_trace: true })
  const receive = (bn: string, expire_date: string, quantity: number) => {
    const [line] = form([{ goods: fish, count: quantity, price: 5 }], {}).orders_goods
    return call('stockv2/orders/intoOrders', into(first, [{ ...line, bnlist: [{ bn, expire_date, quantity }] }]))
  }
  // 13 of the old batch and 57 of the new one make the 70 to which the count returns below. The
  // third batch is received and taken back before the comparison starts.
  await receive('旧', '2020-01-01', 13)
  await receive('新', '2099-01-01', 57)
  const undone = await receive('错', '2098-01-01', 9)
  await call('stockv2/orders/deleteOrders', { ordersId: undone })
  const batches = async () =>
    (await call('stockv2/trace/listBatch', { goodsId: fish })).data
      .map(({ bn, quantity }: any) => [bn, quantity])
      .sort()
  const before = await batches()
  // The row is read anew each time, so loaded_count matches the stock and the correction is not
  // refused as out of date.
  const count = async (remain_count: number) => {
    const [row] = await call('stockv2/goods/getGoodsSkuStockData', { goodsId: fish, warehouseId: first })
    await call('stockv2/goods/updateGoodsStock', {
      goodsId: fish,
      warehouseId: first,
      stockData: [{ ...row, remain_count, loaded_count: row.remain_count, loaded_price: row.cost_price }],
    })
  }
  // 700 is a digit too many and 5 far too few. After either, going back to 70 must restore how the
  // pieces were spread over the batches, 13 and 57, and not just their sum.
  for (const wrong of [700, 5]) {
    await count(wrong)
    await count(70)
    expect(await batches()).toEqual(before)
  }
})

test('what is left after a mistyped receipt or cost is taken back costs what it should, also when some was sold since', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  // Count and worth are read together, as the cost of what is left can go wrong while the count is
  // right.
  const state = async (id: string) => {
    const [row] = await call('stockv2/goods/getGoodsSkuStockData', { goodsId: id, warehouseId: first })
    return [row.remain_count, row.cost_amount]
  }
  const shopWith = async (name: string) => {
    const id = await goods(name)
    // A positive count is received and a negative one taken out. The order itself carries the
    // count without its sign, and stk_type tells the direction.
    const move = (count: number, price: number): Promise<string> =>
      call(`stockv2/orders/${count > 0 ? 'into' : 'out'}Orders`, {
        data: {
          ...into(first, form([{ goods: id, count: Math.abs(count), price }], {}).orders_goods).data,
          stk_type: count > 0 ? 9 : -9,
        },
      })
    const undo = (ordersId: string) => call('stockv2/orders/deleteOrders', { ordersId })
    return { id, move, undo }
  }
  const oil = await shopWith('油')
  await oil.move(10, 70)
  const mistyped = await oil.move(2, 7000)
  const sold = await oil.move(-5, 0)
  await oil.undo(mistyped)
  // With the 2 at 7000 yuan a piece had cost 122500 on average, and 5 were sold at that. Once the
  // receipt is gone, the 5 that are left must be back at 7000 each, 35000.
  expect(await state(oil.id)).toEqual([5, 35000])
  await oil.undo(sold)
  // The sold ones come back at the right cost too: 10 × 7000 = 70000, with nothing left of the
  // average at which they went.
  expect(await state(oil.id)).toEqual([10, 70000])

  const rice = await shopWith('米')
  await rice.move(9, 70)
  await call('stockv2/goods/updateGoodsCostPrice', { goodsId: rice.id, costPrice: 10000 })
  // Read before the sale, so that the newest movement is the change of cost.
  const { data: moves } = await call('stockv2/goods/listGoodsStream', { goodsId: rice.id })
  const last = await rice.move(-8, 0)
  expect(await state(rice.id)).toEqual([1, 10000])
  // Takes back the change of cost after 8 of the 9 were sold. The last one falls from 10000 to
  // 7000, and as the sale is undone as well, 9 × 7000 = 63000 are there.
  await rice.undo(moves[0]._id)
  expect(await state(rice.id)).toEqual([1, 7000])
  await rice.undo(last)
  expect(await state(rice.id)).toEqual([9, 63000])

  // Sold before the others came: the later price is that of what is there.
  const salt = await shopWith('盐')
  const early = await salt.move(5, 2)
  await salt.move(-5, 0)
  await salt.move(8, 3)
  await salt.undo(early)
  // 5 in, 5 out and 8 in, less the first 5, leave 3. They cost the 300 of the later receipt, so
  // 900.
  expect(await state(salt.id)).toEqual([3, 900])
})

test('stock worth more than any shop turns over is refused, and what is there can still leave', async () => {
  using backend = testBackend()
  const { call, first, water, line, stock } = await waterShop(backend)
  // These go into the line directly, past form, so the price is 1e12 cents as it stands.
  const most = { goods_cnt: 1e9, goods_price: 1e12 }
  const before = await stock(first)
  const row = { ...before[0], remain_count: 1e9, cost_price: 1e12 }
  // Divided by a unitScale of 0.001 the price grows to 1e15 a piece. With the default scale of 1
  // it stays 1e12, which 54 bottles still make too much.
  const price = { goodsId: water, costPrice: 1e12, unitPrice: 1e12 }
  for (const [action, data] of [
    ['orders/intoOrders', into(first, [{ ...line(1, 1)[0], ...most }])],
    ['goods/updateGoodsStock', { goodsId: water, warehouseId: first, stockData: [row] }],
    ['goods/updateGoodsCostPrice', { ...price, unitScale: 0.001 }],
    ['goods/updateGoodsCostPrice', price],
  ] as const) {
    await expect(call(`stockv2/${action}`, data)).rejects.toThrow('金额过大')
  }
  // A refused step leaves no trace: the rows are the same as before the four attempts.
  expect(await stock(first)).toEqual(before)
  // Nothing lies there any more, but the next ones would cost as much.
  await call('stockv2/goods/deleteGoods', { goodsId: water })
  await expect(call('stockv2/goods/updateGoodsCostPrice', { ...price, unitScale: 0.001 })).rejects.toThrow('金额过大')

  // A crate of so many pieces that no number of them is exact.
  const unit_list = [
    { unit: '瓶', scale: 1 },
    { unit: '箱', scale: 1e9 },
  ]
  const goods = await call('goodsv2/index/getGoods', { goodsId: water })
  await call('goodsv2/index/saveGoods', { goodsId: water, data: { ...goods, unit_list } })
  // 1e9 boxes of 1e9 bottles are 1e18 pieces, beyond the 9e15 or so up to which a JavaScript
  // number holds whole numbers exactly.
  await expect(
    call('stockv2/orders/intoOrders', into(first, [{ ...line(1, 1, '箱')[0], goods_cnt: 1e9 }])),
  ).rejects.toThrow('数字过大')
})

test('clearing takes serial numbers and combinations that are gone along, and can be taken back', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const phone = await goods('机', { trace_type: 1, sn_trace: true })
  const [line] = form([{ goods: phone, count: 2, price: 100 }], {}).orders_goods
  await call(
    'stockv2/orders/intoOrders',
    into(first, [{ ...line, snlist: [{ sn: 'A1', remark: '屏幕有划痕' }, { sn: 'A2' }] }]),
  )
  const sku = { goodsId: phone, warehouseId: first, allSku: true }
  const [row] = await call('stockv2/goods/getGoodsSkuStockData', sku)
  // Typing 3 in place of 2 would add a phone without a number, so goods with serial numbers can't
  // be recounted in the table.
  const recount = { goodsId: phone, warehouseId: first, stockData: [{ ...row, remain_count: 3, loaded_count: 2 }] }
  await expect(call('stockv2/goods/updateGoodsStock', recount)).rejects.toThrow('按序列号管理')

  await call('stockv2/goods/deleteGoods', { goodsId: phone })
  // Read from the table itself, to see that both numbers have left together with the stock.
  expect(backend.db.all('select sn, state from serial order by sn')).toEqual([
    { sn: 'A1', state: 2 },
    { sn: 'A2', state: 2 },
  ])
  // Three receipts: two of water, which is not traced, and one of phones.
  const { data: stocked } = await call('stockv2/orders/listOrders', { direction: 'instock' })
  // Two of one millisecond stand in any order.
  expect(stocked.map(({ orders_goods }: any) => orders_goods[0].trace_type).toSorted()).toEqual([0, 0, 1])
  const { data: orders } = await call('stockv2/orders/listOrders', { direction: 'outstock' })
  const order = await call('stockv2/orders/getOrders', { ordersId: orders[0]._id })
  // Clearing wrote an order of its own with a negative count. It names the serial numbers with
  // their remarks, which is what taking it back relies on.
  expect(order).toMatchObject({
    stk_type: 0,
    orders_goods: [
      { goods_name: '机', goods_cnt: -2, trace_type: 1, snlist: [{ sn: 'A1', remark: '屏幕有划痕' }, { sn: 'A2' }] },
    ],
  })
  await call('stockv2/orders/deleteOrders', { ordersId: order._id })
  expect(await call('stockv2/goods/getGoodsSkuStockData', sku)).toMatchObject([{ remain_count: 2 }])
  // A cleared stock that was taken back is no longer listed among the outgoing orders.
  expect((await call('stockv2/orders/listOrders', { direction: 'outstock' })).data).toEqual([])
  const { records, remark } = await call('stockv2/trace/getSerialDetail', { id: '', sn: 'A1', goodsId: phone })
  expect(remark).toBe('屏幕有划痕')
  // In, out with the clearing, and in again as that was voided.
  expect(records.map(({ type }: any) => type).toSorted()).toEqual([-1, 1, 1])
})

/**
 * The counterpart of into. more is spread last and may replace stk_type, so the same helper also
 * builds receipts for a refund.
 */
const out = (warehouse_id: string, orders_goods: object[], more: object = {}) => ({
  data: { orders_date: Date.now(), stk_type: -9, warehouse_id, orders_goods, ...more },
})

// Swaps the names of two colours while a phone is out of stock. The spec that it left under now
// has the other name, and the phone must follow its spec and not the word.
test('a serial number comes back under the name that its spec has by then', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const colour = (name: string) => ({
    ...{ unit: '瓶', scale: 1, name, skus: [name], price: '10' },
    ...{ market_price: '', bid_price: '', min_price: '' },
  })
  const spec_list = [{ name: '颜色', values: ['红', '蓝'] }]
  const sku_datas = ['红', '蓝'].map(colour)
  const phone = await goods('机', { trace_type: 1, sn_trace: true, spec_list, sku_datas })
  // The phone is received and sent out as 红, before the names change places.
  const red = form([{ goods: phone, count: 1, price: 100, spec: '红' }], {}).orders_goods
  const lines = red.map((line) => ({ ...line, snlist: [{ sn: 'A1' }] }))
  await call('stockv2/orders/intoOrders', into(first, lines))
  const ordersId = await call('stockv2/orders/outOrders', out(first, lines))
  const data = await call('goodsv2/index/getGoods', { goodsId: phone })
  // 红 becomes 蓝 and the other way round. A swap is the hard case, since the old name still exists
  // and now means the other colour.
  const names: Record<string, string> = { 红: '蓝', 蓝: '红' }
  // origins tells what each value was called before: 蓝 was 红. The spec rows keep their other
  // fields and change names alone.
  await call('goodsv2/index/saveGoods', {
    goodsId: phone,
    data: {
      ...data,
      spec_list: [{ name: '颜色', values: ['蓝', '红'], origins: ['0/红', '0/蓝'] }],
      sku_datas: data.sku_datas.map((row: any) => ({ ...row, name: names[row.name], skus: [names[row.name]] })),
    },
  })
  await call('stockv2/orders/deleteOrders', { ordersId })
  expect((await call('stockv2/trace/listSerialNo', { goodsId: phone })).data).toMatchObject([{ goods_spec: '蓝' }])
  // It can be sent out again under its new name, so stock and serial number agree on the spec.
  await call('stockv2/orders/outOrders', out(first, [{ ...lines[0], goods_spec: '蓝' }]))
})

test('a spec finds its own batches and serial numbers, though all specs share one price', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const spec_list = [{ name: '口味', values: ['原味', '草莓'] }]
  const milk = await goods('奶', { trace_type: 2, bn_trace: true, spec_list })
  const phone = await goods('机', { trace_type: 1, sn_trace: true, spec_list })
  // Batches and serial numbers are named after their flavour, so a mix-up shows in the result at
  // once.
  for (const spec of ['草莓', '原味']) {
    const lines = [milk, phone].map((id) => form([{ goods: id, count: 1, price: 5, spec }], {}).orders_goods[0])
    const picks = [{ bnlist: [{ bn: spec, quantity: 1 }] }, { snlist: [{ sn: spec }] }]
    const picked = lines.map((line, place) => ({ ...line, ...picks[place] }))
    await call('stockv2/orders/intoOrders', into(first, picked))
  }
  const data = await call('goodsv2/index/getGoods', { goodsId: milk })
  // As one price covers both flavours, the sku_id does not tell them apart; goodsSpec has to go
  // along.
  const wanted = { warehouseId: first, goodsSkuId: data.sku_datas[0].sku_id, goodsSpec: '原味' }
  const batches = async () =>
    (await call('stockv2/trace/listBatch', { ...wanted, goodsId: milk, type: 'normal' })).data.map(({ bn }: any) => bn)
  expect(await batches()).toEqual(['原味'])
  // The strawberry batch exists but belongs to the other spec, so the answer is an empty one.
  expect(await call('stockv2/trace/queryBatch', { ...wanted, goodsId: milk, keyword: '草莓' })).toEqual({ bn: '' })
  const serials = await call('stockv2/trace/listSerialNo', { ...wanted, goodsId: phone })
  expect(serials.data.map(({ sn }: any) => sn)).toEqual(['原味'])

  // What lies there of a flavour that has gone can still be sent to those who ordered it.
  backend.db.run(`update goods set data = json_set(data, '$.spec_list', json(:rest)) where id = :milk`, {
    milk,
    rest: JSON.stringify([{ name: '口味', values: ['草莓'] }]),
  })
  expect(await batches()).toEqual(['原味'])
})

/**
 * Turns the box into the base unit with a scale of 1 and drops the bottle, so a count of 24 would
 * from then on mean boxes.
 */
const boxed = ({ sku_datas }: any) => ({
  unit: '箱',
  unit_list: [{ unit: '箱', scale: 1 }],
  sku_datas: sku_datas.filter(({ unit }: any) => unit === '箱').map((row: any) => ({ ...row, scale: 1 })),
})
test.each([
  ['serial numbers', () => ({ trace_type: 1, sn_trace: true })],
  ['batches', () => ({ trace_type: 2, bn_trace: true })],
  ['boxes', boxed],
])('pieces that have left do not come back as %s', async (_, change) => {
  // 24 pieces come in and leave as plain bottles. Then the goods are changed in one of three ways,
  // and undoing the outgoing order would bring the pieces back as something they never were.
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const tea = await goods('茶')
  const lines = form([{ goods: tea, count: 24, price: 5 }], {}).orders_goods
  await call('stockv2/orders/intoOrders', into(first, lines))
  const ordersId = await call('stockv2/orders/outOrders', out(first, lines))
  const data = await call('goodsv2/index/getGoods', { goodsId: tea })
  await call('goodsv2/index/saveGoods', { goodsId: tea, data: { ...data, ...change(data) } })
  await expect(call('stockv2/orders/deleteOrders', { ordersId })).rejects.toThrow('“茶”的基本单位或')
})

// Two boxes are sold while goods are counted in bottles, and then the box becomes the base unit.
// The sale is on record with 24 bottles, and a refund that refers to it must not turn them into 24
// boxes.
test('a box of twelve does not come back as twelve boxes once goods are counted in boxes', async () => {
  using backend = testBackend()
  const { call, first, goods, store } = await waterShop(backend)
  const tea = await goods('茶')
  const store_id = await store('王')
  const data = form([{ goods: tea, count: 2, price: 120, unit: '箱' }], { store_id })
  await call('stockv2/orders/intoOrders', into(first, data.orders_goods))
  // With a target warehouse the saved document moves the stock at once, without an order of its
  // own for it.
  const direct = { targetWarehouseId: first }
  const rel_orders_id = await call('salesv2/orders/saveOrders', { data: { ...data, ...direct } })
  const record = await call('goodsv2/index/getGoods', { goodsId: tea })
  await call('goodsv2/index/saveGoods', { goodsId: tea, data: { ...record, ...boxed(record) } })
  // A box costs what its bottles did.
  await call('stockv2/warehouse/updateLock', { id: first, locked: true })
  await call('stockv2/invetak/saveOrders', into(first, [{ ...data.orders_goods[0], goods_cnt: 30 }]))
  await call('stockv2/warehouse/updateLock', { id: first, locked: false })
  const stock = () => call('stockv2/goods/getGoodsSkuStockData', { goodsId: tea, warehouseId: first })
  // The 30 that were counted are boxes now. A bottle cost 1000, so a box costs 12 × 1000 = 12000.
  expect(await stock()).toMatchObject([{ remain_count: 30, cost_price: 12000 }])

  const takeBack = (source: object) => call('salesv2/refund/saveOrders', { data: { ...data, ...direct, ...source } })
  // Refused as it refers to the sale in bottles. Without the reference the two boxes are taken at
  // today's unit, and 30 become 32.
  await expect(takeBack({ rel_orders_id })).rejects.toThrow('“茶”的基本单位已修改')
  await takeBack({})
  expect(await stock()).toMatchObject([{ remain_count: 32 }])
})

// The box is enlarged once and shrunk once, so a wrong size shows in either direction. Documents
// from before the change go on with 12 bottles a box.
test.each([24, 6])(
  'boxes sold when they held twelve leave and come back as such, though they hold %d now',
  async (size) => {
    using backend = testBackend()
    const { call, first, goods, store } = await waterShop(backend)
    const tea = await goods('茶')
    const store_id = await store('王')
    const boxes = (count: number, more: object) =>
      form([{ goods: tea, count, price: 120, unit: '箱' }], { store_id }, more)
    const rest = async () => (await call('stockv2/goods/getGoodsSkuStockData', { goodsId: tea }))[0].remain_count
    await call('stockv2/orders/intoOrders', into(first, boxes(10, {}).orders_goods))
    // 10 boxes are 120 bottles, and this sale takes 24 at once, which leaves 96. The next one is
    // approved but waits for its 3 boxes.
    const sold = await call('salesv2/orders/saveOrders', { data: boxes(2, { targetWarehouseId: first }) })
    const waiting = await call('salesv2/orders/saveOrders', { data: boxes(3, {}) })
    await call('salesv2/orders/approvedOrders', { ordersId: waiting })
    const record = await call('goodsv2/index/getGoods', { goodsId: tea })
    const unit_list = [record.unit_list[0], { unit: '箱', scale: size }]
    await call('goodsv2/index/saveGoods', { goodsId: tea, data: { ...record, unit_list } })

    // Each refund brings one box of the old sale back as 12 bottles, from 96 to 108 and then 120.
    for (const left of [108, 120]) {
      const data = boxes(1, { rel_orders_id: sold, targetWarehouseId: first })
      await call('salesv2/refund/saveOrders', { data })
      expect(await rest()).toBe(left)
    }
    const source = { stk_type: -1, rel_orders_type: 'sales', rel_orders_id: waiting }
    // One of the three waiting boxes leaves, 120 - 12 = 108. The two others follow with
    // applyStockOrders, and 108 - 24 = 84.
    await call('stockv2/orders/outOrders', out(first, boxes(1, {}).orders_goods, source))
    expect(await rest()).toBe(108)
    await call('salesv2/orders/applyStockOrders', { ordersId: waiting, warehouseId: first })
    expect(await rest()).toBe(84)
  },
)

// Goes through the same sale twice, each time deleting the bowl from the catalogue afterwards.
// First the outgoing order is undone, then a customer returns it, and both have to bring the goods
// back.
test('goods that were deleted are there again when a customer brings them back or their sale is undone', async () => {
  using backend = testBackend()
  const { call, first, goods, store } = await waterShop(backend)
  const bowl = await goods('碗')
  const line = { goods: bowl, count: 1, price: 10 }
  const lines = form([line], {}).orders_goods
  const store_id = await store('王')
  // Receives one bowl, sells and ships it, and then deletes the goods. Both ids are returned, as
  // one half of the test undoes the shipping and the other refers to the sale.
  const sell = async () => {
    await call('stockv2/orders/intoOrders', into(first, lines))
    const rel_orders_id = await call('salesv2/orders/saveOrders', { data: form([line], { store_id }) })
    await call('salesv2/orders/approvedOrders', { ordersId: rel_orders_id })
    const source = { stk_type: -1, rel_orders_type: 'sales', rel_orders_id }
    const ordersId = await call('stockv2/orders/outOrders', out(first, lines, source))
    // The second time an order waits for it that was sent and undone.
    await call('goodsv2/index/deleteGoods', { goodsId: bowl, isSure: true })
    return { rel_orders_id, ordersId }
  }
  const { ordersId } = await sell()
  await call('stockv2/orders/deleteOrders', { ordersId })
  // The bowl that came back is cleared, so the second round starts from an empty stock.
  await call('stockv2/goods/deleteGoods', { goodsId: bowl })

  const { rel_orders_id } = await sell()
  const back = await call('salesv2/refund/saveOrders', { data: form([line], { store_id }, { rel_orders_id }) })
  await call('salesv2/refund/approvedOrders', { ordersId: back })
  // stk_type 3 replaces the -9 of out and makes this a receipt, tied to the refund order.
  const source = { stk_type: 3, rel_orders_type: 'sales-refund', rel_orders_id: back }
  await call('stockv2/orders/intoOrders', out(first, lines, source))
  // The page is looked up by goods, so it also proves that the deleted goods can be found again.
  expect(await call('stockv2/goods/getGoodsDetail', { goodsId: bowl })).toMatchObject({ stock_num: 1 })
})

// One sale hands out water and takes an old piece back for 10 yuan. The old piece has no purchase
// price, so it must come in at 0 and not at the 1000 that the customer was credited.
test('what is taken back in exchange never costs what customers pay for it', async () => {
  using backend = testBackend()
  const { call, first, goods, store, water } = await waterShop(backend)
  const old = await goods('旧', { bid_price: '' })
  const lines = [
    { goods: water, count: 1, price: 10 },
    { goods: old, count: -1, price: 10 },
  ]
  const data = form(lines, { store_id: await store('王') })
  const rel_orders_id = await call('salesv2/orders/saveOrders', { data })
  await call('salesv2/orders/approvedOrders', { ordersId: rel_orders_id })
  const source = { stk_type: -1, rel_orders_type: 'sales', rel_orders_id }
  await call('stockv2/orders/outOrders', out(first, data.orders_goods, source))
  expect(await call('stockv2/goods/getGoodsSkuStockData', { goodsId: old })).toMatchObject([{ cost_amount: 0 }])
})

// Goes through what stands in the way of deleting a warehouse: first its stock, then the lock. The
// lock also keeps the stock from being cleared, so unlocking has to come before clearing, and
// clearing before the removal.
test('a warehouse that is in use cannot go, and there are five at most', async () => {
  using backend = testBackend()
  const { call, second, water, stock, warehouses } = await waterShop(backend)
  const remove = () => call('stockv2/warehouse/delete', { id: second })
  await expect(remove()).rejects.toThrow('仍有库存')
  const [{ stock_id }] = await stock(second)
  await call('stockv2/warehouse/updateLock', { id: second, locked: true })
  const clear = () => call('stockv2/goods/deleteGoods', { goodsId: water, stockId: stock_id })
  await expect(clear()).rejects.toThrow('已锁定')
  await expect(remove()).rejects.toThrow('正在盘点')
  await call('stockv2/warehouse/updateLock', { id: second, locked: false })
  await clear()
  await remove()
  // Goods that once lay there are priced and cleared like all others.
  await call('stockv2/goods/updateGoodsCostPrice', { goodsId: water, costPrice: 700, unitScale: 1 })
  // One row is left, as the second warehouse has gone: 30 × 700 = 21000.
  expect(await stock()).toMatchObject([{ remain_count: 30, cost_amount: 21000 }])
  await call('stockv2/goods/deleteGoods', { goodsId: water })
  expect(await stock()).toMatchObject([{ remain_count: 0, cost_amount: 0 }])
  // One warehouse is left, so four more make five, and the sixth is refused.
  for (const name of ['二', '三', '四', '五']) await call('stockv2/warehouse/save', { data: { name } })
  await expect(call('stockv2/warehouse/save', { data: { name: '六' } })).rejects.toThrow('最多5个仓库')
  expect(await warehouses()).toHaveLength(5)
})

// The stock is 54 throughout. Above a maximum of 50 it is warned of, at a maximum of 54 it is not,
// as the bound itself is still allowed. Below 54.5 or 60 it is too little. The last row asks for
// negative stock, which 54 is not.
test.each([
  ['threshold', { thresholdMax: 50, thresholdMin: 10 }, 1],
  ['threshold', { thresholdMax: 54, thresholdMin: 10 }, 0],
  ['threshold', { thresholdMax: 90, thresholdMin: 54.5 }, 1],
  ['threshold', { thresholdMax: 90, thresholdMin: 60 }, 1],
  ['negative', { thresholdMax: 50, thresholdMin: 10 }, 0],
])('54 bottles are warned of (%s, %o): %d', async (type, bounds, total) => {
  using backend = testBackend()
  const { call, water } = await waterShop(backend)
  // Bounds set for many goods at once switch the warning on where there was none.
  await call('stockv2/warning/batchUpdateGoodsWarn', { datas: { datas: [{ goodsId: water, ...bounds }] } })
  expect((await call('stockv2/warning/listGoodsWarn', { type })).total).toBe(total)
  // Sends the same bounds with the warning switched off; the goods leave the list although the
  // bounds may still be crossed.
  await call('stockv2/warning/updateGoodsWarn', { goodsId: water, enableWarn: false, ...bounds })
  expect((await call('stockv2/warning/listGoodsWarn', { type })).total).toBe(0)
})

test('batches are warned of in the days before they expire, the soonest first', async () => {
  using backend = testBackend()
  const { call, first, goods } = await waterShop(backend)
  const milk = await goods('奶', { trace_type: 2, bn_trace: true, bn_warning: 10 })
  const [line] = form([{ goods: milk, count: 4, price: 1 }], {}).orders_goods
  const days = (count: number) => Date.now() + count * 86_400_000
  // Four batches, named after the days they have left. They are given out of order, so the sorting
  // by expiry is put to the test.
  const bnlist = [40, 5, -3, 0].map((left) => ({ bn: `B${left}`, expire_date: days(left), quantity: 1 }))
  await call('stockv2/orders/intoOrders', into(first, [{ ...line, bnlist }]))
  // The exclamation mark stands for expired, which keeps name, state and order in one list to
  // compare.
  const warned = async (days: number | '') =>
    (await call('stockv2/warning/listBatchWarn', { type: 'batch', days })).data.map(({ bn, expired }: any) =>
      expired ? `${bn}!` : bn,
    )
  // An empty days falls back to the 10 that the goods were given: 5 is within it and 40 is not.
  // The batch that ends today is warned of but does not count as expired.
  expect(await warned('')).toEqual(['B-3!', 'B0', 'B5'])
  // A number that is sent replaces the goods' own 10, and within 60 days the fourth batch appears
  // too.
  expect(await warned(60)).toEqual(['B-3!', 'B0', 'B5', 'B40'])
})
