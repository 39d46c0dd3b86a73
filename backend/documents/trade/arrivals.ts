import type { Database } from '../../database/index.ts'
import type { CountedLine } from '../../ledgers/lines.ts'
import { groupBy } from '../../shared.ts'

interface Moved {
  id: string
  type: number
  warehouse: string
  base: number
  /** The transfer or the sale for which it moved, also when it came back. */
  root: string
}

/**
 * Tells where goods are by now that left with a stock order, and how many of them: those of a transfer in another
 * warehouse, those that a customer has brought back in whatever warehouse took them.
 */
export function arrivals(db: Database, company: string, { goods, combination }: CountedLine) {
  const moves = db.all<Moved>(
    `select booked.id, stk_type type, booked.warehouse, sum(base) base,
       coalesce(nullif(trade.source, ''), booked.source) root
     from stock_move move join stock_order booked on booked.company = move.company and booked.id = move.orders
       left join trade on trade.company = booked.company and trade.id = booked.source
     where move.company = :company and goods = :goods and combination = :combination and reversal = 0 and closed = 0
       and booked.state = 1 and source_kind in ('transfer', 'sales', 'sales-refund') and sign(base) = sign(stk_type)
     group by booked.id order by min(move.id)`,
    { company, goods, combination },
  )
  const families = groupBy(moves, ({ root }) => root)
  const rootOf = new Map(moves.map(({ id, root }) => [id, root]))
  return (order: string) => {
    const family = families.get(rootOf.get(order) ?? '') ?? []
    const gone = family.reduce((all, { type, base }) => all - (type < 0 ? base : 0), 0)
    return family.filter(({ type }) => type > 0).map(({ id, warehouse, base }) => ({ id, warehouse, base, gone }))
  }
}
