/*
 * Builds a company with a hundred thousand sales orders and measures its lists, saves and reports,
 * then some of them under load, the screens of a phone and the correction of a purchase price.
 * `enter` makes the first thousand orders through the normal calls and `repeat` multiplies their
 * rows in SQL through `copyRows`. The requests of `benchTrade` run in order, since approving and
 * delivering use the orders saved just before. `benchPrices` comes last because it moves
 * `owner.company` to new companies.
 */
import { Worker } from 'node:worker_threads'
import type { Caller } from '../../backend/caller.ts'
import type { Database } from '../../backend/database/index.ts'
import { constant } from '../../backend/shared.ts'
import type { Goods } from '../../src/records/goods.ts'
import { openPhone, slowDown, untilPainted } from './browser.ts'
import { fill } from './fill.ts'
import { goodsData } from './goods.ts'
import { measure, report } from './measure.ts'
import { allGoods } from './stock.ts'

const DAY = 86_400_000
const CUSTOMERS = 5000
const GOODS = 300
/** These are entered as a shop does, the rest of the year repeats them for other customers and earlier days. */
const ENTERED = 1000
const TIMES = 100
/** So many repetitions are of today, which gives reports of one day thousands of customers. */
const TODAY = 4
const RUNS = 30
const PHONES = 10

/**
 * Picks goods and amounts by arithmetic, so the same arguments give the same lines: with 300
 * goods, `from` 5 starts at goods 35 with 1 + 5 % 6 = 6 pieces for 3000, then goods 36 with 1
 * piece for 500.
 */
const linesOf = (goods: readonly Goods[], from: number, count: number) =>
  Array.from({ length: count }, (_, place) => {
    const { _id, name, unit } = goods[(from * 7 + place) % goods.length]!
    const goods_cnt = 1 + ((from + place) % 6)
    return {
      goods_id: _id,
      goods_name: name,
      goods_unit: unit,
      goods_cnt,
      goods_price: 500,
      total_money: goods_cnt * 500,
    }
  })
const sumOf = (lines: readonly { total_money: number }[]) =>
  lines.reduce((all, { total_money }) => all + total_money, 0)

async function enter(db: Database, owner: Caller): Promise<{ customers: string[]; goods: Goods[]; warehouse: string }> {
  const customers: string[] = []
  await fill(db, owner, (call) => {
    for (let index = 1; index <= CUSTOMERS; index++) {
      // `call` hands back the id at once, so `customers` keeps the order of creation, and an index
      // in it says which customer is meant.
      customers.push(call('storev2/index/saveStore', { storeId: '', data: { name: `客户${index}` } }))
    }
    for (let index = 1; index <= GOODS; index++) {
      // None with specs, which a line would have to name.
      call('goodsv2/index/saveGoods', { goodsId: '', data: goodsData(index * 10 + 1, []) })
    }
  })
  const goods = await allGoods(owner)
  const [{ _id: warehouse }] = await owner.call<[{ _id: string }]>('stockv2/warehouse/list')
  // A million of each goods is far more than the entered sales take, so no delivery runs short.
  const stock = goods.map(({ _id, name, unit }) => ({
    goods_id: _id,
    goods_name: name,
    goods_unit: unit,
    goods_cnt: 1_000_000,
    goods_price: 300,
  }))
  const into = { orders_date: Date.now(), stk_type: 9, warehouse_id: warehouse, orders_goods: stock }
  await owner.call('stockv2/orders/intoOrders', { data: into })

  for (let index = 0; index < ENTERED; index++) {
    const orders_goods = linesOf(goods, index, 3 + (index % 2))
    // 5000 / 1000 = 5, so the entered orders go to customers 0, 5, 10 and so on up to 4995.
    // `CUSTOMERS` has to stay a multiple of `ENTERED`, or the index would be a fraction.
    const party = customers[index * (CUSTOMERS / ENTERED)]!
    const money = sumOf(orders_goods)
    const data = { orders_date: Date.now(), store_id: party, orders_goods, orders_total_money: money }
    const ordersId = await owner.call<string>('salesv2/orders/saveOrders', { data })
    await owner.call('salesv2/orders/approvedOrders', { ordersId })
    // Some wait for their goods, and half of them for their money.
    if (index % 20) await owner.call('salesv2/orders/applyStockOrders', { ordersId, warehouseId: warehouse })
    // Odd orders stay unpaid; even ones get a receipt over the full amount. The 50 orders left
    // undelivered have an index divisible by 20, so they are all paid.
    if (index % 2) continue
    const receipt = {
      orders_no: `SKD${20_270_101_000_000 + index}`,
      orders_date: Date.now(),
      settle_type: 10,
      biz_type: 1,
      biz_id: party,
      account_id: '12',
      actual_money: money,
      orders_list: [{ orders_id: ordersId }],
    }
    await owner.call('finance/receipt/approvedOrders', {
      ordersId: await owner.call<string>('finance/receipt/createOrders', { data: receipt }),
    })
  }
  return { customers, goods, warehouse }
}

