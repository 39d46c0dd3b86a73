import { z } from 'zod'
import type { Database } from '../database/index.ts'
import type { OwnDocuments } from '../documents/who.ts'
import { toCents } from '../exact.ts'
import { unusedAdvance } from '../ledgers/money.ts'
import type { Days } from '../period.ts'
import { dateText } from './days.ts'
import { LIVE } from './documents.ts'

/** Customers, suppliers, members. */
export const bizType = z.literal([1, 2, 3])
export type BizType = z.infer<typeof bizType>
/** Orders of customers and suppliers; returns are taken off them. */
const SIDES = { 1: 'sales', 2: 'purchase' } as const
const TABLES = { 1: 'store', 2: 'supplier', 3: 'member' } as const

const SUMS = `sum(total) total, sum(settled) settled, sum(discount) discount, sum(chargeoff) chargeoff, count(*) count,
  sum(total - settled - discount - chargeoff <> 0) openCount`
interface Sums {
  total: number
  settled: number
  discount: number
  chargeoff: number
  count: number
  openCount: number
}
interface KindSums extends Sums {
  kind: string
  key: string | number
}

/** Orders less returns. Added up here, since by kind the sums come straight from the index. */
function netSums(rows: readonly KindSums[]): Map<KindSums['key'], Sums> {
  const sums = new Map<KindSums['key'], Sums>()
  for (const { key, kind, total, settled, discount, chargeoff, count, openCount } of rows) {
    const sign = kind.endsWith('refund') ? -1 : 1
    const sum = sums.get(key) ?? { total: 0, settled: 0, discount: 0, chargeoff: 0, count: 0, openCount: 0 }
    sums.set(key, {
      total: sum.total + sign * total,
      settled: sum.settled + sign * settled,
      discount: sum.discount + sign * discount,
      chargeoff: sum.chargeoff + sign * chargeoff,
      count: sum.count + count,
      openCount: sum.openCount + openCount,
    })
  }
  return sums
}

const openOf = ({ total, settled, discount, chargeoff }: Sums): number => total - settled - discount - chargeoff

/** What each party was billed, has settled and still owes for these days. What an advance has paid counts as settled. */
function partySums(
  db: Database,
  company: string,
  side: 'sales' | 'purchase',
  { days: { from, to }, party = '', known }: Omit<Query, 'bizType'>,
) {
  const rows = db.all<KindSums>(
    `select kind, party key, ${SUMS} from trade where company = :company and kind in (:side, :back) and ${LIVE}
       and day between :from and :to ${party && 'and party = :party'} ${known ? `and ${known.condition}` : ''}
     group by kind, party`,
    { ...known?.parameters, company, side, back: `${side}-refund`, from, to, party },
  )
  return [...netSums(rows)].map(([id, sums]) => ({
    id: String(id),
    total: sums.total,
    settled: sums.settled + sums.chargeoff,
    discount: sums.discount,
    open: openOf(sums),
    count: sums.count,
    openCount: sums.openCount,
    paid: 0,
  }))
}

/** Members owe nothing: theirs are the daily expenses that were paid out for them. */
function memberSums(db: Database, company: string, { from, to }: Days, party: string): ReturnType<typeof partySums> {
  return db
    .all<{ id: string; paid: number; count: number }>(
      `select party id, sum(amount) paid, count(*) count from money_order
       where company = :company and party <> '' and biz_type = 3 and settle_type = 50 and state = 1
         and day between :from and :to ${party && 'and party = :party'} group by party`,
      { company, from, to, party },
    )
    .map(({ id, paid, count }) => ({ id, total: paid, settled: paid, discount: 0, open: 0, count, openCount: 0, paid }))
}

interface Query {
  bizType: BizType
  days: Days
  /** One party alone. */
  party?: string
  /** Only those that are the reader's affair. */
  known?: OwnDocuments
  /** Leaves out who owes nothing, or was paid nothing. */
  filterZero?: boolean
}

/** One row for each customer, supplier or member, the largest figure first. */
export function settleRows(db: Database, company: string, { bizType, ...query }: Query) {
  const { days, party = '', filterZero = false } = query
  const sums = bizType === 3 ? memberSums(db, company, days, party) : partySums(db, company, SIDES[bizType], query)
  const figure = (row: (typeof sums)[number]) => (bizType === 3 ? row.paid : row.open)
  const kept = sums.filter((row) => !filterZero || figure(row) !== 0)
  // A party without documents still has a name.
  const ids = party ? [party] : kept.map(({ id }) => id)
  const names = new Map(
    db
      .all<{ id: string; name: string }>(
        `select id, name from ${TABLES[bizType]} where company = :company and id in (select value from json_each(:ids))`,
        { company, ids: JSON.stringify(ids) },
      )
      .map(({ id, name }) => [id, name]),
  )
  const nothing = { total: 0, settled: 0, discount: 0, open: 0, count: 0, openCount: 0, paid: 0 }
  // Statements take it off what is owed: whoever looks at one party is told why they say less.
  const advance = party && bizType !== 3 ? toCents(unusedAdvance(db, company, party, SIDES[bizType])) : 0
  const rows = !kept.length && names.has(party) && !filterZero ? [{ id: party, ...nothing }] : kept
  return rows
    .sort((one, other) => figure(other) - figure(one))
    .map((row) => ({
      biz_id: row.id,
      biz_name: names.get(row.id) ?? '',
      total_amount: toCents(row.total),
      total_count: row.count,
      net_settled_amount: toCents(row.settled),
      net_settled_discount: toCents(row.discount),
      net_settled_count: row.count - row.openCount,
      net_unsettle_amount: toCents(row.open),
      net_unsettle_count: row.openCount,
      payment_amount: toCents(row.paid),
      unsettle_amount: toCents(row.open),
      ...(advance && { advance_amount: advance }),
    }))
}

const sum = (values: readonly number[]): number => values.reduce((all, value) => all + Math.round(value * 10), 0) / 10

/** What the rows come to: what was billed is settled, let off or still owed. */
export function settleTotals(rows: ReturnType<typeof settleRows>) {
  return {
    total_amount: sum(rows.map(({ total_amount }) => total_amount)),
    total_count: sum(rows.map(({ total_count }) => total_count)),
    settled_amount: sum(rows.map(({ net_settled_amount }) => net_settled_amount)),
    settled_discount: sum(rows.map(({ net_settled_discount }) => net_settled_discount)),
    unsettle_amount: sum(rows.map(({ unsettle_amount }) => unsettle_amount)),
  }
}

/** What one party was billed and has settled month by month, oldest first, returns taken off. */
export const settledByMonth = (
  db: Database,
  company: string,
  side: 'sales' | 'purchase',
  party: string,
  { from, to }: Days,
) =>
  [
    ...netSums(
      db.all<KindSums>(
        `select kind, day / 100 key, ${SUMS} from trade where company = :company and kind in (:side, :back) and ${LIVE}
           and day between :from and :to and party = :party group by 1, 2`,
        { company, side, back: `${side}-refund`, from, to, party },
      ),
    ),
  ]
    .sort(([one], [other]) => Number(one) - Number(other))
    .map(([date, sums]) => ({
      date: dateText(date),
      total: toCents(sums.total),
      settled: toCents(sums.settled),
      discount: toCents(sums.discount),
      chargeoff: toCents(sums.chargeoff),
      open: toCents(openOf(sums)),
    }))
