import { expect, test } from 'vitest'
import { dice } from '../../build/dice.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'
import { recount } from './recount.ts'

const SEED = Number(process.env.SEED) || 1
/** Thousands can be tried when a fault is looked for. */
const SEEDS = Number(process.env.SEEDS) || 45
const STEPS = 40

interface Bought {
  no: number
  lines: { goods: number; count: number; price: number; unit: string }[]
  typed: number[]
  isOpen: boolean
}

/** One business types everything rightly. The other puts its prices right later, and takes back what never came. */
test('a business whose mistakes were put right stands where it would without them', async () => {
  using backend = testBackend()
  const { db } = backend
  for (let seed = SEED; seed < SEED + SEEDS; seed++) {
    const { below, pick } = dice(seed * 7919)
    /** Prices that no piece can have in whole cents; or receipts that never were. */
    const [isOdd, isBogus] = [seed % 3 === 1, seed % 3 === 2]
    async function open(isRight: boolean) {
      const owner = await backend.owner()
      const { company } = owner
      const shop = shopOf(owner)
      const [{ _id: first }] = await shop.warehouses()
      const others = ['二号仓', '三号仓'].map((name) => ({ name, id: `${name}${company}` }))
      for (const { id, name } of others) {
        db.run(`insert into warehouse (company, id, name, create_time) values (:company, :id, :name, 1)`, {
          company,
          id,
          name,
        })
      }
      return {
        ...{ isRight, owner, company, call: shop.call, documents: new Map<number, string>() },
        warehouses: [first, ...others.map(({ id }) => id)] as string[],
        goods: [await shop.goods('水'), await shop.goods('茶')],
        party: { store_id: await shop.store('甲'), supplier_id: await shop.supplier('丙') },
      }
    }
    type Shop = Awaited<ReturnType<typeof open>>
    const [right, wrong] = [await open(true), await open(false)]
    /** The right one first: what it refuses nobody does. */
    async function both(run: (shop: Shop) => Promise<unknown>): Promise<boolean> {
      try {
        await run(right)
      } catch (refusal) {
        expect((refusal as Error).message, `seed ${seed}`).not.toContain('操作失败')
        return false
      }
      await run(wrong)
      return true
    }
    const price = () => (isOdd ? (1 + below(9000)) / 100 : (1 + below(900)) / 10)
    const anyLines = (most: number) =>
      Array.from({ length: 1 + below(2) }, () => ({ goods: below(2), count: 1 + below(most), price: price() }))
    const linesFor = (shop: Shop, lines: readonly { goods: number; count: number; price: number; unit?: string }[]) =>
      lines.map((line) => ({ ...line, goods: shop.goods[line.goods]! }))
    const bought: Bought[] = []
    const sold: { no: number; goods: number; count: number; price: number }[] = []
    const bogus: string[] = []
    let count = 0

    const boughtIn = (shop: Shop, { lines, typed }: Bought) =>
      linesFor(shop, shop.isRight ? lines : lines.map((line, place) => ({ ...line, price: typed[place]! })))
    async function putRight(one: Bought): Promise<void> {
      one.isOpen = false
      const ordersId = wrong.documents.get(one.no)!
      const { update_time } = await wrong.call('purchasev2/orders/getOrders', { ordersId })
      const data = form(linesFor(wrong, one.lines), wrong.party, { update_time })
      await wrong.call('purchasev2/orders/saveOrders', { ordersId, data })
    }
    /** Answers whether something could be taken back: else its goods were needed. */
    async function takeBack(): Promise<boolean> {
      const [ordersId] = bogus.splice(below(bogus.length), 1)
      const { code } = await wrong.owner.call('stockv2/orders/deleteOrders', { ordersId })
      if (code) bogus.push(ordersId!)
      return !code
    }

    const steps = {
      async buy() {
        const lines = anyLines(12).map((line) => ({ ...line, unit: below(3) ? '瓶' : '箱' }))
        const typed = lines.map((line) => (below(2) ? line.price : Math.round(line.price * 100) / 10))
        const one = { no: count++, lines, typed, isOpen: true }
        const [at, isAtOnce] = [below(3), below(3) > 0]
        const isDone = await both(async (shop) => {
          const direct = isAtOnce ? { targetWarehouseId: shop.warehouses[at] } : {}
          const data = form(boughtIn(shop, one), shop.party, direct)
          const ordersId = await shop.call('purchasev2/orders/saveOrders', { data })
          shop.documents.set(one.no, ordersId)
          if (isAtOnce) return
          // Some comes first, the rest elsewhere.
          await shop.call('purchasev2/orders/approvedOrders', { ordersId })
          const [line] = form([{ ...boughtIn(shop, one)[0]!, count: 1, ...(isOdd && { unit: '瓶' }) }], {}).orders_goods
          const orders_goods = [{ ...line!, goods_price: '', total_money: '' }]
          const source = { rel_orders_type: 'purchase', rel_orders_id: ordersId, stk_type: 2 }
          await shop.call('stockv2/orders/intoOrders', {
            data: { orders_date: Date.now(), ...source, warehouse_id: shop.warehouses[at], orders_goods },
          })
          const rest = { ordersId, warehouseId: shop.warehouses[(at + 1) % 3] }
          await shop.owner.call('purchasev2/orders/applyStockOrders', rest)
        })
        if (isDone) bought.push(one)
      },
      async sell() {
        const [no, lines, at] = [count++, anyLines(9), below(3)]
        const isDone = await both(async (shop) => {
          const data = form(linesFor(shop, lines), shop.party, { targetWarehouseId: shop.warehouses[at] })
          shop.documents.set(no, await shop.call('salesv2/orders/saveOrders', { data }))
        })
        if (isDone) sold.push({ no, ...lines[0]! })
      },
      async bringBack() {
        const sale = pick(sold)
        if (!sale) return
        const [at, some, isFree] = [below(3), 1 + below(sale.count), !below(5)]
        await both((shop) => {
          const source = isFree ? {} : { rel_orders_id: shop.documents.get(sale.no) }
          const more = { targetWarehouseId: shop.warehouses[at], ...source }
          const data = form(linesFor(shop, [{ ...sale, count: some }]), shop.party, more)
          return shop.call('salesv2/refund/saveOrders', { data })
        })
      },
      async giveBack() {
        const one = pick(bought)
        if (!one) return
        const at = below(3)
        await both((shop) => {
          const more = { targetWarehouseId: shop.warehouses[at], rel_orders_id: shop.documents.get(one.no) }
          const data = form(linesFor(shop, [{ ...one.lines[0]!, count: 1 }]), shop.party, more)
          return shop.call('purchasev2/refund/saveOrders', { data })
        })
      },
      async carry() {
        const [from, to, lines] = [below(3), below(3), anyLines(9)]
        await both(async (shop) => {
          const { orders_date, orders_goods } = form(linesFor(shop, lines), {})
          const way = { out_warehouse_id: shop.warehouses[from], into_warehouse_id: shop.warehouses[to] }
          const data = { orders_date, orders_goods, ...way }
          const ordersId = await shop.call('stockv2/transfer/saveOrders', { data })
          await shop.call('stockv2/transfer/approvedOrders', { ordersId })
          await shop.call('stockv2/transfer/processOrders', { ordersId })
        })
      },
      /** Somebody corrects the count, and perhaps sets the cost of what lies there: nobody does where nothing does. */
      async correct() {
        const [at, goods, more, cost] = [
          below(3),
          below(2),
          below(7) - 3,
          below(4) || isBogus ? undefined : 100 + below(900),
        ]
        await both(async (shop) => {
          const place = { goodsId: shop.goods[goods], warehouseId: shop.warehouses[at] }
          const [row] = await shop.call('stockv2/goods/getGoodsSkuStockData', { ...place, allSku: true })
          const { remain_count, cost_price } = row
          const loaded = { ...row, loaded_count: remain_count, loaded_price: cost_price }
          const stockData = [{ ...loaded, remain_count: remain_count + more, cost_price: cost ?? cost_price }]
          await shop.call('stockv2/goods/updateGoodsStock', { ...place, stockData })
        })
      },
      /** What was counted is no mistake that goes away with a receipt. */
      async takeStock() {
        if (isBogus) return
        const [at, goods, more] = [below(3), below(2), below(9) - 4]
        await both(async (shop) => {
          const [goodsId, warehouse_id] = [shop.goods[goods]!, shop.warehouses[at]!]
          const place = { goodsId, warehouseId: warehouse_id, allSku: true }
          const [{ remain_count }] = await shop.call('stockv2/goods/getGoodsSkuStockData', place)
          const lock = (locked: boolean) => shop.call('stockv2/warehouse/updateLock', { id: warehouse_id, locked })
          await lock(true)
          const counted = form([{ goods: goodsId, count: Math.max(0, remain_count + more), price: 3 }], {})
          const reply = await shop.owner.call('stockv2/invetak/saveOrders', { data: { ...counted, warehouse_id } })
          await lock(false)
          if (reply.code) throw new Error(reply.message)
        })
      },
      async undoSale() {
        const sale = !below(3) && pick(sold)
        if (!sale) return
        await both((shop) =>
          shop.call('salesv2/orders/cancelOrders', { ordersId: shop.documents.get(sale.no), type: 'stock' }),
        )
      },
      async putRight() {
        const open = bought.filter(({ isOpen }) => isOpen)
        if (open.length) await putRight(pick(open))
      },
      async bookWhatNeverCame() {
        if (!isBogus || below(2)) return
        const { orders_goods } = form(linesFor(wrong, anyLines(9).slice(0, 1)), {})
        const data = { orders_date: Date.now(), stk_type: 9, warehouse_id: wrong.warehouses[below(3)], orders_goods }
        bogus.push(await wrong.call('stockv2/orders/intoOrders', { data }))
      },
      takeBack: async () => void (bogus.length && (await takeBack())),
    }
    const often = [steps.buy, steps.buy, steps.sell, steps.sell, steps.sell, steps.carry]
    for (let step = 0; step < STEPS; step++) await pick([...Object.values(steps), ...often])()
    for (const one of bought) if (one.isOpen) await putRight(one)
    while (bogus.length && (await takeBack()));
    // Some of what never came had to be there for what was done since.
    if (bogus.length) continue

    const stand = async ({ company, goods, warehouses, call }: Shop) => {
      const all = (sql: string) => db.all<Record<string, any>>(sql, { company })
      const day = 86_400_000
      const days = { dateType: 'day', startDay: Date.now() - day, endDay: Date.now() + day }
      return {
        stock: all(`select warehouse, goods, quantity, value, last_cost from stock
            where company = :company and (quantity or last_cost)`)
          .map((row) => ({ ...row, warehouse: warehouses.indexOf(row.warehouse), goods: goods.indexOf(row.goods) }))
          .sort((one, other) => one.warehouse - other.warehouse || one.goods - other.goods),
        sales: all(`select line.kind, place, moved, value from trade_line line join trade
              on trade.company = line.company and trade.id = orders
            where line.company = :company and line.kind like 'sales%' order by trade.rowid, place`),
        counts: all(`select data ->> '$.overage_money' more, data ->> '$.shortage_money' less from stocktaking
            where company = :company order by rowid`),
        orders: isBogus
          ? []
          : all('select stk_type, total from stock_order where company = :company and state = 1 order by rowid'),
        profit: await call('salesv2/report/getSalesProfitReportData', days),
      }
    }
    expect(await stand(wrong), `seed ${seed}`).toEqual(await stand(right))
    for (const { company } of [right, wrong]) expect(recount(db, company), `seed ${seed}`).toBe(0)
  }
}, 600_000)

