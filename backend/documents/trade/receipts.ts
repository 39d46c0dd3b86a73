import { part, toCount } from '../../exact.ts'
import { book, findStock, type Mover, type StockLine } from '../../ledgers/stock.ts'
import { groupBy, trades } from '../../shared.ts'
import { leftSince } from '../../ledgers/since.ts'
import { dearerBy } from '../../ledgers/worth.ts'
import { arrivals } from './arrivals.ts'
import type { StoredLine } from './lines.ts'
import type { TradeRow } from './trade.ts'

/** What has come in of a line, at its price, with one line of a stock order. */
interface Receipt {
  line: string
  orders: string
  warehouse: string
  base: number
}

const keyOf = ({ goods, combination }: { goods: string; combination: string }) => `${goods}\n${combination}`

/** How much dearer each receipt of a line has become. */
function raisedBy(line: StoredLine, before: readonly StoredLine[], receipts: readonly Receipt[]): [Receipt, number][] {
  const old = before.find(({ id }) => id === line.id)
  let came = 0
  return receipts.flatMap((receipt): [Receipt, number][] => {
    if (!old || receipt.line !== line.id) return []
    const worth = ({ total, base }: StoredLine) => part(total, came + receipt.base, base) - part(total, came, base)
    const amount = worth(line) - worth(old)
    came += receipt.base
    return amount ? [[receipt, amount]] : []
  })
}

interface Correction {
  receipt: string
  warehouse: string
  /** With what the goods came there: the receipt itself, a transfer, or a return. */
  at: string
  lines: StockLine[]
  dearer: number[]
}

/** By how much what came with each order gets dearer. */
type Amounts = Map<string, number>
/** Goods seldom travel further before their price is put right. */
const MOST_HOPS = 5

/**
 * A price that was corrected after goods had come in also counts for those of them that still lie there. Those that have
 * left keep the cost that they left with, which is said. Each receipt gets a correction of its own that goes with it.
 */
export function correctReceipts(
  mover: Mover,
  { id, no }: Pick<TradeRow, 'id' | 'no'>,
  before: readonly StoredLine[],
  after: readonly StoredLine[],
): void {
  const { db, company } = mover
  // What was agreed on at the door stays: it may be the new price already.
  const receipts = db.all<Receipt>(
    `select part.line, part.orders, move.warehouse, part.base
     from trade_line line join moved_part part on part.company = line.company and part.line = line.id
       join stock_move move on move.company = part.company and move.orders = part.orders and move.place = part.place
     where line.company = :company and line.orders = :id and agreed = 0 and part.base > 0 and move.closed = 0
     order by move.id`,
    { company, id },
  )
  const corrections = new Map<string, Correction>()
  const corrected = new Set<string>()
  /** The receipts, and what has brought their goods on to other warehouses, or back. */
  const reached = new Set<string>()
  const lines = groupBy(
    after.filter(({ goods, base }) => goods && base > 0),
    keyOf,
  )
  for (const [key, own] of lines) {
    const amounts = own.flatMap((line) => raisedBy(line, before, receipts))
    if (!amounts.length) continue
    const [line] = own as [StoredLine]
    corrected.add(key)
    const places = new Map<string, { dearer: Map<string, number>; booked: number; left: Map<string, number> }>()
    const arrivedWith = arrivals(db, company, line)
    /**
     * Makes what came to a warehouse dearer, and answers by how much that makes dearer what has gone on from there to
     * another one, or was sold and has come back.
     */
    function correct(receipt: Receipt, warehouse: string, came: Amounts): Map<string, Amounts> {
      const place = places.get(warehouse) ?? { dearer: new Map(), booked: 0, left: new Map() }
      places.set(warehouse, place)
      for (const [at, amount] of came) place.dearer.set(at, (place.dearer.get(at) ?? 0) + amount)
      const { goods, combination } = line
      const { here, left } = dearerBy(db, company, { warehouse, goods, combination }, place.dearer)
      let share = Math.max(here, -findStock(db, company, warehouse, line).value) - place.booked
      place.booked += share
      for (const [at, amount] of share ? came : []) {
        const name = [receipt.orders, warehouse, at].join('\n')
        const known = corrections.get(name) ?? { receipt: receipt.orders, warehouse, at, lines: [], dearer: [] }
        known.lines.push({ ...line, count: 0, base: 0, scale: 1000, dearer: share, show: { remark: '进价更正' } })
        known.dearer.push(amount)
        corrections.set(name, known)
        // The first of them makes all dearer that lies there.
        share = 0
      }
      const next = new Map<string, Amounts>()
      for (const [order, taken] of left) {
        const more = taken - (place.left.get(order) ?? 0)
        place.left.set(order, taken)
        for (const { id: at, warehouse: there, base, gone } of more ? arrivedWith(order) : []) {
          const amount = part(more, base, gone)
          const others = next.get(there) ?? new Map<string, number>()
          if (amount) next.set(there, others.set(at, (others.get(at) ?? 0) + amount))
        }
      }
      return next
    }
    for (const [receipt, amount] of amounts) {
      let open: [string, Amounts][] = [[receipt.warehouse, new Map([[receipt.orders, amount]])]]
      for (let hops = 0; open.length && hops <= MOST_HOPS; hops++) {
        for (const [, came] of open) for (const at of came.keys()) reached.add(at)
        open = open.flatMap(([warehouse, came]) => [...correct(receipt, warehouse, came)])
      }
    }
  }
  // Said of what has left by now, before the corrections are among its moves.
  const gone = leftSince(db, company, [...reached], true).filter((line) => corrected.has(keyOf(line)))
  for (const { receipt: corrects, warehouse, at, lines: dearerLines, dearer } of corrections.values()) {
    book(mover, {
      type: trades.purchase.stockType,
      warehouse,
      lines: dearerLines,
      source: { kind: 'purchase', id, no },
      data: { corrects, at, dearer, remark: '进价更正' },
      granted: true,
    })
  }
  if (gone.length) {
    mover.tell?.(
      `${gone.map(({ name, base, unit }) => `“${name}”${toCount(base)}${unit}`).join('、')}已出库，其成本不变`,
    )
  }
}