/**
 * By table, the SQL expression for each column that differs in a copy; `where` is not a column but
 * an extra condition on the rows copied.
 */
type Changes = Record<string, Record<string, string>>
/**
 * Gives the SQL for a copy's key: `a1` becomes `a1~7` in turn 7. Used on an id and on the columns
 * that refer to it, it ties copied lines to the copied order of their own turn.
 */
const again = (name: string) => `${name} || '~' || turn`

/** Stores the rows of a company once more for each turn, with what is "changed" on them. */
function copyRows(db: Database, company: string, times: number, changes: Changes): void {
  for (const [table, changed] of Object.entries(changes)) {
    // Columns are read from the schema, so those without an entry in `changed` are copied as they
    // are.
    const columns = db.all<{ name: string }>(`select name from pragma_table_info('${table}')`).map(({ name }) => name)
    // Turns run from 1 to `times` - 1, the originals being the remaining set: 100 gives 99 copies.
    // `times` must be at least 2, as the first turn is made regardless. Names and expressions go
    // into the SQL as text, so they have to come from this code; only the company is bound.
    db.run(
      `with recursive turns (turn) as (select 1 union all select turn + 1 from turns where turn < ${times - 1})
       insert into ${table} (${columns.join()})
       select ${columns.map((name) => changed[name] ?? name).join()} from ${table} cross join turns
       where company = :company ${changed.where ? `and ${changed.where}` : ''}`,
      { company },
    )
  }
}

/** Every table that a report or list reads gets the entered documents again, with ids, days and customers of their own. */
function repeat(db: Database, company: string, customers: readonly string[]): void {
  // Turns 1 to 3 stay on today with the originals, which makes the 4 of `TODAY`. After that each
  // turn goes back another 3.5 days (350 / 100): turn 4 by 3.5 days, turn 99 by 96 * 3.5 = 336,
  // inside the year the reports ask for.
  const ago = `max(0, turn - ${TODAY - 1}) * ${Math.floor((350 * DAY) / TIMES)}`
  // The day is worked out again from the shifted time, 28,800 seconds ahead of UTC, that is in
  // UTC+8, as a number like 20250615.
  const day = `cast(strftime('%Y%m%d', (orders_date - ${ago}) / 1000 + 28800, 'unixepoch') as integer)`
  // Moves each copy `turn` customers on, wrapping at the end: from place 4995, turn 7 leads to
  // place 2. Entered customers are 5 apart, so turns 0 to 3 never meet and today gets 4000
  // different customers.
  const party = `(select other.id from customer own join customer other on other.place = (own.place + turn) % ${CUSTOMERS}
    where own.id = party)`
  const document = {
    id: again('id'),
    no: again('no'),
    party,
    create_time: `create_time - ${ago}`,
    orders_date: `orders_date - ${ago}`,
    day,
  }
  // `trade` has to come before `trade_line`, whose copies look up their day in the copied order.
  const changes: Changes = {
    trade: document,
    trade_line: {
      id: again('id'),
      orders: again('orders'),
      party,
      day: `(select day from trade where trade.company = trade_line.company and trade.id = ${again('orders')})`,
    },
    money_order: document,
    settle_line: { money: again('money'), trade: again('trade') },
  }
  db.transaction(() => {
    db.script('create temp table customer (place integer primary key, id text unique)')
    // `place` follows the array index; the modulo above needs all 5000 places, without a gap.
    for (const [place, id] of customers.entries()) db.run('insert into customer values (:place, :id)', { place, id })
    copyRows(db, company, TIMES, changes)
    db.script('drop table customer')
  })
}