test('what left with a receipt that never came has left with the next one', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: first }] = await shop.warehouses()
  backend.db.run(`insert into warehouse (company, id, name, create_time) values (:company, 'second', '二号仓', 1)`, {
    company: owner.company,
  })
  const store_id = await shop.store('甲')
  const into = (goods: string, count: number, price: number) =>
    call('stockv2/orders/intoOrders', {
      data: { ...form([{ goods, count, price }], {}), stk_type: 9, warehouse_id: first },
    })
  const carry = async (goods: string, from: string, to: string) => {
    const data = { ...form([{ goods, count: 5, price: 1 }], {}), out_warehouse_id: from, into_warehouse_id: to }
    const ordersId = await call('stockv2/transfer/saveOrders', { data })
    await call('stockv2/transfer/approvedOrders', { ordersId })
    await call('stockv2/transfer/processOrders', { ordersId })
  }

  const tap = await shop.goods('水龙头')
  const never = await into(tap, 5, 10)
  const data = form([{ goods: tap, count: 4, price: 20 }], { store_id }, { targetWarehouseId: first })
  const ordersId = await call('salesv2/orders/saveOrders', { data })
  await into(tap, 8, 12)
  const cost = async () => (await call('salesv2/orders/getOrders', { ordersId })).orders_cost_money
  expect(await cost()).toBe(4000)
  const undone = await owner.call('stockv2/orders/deleteOrders', { ordersId: never })
  expect(undone).toMatchObject({ code: 0, message: '已重算成本和利润' })
  expect(await cost()).toBe(4800)
  expect(backend.db.all('select quantity, value from stock')).toEqual([{ quantity: 4000, value: 48_000 }])

  // They went to another warehouse and came back: nothing else can have gone there.
  const pipe = await shop.goods('水管')
  const only = await into(pipe, 5, 10)
  await carry(pipe, first, 'second')
  await carry(pipe, 'second', first)
  expect(await owner.call('stockv2/orders/deleteOrders', { ordersId: only })).toMatchObject({ code: 'moved-on' })
})
