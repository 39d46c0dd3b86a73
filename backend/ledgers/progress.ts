import type { Database } from '../database/index.ts'
import { part } from '../exact.ts'
import { groupBy, trades, type TradeKind } from '../shared.ts'
import type { CountedLine } from './lines.ts'

type Counted = Pick<CountedLine, 'goods' | 'combination' | 'unit' | 'scale' | 'base'>

interface Line extends Counted {
  id: string
  /** Of a return: the line of the order that it takes back. */
  of: string
  orders: string
  place: number
  /** What the line comes to, and one unit of it. */
  total: number
  price: number
  returned: number
  credited: number
  moved: number
  rest: number
  value: number
}

interface Document {
  id: string
  kind: TradeKind
  source: string
  isLive: number
  stock_state: number
  lines: Line[]
}

interface Amount extends Counted {
  value: number
  /** The line that it came for at a price of its own, -1 for whichever has room. */
  meant?: number | null
}

type Room<One = Line> = (line: One) => number
type Take<One = Line> = (line: One, base: number, value: number) => void

/**
 * Lines of the same goods and combination. Stock lines and return lines name no source line. Those in the same unit come
 * first, before all in boxes of the same size; of a box that was sold single pieces may come back.
 */
function fitting<One extends Counted>(lines: readonly One[], amount: Amount): One[] {
  const { goods, combination, unit, scale, base } = amount
  const unlike = (line: One) => (line.unit !== unit ? 2 : line.scale !== scale ? 1 : 0)
  return lines
    .filter((line) => line.goods === goods && line.combination === combination && line.base > 0 === base > 0)
    .sort((one, other) => unlike(one) - unlike(other))
}

/** Lays an amount over the lines: each takes what it has room for, in order. What finds no room stays in the amount. */
export function fill<One extends Counted>(
  lines: readonly One[],
  amount: Amount,
  room: Room<One>,
  take: Take<One>,
): void {
  for (const line of fitting(lines, amount)) {
    const free = amount.base > 0 ? Math.max(room(line), 0) : Math.min(room(line), 0)
    const share = Math.abs(free) >= Math.abs(amount.base) ? amount.base : free
    if (!share) continue
    const worth = part(amount.value, share, amount.base)
    take(line, share, worth)
    amount.base -= share
    amount.value -= worth
    if (!amount.base) return
  }
}

/** The same by one measure after the other. The last line takes what finds no room by any. */
function spread(lines: readonly Line[], amount: Amount, rooms: readonly Room[], take: Take): void {
  const left = { ...amount }
  for (const room of rooms) if (left.base) fill(lines, left, room, take)
  const last = left.base && fitting(lines, left).at(-1)
  if (last) take(last, left.base, left.value)
}

const HALF_A_CENT = 5
/**
 * Whether goods come back at what they were sold for, as far as a price and a total can tell. Any other price was agreed
 * on for them alone, and what is left of the line is worth what it was.
 */
const isAsSold = (sold: Line, { price, scale }: Line): boolean =>
  Math.abs(part(price, sold.base, scale) - sold.total) <= HALF_A_CENT + sold.base / scale / 2

/** Of the same goods bought at two prices those have come in that cost as much. */
const isBoughtAt = (line: Line, { base, value }: Amount): boolean =>
  Math.abs(part(line.total, base, line.base) - value) <= HALF_A_CENT + Math.abs(base) / line.scale / 2

/** As much of what a line had before as it still holds: it may have been cut since. */
const withinLine = (before: number, { base }: Line): number =>
  base > 0 ? Math.min(before, base) : Math.max(before, base)

/** What the goods of a purchase that came with a "move" of a "booked" order cost by now, put right since or not. */
export const PAID = `(move.value + (
  select coalesce(sum(correction.data ->> ('$.dearer[' || more.place || ']')), 0)
  from stock_order correction join stock_move more on more.company = correction.company and more.orders = correction.id
  where correction.company = booked.company and correction.source = booked.source and correction.state = 1
    and correction.data ->> '$.at' = booked.id and more.goods = move.goods and more.combination = move.combination
    and coalesce(correction.data ->> ('$.of[' || more.place || ']'), move.place) = move.place))`

