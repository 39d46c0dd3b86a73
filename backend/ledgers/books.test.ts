import { expect, test } from 'vitest'
import { dice } from '../../build/dice.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'
import { recount } from './recount.ts'
import { revalue } from './worth.ts'

const SEED = Number(process.env.SEED) || 20270101
const STEPS = Number(process.env.STEPS) || 2000
/** Every step can be checked when a fault is looked for. */
const EVERY = Number(process.env.EVERY) || 20

/** Tables whose rows may change by a step; a refused step leaves all of them alone. */
const TABLES = [
  'trade',
  'trade_line',
  'moved_part',
  'stock',
  'stock_order',
  'stock_move',
  'batch',
  'serial',
  'pick',
  'transfer',
  'transfer_line',
  'stocktaking',
  'money_order',
  'money_transfer',
  'settle_line',
  'money_account',
]

test('whatever people do in whatever order, stock, cost, arrears and accounts agree with what has moved', async () => {
  using backend = testBackend()
  const { db } = backend
  const owner = await backend.owner()
  const { company } = owner
  const { call, ...shop } = shopOf(owner)
  db.run(`insert into warehouse (company, id, name, create_time) values (:company, 'second', '二号仓', 1)`, { company })
  const warehouses: string[] = (await shop.warehouses()).map(({ _id }: any) => _id)
  const shirt = { spec_list: [{ name: '颜色', values: ['红', '蓝'] }] }
  const colours = ['红', '蓝'].map((name) => ({
    unit: '瓶',
    scale: 1,
    name,
    skus: [name],
    price: '10',
    market_price: '',
    bid_price: '',
    min_price: '',
  }))
  const goods = [
    { id: await shop.goods('水'), specs: [''], units: ['瓶', '箱'] },
    { id: await shop.goods('布', { ...shirt, sku_datas: colours }), specs: ['红', '蓝'], units: ['瓶', '箱'] },
    { id: await shop.goods('奶', { trace_type: 2, bn_trace: true }), specs: [''], units: ['瓶', '箱'], trace: 2 },
    {
      id: await shop.goods('机', {
        trace_type: 1,
        sn_trace: true,
        unit_list: [{ unit: '瓶', scale: 1 }],
        sku_datas: [colours[0]!].map((row) => ({ ...row, name: '', skus: [] })),
      }),
      specs: [''],
      units: ['瓶'],
      trace: 1,
    },
  ]
  const stores = [await shop.store('甲'), await shop.store('乙')]
  const suppliers = [await shop.supplier('丙')]
  const { below, pick } = dice(SEED)
  let serial = 0

  const ids = (sql: string): string[] => db.all<{ id: string }>(sql).map(({ id }) => id)
  const anyTrade = (kind: string) =>
    pick(ids(`select id from trade where kind = '${kind}' order by rowid desc limit 8`)) ?? 'none'
  const money = () => `${Date.now()}${below(10)}`.padStart(14, '2').slice(-14)
  const line = (signed: boolean) => {
    const { id, specs, units } = pick(goods)
    const count = 1 + below(6)
    return {
      goods: id,
      count: signed && below(8) === 0 ? -count : count,
      price: 1 + below(4000) / 1000,
      unit: pick(units),
      spec: pick(specs),
    }
  }
  const lines = (signed = false) => Array.from({ length: 1 + below(3) }, () => line(signed))
  const parties = { sales: () => ({ store_id: pick(stores) }), purchase: () => ({ supplier_id: pick(suppliers) }) }
  const ordersOf = {
    sales: 'salesv2/orders',
    'sales-refund': 'salesv2/refund',
    purchase: 'purchasev2/orders',
    'purchase-refund': 'purchasev2/refund',
  }
  const kinds = Object.keys(ordersOf) as (keyof typeof ordersOf)[]

  const save = (side: 'sales' | 'purchase') => {
    const direct = below(3) === 0 ? { targetWarehouseId: pick(warehouses) } : {}
    const ordersId = below(5) === 0 ? anyTrade(side) : ''
    return call(`${ordersOf[side]}/saveOrders`, { ordersId, data: form(lines(true), parties[side](), direct) })
  }
  const giveBack = (side: 'sales' | 'purchase') => {
    const order = pick(
      db.all<{ id: string; party: string }>(
        'select id, party from trade where kind = :side and state > 0 order by rowid desc limit 8',
        { side },
      ),
    )
    const source =
      order &&
      db.all<any>(
        'select goods, unit, combination spec, count / 1000.0 count from trade_line where orders = :id and count > 0',
        { id: order.id },
      )
    if (!source?.length) return Promise.resolve()
    const { goods, unit, spec, count } = pick(source) as any
    const party = side === 'sales' ? { store_id: order!.party } : { supplier_id: order!.party }
    // Of a box single bottles come back as well.
    const back = below(4) ? unit : '瓶'
    const data = form([{ goods, unit: back, spec, count: 1 + below(count + 1), price: 2 }], party, {
      rel_orders_id: below(4) ? order!.id : '',
    })
    return call(`${ordersOf[`${side}-refund`]}/saveOrders`, { data })
  }
  /** A stock order by hand or for a document, with serial numbers and batches. */
  const stockForm = (into: boolean) => {
    const warehouse_id = pick(warehouses)
    const kind = pick(into ? (['purchase', 'sales-refund', ''] as const) : (['sales', 'purchase-refund', ''] as const))
    const source = kind && anyTrade(kind)
    const rows = source
      ? db
          .all<any>(
            `select goods, unit, combination spec, rest / (scale * 1.0) count from trade_line where orders = :source and rest <> 0`,
            { source },
          )
          .map((row) => ({ ...row, count: below(2) ? row.count : Math.sign(row.count), price: 3 }))
          .map((row) => (below(6) ? row : { ...row, unit: '瓶' }))
      : lines()
    const types: Record<string, number> = {
      purchase: 2,
      'sales-refund': 3,
      sales: -1,
      'purchase-refund': -2,
      '': into ? 9 : -9,
    }
    const data = form(rows, {}).orders_goods.map((row) => {
      const { trace } = goods.find(({ id }) => id === row.goods_id)!
      const isIn = into === row.goods_cnt > 0
      const amount = Math.abs(row.goods_cnt)
      const here = { warehouse_id, goods: row.goods_id }
      if (trace === 1) {
        const known = db.all<{ sn: string }>(
          'select sn from serial where goods = :goods and warehouse = :warehouse_id and state = 1 limit 20',
          here,
        )
        return {
          ...row,
          snlist: isIn
            ? Array.from({ length: amount }, () => ({ sn: `SN${below(9) ? serial++ : below(serial + 1)}` }))
            : known.slice(0, amount),
        }
      }
      if (trace !== 2) return row
      const known = db.all<{ id: string; no: string; quantity: number }>(
        'select id, no, quantity from batch where goods = :goods and warehouse = :warehouse_id and quantity > 0 limit 1',
        here,
      )
      return {
        ...row,
        bnlist: isIn
          ? [{ bn: `B${below(3)}`, expire_date: '2028-01-01', quantity: amount }]
          : known.map(({ id, no }) => ({ bn: no, bn_id: id, quantity: amount })),
      }
    })
    return call(`stockv2/orders/${into ? 'intoOrders' : 'outOrders'}`, {
      data: {
        orders_date: Date.now(),
        stk_type: types[kind],
        warehouse_id,
        rel_orders_type: kind,
        rel_orders_id: source,
        orders_goods: data,
      },
    })
  }
  const settleTypes = [
    ['receipt', 10, 1, 'SKD', ['sales']],
    ['receipt', 30, 1, 'SKD', []],
    ['receipt', 21, 2, 'SKD', ['purchase-refund']],
    ['payment', 20, 2, 'FKD', ['purchase']],
    ['payment', 40, 2, 'FKD', []],
    ['payment', 11, 1, 'FKD', ['sales-refund', 'sales']],
    ['chargeoff', 101, 1, 'HXD', ['sales-refund', 'sales']],
    ['chargeoff', 201, 2, 'HXD', ['purchase-refund', 'purchase']],
  ] as const
  const settle = () => {
    const [action, settle_type, biz_type, prefix, kinds] = pick(settleTypes)
    const biz_id = biz_type === 1 ? pick(stores) : pick(suppliers)
    const sides = kinds.map((kind) =>
      db.all<{ id: string; open: number }>(
        `select id, open from trade where party = :biz_id and kind = :kind and state > 0 and open <> 0 order by rowid limit :most`,
        { biz_id, kind, most: 1 + below(3) },
      ),
    )
    const sums = sides.map((side) => side.reduce((all, { open }) => all + open, 0) / 10)
    const sum = action === 'chargeoff' ? Math.min(...sums) : (sums[0] ?? below(9000))
    return call(`finance/${action}/createOrders`, {
      data: {
        orders_no: prefix + money(),
        orders_date: Date.now(),
        settle_type,
        biz_type,
        biz_id,
        account_id: pick(['10', '12']),
        // A sale is paid out only below 0, which few are.
        orders_list: (settle_type === 11 && below(4) ? sides.slice(0, 1) : sides)
          .flat()
          .map(({ id }) => ({ orders_id: id })),
        actual_money: below(3) ? sum : Math.round(sum / (1 + below(3))),
        discount_money: below(4) ? 0 : below(100),
      },
    })
  }
  const accounts = ['10', '12']
  const daily = () => {
    const isIncome = below(2) > 0
    const party = below(2) ? { biz_type: 1, biz_id: pick(stores) } : {}
    return call('finance/dailyacc/createOrders', {
      data: {
        orders_date: Date.now(),
        settle_type: isIncome ? 51 : 50,
        subject_id: isIncome ? '101' : pick(['201', '101']),
        actual_money: below(9000) - 100,
        account_id: pick(accounts),
        ...party,
      },
    })
  }
  const moneyTransfer = () =>
    call('finance/transfer/saveOrders', {
      data: {
        orders_date: Date.now(),
        rec_orders_date: Date.now(),
        account_id: pick(accounts),
        rec_account_id: pick(accounts),
        actual_money: below(9000),
        fee_money: below(3) * 10 - 1,
        fee_paytype: below(2),
      },
    })
  /** Somebody counts the till, at times with a balance in mind that is no longer true. */
  const adjust = async () => {
    const id = pick(accounts)
    const { balance } = await call('finance/account/getAccount', { id })
    const data = { old_balance: balance + (below(4) ? 0 : 1), balance: below(90_000) / 10 }
    return call('finance/account/modifyAccountBalance', { id, data })
  }
  const moneyStep = () => {
    const { id, kind, transfer } = pick(
      db.all<{ id: string; kind: string; transfer: string }>(
        'select id, kind, transfer from money_order order by rowid desc limit 20',
      ),
    ) ?? { id: 'none', kind: 'receipt', transfer: '' }
    const step = pick([
      'approvedOrders',
      'approvedOrders',
      'deleteOrders',
      ...(kind === 'receipt' || kind === 'payment' ? ['chargeOffOrders'] : []),
    ])
    if (transfer && below(4)) return call(`finance/transfer/${step}`, { ordersId: transfer })
    return call(`finance/${kind}/${step}`, { ordersId: id })
  }
  const step = () => {
    const kind = pick(kinds)
    const ordersId = anyTrade(kind)
    const at = ordersOf[kind]
    return pick([
      () => call(`${at}/approvedOrders`, { ordersId }),
      () => call(`${at}/approvedOrders`, { ordersId }),
      () => call(`${at}/applyStockOrders`, { ordersId, warehouseId: pick(warehouses) }),
      () => call(`${at}/completeOrders`, { ordersId }),
      () => call(`${at}/cancelOrders`, { ordersId, type: pick(['stock', 'complete']) }),
      () => call(`${at}/deleteOrders`, { ordersId }),
      () => call('salesv2/orders/deliverOrders', { ordersId }),
    ])()
  }
  /** What the stock page of a goods does: count anew, price anew, clear. */
  const correct = async () => {
    const { id } = pick(goods)
    const warehouseId = pick(warehouses)
    const rows: any[] = await call('stockv2/goods/getGoodsSkuStockData', { goodsId: id, warehouseId, allSku: true })
    const row = pick(rows)
    const loaded = { ...row, loaded_count: row.remain_count, loaded_price: row.cost_price }
    const [remain_count, cost_price] = [below(2) ? row.remain_count : below(40), below(2) ? row.cost_price : below(900)]
    return pick([
      () =>
        call('stockv2/goods/updateGoodsStock', {
          goodsId: id,
          warehouseId,
          stockData: [{ ...loaded, remain_count, cost_price }],
        }),
      () => call('stockv2/goods/updateGoodsCostPrice', { goodsId: id, costPrice: 1 + below(900), unitScale: 1 }),
      () => call('stockv2/goods/deleteGoods', { goodsId: id, stockId: below(5) ? row.stock_id || 'none' : '' }),
    ])()
  }
  const transfer = () =>
    call('stockv2/transfer/saveOrders', {
      data: {
        orders_date: Date.now(),
        out_warehouse_id: pick(warehouses),
        into_warehouse_id: pick(warehouses),
        orders_goods: form(lines(), {}).orders_goods,
      },
    })
  const transferStep = () => {
    const { id, state } = pick(
      db.all<{ id: string; state: number }>('select id, state from transfer order by rowid desc limit 4'),
    ) ?? { id: 'none', state: 0 }
    // Mostly the next step, but any of them may be tapped too late.
    const next = state < 2 ? ['approvedOrders', 'processOrders'][state]! : 'completeOrders'
    const step = below(4) ? next : pick(['approvedOrders', 'processOrders', 'completeOrders', 'deleteOrders'])
    return call(`stockv2/transfer/${step}`, { ordersId: id })
  }
  /** Counts some goods, in a warehouse that is not always locked for it. */
  const count = async () => {
    const warehouse_id = pick(warehouses)
    const lock = (locked: boolean) => call('stockv2/warehouse/updateLock', { id: warehouse_id, locked })
    if (below(4)) await lock(true)
    const counted = lines().map((one) => ({ ...one, count: below(2) ? one.count : below(60) }))
    try {
      await call('stockv2/invetak/saveOrders', {
        data: { orders_date: Date.now(), warehouse_id, orders_goods: form(counted, {}).orders_goods },
      })
      const sale = await call('salesv2/orders/saveOrders', { data: directSale(warehouse_id) }).catch(String)
      return () => {
        expect(sale).toContain('已锁定')
        for (const { goods, spec } of counted) checkCount(warehouse_id, goods, spec, counted)
      }
    } finally {
      await lock(false)
    }
  }
  const checkCount = (warehouse: string, goods: string, spec: string, counted: ReturnType<typeof lines>) => {
    const same = counted.filter((one) => one.goods === goods && one.spec === spec)
    const pieces = same.reduce((all, one) => all + one.count * (one.unit === '箱' ? 12 : 1), 0)
    const stock = db.one<{ quantity: number }>(
      'select quantity from stock where warehouse = :warehouse and goods = :goods and combination = :spec',
      { warehouse, goods, spec },
    )
    expect(stock?.quantity ?? 0).toBe(pieces * 1000)
  }
  const directSale = (targetWarehouseId: string) =>
    form([{ goods: goods[0]!.id, count: 1, price: 2 }], parties.sales(), { targetWarehouseId })
  const undoStock = () =>
    call('stockv2/orders/deleteOrders', { ordersId: pick(ids('select id from stock_order order by rowid')) ?? 'none' })

  const odd = (sql: string) => expect(db.all(sql)).toEqual([])
  /** Batches and serial numbers add up to the stock. */
  const checkTraces = () => {
    odd(`select * from stock where goods = '${goods[2]!.id}' and quantity <> (
      select coalesce(sum(quantity), 0) from batch where batch.goods = stock.goods and batch.warehouse = stock.warehouse)`)
    odd(`select * from stock where goods = '${goods[3]!.id}' and quantity <> (select count(*) * 1000 from serial
      where serial.goods = stock.goods and serial.warehouse = stock.warehouse and state = 1)`)
  }

  /** What was booked at the end is worth what it would be if all were worked out once more. */
  const checkValues = (round: number, name: string) =>
    db.attempt(() => {
      const booked = snapshot()
      for (const goods of db.all<{ goods: string; combination: string }>(
        'select distinct goods, combination from stock_move',
      )) {
        revalue({ db, company, now: 0 }, goods)
      }
      expect(snapshot() === booked, `${round}: ${name}`).toBe(true)
    })
  const snapshot = () => JSON.stringify(TABLES.map((table) => db.all(`select * from ${table}`)))
  // Enough to sell from the start.
  for (const warehouse_id of warehouses) {
    const { orders_goods } = form(
      [
        { goods: goods[0]!.id, count: 300, price: 5 },
        ...['红', '蓝'].map((spec) => ({ goods: goods[1]!.id, count: 300, price: 7, spec })),
      ],
      {},
    )
    await call('stockv2/orders/intoOrders', {
      data: { orders_date: Date.now(), stk_type: 9, warehouse_id, orders_goods },
    })
  }
  const done: Record<string, number> = {}
  let before = ''
  for (let round = 0; round < STEPS; round++) {
    const [name, run] = pick([
      ['purchase', () => save('purchase')],
      ['purchase', () => save('purchase')],
      ['sale', () => save('sales')],
      ['return', () => giveBack('sales')],
      ['give back', () => giveBack('purchase')],
      ['stock in', () => stockForm(true)],
      ['stock in', () => stockForm(true)],
      ['stock out', () => stockForm(false)],
      ['settle', settle],
      ['settle', settle],
      ['settle', settle],
      ['money step', moneyStep],
      ['money step', moneyStep],
      ['money step', moneyStep],
      ['daily', daily],
      ['money transfer', moneyTransfer],
      ['adjust', adjust],
      ['step', step],
      ['step', step],
      ['step', step],
      ['undo', undoStock],
      ['correct', correct],
      ['transfer', transfer],
      ['transfer step', transferStep],
      ['transfer step', transferStep],
      ['count', count],
    ] as const)
    const isChecked = round % EVERY === 0
    if (isChecked) before = snapshot()
    let check: unknown
    try {
      check = await run()
      done[name] = (done[name] ?? 0) + 1
    } catch (refusal) {
      const { message } = refusal as Error
      expect([round, name, message]).not.toContain('操作失败，请稍后再试')
      if (isChecked) expect(snapshot() === before, `${round}: ${name} was refused and changed something`).toBe(true)
    }
    if (typeof check === 'function') check()
    checkTraces()
    if (isChecked) expect([round, name, recount(db, company)]).toEqual([round, name, 0])
    if (isChecked) checkValues(round, name)
  }
  // Each kind of step has worked, not only been refused.
  const rare = Object.entries(done).filter(([, times]) => times < 10)
  expect([Object.keys(done).length, rare]).toEqual([17, []])
  const types = db.all<{ type: number }>(
    'select distinct settle_type type from money_order where approved > 0 order by 1',
  )
  expect(types.map(({ type }) => type)).toEqual([10, 11, 20, 21, 30, 40, 50, 51, 60, 70, 71, 101, 201])
  // What each party owes is the same by its documents and by what is open.
  odd(`select party from (
    select party, sum(iif(kind like '%refund', -1, 1) * total) billed, sum(iif(kind like '%refund', -1, 1) * open) open
    from trade where state > 0 group by party) sums
    where billed - (select coalesce(sum(iif(biz_type = 1, 1, -1) * iif(kind = 'receipt', 1, -1) * (amount + discount)), 0)
      from money_order where money_order.party = sums.party and state = 1 and kind in ('receipt', 'payment'))
    <> open - (select coalesce(sum(amount - used), 0) from money_order
      where money_order.party = sums.party and state = 1 and settle_type in (30, 40))`)

  odd(`select transfer from money_order join money_transfer on money_transfer.id = transfer
    where money_order.state <> money_transfer.state`)

  // Without its documents all money is back where it was.
  for (const { id, kind, transfer } of db.all<{ id: string; kind: string; transfer: string }>(
    `select id, kind, transfer from money_order where state >= 0 and (transfer = '' or settle_type = 71)`,
  )) {
    await call(`finance/${transfer ? 'transfer' : kind}/deleteOrders`, { ordersId: transfer || id })
  }
  odd('select * from money_account where balance <> opening')
  odd('select * from trade where (settled, discount, chargeoff) <> (0, 0, 0)')
}, 120_000)
