import type { Database } from '../database/index.ts'
import { part } from '../exact.ts'
import { boughtValue } from './costs.ts'

interface Move {
  base: number
  value: number
  cost: number | null
  usual: number
}

interface Place {
  warehouse: string
  goods: string
  combination: string
}

/**
 * What lies there would be worth, and a piece has cost last, had the lines of an order from this one on never been. Goods
 * that have left since took their share of a mistyped price along: taking back all of it would leave the rest for nothing.
 */
export function worthWithout(
  db: Database,
  company: string,
  { warehouse, goods, combination }: Place,
  { orders, place }: { orders: string; place: number },
): { value: number; cost: number } {
  const moves = db.all<Move>(
    `select base, value, cost, usual from stock_move move
     where company = :company and goods = :goods and combination = :combination and warehouse = :warehouse
       and reversal = 0 and closed = 0 and not (orders = :orders and place >= :place)
       and (select state from stock_order where company = :company and id = move.orders) = 1
     order by id`,
    { company, goods, combination, warehouse, orders, place },
  )
  let [quantity, worth] = [0, 0]
  /** So many base units were worth so much when some were last there. */
  let known = { quantity: 0, worth: 0 }
  const valueOf = (base: number) => (known.quantity ? part(known.worth, base, known.quantity) : 0)
  for (const { base, value, cost, usual } of moves) {
    const before = quantity
    quantity += base
    if (cost !== null) worth = part(cost, quantity, 1_000_000)
    else if (!base) worth += quantity > 0 ? value : 0
    else if (base < 0) worth -= before > 0 ? part(worth, -base, before) : valueOf(-base)
    else if (before < 0) worth = part(value, quantity, base)
    else if (!usual) worth += value
    // Its value was that of the others then there, among them what is taken back.
    else if (before) worth += part(worth, base, before)
    else worth = known.quantity ? valueOf(base) : boughtValue(db, company, goods, combination, base)
    if (quantity > 0) known = { quantity, worth }
    else if (cost !== null) known = { quantity: 1_000_000, worth: cost }
    if (!quantity) worth = 0
  }
  return { value: Math.max(0, worth), cost: valueOf(1_000_000) }
}
