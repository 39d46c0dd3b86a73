import type { Database } from '../database/index.ts'
import { part } from '../exact.ts'
import { groupBy, type TradeKind } from '../shared.ts'

interface Line {
  id: string
  /** Of a return: the line of the order that it takes back. */
  of: string
  orders: string
  place: number
  scale: number
  base: number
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

const HALF_A_CENT = 5
/**
 * Whether goods come back at what they were sold for, as far as a price and a total can tell. Any other price was agreed
 * on for them alone, and what is left of the line is worth what it was.
 */
const isAsSold = (sold: Line, { price, scale }: Line): boolean =>
  Math.abs(part(price, sold.base, scale) - sold.total) <= HALF_A_CENT + sold.base / scale / 2

/** What the next pieces of a line cost after so many others: three thirds come to all of it. */
export const shareOf = ({ total, base }: Pick<Line, 'total' | 'base'>, before: number, some: number): number =>
  part(total, before + some, base) - part(total, before, base)

/** Stock orders that are cleared leave their parts: those goods have left or come in all the same. */
export const keepMoved = (db: Database, company: string): void =>
  void db.run(`update moved_part set orders = '' where company = :company`, { company })

/** Goods that came in for documents that are cleared have cost what they did: nothing else tells it any more. */
export const keepPaid = (db: Database, company: string, kinds: readonly TradeKind[]): void =>
  void db.run(
    `update stock_move set paid = value where company = :company and base > 0 and cost is null and exists (
       select 1 from moved_part part join trade_line line on line.company = part.company and line.id = part.line
       where part.company = stock_move.company and part.orders = stock_move.orders and part.place = stock_move.place
         and line.kind in (select value from json_each(:kinds)))`,
    { company, kinds: JSON.stringify(kinds) },
  )

/** An order and its returns. Asked for in one condition with "or", they would be looked for in the whole table. */
const FAMILY = `(select :root union all select id from trade where company = :company and source = :root)`

function readFamily(db: Database, company: string, root: string): Document[] {
  const documents = db.all<Omit<Document, 'lines'>>(
    `select id, kind, source, state > 0 isLive, stock_state from trade
     where company = :company and id in ${FAMILY} and voided is null order by create_time, id`,
    { company, root },
  )
  const lines = db.all<Line>(
    `select id, source_line "of", orders, place, scale, base, total, returned, credited, moved, rest, value,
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
 * Adds up what has moved of each line. What was bought costs its share of the line as that stands now, one part after the
 * other; what was agreed on for some of them alone stays.
 */
function addMoved(db: Database, company: string, documents: readonly Document[]): void {
  const lines = documents.flatMap(({ kind, lines: own }) =>
    own.map((line) => ({ line, isBought: kind === 'purchase' })),
  )
  const found = new Map(lines.map((one) => [one.line.id, one]))
  for (const { line } of lines) Object.assign(line, { moved: 0, value: 0 })
  const parts = db.all<{ part: number; line: string; base: number; value: number; agreed: number }>(
    `select part.rowid part, part.line, part.base, part.value, agreed
     from trade_line line cross join moved_part part on part.company = line.company and part.line = line.id
     where line.company = :company and line.orders in (select value from json_each(:ids)) order by part.rowid`,
    { company, ids: JSON.stringify(documents.map(({ id }) => id)) },
  )
  const changed: [number, number][] = []
  for (const { part: row, line: id, base, value, agreed } of parts) {
    const { line, isBought } = found.get(id)!
    const worth = isBought && base > 0 && !agreed ? shareOf(line, line.moved, base) : value
    if (worth !== value) changed.push([row, worth])
    line.moved += base
    line.value += worth
  }
  if (!changed.length) return
  db.run(
    `update moved_part set value = changed.value ->> 1 from json_each(:changed) changed
     where moved_part.rowid = changed.value ->> 0`,
    { changed: JSON.stringify(changed) },
  )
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
  addMoved(db, company, family)

  const unmoved = (line: Line): number => line.base - line.moved
  const order = family.find((document) => document.id === root)
  const returns = family.filter((document) => document !== order)
  for (const { lines } of returns) for (const line of lines) line.rest = order ? 0 : Math.max(0, unmoved(line))
  const taken = groupBy(
    returns.flatMap(({ isLive, lines }) => (isLive ? lines : [])),
    ({ of }) => of,
  )
  for (const line of order?.lines ?? []) {
    const backs = taken.get(line.id) ?? []
    const sum = (amount: (back: Line) => number) => backs.reduce((all, back) => all + amount(back), 0)
    line.returned = sum(({ base }) => base)
    line.credited = sum((back) => (isAsSold(line, back) ? back.total : part(line.total, back.base, line.base)))
    const rest = unmoved(line) - line.returned + sum(({ moved }) => moved)
    line.rest = line.base > 0 ? Math.max(rest, 0) : Math.min(rest, 0)
    // What has left with the order beyond what it still keeps: the returns bring that much back, whichever comes first.
    for (const own of groupBy(backs, ({ orders }) => orders).values()) {
      let outstanding = Math.max(0, -rest)
      for (const back of own) {
        back.rest = Math.min(outstanding, unmoved(back))
        outstanding -= back.rest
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
