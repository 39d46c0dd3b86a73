/*
 * Plays random stock moves, returns, cancellations and edits against orders that hold the same
 * goods on several lines, and compares the stock and the counters on the lines after each step.
 * The random rounds share one backend, so a round tells its rows from the others by goods of its
 * own. Afterwards the links between returns and order lines are blanked, nameReturned and
 * keepParts run in that order, and what was finished or waiting must be as before. A second, fixed
 * case does the same with a return that still waits and with a purchase whose rows are gone.
 */
import { expect, test } from 'vitest'
import { dice } from '../../build/dice.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'
import { keepParts, nameReturned } from './older.ts'
import { recount } from './recount.ts'

/**
 * The first seed to try; 0 or something that is no number falls back to 1. Failure messages carry
 * the seed, so SEED=37 with SEEDS=1 runs round 37 alone.
 */
const SEED = Number(process.env.SEED) || 1
/** Thousands can be tried when a fault is looked for. */
const SEEDS = Number(process.env.SEEDS) || 50

/**
 * Which way a kind moves the stock: 1 brings goods in, -1 takes them out. It chooses the action in
 * moveSome and also gives the expected stock in check, so both depend on these signs.
 */
const SIGNS = { sales: -1, 'sales-refund': 1, purchase: 1, 'purchase-refund': -1 } as const
type Kind = keyof typeof SIGNS
const STOCK_TYPES: Record<Kind, number> = { sales: -1, 'sales-refund': 3, purchase: 2, 'purchase-refund': -2 }
/**
 * "sales-refund" becomes "salesv2/refund", and "purchase" becomes "purchasev2/orders".
 */
const pathOf = (kind: Kind) => `${kind.split('-')[0]}v2/${kind.endsWith('refund') ? 'refund' : 'orders'}`

