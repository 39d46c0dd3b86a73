import type { Database } from '../database/index.ts'
import { part, toTenths } from '../exact.ts'
import { MOST_MONEY } from '../input.ts'
import { refuse } from '../refuse.ts'
import type { Cost } from './costs.ts'

/** What lies in one warehouse. */
export interface Stock {
  quantity: number
  value: number
  /** Of a base unit, in ten-thousandths of a cent; kept when the last one has left. */
  last_cost: number
}
export const NOTHING: Stock = { quantity: 0, value: 0, last_cost: 0 }

/** What goes in with a movement. Its value follows from that and from what lies there. */
export interface Input {
  base: number
  /** What a base unit of all that lies there costs from now on. */
  cost: number | null
  /** What the goods are worth by themselves: as they were paid, or as they left before. */
  own?: number
}

/** What a movement adds to the value of a stock. Goods that nobody has priced cost as much as others do. */
export function valueOf({ base, cost, own }: Input, { quantity, value, last_cost }: Stock, others: () => Cost): number {
  if (cost !== null) return part(cost, quantity + base, 1_000_000) - value
  if (base < 0) return -part(value, -base, quantity)
  if (own !== undefined) return own
  if (quantity) return part(value, base, quantity)
  if (last_cost) return part(last_cost, base, 1_000_000)
  const known = others()
  return part(known.value, base, known.base)
}

export function moved({ quantity, value, last_cost }: Stock, { base, cost }: Input, more: number): Stock {
  const [rest, worth] = [quantity + base, value + more]
  return { quantity: rest, value: worth, last_cost: rest ? part(worth, 1_000_000, rest) : (cost ?? last_cost) }
}

/** Each factor may be in order and their product beyond what the ledger keeps exactly. What takes away always may. */
export function checkWorth({ value, last_cost }: Stock, before = 0): void {
  if (value >= before && (value > toTenths(MOST_MONEY) || !Number.isSafeInteger(last_cost))) refuse('金额过大')
}

/** Some of a movement that belongs to one line of a document. */
export interface MovedPart {
  base: number
  own?: number
}

/** What the goods of a movement are worth by themselves, if that is known of all. */
export const ownOf = (parts: readonly MovedPart[]): number | undefined =>
  parts.length && parts.every(({ own }) => own !== undefined)
    ? parts.reduce((all, { own }) => all + own!, 0)
    : undefined

/** Each part of a movement with its share of the value: its own, else by quantity. The last takes the rest. */
export function sharesOf(parts: readonly MovedPart[], value: number): number[] {
  if (ownOf(parts) === value) return parts.map(({ own }) => own!)
  const all = parts.reduce((sum, { base }) => sum + base, 0)
  let shared = 0
  return parts.map(({ base }) => {
    const share = part(value, shared + base, all) - part(value, shared, all)
    shared += base
    return share
  })
}

/** What goods are worth that come back: their share of what has left. The last of them bring the rest, so that no cent stays away. */
export const shareOfLeft = (left: Cost | undefined, base: number): number | undefined =>
  left && left.base >= base ? part(left.value, base, left.base) : undefined

export const keepStock = (
  db: Database,
  place: { company: string; warehouse: string; goods: string; combination: string },
  stock: Stock,
  now: number,
): void =>
  void db.run(
    `insert into stock (company, warehouse, goods, combination, quantity, value, last_cost, update_time)
     values (:company, :warehouse, :goods, :combination, :quantity, :value, :last_cost, :now)
     on conflict do update set quantity = :quantity, value = :value, last_cost = :last_cost, update_time = :now`,
    { ...place, ...stock, now },
  )

interface Part extends MovedPart {
  id: number
  line: string
  /** Of a return: the line that it takes back. */
  of: string
  value: number
  /** Goods that came for a purchase cost what its line says by now. */
  isBought: boolean
}

interface Move {
  id: number
  orders: string
  place: number
  warehouse: string
  base: number
  value: number
  paid: number | null
  cost: number | null
  /** What it would have cost by the card of its goods when it came in without a price. */
  listed: number | null
  /** From here on goods are counted in units that hold so many of the earlier ones. */
  factor: number | null
  /** The line of a transfer that it carries from one warehouse to another. */
  transfer?: string
  parts: Part[]
}

