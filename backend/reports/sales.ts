import type { Database } from '../database/index.ts'
import { part } from '../exact.ts'
import { costOf, type CostedLine } from '../documents/trade/trade.ts'
import type { OwnDocuments } from '../documents/who.ts'
import type { Days } from '../period.ts'
import { constant } from '../shared.ts'
import { averageCosts } from '../ledgers/costs.ts'
import { DATES, type DateType } from './days.ts'
import { extraSums, LIVE } from './documents.ts'

/** What sales are added up by. */
export type Grouping = 'party' | 'seller' | 'goods' | DateType
const KEYS: Record<Grouping, string> = { party: 'party', seller: 'seller', goods: 'goods', ...DATES }

export interface Scope {
  days: Days
  party?: string
  seller?: string
  goods?: string
  /** Only the documents that are the reader's affair. */
  own?: OwnDocuments
}

/** One side of the sales: what left, or what came back. */
interface Side {
  count: number
  total: number
  goods: number
  fee: number
  cost: number
  /** What was let off while it was paid. */
  waived: number
}

export interface Figures {
  orders: Side
  refund: Side
  /** Quantities in base units, and what they came to. Goods can also come back on an order, in exchange. */
  sold: { base: number; total: number }
  back: { base: number; total: number }
  gifts: number
}

const side = (): Side => ({ count: 0, total: 0, goods: 0, fee: 0, cost: 0, waived: 0 })
export const noFigures = (): Figures => ({
  orders: side(),
  refund: side(),
  sold: { base: 0, total: 0 },
  back: { base: 0, total: 0 },
  gifts: 0,
})

export const netTotal = ({ orders, refund }: Figures): number => orders.total - refund.total
export const netCost = ({ orders, refund }: Figures): number => orders.cost - refund.cost
/** What was let off while money was collected, less what customers let off when they were paid back. */
export const netWaived = ({ orders, refund }: Figures): number => orders.waived - refund.waived
export const netProfit = (figures: Figures): number => netTotal(figures) - netCost(figures) - netWaived(figures)
export const netQuantity = ({ sold, gifts, back }: Figures): number => sold.base + gifts - back.base

type Keyed<T> = T & { key: string | number }

/** A report while it is added up. */
interface Work {
  db: Database
  /** The column that groups. */
  key: string
  documents: string
  lines: string
  parameters: { company: string } & Record<string, string | number>
  at(key: string | number): Figures
}

function begin(db: Database, company: string, by: Grouping, scope: Scope, groups: Map<string, Figures>): Work {
  const { days, party, seller, goods, own } = scope
  const both = `company = :company and kind in ('sales', 'sales-refund') and day between :from and :to
    ${party === undefined ? '' : 'and party = :party'} ${seller === undefined ? '' : 'and seller = :seller'}`
  return {
    db,
    key: KEYS[by],
    documents: `${both} and ${LIVE} ${own ? `and ${own.condition}` : ''}`,
    lines: `${both} and live = 1 ${goods === undefined ? '' : 'and goods = :goods'}
      ${own ? `and orders in (select id from trade where company = :company and ${own.condition})` : ''}`,
    parameters: { company, ...days, party: party ?? '', seller: seller ?? '', goods: goods ?? '', ...own?.parameters },
    at(key) {
      const figures = groups.get(String(key)) ?? noFigures()
      groups.set(String(key), figures)
      return figures
    },
  }
}

interface LineSum {
  kind: 'sales' | 'sales-refund'
  total: number
  base: number
  gifts: number
  back: number
  backTotal: number
  cost: number
}

function addLines({ db, key, lines, parameters, at }: Work): void {
  const sums = db.all<Keyed<LineSum>>(
    `select ${key} key, kind, sum(total) total, sum(base) base, sum(iif(moved = base, value, 0)) cost,
       sum(iif(total = 0 and base > 0, base, 0)) gifts, -sum(iif(base < 0, base, 0)) back,
       -sum(iif(base < 0, total, 0)) backTotal
     from trade_line where ${lines} group by 1, 2`,
    parameters,
  )
  for (const { key: name, kind, total, base, gifts, back, backTotal, cost } of sums) {
    const figures = at(name)
    if (kind === 'sales') {
      Object.assign(figures.orders, { goods: total, cost })
      figures.gifts = gifts
      figures.sold = { base: base - gifts + back, total: total + backTotal }
    } else figures.refund.goods = total
    figures.back.base += kind === 'sales' ? back : base
    figures.back.total += kind === 'sales' ? backTotal : total
  }
}

type ReturnedLine = Keyed<CostedLine & { source_line: string }>