test('the same goods on several lines: each knows what it has moved, taken back and still to move', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const party = { supplier_id: await shop.supplier('厂'), store_id: await shop.store('王') }

  for (let seed = SEED; seed < SEED + SEEDS; seed++) {
    const { below, pick } = dice(seed * 104_729)
    // Goods of their own for this seed: check sums trade lines and stock by goods alone, and would
    // count other rounds in otherwise.
    const goods = await shop.goods(`货${seed}`)
    const stock = { ...form([{ goods, count: 500, price: 5 }], {}), stk_type: 9, warehouse_id }
    // These 500 pieces are the 500,000 base units that check starts from. They also let sales and
    // returns to the supplier find something to take.
    await call('stockv2/orders/intoOrders', { data: stock })
    const side: Kind = below(2) ? 'sales' : 'purchase'
    const back = `${side}-refund` as Kind
    // One to three lines of the same goods, differing in unit, count and price. A price of 0 makes
    // a line free, which matters when a return has to find its line.
    const lines = Array.from({ length: 1 + below(3) }, () => ({
      ...{ goods, unit: below(2) ? '箱' : '瓶', count: 1 + below(6) },
      price: below(4) ? 1 + below(40) : 0,
    }))
    const ordersId: string = await call(`${pathOf(side)}/saveOrders`, { data: form(lines, party) })
    await call(`${pathOf(side)}/approvedOrders`, { ordersId })
    const returns: string[] = []

    const read = (kind: Kind = side, id = ordersId) => call(`${pathOf(kind)}/getOrders`, { ordersId: id })
    /** Much may be refused. Answers whether it has worked. */
    async function attempt(action: string, data: object): Promise<any> {
      // Goes through owner.call to get the code and message of a refusal, which is an accepted
      // outcome here. Only a message with “操作失败” fails the test.
      const reply = await owner.call(action, data)
      expect(reply.message, `seed ${seed}: ${action}`).not.toContain('操作失败')
      // A success without data still answers true; saveOrders answers the new id, which takeBack
      // needs.
      return reply.code === 0 && (reply.data ?? true)
    }
    /** Some of a line, perhaps in pieces of its box. */
    function someOf({ goods_unit, goods_price }: any, left: number) {
      // A box holds 12 bottles. With 2 boxes left, pieces give 1 to 24 bottles; with half a box
      // left, a whole box can still be asked for, which is more than there is.
      const size = goods_unit === '箱' ? 12 : 1
      const inPieces = !below(3)
      const count = 1 + below(Math.max(1, Math.floor(inPieces ? left * size : left)))
      // A box at 1000 hundredths costs 0.833 a bottle, rounded to three decimals, so the pieces
      // needn't add up to the price of the box.
      const price = inPieces ? Math.round((goods_price / size) * 10) / 1000 : goods_price / 100
      return form([{ goods, count, price, unit: inPieces ? '瓶' : goods_unit }], party)
    }
    async function moveSome(kind: Kind, id: string): Promise<void> {
      const line = pick((await read(kind, id)).orders_goods) as any
      // What was taken back no longer has to move, so it is subtracted along with what has moved.
      const left = line.goods_cnt - line.stock_cnt - line.refund_cnt
      if (left <= 0) return
      const [row] = someOf(line, left).orders_goods
      // Most forms tell which line they mean; whoever adds goods by hand doesn't.
      const own = { goods_price: kind === 'purchase' ? '' : 0, ...(below(3) && { line_id: line.line_id }) }
      await attempt(`stockv2/orders/${SIGNS[kind] > 0 ? 'into' : 'out'}Orders`, {
        data: {
          ...{ orders_date: Date.now(), warehouse_id, stk_type: STOCK_TYPES[kind] },
          ...{ rel_orders_type: kind, rel_orders_id: id, orders_goods: [{ ...row, ...own }] },
        },
      })
    }
    const moveRest = (kind: Kind, id: string) =>
      attempt(`${pathOf(kind)}/applyStockOrders`, { ordersId: id, warehouseId: warehouse_id })
    async function undo(): Promise<void> {
      const { stock_orders, update_time } = await read()
      const relOrdersId = (pick(stock_orders) as any)?.orders_id
      if (relOrdersId)
        await attempt(`${pathOf(side)}/cancelOrders`, { ordersId, type: 'stock', relOrdersId, update_time })
    }
    async function takeBack(): Promise<void> {
      const line = pick((await read()).orders_goods) as any
      // What has moved is not subtracted here, unlike in moveSome: goods can be taken back before
      // they have moved at all.
      const left = line.goods_cnt - line.refund_cnt
      if (left < 1) return
      const data = { ...someOf(line, left), rel_orders_id: ordersId }
      if (below(3)) Object.assign(data.orders_goods[0]!, { source_line: line.line_id })
      const id = await attempt(`${pathOf(back)}/saveOrders`, { data })
      if (!id) return
      // Kept before it is approved, so a return whose approval is refused can still be picked for
      // moving or deleting.
      returns.push(id)
      await attempt(`${pathOf(back)}/approvedOrders`, { ordersId: id })
    }
    async function edit(): Promise<void> {
      const { orders_goods, update_time } = await read()
      // Copies, because the edit may be refused and lines must go on describing the order as it is
      // stored.
      const changed = lines.map((line) => ({ ...line }))
      const one = pick(changed)
      if (below(2)) one.price = below(5) ? 1 + below(40) : 0
      else one.count = 1 + below(7)
      const data = form(changed, party, { update_time })
      for (const [place, line] of data.orders_goods.entries()) {
        // Lines are matched by place, so the form has to keep the order in which they were read.
        Object.assign(line, { line_id: orders_goods[place].line_id })
      }
      if (await attempt(`${pathOf(side)}/saveOrders`, { ordersId, data })) lines.splice(0, lines.length, ...changed)
    }
    // Moves of the order itself take three of the eight places, so they come up more often than
    // any other kind of step.
    const steps = [
      () => moveSome(side, ordersId),
      () => moveSome(side, ordersId),
      () => moveRest(side, ordersId),
      undo,
      takeBack,
      async () => returns.length && (await moveSome(back, pick(returns))),
      async () => {
        const id = pick(returns)
        if (id && (await attempt(`${pathOf(back)}/deleteOrders`, { ordersId: id }))) {
          returns.splice(returns.indexOf(id), 1)
        }
      },
      edit,
    ]

    async function check(step: number | string): Promise<void> {
      const rows = backend.db.all<{ kind: Kind; base: number; moved: number; returned: number; rest: number }>(
        'select kind, base, moved, returned, rest from trade_line where goods = :goods and live = 1',
        { goods },
      )
      const { quantity } = backend.db.one<{ quantity: number }>('select quantity from stock where goods = :goods', {
        goods,
      })!
      // With 3,000 sold and moved and 1,000 of them brought back, the stock must be 500,000 -
      // 3,000 + 1,000 = 498,000.
      const told = rows.reduce((all, { kind, moved }) => all + SIGNS[kind] * moved, 500_000)
      expect(quantity, `seed ${seed}, step ${step}`).toBe(told)
      // No counter may fall below 0 or exceed the base of its line.
      const isOdd = ({ base, moved, returned, rest }: (typeof rows)[number]) =>
        Math.min(moved, returned, rest) < 0 || Math.max(moved, returned, rest) > base
      expect(rows.filter(isOdd), `seed ${seed}, step ${step}`).toEqual([])
      for (const id of returns) await read(back, id)
      await read()
      await call(`${pathOf(side)}/listOrders`, {})
    }
    for (let step = 0; step < 14; step++) {
      await pick(steps)()
      await check(step)
    }
    // Once all that is left has moved, the customer has what he has bought and not taken back.
    await moveRest(side, ordersId)
    for (const id of returns) await moveRest(back, id)
    await check('end')
    // Compares net amounts, since goods taken back before they left never move: of 5,000 sold and
    // 2,000 taken back, 3,000 moved out and none back is as right as 5,000 out and 2,000 back.
    const kept = backend.db.one(
      `select sum(iif(kind = :side, base, -base)) base, sum(iif(kind = :side, moved, -moved)) moved
       from trade_line where goods = :goods and live = 1`,
      { goods, side },
    )!
    expect(kept.moved, `seed ${seed}`).toBe(kept.base)
  }
  const { db } = backend
  expect(recount(db, owner.company)).toBe(0)

  // As it was stored before lines were named: what was finished stays finished.
  const states = () => db.all('select id, stock_state from trade order by id')
  const before = states()
  // nameReturned reads only lines whose source_line is empty, so the names have to be blanked for
  // it to have work to do.
  db.script(`update trade_line set source_line = ''; delete from moved_part;
    create table cleared_move (company, trade, goods, combination, unit, base, value)`)
  nameReturned(db)
  keepParts(db)
  // States of whole orders are compared, not lines, because nameReturned may split a returned line
  // into several.
  expect(states()).toEqual(before)
  expect(recount(db, owner.company)).toBe(0)
}, 600_000)

