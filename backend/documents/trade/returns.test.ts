import { afterAll, describe, expect, test } from 'vitest'
import { returnLines } from '../../../src/common/orders/lines.ts'
import { ordersTotals, shareOff } from '../../../src/common/orders/totals.ts'
import { form, shopOf } from '../../shopTesting.ts'
import { nameReturned } from '../../ledgers/older.ts'
import { recount } from '../../ledgers/recount.ts'
import { testBackend } from '../../testing.ts'

/** Some of a unit that comes back, at another price if one was agreed on; nothing stands for all that is left. */
type Step = [count?: number, price?: number]

describe.each(['sales', 'purchase'] as const)('%s', async (side) => {
  const backend = testBackend()
  afterAll(() => backend[Symbol.dispose]())
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const water = await shop.goods('矿泉水')
  const party = { store_id: await shop.store('王老板'), supplier_id: await shop.supplier('水厂') }

  async function sell(lines: { count: number; price: number; unit?: string; total?: number }[]): Promise<string> {
    const data = form(
      lines.map((line) => ({ goods: water, unit: '箱', ...line })),
      party,
    )
    for (const [place, { total }] of lines.entries()) if (total) data.orders_goods[place]!.total_money = total
    data.orders_total_money = data.orders_goods.reduce((all, { total_money }) => all + total_money, 0)
    const ordersId = await call(`${side}v2/orders/saveOrders`, { data })
    await call(`${side}v2/orders/approvedOrders`, { ordersId })
    return ordersId
  }
  const read = (ordersId: string) => call(`${side}v2/orders/getOrders`, { ordersId })
  /** Takes back what the form offers, or some of it, less its share of what the whole order was let off. */
  async function takeBack(order: string, [count, price]: Step, place = 0): Promise<string> {
    const { orders_goods, left_discount_money } = await read(order)
    const left = returnLines(orders_goods)
    const letOff = { discount: left_discount_money, goods: ordersTotals({ lines: left }).goods_total_money }
    const line = left[place]!
    if (price) line.goods_price = price * 100
    if (count) Object.assign(line, { goods_cnt: count, total_money: Math.round(count * line.goods_price * 10) / 10 })
    const discount = shareOff(letOff, [line])
    const data = { ...form([], party, { rel_orders_id: order }), orders_goods: [line], orders_discount_money: discount }
    const { orders_total_money } = ordersTotals({ lines: [line], discount })
    const ordersId = await call(`${side}v2/refund/saveOrders`, { data: { ...data, orders_total_money } })
    await call(`${side}v2/refund/approvedOrders`, { ordersId })
    return ordersId
  }

  test.each<[string, { count: number; price: number; total?: number }, Step[], number]>([
    ['parts of a box', { count: 1, price: 100 }, [[0.417], [0.25], []], 100],
    ['thirds', { count: 1, price: 100 }, [[0.333], [0.333], []], 100],
    ['boxes at a discount', { count: 2, price: 33.333 }, [[0.583], [1.083], []], 66.666],
    ['what a column of the company made dearer', { count: 10, price: 5, total: 5468 }, [[4], [3], []], 54.68],
    // The others are worth what was paid for them.
    ['a broken piece for half its price', { count: 10, price: 10 }, [[4, 5], []], 80],
  ])('%s: what comes back in steps is credited with what was paid', async (_, line, steps, credit) => {
    const order = await sell([line])
    for (const step of steps) await takeBack(order, step)
    expect(await read(order)).toMatchObject({ refund_total_money: Math.round(credit * 100) })
  })

  test('a return is credited without its share of a discount on the whole order, the last one without the rest', async () => {
    const data = form([{ goods: water, unit: '箱', count: 3, price: 10 }], party, { orders_discount_money: 100 })
    const order = await call(`${side}v2/orders/saveOrders`, { data: { ...data, orders_total_money: 2900 } })
    await call(`${side}v2/orders/approvedOrders`, { ordersId: order })
    const credits = []
    for (const step of [[1], [1], []] as Step[]) {
      const back = await takeBack(order, step)
      credits.push((await call(`${side}v2/refund/getOrders`, { ordersId: back })).orders_total_money)
    }
    expect(credits).toEqual([967, 967, 966])
    const more = { ...form([], party, { rel_orders_id: order }), orders_goods: data.orders_goods }
    const greedy = { data: { ...more, orders_discount_money: -500, orders_total_money: 3500 } }
    await expect(call(`${side}v2/refund/saveOrders`, greedy)).rejects.toThrow(/最多可退|优惠/)
  })

  test('a return that was voided in between leaves its own share', async () => {
    const order = await sell([{ count: 1, price: 100 }])
    const first = await takeBack(order, [0.333])
    await takeBack(order, [0.333])
    await takeBack(order, [])
    await call(`${side}v2/refund/deleteOrders`, { ordersId: first })
    await takeBack(order, [])
    expect(await read(order)).toMatchObject({ refund_total_money: 10_000 })
  })

  test('returns that wait for approval take back what is left by then, out of several lines, too', async () => {
    const order = await sell([
      { count: 2, price: 10 },
      { count: 2, price: 10 },
    ])
    const drafts: string[] = []
    for (const count of [1, 3]) {
      const data = form([{ goods: water, unit: '箱', count, price: 10 }], party, { rel_orders_id: order })
      drafts.push(await call(`${side}v2/refund/saveOrders`, { data }))
    }
    for (const ordersId of drafts) await call(`${side}v2/refund/approvedOrders`, { ordersId })
    expect(await read(order)).toMatchObject({
      refund_total_money: 4000,
      orders_goods: [{ refund_cnt: 2 }, { refund_cnt: 2 }],
    })
    expect((await call(`${side}v2/refund/getOrders`, { ordersId: drafts[1] })).orders_goods).toMatchObject([
      { goods_cnt: 1, total_money: 1000 },
      { goods_cnt: 2, total_money: 2000 },
    ])
  })

  test('a gift that comes back takes nothing from the same goods that were paid for', async () => {
    const order = await sell([
      { count: 10, price: 10 },
      { count: 1, price: 0 },
    ])
    await takeBack(order, [], 1)
    await takeBack(order, [])
    expect(await read(order)).toMatchObject({ refund_total_money: 10_000, orders_goods: [{ refund_cnt: 10 }, {}] })
  })

  test('a bottle that comes back at its price came out of the crate, not with it for free', async () => {
    const order = await sell([
      { count: 1, price: 0, unit: '瓶' },
      { count: 1, price: 120 },
    ])
    const bottle = form([{ goods: water, count: 1, price: 10 }], party, { rel_orders_id: order })
    const ordersId = await call(`${side}v2/refund/saveOrders`, { data: bottle })
    await call(`${side}v2/refund/approvedOrders`, { ordersId })
    expect((await read(order)).orders_goods).toMatchObject([{ refund_cnt: 0 }, { left_money: 11_000 }])
  })

  test('a line keeps what was taken back of it, also beside the same goods', async () => {
    const order = await sell([
      { count: 4, price: 10 },
      { count: 2, price: 10 },
    ])
    await takeBack(order, [4])
    const refunds = async () => (await read(order)).orders_goods.map((line: any) => line.refund_cnt)
    const edit = async (...counts: [place: number, count: number][]) => {
      const { orders_goods, update_time } = await read(order)
      const lines = counts.map(([place, count]) => {
        const [line] = form([{ goods: water, unit: '箱', count, price: 10 }], party).orders_goods
        return { ...line!, line_id: orders_goods[place].line_id }
      })
      const orders_total_money = lines.reduce((all, { total_money }) => all + total_money, 0)
      const data = { ...form([], party, { update_time }), orders_goods: lines, orders_total_money }
      return call(`${side}v2/orders/saveOrders`, { ordersId: order, data })
    }
    await expect(edit([0, 3], [1, 3])).rejects.toThrow('第1行“商品”已出入库或退货4箱，数量不能低于该值')
    await expect(edit([1, 6])).rejects.toThrow('“商品”已出入库或退货4箱，请保留原单的第1行')
    await edit([1, 1], [0, 5])
    expect(await refunds()).toEqual([0, 4])

    // A line could once be cut below that, and nobody could open its order any more. Returns didn't name their lines.
    const { db } = backend
    const backs = '(select id from trade where source = :order)'
    db.run('update trade_line set returned = iif(place, 0, 48000) where orders = :order', { order })
    db.run(`update trade_line set source_line = '' where orders in ${backs}`, { order })
    await call(`${side}v2/orders/listOrders`, {})
    nameReturned(db)
    recount(db, owner.company)
    expect(await refunds()).toEqual([1, 3])
    expect(db.all(`select count, total from trade_line where orders in ${backs} order by place`, { order })).toEqual([
      { count: 1000, total: 10_000 },
      { count: 3000, total: 30_000 },
    ])
  })

  test('what a customer or supplier had before he was deleted still comes back; nothing new is entered for him', async () => {
    const order = await sell([{ count: 2, price: 100 }])
    await call('storev2/index/deleteStore', { storeId: party.store_id })
    await call('supplierv2/index/deleteSupplier', { supplierId: party.supplier_id })
    await takeBack(order, [1])
    expect(await read(order)).toMatchObject({ refund_total_money: 10_000 })
    await expect(sell([{ count: 1, price: 100 }])).rejects.toThrow('已删除，请重新选择')
    const loose = form([{ goods: water, count: 1, price: 10 }], party)
    await expect(call(`${side}v2/refund/saveOrders`, { data: loose })).rejects.toThrow('已删除，请重新选择')
  })
})

test('of what was sold in boxes and bottles, and sent in bottles alone, the bottles come back', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const [goods, store_id] = [await shop.goods('水'), await shop.store('王')]
  const move = (way: 'into' | 'out', count: number, more: object) =>
    call(`stockv2/orders/${way}Orders`, {
      data: { ...form([{ goods, count, price: 5 }], {}), warehouse_id, ...more },
    })
  await move('into', 30, { stk_type: 9 })
  const data = form(
    [
      { goods, count: 1, price: 120, unit: '箱' },
      { goods, count: 5, price: 10 },
    ],
    { store_id },
  )
  const order = await call('salesv2/orders/saveOrders', { data })
  await call('salesv2/orders/approvedOrders', { ordersId: order })
  await move('out', 5, { stk_type: -1, rel_orders_type: 'sales', rel_orders_id: order })
  const refund = await call('salesv2/refund/saveOrders', { data: { ...data, rel_orders_id: order } })
  await call('salesv2/refund/approvedOrders', { ordersId: refund })
  expect(backend.db.all('select unit, rest from trade_line where orders = :refund order by place', { refund })).toEqual(
    [
      { unit: '箱', rest: 0 },
      { unit: '瓶', rest: 5000 },
    ],
  )
})
