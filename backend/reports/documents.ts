import type { Database } from '../database/index.ts'
import type { OwnDocuments } from '../documents/who.ts'
import { toCents } from '../exact.ts'
import type { Days } from '../period.ts'
import type { TradeKind } from '../shared.ts'
import { DATES, dateText, type DateType } from './days.ts'

/** Documents count when they are approved and not voided. */
export const LIVE = 'approved is not null and voided is null'

export interface Sum {
  count: number
  total: number
}

/** How many documents of each kind there are in these days, and what they come to. */
export function documentSums(
  db: Database,
  company: string,
  { from, to }: Days,
  { own, date = '0' }: { own?: OwnDocuments; date?: string } = {},
) {
  return db.all<Sum & { kind: TradeKind; date: number }>(
    `select kind, ${date} date, count(*) count, sum(total) total from trade
     where company = :company and kind in ('sales', 'sales-refund', 'purchase', 'purchase-refund')
       and day between :from and :to and ${LIVE} ${own ? `and ${own.condition}` : ''} group by kind, 2 order by 2`,
    { company, from, to, ...own?.parameters },
  )
}

export const sumOf = (sums: readonly (Sum & { kind: TradeKind })[], kind: TradeKind): Sum =>
  sums.find((one) => one.kind === kind) ?? { count: 0, total: 0 }

/** What the hubs of sales and of purchases show: orders, returns, and what is left of them. */
export function hubTotals(db: Database, company: string, kind: 'sales' | 'purchase', days: Days, own?: OwnDocuments) {
  const sums = documentSums(db, company, days, { own })
  const [orders, refund] = [sumOf(sums, kind), sumOf(sums, `${kind}-refund`)]
  return {
    total_amount: toCents(orders.total - refund.total),
    orders_total_amount: toCents(orders.total),
    orders_total_count: orders.count,
    refund_total_amount: toCents(refund.total),
    refund_total_count: refund.count,
  }
}

interface Extra {
  kind: TradeKind
  key: string | number
  fee: number
  cost: number
}

/** The fees that documents add to their goods, and the costs that they have beside them. */
export const extraSums = (db: Database, key: string, where: string, parameters: Parameters<Database['all']>[1]) =>
  db.all<Extra>(
    `select kind, ${key} key, sum(cast(round(coalesce(data ->> '$.orders_extend_fee', 0) * 10) as integer)) fee,
       sum(cast(round(coalesce(data ->> '$.orders_inner_cost', 0) * 10) as integer)) cost
     from trade indexed by trade_extra where ${where}
       and (coalesce(data ->> '$.orders_extend_fee', 0) <> 0 or coalesce(data ->> '$.orders_inner_cost', 0) <> 0)
     group by 1, 2`,
    parameters,
  )

/** Sales orders against purchase orders by date, oldest first: the reader's own sales, or all, and purchases only if he may know them. */
export function salesAndPurchases(
  db: Database,
  company: string,
  dateType: DateType,
  { days, own, knowsPurchases }: { days: Days; own?: OwnDocuments; knowsPurchases: boolean },
) {
  const sums = documentSums(db, company, days, { own, date: DATES[dateType] })
  const inDays = `company = :company and kind = 'sales' and day between :from and :to and ${LIVE}
    ${own ? `and ${own.condition}` : ''}`
  const fees = extraSums(db, DATES[dateType], inDays, { company, ...days, ...own?.parameters })
  const isTold = (kind: TradeKind) => kind === 'sales' || (kind === 'purchase' && knowsPurchases)
  const dates = new Set(sums.flatMap(({ kind, date }) => (isTold(kind) ? date : [])))
  return [...dates].map((date) => {
    const own = sums.filter((sum) => sum.date === date)
    const [sales, purchase] = [sumOf(own, 'sales'), sumOf(own, 'purchase')]
    return {
      date: dateText(date),
      sales_total_amount: toCents(sales.total),
      sales_total_count: sales.count,
      sales_extend_fee: toCents(fees.find(({ key }) => key === date)?.fee ?? 0),
      ...(knowsPurchases && {
        purchase_total_amount: toCents(purchase.total),
        purchase_total_count: purchase.count,
        interest_amount: toCents(sales.total - purchase.total),
      }),
    }
  })
}