type Key = { company: string; goods: string; combination: string }

const OF_GOODS = 'company = :company and goods = :goods and combination = :combination and voided = 0'

/** Rows as arrays: a hundred thousand of them come in half the time as one text. */
const readRows = (db: Database, columns: string, from: string, key: Key): any[][] =>
  JSON.parse(db.one(`select json_group_array(json_array(${columns})) rows from ${from}`, key)!.rows)

/** All that has moved of a goods, with the lines of documents that it belongs to. */
function readMoves(db: Database, key: Key): Move[] {
  const moves = readRows(
    db,
    'id, orders, place, warehouse, base, value, paid, cost, listed, factor',
    `stock_move where ${OF_GOODS}`,
    key,
  )
    .map(([id, orders, place, warehouse, base, value, paid, cost, listed, factor]): Move => {
      return { id, orders, place, warehouse, base, value, paid, cost, listed, factor, parts: [] }
    })
    .sort((one, other) => one.id - other.id)
  const parts = readRows(
    db,
    'move.id, part.rowid, part.line, part.base, part.value',
    `(select company, id, orders, place from stock_move where ${OF_GOODS}) move cross join moved_part part
       on part.company = move.company and part.orders = move.orders and part.place = move.place`,
    key,
  ).sort((one, other) => one[1] - other[1])
  const found = new Map(moves.map((move) => [move.id, move]))
  for (const [move, id, line, base, value] of parts) {
    found.get(move)!.parts.push({ id, line, base, value, of: '', isBought: false })
  }
  const coming = new Map<string, Part[]>()
  for (const { base, parts: own } of moves) {
    if (base > 0) for (const one of own) coming.set(one.line, [...(coming.get(one.line) ?? []), one])
  }
  const lines = db.all<{ id: string; kind: string; of: string }>(
    `select line.id, kind, source_line "of" from json_each(:ids) wanted cross join trade_line line indexed by trade_line_id
     on line.company = :company and line.id = wanted.value`,
    { company: key.company, ids: JSON.stringify([...coming.keys()]) },
  )
  for (const { id, kind, of } of lines) {
    for (const one of coming.get(id)!) Object.assign(one, { of, isBought: kind === 'purchase' })
  }
  const others = moves.filter((move) => !move.parts.length && move.paid === null && move.cost === null)
  const transfers = db.all<{ orders: string; source: string }>(
    `select booked.id orders, source from json_each(:ids) wanted cross join stock_order booked
     on booked.company = :company and booked.id = wanted.value where source_kind = 'transfer'`,
    { company: key.company, ids: JSON.stringify([...new Set(others.map(({ orders }) => orders))]) },
  )
  const sources = new Map(transfers.map(({ orders, source }) => [orders, source]))
  for (const move of others) {
    const source = sources.get(move.orders)
    if (source) move.transfer = `${source}/${move.place}`
  }
  return moves
}

/** What has left with a line of a sale and not come back, or hadn't when the stock was cleared. */
export function leftWith(db: Database, company: string, line: string, isCleared = false): Cost {
  const own = `select id from trade_line where company = :company and id = :line`
  const backs = `select back.id from trade_line line cross join trade on trade.company = line.company and source = line.orders
    cross join trade_line back on back.company = trade.company and back.orders = trade.id and back.source_line = line.id
    where line.company = :company and line.id = :line`
  return db.one<Cost>(
    `select coalesce(sum(way * base), 0) base, coalesce(sum(way * value), 0) value
     from (select id, 1 way from (${own}) union all select id, -1 from (${backs})) line
     cross join moved_part part on part.company = :company and part.line = line.id
     ${isCleared ? "where part.orders = ''" : ''}`,
    { company, line },
  )!
}

/** What was sold before the stock was cleared comes back at its old cost, which no movement tells any more. */
function readCleared(db: Database, company: string, moves: readonly Move[]): Map<string, Cost> {
  if (!db.one(`select 1 from moved_part where company = :company and orders = ''`, { company })) return new Map()
  const lines = new Set(moves.flatMap(({ parts }) => parts.map(({ of }) => of)).filter(Boolean))
  return new Map([...lines].map((line) => [line, leftWith(db, company, line, true)]))
}