/** How long it takes to put a purchase price right when its goods have been sold since, so many times. */
export async function benchPrices(db: Database, owner: Caller): Promise<void> {
  for (const [sales, lines] of [
    [5000, 1],
    [5000, 2],
    [50_000, 1],
    [50_000, 2],
  ] as const) {
    const form = { name: `${sales} 张销售单，${lines} 行`, contact: '测量', telephone: '', trade: 10 }
    // A fresh company for each case keeps the sales of one out of the next; later calls go to it
    // through `owner.company`.
    owner.company = (await owner.call('company/createCompany', form)).id
    const { company } = owner
    const goodsId = await owner.call<string>('goodsv2/index/saveGoods', { goodsId: '', data: goodsData(11, []) })
    const supplier_id = await owner.call<string>('supplierv2/index/saveSupplier', { data: { name: '厂' } })
    const [{ _id: targetWarehouseId }] = await owner.call<[{ _id: string }]>('stockv2/warehouse/list')
    const [{ name, unit }] = (await allGoods(owner)) as [Goods]
    const line = (goods_cnt: number, goods_price: number) => ({
      ...{ goods_id: goodsId, goods_name: name, goods_unit: unit, goods_cnt, goods_price },
      total_money: goods_cnt * goods_price,
    })
    const record = (orders_goods: ReturnType<typeof line>[], more: object) => ({
      ...{ orders_date: Date.now(), orders_goods, orders_total_money: sumOf(orders_goods) },
      ...more,
    })
    const buy = (price: number, more: object) => record([line(1_000_000, price)], { supplier_id, ...more })
    const ordersId = await owner.call<string>('purchasev2/orders/saveOrders', { data: buy(80, { targetWarehouseId }) })
    // Only 50 sales are entered by calls; `sales / turn` sets of them, 5000 / 50 = 100 counting
    // the originals, give the number wanted.
    const turn = 50
    const sold = Array.from({ length: lines }, (_, place) => line(1 + place, 100))
    for (let index = 0; index < turn; index++) {
      const data = record(sold, { store_id: constant.WALK_IN_STORE_ID, targetWarehouseId })
      await owner.call('salesv2/orders/saveOrders', { data })
    }
    const document = { id: again('id'), no: again('no') }
    db.transaction(() => {
      // Only the selling side is copied, so the company keeps the one purchase whose price is
      // changed below.
      copyRows(db, company, sales / turn, {
        trade: { ...document, where: `kind = 'sales'` },
        trade_line: { id: again('id'), orders: again('orders'), where: `kind = 'sales'` },
        stock_order: { ...document, source: again('source'), where: 'stk_type < 0' },
        moved_part: {
          ...{ line: again('line'), orders: again('orders') },
          where: 'orders in (select id from stock_order where stk_type < 0)',
        },
        stock_move: { id: 'null', orders: again('orders'), where: 'base < 0' },
      })
      // The copied movements have bypassed the stock row, so its sums are taken anew. They run
      // over the whole company without looking at the goods, which works because it has just one.
      const sums = 'from stock_move where stock_move.company = stock.company'
      db.run(
        `update stock set quantity = (select sum(base) ${sums}), value = (select sum(value) ${sums}) where company = :company`,
        { company },
      )
    })
    await measure(`改正进价，之后有 ${sales} 张销售单，每张 ${lines} 行`, 6, async (run) => {
      const { update_time } = await owner.call<{ update_time: number }>('purchasev2/orders/getOrders', { ordersId })
      // The order starts at 80, so run 0 sets 70, run 1 sets 80 again, and each save really
      // changes the price. `update_time` is read anew because the run before has saved the order.
      await owner.call('purchasev2/orders/saveOrders', { ordersId, data: buy(run % 2 ? 80 : 70, { update_time }) })
    })
  }
}

