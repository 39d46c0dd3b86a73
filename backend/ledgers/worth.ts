import type { Database } from '../database/index.ts'
import { part } from '../exact.ts'
import { boughtValue } from './costs.ts'

interface Move {
  orders: string
  /** With what the goods came whose price this corrects, and by how much in all. */
  corrects: string | null
  dearer: number | null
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

/** The lines of an order from this one on. */
interface Left {
  orders: string
  place: number
}

/** What lies there is worth, and a piece has cost last, when everything that moved it is worked out once more. */
function replay(
  db: Database,
  company: string,
  { warehouse, goods, combination }: Place,
  { orders, place }: Left,
  dearer: ReadonlyMap<string, number>,
): { value: number; cost: number; left: Map<string, number> } {
  const moves = db.all<Move>(
    `select orders, base, value, cost, usual, booked.data ->> '$.at' corrects,
       booked.data ->> ('$.dearer[' || place || ']') dearer
     from stock_move move join stock_order booked on booked.company = move.company and booked.id = move.orders
     where move.company = :company and goods = :goods and combination = :combination and move.warehouse = :warehouse
       and reversal = 0 and closed = 0 and not (orders = :orders and place >= :place) and booked.state = 1
     order by move.id`,
    { company, goods, combination, warehouse, orders, place },
  )
  let [quantity, worth] = [0, 0]
  /** So many base units were worth so much when some were last there. */
  let known = { quantity: 0, worth: 0 }
  const valueOf = (base: number) => (known.quantity ? part(known.worth, base, known.quantity) : 0)
  // A corrected price has counted from the receipt on, whenever it was put right.
  const unpaid = new Map(dearer)
  for (const { corrects, dearer: more } of moves) {
    if (corrects) unpaid.set(corrects, (unpaid.get(corrects) ?? 0) + (more ?? 0))
  }
  /** What each order took along. */
  const left = new Map<string, number>()
  for (const { orders: id, base, value: booked, cost, usual, corrects } of moves) {
    if (corrects) continue
    const [before, earlier] = [quantity, worth]
    const value = booked + (base > 0 ? (unpaid.get(id) ?? 0) : 0)
    if (base > 0) unpaid.delete(id)
    quantity += base
    if (cost !== null) worth = part(cost, quantity, 1_000_000)
    else if (!base) worth += quantity > 0 ? value : 0
    else if (base < 0) worth -= before > 0 ? part(worth, -base, before) : valueOf(-base)
    else if (before < 0) worth = part(value, quantity, base)
    else if (!usual) worth += value
    // Its value was that of the others then there, among them what is taken back.
    else if (before) worth += part(worth, base, before)
    else worth = known.quantity ? valueOf(base) : boughtValue(db, company, goods, combination, base)
    if (base < 0) left.set(id, (left.get(id) ?? 0) + earlier - worth)
    if (quantity > 0) known = { quantity, worth }
    else if (cost !== null) known = { quantity: 1_000_000, worth: cost }
    if (!quantity) worth = 0
  }
  return { value: Math.max(0, worth), cost: valueOf(1_000_000), left }
}

/**
 * What would lie there without some lines of an order. Goods that have left since took their share of a mistyped price
 * along: taking back all of it would leave the rest for nothing.
 */
export const worthWithout = (db: Database, company: string, where: Place, left: Left) =>
  replay(db, company, where, left, new Map())

/**
 * By how much dearer arrivals would have made what lies there now, and what each order has taken along since: that went
 * with its share of the price.
 */
export function dearerBy(db: Database, company: string, where: Place, dearer: ReadonlyMap<string, number>) {
  const none = { orders: '', place: 0 }
  const [so, then] = [replay(db, company, where, none, dearer), replay(db, company, where, none, new Map())]
  return {
    here: so.value - then.value,
    left: new Map([...so.left].map(([id, value]) => [id, value - (then.left.get(id) ?? 0)])),
  }
}