/**
 * Goes through all that has moved of a goods, over all warehouses: transfers and returns carry on what they left with.
 * Nothing where more has left than has come.
 */
function replay(moves: readonly Move[], away: Map<string, Cost>) {
  const stocks = new Map<string, Stock>()
  const values = new Map<Move, { value: number; shares: number[] }>()
  /** What comes to each warehouse, in order. */
  const coming = new Map<string, Move[]>()
  for (const move of moves) {
    if (move.base <= 0) continue
    const own = coming.get(move.warehouse)
    if (own) own.push(move)
    else coming.set(move.warehouse, [move])
  }
  /** The lines of which some comes back: nobody asks what all others have left with. */
  const returned = new Set(moves.flatMap(({ base, parts }) => (base > 0 ? parts.map(({ of }) => of) : [])))
  const add = (name: string, base: number, value: number) => {
    const left = away.get(name)
    away.set(name, { base: (left?.base ?? 0) + base, value: (left?.value ?? 0) + value })
  }
  const others = ({ base, listed }: Move): Cost => {
    const all = [...stocks.values()]
    const quantity = all.reduce((sum, stock) => sum + stock.quantity, 0)
    if (quantity) return { base: quantity, value: all.reduce((sum, stock) => sum + stock.value, 0) }
    const last = Math.max(0, ...all.map(({ last_cost }) => last_cost))
    return last ? { base: 1_000_000, value: last } : { base, value: listed ?? 0 }
  }
  const ownOfPart = ({ isBought, of, base, value }: Part): number | undefined =>
    isBought ? value : shareOfLeft(away.get(of), base)
  /** What comes back, or from another warehouse, must have left there. */
  const canCome = ({ transfer, parts, base }: Move): boolean =>
    (!transfer || shareOfLeft(away.get(transfer), base) !== undefined) &&
    parts.every((one) => !one.of || ownOfPart(one) !== undefined)

  function take(move: Move): void {
    const { warehouse, base, paid, cost, factor, transfer, parts } = move
    const stock = stocks.get(warehouse) ?? NOTHING
    const coming = base > 0 ? parts.map((one) => ({ base: one.base, own: ownOfPart(one) })) : parts
    const own = paid ?? (transfer ? shareOfLeft(away.get(transfer), base) : ownOf(coming))
    const value = valueOf({ base, cost, own }, stock, () => others(move))
    // Documents count what they move as above 0, whichever way it goes.
    const way = Math.sign(base) * Math.sign(parts[0]?.base ?? 1)
    const shares = sharesOf(coming, way * value)
    values.set(move, { value, shares })
    if (transfer) add(transfer, -base, -value)
    for (const [place, one] of parts.entries()) {
      if (one.of) add(one.of, -one.base, -shares[place]!)
      else if (returned.has(one.line)) add(one.line, one.base, shares[place]!)
    }
    stocks.set(warehouse, moved(stock, { base, cost }, value))
    if (!factor) return
    for (const [name, one] of stocks) stocks.set(name, { ...one, last_cost: Math.round(one.last_cost * factor) })
  }
  for (const move of moves) {
    if (values.has(move)) continue
    // A receipt was taken back after its goods had left: what came next has left in their place.
    while (move.base < 0 && (stocks.get(move.warehouse)?.quantity ?? 0) + move.base < 0) {
      const open = coming.get(move.warehouse) ?? []
      while (open.length && values.has(open[0]!)) open.shift()
      const next = open.find((one) => !values.has(one) && canCome(one))
      if (!next) return undefined
      take(next)
    }
    take(move)
  }
  return { stocks, values }
}

const isSameStock = (one: Stock, other: Stock): boolean =>
  one.quantity === other.quantity && one.value === other.value && one.last_cost === other.last_cost

/** An object of a hundred thousand keys takes longer to make than its text. */
const asJson = (values: ReadonlyMap<string | number, number>): string =>
  `{${Array.from(values, ([key, value]) => `"${key}":${value}`).join()}}`

/** Writes what many rows are worth by now, or by how "much more", in one go: by their number, which alone is fast. */
const writeValues = (db: Database, table: string, rows: string, before = ''): void =>
  void db.run(
    `update ${table} set value = ${before} changed.value from json_each(:rows) changed
     where ${table}.rowid = cast(changed.key as integer)`,
    { rows },
  )