async function benchPages(address: string, username: string): Promise<void> {
  const { browser, page } = await openPhone(address, username)
  const open = (path: string) => page.evaluate((path) => (window.location.hash = path), path)
  const top = page.locator('.page:not(.is-covered)')

  await open('/pages_sales/orders/orders-list')
  await top.locator('.orders-box').first().waitFor()
  await slowDown(page, 4)
  const states: number[] = []
  for (let run = 0; run < 20; run++) {
    await page.waitForTimeout(500)
    const name = run % 2 ? '待发货' : '待出库'
    // The cards of the tab before go with the tap.
    const shown = `[...document.querySelectorAll('.page:not(.is-covered) .orders-box')].filter((card) =>
      card.innerText.includes('${name}')).length >= 5`
    states.push(await untilPainted(page, () => top.locator('.navbar').getByText(name).tap(), shown))
  }
  report('从点击订单状态到订单画好（CPU 放慢 4 倍）', states)

  await open('/pages_sales/report/sales-report')
  await top.locator('.sales-item').first().waitFor()
  const tabs: number[] = []
  for (let run = 0; run < 10; run++) {
    // Going back to the goods tab first makes the measured tap a real change; `exact` keeps 商品
    // from also matching 商品品类.
    await top.getByText('商品', { exact: true }).tap()
    await top.getByText('商品品类').waitFor()
    await top.locator('.sales-item').first().waitFor()
    await page.waitForTimeout(500)
    const shown = `document.querySelector('.page:not(.is-covered) .stats-card').textContent.includes('客户数')
      && document.querySelectorAll('.page:not(.is-covered) .sales-item').length > 8`
    tabs.push(await untilPainted(page, () => top.getByText('客户', { exact: true }).tap(), shown))
  }
  // `repeat` gives four of every five customers an order of today: (5 - 1) * 1000 = 4000.
  const rows = (CUSTOMERS / ENTERED - 1) * ENTERED
  report(`从点击报表标签到 ${rows} 行画好（CPU 放慢 4 倍）`, tabs)
  await browser.close()
}

type Request = [what: string, action: string, query: (run: number) => object]

/** Phones that ask for one report after the other, in a thread of their own: they take none of the server's time. */
const READERS = `
  const { url, headers, bodies } = require('node:worker_threads').workerData
  for (let phone = 0; phone < ${PHONES}; phone++) void (async () => {
    for (let run = phone; ; run++) {
      const body = bodies[run % bodies.length]
      await (await fetch(url, { method: 'POST', headers, body })).arrayBuffer()
    }
  })()`

/** How soon others are answered while ten phones ask for reports of a year. */
async function benchOthers(address: string, owner: Caller, reports: Request[], others: Request[]): Promise<void> {
  const url = `${address}/call/tessel`
  const headers = { 'content-type': 'application/json', authorization: owner.token }
  const bodyOf = ([, action, query]: Request, run: number) =>
    JSON.stringify({ action, data: query(run), companyId: owner.company })
  // The bodies are made beforehand, as functions cannot be passed to a worker. Each phone starts
  // at its own number and goes round: with five reports, phone 7 begins with the third.
  const bodies = reports.map((report) => bodyOf(report, 0))
  const phones = new Worker(READERS, { eval: true, workerData: { url, headers, bodies } })
  for (const other of others) {
    await measure(`${other[0]}，同时有 ${PHONES} 部手机在看报表`, RUNS * 5, async (run) => {
      const reply = await fetch(url, { method: 'POST', headers, body: bodyOf(other, run) })
      const { code, message } = await reply.json()
      if (code) throw new Error(`${other[0]}: ${message}`)
    })
  }
  // The phones ask without end, so the thread has to be stopped from here.
  await phones.terminate()
}