/** Of which line of its purchase a move is that came at a price which somebody has typed; null for all others. */
export const TYPED = `booked.data ->> ('$.typed[' || move.place || ']')`

/**
 * What the live stock orders of a document have moved in its own direction, by goods, combination and unit; of a purchase
 * one after the other, since each has come in of some line. Those that were cleared count: their goods have left or come
 * in all the same.
 */
function movedBy(db: Database, company: string, { id, kind }: Document): Amount[] {
  const sign = Math.sign(trades[kind].stockType)
  return db
    .all<Amount>(
      // What only corrects a price belongs to the goods that it has made dearer.
      `select goods, combination, unit, scale, sum(base) base, sum(value) value, meant from (
         select iif(:isBought and base, move.id, 0) id, move.goods, move.combination, move.unit, move.scale, move.base,
           iif(:isBought, ${PAID}, move.value) value, ${TYPED} meant
         from stock_order booked cross join stock_move move on move.company = booked.company and move.orders = booked.id
         where booked.company = :company and booked.source = :id and booked.state = 1
         union all
         select 0 id, goods, combination, unit, 0 scale, base, value, null meant from cleared_move
         where company = :company and trade = :id)
       group by id, goods, combination, unit, scale, iif(base, sign(base), :sign) having sum(base) <> 0 order by id`,
      { company, id, sign, isBought: kind === 'purchase' ? 1 : 0 },
    )
    .map((move) => ({ ...move, base: sign * move.base, value: sign * move.value }))
}

/** Notes what the documents have moved before their stock orders are cleared. */
export const keepMoved = (db: Database, company: string): void =>
  void db.run(
    `insert into cleared_move (company, trade, goods, combination, unit, base, value)
     select booked.company, booked.source, move.goods, move.combination, move.unit, sum(move.base), sum(move.value)
     from stock_order booked join stock_move move on move.company = booked.company and move.orders = booked.id
     join trade on trade.company = booked.company and trade.id = booked.source
     where booked.company = :company and booked.state = 1
     group by booked.source, move.goods, move.combination, move.unit, sign(move.base)`,
    { company },
  )

/** An order and its returns. Asked for in one condition with "or", they would be looked for in the whole table. */
export const FAMILY = `(select :root union all select id from trade where company = :company and source = :root)`

function readFamily(db: Database, company: string, root: string): Document[] {
  const documents = db.all<Omit<Document, 'lines'>>(
    `select id, kind, source, state > 0 isLive, stock_state from trade
     where company = :company and id in ${FAMILY} and voided is null order by create_time, id`,
    { company, root },
  )
  const lines = db.all<Line>(
    `select id, source_line "of", orders, place, goods, combination, unit, scale, base, total, returned, credited, moved, rest, value,
       cast(round(coalesce(data ->> '$.goods_price', 0) * 10) as integer) price from trade_line
     where company = :company and goods <> '' and orders in (select value from json_each(:ids)) order by orders, place`,
    { company, ids: JSON.stringify(documents.map(({ id }) => id)) },
  )
  return documents.map((document) => ({
    ...document,
    lines: lines.filter(({ orders }) => orders === document.id),
  }))
}

/**
 * What came earlier finds its lines again before what has just come: first the part whose line is known, so that the others
 * have the rest of what came in.
 */
function inTurn(moved: Amount[], lines: readonly Line[], before: ReadonlyMap<Line, Line>): Amount[] {
  const known = lines.reduce((all, line) => all + Math.max(0, before.get(line)!.moved), 0)
  let fresh = moved.reduce((all, { base }) => all + Math.max(0, base), 0) - known
  let place = moved.length
  while (fresh > 0 && place) fresh -= Math.max(0, moved[--place]!.base)
  const isMeant = ({ meant }: Amount) => (meant ?? -1) >= 0
  const earlier = moved.slice(0, place)
  return [...earlier.filter(isMeant), ...earlier.filter((one) => !isMeant(one)), ...moved.slice(place)]
}

/**
 * Works out afresh what a document and its returns have moved and still have to move, from the stock orders in force.
 * Goods that were returned before they had left never come in twice: the order sends less instead. Answers how many
 * lines and documents have changed by it.
 */
