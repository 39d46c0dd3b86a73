/*
 * Fills a company with stock in three warehouses and measures how long lists, statistics and a
 * stock order take over HTTP. `fillWarehouses` first enters stock orders, lets `addYear` multiply
 * them in SQL as past years, and then adds approved sales whose goods have not left. `benchStock`
 * reads back the warehouses and sends its requests with the owner's token.
 */
import type { Caller } from '../../backend/caller.ts'
import type { Database } from '../../backend/database/index.ts'
import type { Goods } from '../../src/records/goods.ts'
import type { Warehouse } from '../../src/records/stock.ts'
import { fill } from './fill.ts'
import { measure } from './measure.ts'

const RUNS = 100
const MOVEMENTS = 200_000
const OPEN_SALES = 2000
/** Lines of one stock order. */
const MOST = 100

/**
 * `turn` walks round the specs, so neighbouring lines can differ; a spec without a name gives an
 * empty one. `sku_datas` needs at least one entry.
 */
const lineOf = ({ _id, name, unit, sku_datas }: Goods, count: number, turn: number) => ({
  goods_id: _id,
  goods_name: name,
  goods_spec: sku_datas[turn % sku_datas.length]!.name ?? '',
  goods_unit: unit,
  goods_cnt: count,
  goods_price: 500,
  total_money: count * 500,
})

export async function allGoods(owner: Caller): Promise<Goods[]> {
  const goods: Goods[] = []
  // Pages by the id of the last goods seen and stops at the first empty page, so 300 goods take
  // four requests and `at(-1)` never meets an empty list.
  for (let lastId = ''; ; lastId = goods.at(-1)!._id) {
    const query = { pageSize: 100, showSkus: true, lastId }
    const { data } = await owner.call<{ data: Goods[] }>('goodsv2/index/listGoods', query)
    if (!data.length) return goods
    goods.push(...data)
  }
}

/** The stock orders of this year once more as those of an earlier one, and each of them taken back. */
function addYear(db: Database, year: number): void {
  for (const sign of [1, -1]) {
    // For year 2 the marks are `-21` and `-2-1`, so both copies get ids of their own, and orders
    // and movements still match through the same mark. `days` works on days written as numbers:
    // 20250615 less 20000 is 20230615.
    const values = { mark: `-${year}${sign}`, sign, ago: year * 31_536_000_000, days: year * 10_000 }
    for (const [table, changes] of [
      [
        'stock_order',
        `id = id || :mark, no = no || :mark, stk_type = stk_type * :sign, create_time = create_time - :ago,
         orders_date = orders_date - :ago, day = day - :days, total = total * :sign`,
      ],
      [
        'stock_move',
        `id = null, orders = orders || :mark, base = base * :sign, value = value * :sign, time = time - :ago,
         day = day - :days`,
      ],
    ] as const) {
      // The copies of the first pass lie in an earlier year, so this filter leaves them out of the
      // second. That one negates the amounts, so the two copies cancel and the present stock stays
      // right.
      db.script(`create temp table copied as select * from ${table} where day > ${new Date().getFullYear()}0000`)
      db.run(`update copied set ${changes}`, values)
      db.script(`insert into ${table} select * from copied; drop table copied`)
    }
  }
}

/** Every goods lies in each of three warehouses, and did so in earlier years; some sales still wait for theirs. */
async function fillWarehouses(db: Database, owner: Caller): Promise<Goods[]> {
  for (const name of ['二号仓', '三号仓']) await owner.call('stockv2/warehouse/save', { data: { name } })
  const warehouses = await owner.call<Warehouse[]>('stockv2/warehouse/list')
  const goods = await allGoods(owner)
  const inYear = goods.length * warehouses.length
  await fill(db, owner, (call) => {
    for (const { _id: warehouse_id } of warehouses) {
      for (let from = 0; from < goods.length; from += MOST) {
        const orders_goods = goods.slice(from, from + MOST).map((one, place) => lineOf(one, 5 + (place % 40), place))
        const data = { orders_date: Date.now(), stk_type: 9, warehouse_id, orders_goods }
        call('stockv2/orders/intoOrders', { data })
      }
    }
    // Each year adds every line twice, there and back: with 5000 goods in three warehouses that is
    // 30,000 movements, and the loop ends after year 6 with 180,000, since a seventh would pass
    // 200,000.
    for (let year = 1; inYear * (1 + 2 * year) < MOVEMENTS + inYear; year++) addYear(db, year)
  })
  for (let order = 0; order < OPEN_SALES; order++) {
    // Three lines of 2 at 500 make the 3000 entered as the total.
    const orders_goods = [0, 1, 2].map((place) => lineOf(goods[(order * 7 + place) % goods.length]!, 2, 0))
    const data = { orders_date: Date.now(), store_id: 'walkin', orders_goods, orders_total_money: 3000 }
    const ordersId = await owner.call<string>('salesv2/orders/saveOrders', { data })
    await owner.call('salesv2/orders/approvedOrders', { ordersId })
  }
  return goods
}

/** How fast the stock of a large catalogue is told and changed. */
export async function benchStock(address: string, db: Database, owner: Caller): Promise<void> {
  const goods = await fillWarehouses(db, owner)
  const warehouses = await owner.call<Warehouse[]>('stockv2/warehouse/list')
  const warehouseId = warehouses[1]!._id

  async function ask(action: string, data: object) {
    const reply = await fetch(`${address}/call/tessel`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: owner.token },
      body: JSON.stringify({ action, data, companyId: owner.company }),
    })
    const { code, message } = await reply.json()
    // A reply can carry an error in `code`; without this check a failed request would count as a
    // fast one.
    if (code) throw new Error(`${action}: ${message}`)
  }
  const list = 'stockv2/goods/listGoods'
  const stats = 'stockv2/report/getStockStatsData'
  // Run 3 books goods 150 to 199, so 100 runs go through 5000 goods; past the end of the catalogue
  // the order would have no lines.
  const fifty = (run: number) => ({
    data: {
      orders_date: Date.now(),
      stk_type: 9,
      warehouse_id: warehouseId,
      orders_goods: goods.slice(run * 50, run * 50 + 50).map((one) => lineOf(one, 3, 0)),
    },
  })
  const requests: [string, string, (run: number) => object][] = [
    ['库存列表第一页', list, () => ({})],
    ['库存列表关键字搜索', list, (run) => ({ keyword: `${run * 90}号` })],
    ['库存列表按库存量排序', list, () => ({ stockNumSort: 'desc' })],
    ['一个仓库的库存列表', list, () => ({ warehouseId })],
    ['单品库存第一页', 'stockv2/goods/listGoodsSkus', () => ({})],
    ['全部仓库的库存统计', stats, () => ({})],
    ['一个仓库的库存统计', stats, () => ({ warehouseId })],
    ['出入库单第一页', 'stockv2/orders/listOrders', () => ({ direction: 'outstock' })],
    ['五十行入库单', 'stockv2/orders/intoOrders', fifty],
  ]
  for (const [what, action, query] of requests) {
    const label = `${what}（${goods.length} 种，${warehouses.length} 个仓库）`
    await measure(label, RUNS, (run) => ask(action, query(run)))
  }
}
