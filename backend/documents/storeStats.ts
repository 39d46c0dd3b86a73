import type { Database } from '../database/index.ts'
import { toCents } from '../exact.ts'
import { unusedAdvance } from '../ledgers/money.ts'
import { dates, type Period } from '../period.ts'

const DAY = 86_400_000

/** How business goes with one customer: his orders of a period; contacts, and what is owed, whatever the year. */
export function storeStats(db: Database, company: string, store: string, range: Period, now: number) {
  const key = { company, store }
  const visit = db.one<{ log_date: number; name: string }>(
    `select log_date, coalesce((select name from member where company = visit.company and id = visit.member), '') name
     from visit where company = :company and store = :store order by log_date desc limit 1`,
    key,
  )
  const sale = db.one<{ orders_date: number; total: number }>(
    `select orders_date, total from trade
     where company = :company and party = :store and kind = 'sales' and state > 0 order by orders_date desc limit 1`,
    key,
  )
  const { condition, parameters } = dates(range)
  const documents = `from trade where company = :company and party = :store and kind in ('sales', 'sales-refund') and state > 0`
  const { orders, settled, total, paid } = db.one<Record<'orders' | 'settled' | 'total' | 'paid', number>>(
    `select count(iif(kind = 'sales', 1, null)) orders, count(iif(open = 0, 1, null)) settled,
       coalesce(sum(iif(kind = 'sales', total, -total)), 0) total,
       coalesce(sum(iif(kind = 'sales', total - open, open - total)), 0) paid ${documents} and ${condition}`,
    { ...key, ...parameters },
  )!
  const { open, waiting } = db.one<Record<'open' | 'waiting', number>>(
    `select coalesce(sum(iif(kind = 'sales', open, -open)), 0) open, count(*) waiting ${documents} and open <> 0`,
    key,
  )!
  // Orders may bear tomorrow's date, and no time at all would mean none.
  const since = (time: number | undefined) => (time === undefined ? '' : Math.max(now - time, 1) / DAY)
  return {
    storeId: store,
    last_visit_day: since(visit?.log_date),
    last_visit_uname: visit?.name ?? '',
    last_sales_day: since(sale?.orders_date),
    last_sales_amount: toCents(sale?.total ?? 0),
    net_should_count: orders,
    net_should_amount: toCents(total),
    net_actual_count: settled,
    net_actual_amount: toCents(paid),
    net_unsettle_count: waiting,
    net_unsettle_amount: toCents(open),
    unchargeoff_amount: toCents(unusedAdvance(db, company, store, 'sales')),
  }
}
