import { expect, test } from 'vitest'
import { dice } from '../../../build/dice.ts'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend, type Person } from '../../testing.ts'

const SEED = Number(process.env.SEED) || 1
/** Thousands can be tried when a fault is looked for. */
const SEEDS = Number(process.env.SEEDS) || 150

test('stock is worth what its purchase says, in whatever order it comes, gets dearer and goes back', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const keeper = backend.member(owner, 'purchase-orders-intostock')
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const party = { supplier_id: await shop.supplier('粮油站') }

  for (let seed = SEED; seed < SEED + SEEDS; seed++) {
    const { below: roll } = dice(seed * 7919)
    const price = () => (1 + roll(900)) / 10
    const goods = await shop.goods(`茶${seed}`)
    // The same goods in several lines, some of them for free.
    const lines = Array.from({ length: 1 + roll(3) }, () => {
      const unit = roll(2) ? '箱' : '瓶'
      return { goods, unit, count: 1 + roll(6), price: roll(5) ? price() : 0 }
    })
    const ordersId = await call('purchasev2/orders/saveOrders', { data: form(lines, party) })
    const read = () => call('purchasev2/orders/getOrders', { ordersId })
    await call('purchasev2/orders/approvedOrders', { ordersId })

    const typed: { id: string; place: number; count: number; price: number }[] = []
    /** By how much more they cost than their lines say. */
    const agreed = () =>
      typed
        .map(({ place, count, price }) => count * (price - lines[place]!.price * 1000))
        .reduce((all, one) => all + one, 0)

    /** Books in some of one line; whoever sees no prices takes it for all lines in that unit. */
    async function receive(who: Person): Promise<void> {
      const { orders_goods } = await read()
      const left = orders_goods.map((line: any) => line.goods_cnt - line.stock_cnt)
      const place = roll(lines.length)
      const { unit } = lines[place]!
      const all = left.filter((_: number, other: number) => lines[other]!.unit === unit)
      const most = who === owner ? left[place] : all.reduce((sum: number, count: number) => sum + count, 0)
      if (most < 1) return
      const [line] = form([{ goods, unit, count: 1 + roll(Math.floor(most)), price: 0 }], {}).orders_goods
      const { goods_price } = orders_goods[place]
      // What was agreed on at the door.
      const own = who === owner && goods_price && !roll(4) ? Math.round(100 * price()) : goods_price
      const prices = who === owner ? { goods_price: own, orders_price: goods_price } : { goods_price: '' }
      const source = { stk_type: 2, rel_orders_type: 'purchase', rel_orders_id: ordersId }
      const data = { ...source, orders_date: Date.now(), warehouse_id }
      const reply = await who.call('stockv2/orders/intoOrders', {
        data: {
          ...data,
          orders_goods: [{ ...line, ...prices, ...(who === owner && { line_id: orders_goods[place].line_id }) }],
        },
      })
      expect(reply).toMatchObject({ code: 0 })
      if (own !== goods_price) typed.push({ id: reply.data, place, count: line!.goods_cnt, price: own * 10 })
    }
    async function raise(): Promise<void> {
      lines[roll(lines.length)]!.price = price()
      const { update_time } = await read()
      await call('purchasev2/orders/saveOrders', { ordersId, data: form(lines, party, { update_time }) })
    }
    async function takeBack(): Promise<void> {
      const { stock_orders, update_time } = await read()
      const relOrdersId = stock_orders[roll(stock_orders.length)]?.orders_id
      const at = typed.findIndex(({ id }) => id === relOrdersId)
      if (at >= 0) typed.splice(at, 1)
      if (relOrdersId)
        await call('purchasev2/orders/cancelOrders', { ordersId, type: 'stock', relOrdersId, update_time })
    }

    for (let step = 0; step < 8; step++) {
      await [() => receive(owner), () => receive(keeper), raise, takeBack][roll(4)]!()
      const { value, worth } = backend.db.one<{ value: number; worth: number }>(
        `select coalesce((select value from stock where goods = :goods), 0) value,
           sum(total * 1.0 * moved / base) worth from trade_line where orders = :ordersId`,
        { goods, ordersId },
      )!
      expect(Math.abs(value - worth - agreed()), `seed ${seed}, step ${step}`).toBeLessThan(3)
    }
  }
}, 600_000)