test('older goods that wait to go back still do, and those whose purchase was cleared have cost what they did', async () => {
  using backend = testBackend()
  const { db } = backend
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  const supplier_id = await shop.supplier('厂')
  const save = async (at: string, lines: Parameters<typeof form>[0], more: object = {}) => {
    const ordersId: string = await call(`purchasev2/${at}/saveOrders`, { data: form(lines, { supplier_id }, more) })
    await owner.call(`purchasev2/${at}/approvedOrders`, { ordersId })
    return ordersId
  }
  const [water, tea] = [await shop.goods('水'), await shop.goods('茶')]
  const bought = await save('orders', [
    { goods: water, count: 2, price: 3 },
    { goods: water, count: 4, price: 1 },
  ])
  const [line] = form([{ goods: water, count: 2, price: 3 }], {}).orders_goods
  const source = { rel_orders_type: 'purchase', rel_orders_id: bought, stk_type: 2, warehouse_id: targetWarehouseId }
  // Brings in only the first line's 2 pieces; the second line of the same goods, with 4, stays
  // open beside it.
  await call('stockv2/orders/intoOrders', { data: { ...source, orders_date: Date.now(), orders_goods: [line] } })
  const back = await save('refund', [{ goods: water, count: 2, price: 3 }], { rel_orders_id: bought })
  const cleared = await save('orders', [{ goods: tea, count: 5, price: 9 }], { targetWarehouseId })
  // The order and its lines go, while its stock move stays and has to keep its cost without them.
  db.run('delete from trade where id = :cleared', { cleared })
  db.run('delete from trade_line where orders = :cleared', { cleared })

  const waiting = () =>
    db.all('select orders, place, moved, rest from trade_line where rest <> 0 order by orders, place')
  const before = waiting()
  // Makes sure that the return really waits with its 2,000 base units; otherwise two empty lists
  // would compare as equal below.
  expect(before).toContainEqual({ orders: back, place: 0, moved: 0, rest: 2000 })
  db.script(`update trade_line set source_line = ''; delete from moved_part;
    create table cleared_move (company, trade, goods, combination, unit, base, value)`)
  nameReturned(db)
  keepParts(db)
  expect(waiting()).toEqual(before)
  // 5 pieces at 9 make 45, stored in thousandths as 45,000.
  expect(db.all('select paid from stock_move where goods = :tea', { tea })).toEqual([{ paid: 45_000 }])
})
