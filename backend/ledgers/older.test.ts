/*
 * Builds by hand the data that a price correction once left behind, runs the two conversion steps
 * on it, and checks the cost of the sale, the stock value and the remaining stock orders.
 */
import { expect, test } from 'vitest'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'
import { keepParts, replayMistakes } from './older.ts'
import { recount } from './recount.ts'

test('what was sold before its purchase price was put right has cost the right price after the update', async () => {
  using backend = testBackend()
  const { db } = backend
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  const tap = await shop.goods('水龙头')
  const save = (side: string, count: number, price: number, party: object) =>
    call(`${side}v2/orders/saveOrders`, { data: form([{ goods: tap, count, price }], party, { targetWarehouseId }) })
  const bought = await save('purchase', 10, 820, { supplier_id: await shop.supplier('厂') })
  const sold = await save('sales', 5, 100, { store_id: await shop.store('王') })
  const { id: receipt } = db.one<{ id: string }>('select id from stock_order where source = :bought', { bought })!

  // 80 instead of 820: an order of its own took the difference off what still lay there, and nothing off what had left.
  const correction = JSON.stringify({ corrects: receipt, at: receipt, dearer: [-7_400_000] })
  // Ten pieces at 80.00 make 800,000 tenths of a cent; the receipt's own movement keeps its
  // 8,200,000.
  db.run('update trade_line set total = 800000 where orders = :bought', { bought })
  // The sale took half of the 8,200,000; the correction took 3,700,000 off the other 4,100,000.
  db.run('update stock set value = 400000', {})
  db.run(
    `insert into stock_order (company, id, no, stk_type, warehouse, maker, member, create_time, orders_date, day,
       source_kind, source, find, data)
     select company, 'correction', 'RKD', stk_type, warehouse, maker, member, create_time, orders_date, day, source_kind,
       source, find, :correction from stock_order where id = :receipt`,
    { receipt, correction },
  )
  // Counts no goods and carries value alone: half of the 7,400,000, for the five pieces still in
  // stock.
  db.run(
    `insert into stock_move (company, orders, place, warehouse, goods, combination, unit, count, scale, base, value, time, day)
     select company, 'correction', 0, warehouse, goods, combination, unit, 0, scale, 0, -3700000, time, day
     from stock_move where orders = :receipt`,
    { receipt },
  )
  // Gives the tables the shape that both steps start from: no parts yet, and the column and table
  // that they drop when done.
  db.script(`delete from moved_part; alter table stock_move add column usual integer not null default 0;
    create table cleared_move (company, trade, goods, combination, unit, base, value)`)
  // Must come first: it reads the correction order, which the next step deletes, and fills
  // moved_part, which the next step reads.
  keepParts(db)
  replayMistakes(db)
  // In cents: five pieces at 80.00, where the sale had been booked at 410,000.
  expect(await call('salesv2/orders/getOrders', { ordersId: sold })).toMatchObject({ orders_cost_money: 40_000 })
  expect(db.all('select quantity, value from stock')).toEqual([{ quantity: 5000, value: 400_000 }])
  expect(db.all('select stk_type, total from stock_order order by rowid')).toEqual([
    { stk_type: 2, total: 800_000 },
    { stk_type: -1, total: 400_000 },
  ])
  expect(recount(db, owner.company)).toBe(0)
})