/** How fast lists, saves, arrears and reports are in a business with a hundred thousand orders a year. */
export async function benchTrade(address: string, db: Database, owner: Caller, username: string): Promise<void> {
  const form = { name: '十万张订单', contact: '测量', telephone: '', trade: 10 }
  owner.company = (await owner.call('company/createCompany', form)).id
  const { customers, goods, warehouse } = await enter(db, owner)
  repeat(db, owner.company, customers)

  const now = Date.now()
  const year = { startDay: now - 364 * DAY, endDay: now }
  const month = { startDay: now - 30 * DAY, endDay: now }
  const list = 'salesv2/orders/listOrders'
  const orders: string[] = []
  const { data: first } = await owner.call<{ data: { _id: string }[] }>(list, { pageSize: 100 })
  const later = { lastId: first.at(-1)!._id, pageNo: 2 }
  const lines = linesOf(goods, 5, 20)
  const requests: Request[] = [
    ['订单列表第一页', list, () => ({})],
    ['订单列表后面的一页', list, () => later],
    ['订单列表关键字搜索', list, (run) => ({ keyword: `客户${run * 45 + 1}` })],
    [
      '保存二十行的订单',
      'salesv2/orders/saveOrders',
      (run) => ({
        data: { orders_date: now, store_id: customers[run], orders_goods: lines, orders_total_money: sumOf(lines) },
      }),
    ],
    ['审核', 'salesv2/orders/approvedOrders', (run) => ({ ordersId: orders[run] })],
    ['出库', 'salesv2/orders/applyStockOrders', (run) => ({ ordersId: orders[run], warehouseId: warehouse })],
    ['一个客户的未结单据', list, (run) => ({ bizId: customers[run * 7], settleState: 'unsettle', viewMode: 'settle' })],
    [
      `${CUSTOMERS} 个客户的欠款`,
      'finance/settle/listBizSettleStatsData',
      () => ({ bizType: 1, ...year, filterZero: true }),
    ],
    ['一年的收付款报表', 'finance/report/listDateSettleGroupData', () => ({ dateType: 'month', ...year })],
    ['一个月的商品销售报表', 'salesv2/report/getSalesStatsData', () => ({ type: 'goods', version: 2, ...month })],
    ['一年的商品销售报表', 'salesv2/report/getSalesStatsData', () => ({ type: 'goods', version: 2, ...year })],
    ['一年的客户销售报表', 'salesv2/report/getSalesStatsData', () => ({ type: 'store', version: 2, ...year })],
    ['一年的业务概况', 'visits/report/getWorkReportData', () => year],
    ['一年的员工维护客户', 'visits/report/listMemberWorks', () => year],
    ['客户日志第一页', 'storev2/bizLog/listBizLog', () => ({})],
  ]
  for (const [what, action, query] of requests) {
    await measure(`${what}（${ENTERED * TIMES} 张订单）`, RUNS, async (run) => {
      const reply = await owner.call(action, query(run))
      // Saved ids are kept in the order they arrive; the approve and delivery requests, which come
      // later in the list, take them by `orders[run]`.
      if (action.endsWith('saveOrders')) orders.push(reply)
    })
  }
  const named = (...begins: string[]) => requests.filter(([what]) => begins.some((begin) => what.startsWith(begin)))
  await benchOthers(address, owner, named('一年的'), named('订单列表第一页', '保存', '一个客户'))
  await benchPages(address, username)
  await benchPrices(db, owner)
}
