import { part, toCount } from '../../exact.ts'
import { book, findStock, type Mover, type StockLine } from '../../ledgers/stock.ts'
import { groupBy, trades } from '../../shared.ts'
import { PAID, TYPED } from '../../ledgers/progress.ts'
import { leftSince } from '../../ledgers/since.ts'
import { dearerBy } from '../../ledgers/worth.ts'
import { arrivals } from './arrivals.ts'
import type { StoredLine } from './lines.ts'
import type { TradeRow } from './trade.ts'

/** What has come in with one line of a stock order. */
interface Receipt {
  orders: string
  place: number
  warehouse: string
  goods: string
  combination: string
  unit: string
  base: number
  value: number
  /** The line that it was booked for at a price of its own. */
  meant: number | null
}

const keyOf = ({ goods, combination }: { goods: string; combination: string }) => `${goods}\n${combination}`

/** What has come in of some lines, and what it is worth by their totals. */
function arrived(lines: readonly StoredLine[]): { base: number; worth: number } {
  const moved = lines.filter((line) => line.moved > 0)
  return {
    base: moved.reduce((all, line) => all + line.moved, 0),
    worth: moved.reduce((all, line) => all + part(line.total, line.moved, line.base), 0),
  }
}

/**
 * How much dearer each receipt of some goods has become. Bought at two prices, those have come with it that cost as much
 * as the line that was put right.
 */
function dearerByReceipt(
  lines: readonly StoredLine[],
  before: readonly StoredLine[],
  receipts: readonly Receipt[],
  dearer: number,
  placeOf: (line: StoredLine) => number,
): Map<Receipt, number> {
  const amounts = new Map<Receipt, number>()
  const add = (receipt: Receipt, amount: number) => amounts.set(receipt, (amounts.get(receipt) ?? 0) + amount)
  const left = new Map(receipts.map((receipt) => [receipt, receipt.base]))
  let rest = dearer
  for (const line of lines) {
    const old = before.find(({ id }) => id === line.id)
    if (!old || line.moved <= 0) continue
    const more = part(line.total, line.moved, line.base) - part(old.total, line.moved, old.base)
    const unlike = ({ base, value, unit, meant }: Receipt) =>
      meant === null
        ? (Math.abs(part(old.total, base, old.base) - value) <= 10 ? 1 : 3) + (unit === line.unit ? 0 : 1)
        : meant === placeOf(line)
          ? 0
          : 5
    let counted = 0
    for (const receipt of [...receipts].sort((one, other) => unlike(one) - unlike(other))) {
      const share = Math.min(left.get(receipt)!, line.moved - counted)
      left.set(receipt, left.get(receipt)! - share)
      // What was agreed on at the door stays: it may be the new price already.
      if (receipt.meant === null)
        add(receipt, part(more, counted + share, line.moved) - part(more, counted, line.moved))
      counted += share
    }
    rest -= more
  }
  // Lines that have become one.
  const all = receipts.reduce((sum, { base }) => sum + base, 0)
  let counted = 0
  for (const receipt of receipts) {
    add(receipt, part(rest, counted + receipt.base, all) - part(rest, counted, all))
    counted += receipt.base
  }
  return amounts
}

interface Correction {
  receipt: string
  warehouse: string
  /** With what the goods came there: the receipt itself, a transfer, or a return. */
  at: string
  lines: StockLine[]
  dearer: number[]
  /** Of which line of the receipt each of them is. */
  of: number[]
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
  const receipts = db.all<Receipt>(
    `select booked.id orders, place, move.warehouse, goods, combination, unit, base, ${PAID} value, ${TYPED} meant
     from stock_order booked join stock_move move on move.company = booked.company and move.orders = booked.id
     where booked.company = :company and booked.source = :id and booked.state = 1 and base > 0 and closed = 0
     order by move.id`,
    { company, id },
  )
  const placeOf = (line: StoredLine) => after.indexOf(line)
  const corrections = new Map<string, Correction>()
  const corrected = new Set<string>()
  /** The receipts, and what has brought their goods on to other warehouses, or back. */
  const reached = new Set<string>()
  const lines = groupBy(
    after.filter(({ goods, base }) => goods && base > 0),
    keyOf,
  )
  for (const [key, own] of lines) {
    const now = arrived(own)
    const then = arrived(before.filter((line) => line.base > 0 && keyOf(line) === key))
    if (!now.base) continue
    const brought = receipts.filter((receipt) => keyOf(receipt) === key)
    const amounts = [...dearerByReceipt(own, before, brought, now.worth - then.worth, placeOf)].filter(
      ([, amount]) => amount,
    )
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
        const known = corrections.get(name) ?? { receipt: receipt.orders, warehouse, at, lines: [], dearer: [], of: [] }
        known.lines.push({ ...line, count: 0, base: 0, scale: 1000, dearer: share, show: { remark: '进价更正' } })
        known.dearer.push(amount)
        known.of.push(receipt.place)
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
  for (const { receipt: corrects, warehouse, at, lines: dearerLines, dearer, of } of corrections.values()) {
    book(mover, {
      type: trades.purchase.stockType,
      warehouse,
      lines: dearerLines,
      source: { kind: 'purchase', id, no },
      data: { corrects, at, dearer, of, remark: '进价更正' },
      granted: true,
    })
  }
  if (gone.length) {
    mover.tell?.(
      `${gone.map(({ name, base, unit }) => `“${name}”${toCount(base)}${unit}`).join('、')}已出库，其成本不变`,
    )
  }
}