export function refreshProgress(db: Database, company: string, id: string): number {
  const own = db.one<{ source: string }>('select source from trade where company = :company and id = :id', {
    company,
    id,
  })
  if (!own) return 0
  const root = own.source || id
  const family = readFamily(db, company, root)
  const before = new Map(family.flatMap(({ lines }) => lines.map((line) => [line, { ...line }])))
  for (const { lines } of family)
    for (const line of lines) Object.assign(line, { returned: 0, credited: 0, moved: 0, rest: 0, value: 0 })

  const layMoved = (document: Document, ...rooms: Room[]) => {
    const moved = movedBy(db, company, document)
    for (const amount of document.kind === 'purchase' ? inTurn(moved, document.lines, before) : moved) {
      // What came in earlier stays with its line, also when its price was put right since.
      const asBefore: Room = (line) => withinLine(before.get(line)!.moved, line) - line.moved
      const ifBought =
        (room: Room): Room =>
        (line) =>
          isBoughtAt(line, amount) ? room(line) : 0
      const ifMeant: Room = (line) => (line.place === amount.meant ? rooms[0]!(line) : 0)
      const bought = document.kind === 'purchase' ? [ifMeant, ifBought(asBefore), asBefore, ifBought(rooms[0]!)] : []
      spread(document.lines, amount, [...bought, ...rooms], (line, base, value) => {
        line.moved += base
        line.value += value
      })
    }
  }
  const unmoved: Room = (line) => line.base - line.moved

  const order = family.find((document) => document.id === root)
  const returns = family.filter((document) => document !== order)
  for (const document of returns) layMoved(document, unmoved)
  for (const { lines } of returns) for (const line of lines) line.rest = order ? 0 : Math.max(0, unmoved(line))
  if (order) {
    const taken = groupBy(
      returns.flatMap(({ isLive, lines }) => (isLive ? lines : [])),
      ({ of }) => of,
    )
    const sumOf = (line: Line, amount: (back: Line) => number) =>
      (taken.get(line.id) ?? []).reduce((all, back) => all + amount(back), 0)
    for (const line of order.lines) {
      line.returned = sumOf(line, ({ base }) => base)
      line.credited = sumOf(line, (back) =>
        isAsSold(line, back) ? back.total : part(line.total, back.base, line.base),
      )
    }
    /** What has left for good, or has still to leave. */
    const open = (line: Line) => unmoved(line) - line.returned + sumOf(line, ({ moved }) => moved)
    layMoved(order, open, unmoved)
    for (const line of order.lines) {
      const rest = open(line)
      line.rest = line.base > 0 ? Math.max(rest, 0) : Math.min(rest, 0)
      // What has left with the order beyond what it still keeps: the returns bring that much back, whichever comes first.
      for (const backs of groupBy(taken.get(line.id) ?? [], ({ orders }) => orders).values()) {
        let outstanding = Math.max(0, -rest)
        for (const back of backs) {
          back.rest = Math.min(outstanding, unmoved(back))
          outstanding -= back.rest
        }
      }
    }
  }
  return store(db, company, family, before)
}

function store(db: Database, company: string, family: Document[], before: Map<Line, Line>): number {
  let changed = 0
  for (const { id, isLive, stock_state, lines } of family) {
    let isOther = false
    for (const line of lines) {
      const old = before.get(line)!
      if ((['returned', 'credited', 'moved', 'rest', 'value'] as const).every((field) => line[field] === old[field]))
        continue
      isOther ||= line.rest !== old.rest
      const { orders, place, returned, credited, moved, rest, value } = line
      changed += db.run(
        `update trade_line set returned = :returned, credited = :credited, moved = :moved, rest = :rest, value = :value
         where company = :company and orders = :orders and place = :place`,
        { company, orders, place, returned, credited, moved, rest, value },
      )
    }
    // Whoever moves the rest of it means the rest that he has seen.
    if (isOther && isLive) {
      db.run('update trade set update_time = max(:now, update_time + 1) where company = :company and id = :id', {
        company,
        id,
        now: Date.now(),
      })
    }
    const state = !isLive ? 0 : lines.every(({ rest }) => !rest) ? 9 : lines.some(({ moved }) => moved) ? 1 : 0
    if (state !== stock_state) {
      changed += db.run('update trade set stock_state = :state where company = :company and id = :id', {
        company,
        id,
        state,
      })
    }
  }
  return changed
}