/**
 * Works out afresh what everything is worth that has moved of a goods, after what went in with a movement was put right,
 * and brings stock, stock orders and documents up to date. Answers whether anything sold has cost something else. Some old
 * histories can't have been so: they keep their values, unless that matters.
 */
export function revalue(
  { db, company, now }: { db: Database; company: string; now: number },
  { goods, combination }: { goods: string; combination: string },
  cantBe: () => boolean = () => false,
): boolean {
  const key = { company, goods, combination }
  const moves = readMoves(db, key)
  const done = replay(moves, readCleared(db, company, moves))
  if (!done) return cantBe()
  const { stocks, values } = done
  const orders = new Set<string>()
  /** Stock orders without lines of a trade document: a stock-taking may show their sums. */
  const counted = new Set<string>()
  const changed = new Map<number, number>()
  const parts = new Map<number, number>()
  const dearer = new Map<string, number>()
  for (const move of moves) {
    const { value, shares } = values.get(move)!
    if (value !== move.value) {
      changed.set(move.id, value)
      orders.add(move.orders)
      if (!move.parts.length) counted.add(move.orders)
    }
    for (const [place, one] of move.parts.entries()) {
      const more = shares[place]! - one.value
      if (!more) continue
      parts.set(one.id, shares[place]!)
      dearer.set(one.line, (dearer.get(one.line) ?? 0) + more)
    }
  }
  writeValues(db, 'stock_move', asJson(changed))
  writeValues(db, 'moved_part', asJson(parts))
  const before = db.all<Stock & { warehouse: string }>(
    `select warehouse, quantity, value, last_cost from stock
     where company = :company and goods = :goods and combination = :combination`,
    key,
  )
  const known = new Map(before.map((stock) => [stock.warehouse, stock]))
  for (const warehouse of new Set([...known.keys(), ...stocks.keys()])) {
    const [was, stock] = [known.get(warehouse), stocks.get(warehouse) ?? NOTHING]
    // The record of a combination that has gone may have been taken off the lists.
    if (was ? isSameStock(was, stock) : !stock.quantity) continue
    checkWorth(stock, was?.value)
    keepStock(db, { ...key, warehouse }, stock, now)
  }
  refreshOrders(db, company, [...orders], [...counted])
  return refreshLines(db, company, dearer)
}

/** Brings the sums of stock orders and stock-takings up to date. */
function refreshOrders(db: Database, company: string, orders: readonly string[], counted: readonly string[]): void {
  db.run(
    `update stock_order set total = (select iif(stk_type, abs(sum(value)), sum(value)) from stock_move move
       where move.company = stock_order.company and move.orders = stock_order.id and reversal = 0)
     where company = :company and id in (select value from json_each(:ids))`,
    { company, ids: JSON.stringify(orders) },
  )
  const total = (way: string) =>
    `coalesce((select total / 10.0 from stock_order booked where booked.company = stocktaking.company
       and booked.source = stocktaking.id and stk_type ${way} 0), 0)`
  db.run(
    `update stocktaking set data = json_set(data, '$.overage_money', ${total('>')}, '$.shortage_money', ${total('<')})
     where company = :company and id in (select source from stock_order where company = :company
       and source_kind = 'invetak' and id in (select value from json_each(:ids)))`,
    { company, ids: JSON.stringify(counted) },
  )
}

/** Adds to what the goods of document lines have cost. Answers whether any of them was sold: its profit is another then. */
function refreshLines(db: Database, company: string, dearer: ReadonlyMap<string, number>): boolean {
  const changed = asJson(dearer)
  const lines = `json_each(:changed) changed cross join trade_line line indexed by trade_line_id
    on line.company = :company and line.id = changed.key`
  const { rows } = db.one<{ rows: string }>(`select json_group_object(line.rowid, changed.value) rows from ${lines}`, {
    company,
    changed,
  })!
  writeValues(db, 'trade_line', rows, 'trade_line.value + ')
  return !!db.one(`select 1 from ${lines} where kind = 'sales' limit 1`, { company, changed })
}