/** What came back takes off the cost of its order what the order itself no longer counts. */
function returnCosts({ db, parameters: { company } }: Work, lines: readonly ReturnedLine[]): number[] {
  const sold = db.all<CostedLine & { id: string }>(
    `select id, goods, combination, base, returned, moved, value from trade_line
     where company = :company and id in (select value from json_each(:ids)) and returned <> 0`,
    { company, ids: JSON.stringify([...new Set(lines.map(({ source_line }) => source_line))]) },
  )
  const costs = averageCosts(db, company, [...lines, ...sold])
  const found = new Map(sold.map((line) => [line.id, line]))
  return lines.map((line) => {
    const own = found.get(line.source_line)
    if (!own) return costOf(line, costs)
    return part(costOf({ ...own, returned: 0 }, costs) - costOf(own, costs), line.base, own.returned)
  })
}

/** Most goods have left, and their lines know what they cost; the others are worked out one by one. */
function addCosts(work: Work): void {
  const { db, key, lines, parameters, at } = work
  const columns = `${key} key, goods, combination, base, 0 returned, moved, value`
  const waiting = db.all<Keyed<CostedLine>>(
    `select ${columns} from trade_line indexed by trade_line_waiting
     where ${lines} and kind = 'sales' and moved <> base and goods <> ''`,
    parameters,
  )
  const costs = averageCosts(db, parameters.company, waiting)
  for (const line of waiting) at(line.key).orders.cost += costOf(line, costs)
  const returned = db.all<ReturnedLine>(
    `select ${columns}, source_line from trade_line where ${lines} and kind = 'sales-refund' and goods <> ''`,
    parameters,
  )
  const taken = returnCosts(work, returned)
  for (const [place, line] of returned.entries()) at(line.key).refund.cost += taken[place]!
}

const sideOf = ({ orders, refund }: Figures, kind: string): Side => (kind === 'sales' ? orders : refund)

function addDocuments({ db, key, documents, parameters, at }: Work): void {
  const sums = db.all<Keyed<{ kind: string; count: number; total: number; waived: number }>>(
    `select ${key} key, kind, count(*) count, sum(total) total, sum(discount) waived
     from trade where ${documents} group by 1, 2`,
    parameters,
  )
  for (const { key: name, kind, ...sum } of sums) Object.assign(sideOf(at(name), kind), sum)
  for (const { key: name, kind, fee, cost } of extraSums(db, key, documents, parameters)) {
    const own = sideOf(at(name), kind)
    own.fee = fee
    own.cost += cost
  }
}

/** Lays what documents add to their goods, or take off them, to the lines without a goods. */
function addRest(work: Work, groups: Map<string, Figures>): void {
  const whole = noFigures()
  addDocuments({ ...work, key: `''`, at: () => whole })
  const lines = [...groups.values()]
  const { orders, refund } = whole
  const rest = { orders: 0, refund: 0 }
  for (const kind of ['orders', 'refund'] as const) {
    rest[kind] = lines.reduce((left, figures) => left - figures[kind].total, whole[kind].total)
  }
  if (!rest.orders && !rest.refund && !orders.cost && !orders.waived && !refund.waived) return
  const other = work.at('')
  other.orders.total += rest.orders
  other.sold.total += rest.orders
  other.orders.cost += orders.cost
  other.orders.waived = orders.waived
  other.refund.waived = refund.waived
  other.refund.total += rest.refund
  other.back.total += rest.refund
}

/**
 * The approved sales and returns of a scope, added up by customer, seller, goods or date. Fees, inner costs, discounts
 * and what was let off belong to no goods: by goods they stand under "", with the lines that were typed by hand.
 */
export function salesFigures(db: Database, company: string, by: Grouping, scope: Scope): Map<string, Figures> {
  const groups = new Map<string, Figures>()
  const work = begin(db, company, by, scope, groups)
  addLines(work)
  addCosts(work)
  if (by !== 'goods' && scope.goods === undefined) {
    addDocuments(work)
    return groups
  }
  for (const { orders, refund } of groups.values()) {
    orders.total = orders.goods
    refund.total = refund.goods
  }
  if (scope.goods === undefined) addRest(work, groups)
  return groups
}

/** How many customers there are sales to; walk-in customers are nobody. */
export function storesSoldTo(db: Database, company: string, scope: Scope): number {
  const { documents, parameters } = begin(db, company, 'party', scope, new Map())
  return db.one<{ count: number }>(
    `select count(distinct party) count from trade where ${documents} and kind = 'sales' and party <> :walkIn`,
    { ...parameters, walkIn: constant.WALK_IN_STORE_ID },
  )!.count
}

/** The whole of a scope in one, without the costs: working these out takes the longest. */
export function salesSums(db: Database, company: string, scope: Scope): Figures {
  const whole = noFigures()
  const work = { ...begin(db, company, 'year', scope, new Map()), key: `''`, at: () => whole }
  addLines(work)
  addDocuments(work)
  return whole
}
