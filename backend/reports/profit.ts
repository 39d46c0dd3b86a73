import type { Database } from '../database/index.ts'
import { toCents, toTenths } from '../exact.ts'
import { dateText, type DateType } from './days.ts'
import { netCost, netTotal, salesFigures, type Scope } from './sales.ts'
import { percent } from './salesRows.ts'

/** What was earned day by day, month by month or year by year, oldest first. */
export function profitByDate(db: Database, company: string, dateType: DateType, scope: Scope) {
  return [...salesFigures(db, company, dateType, scope)]
    .sort(([one], [other]) => Number(one) - Number(other))
    .map(([date, figures]) => {
      const { orders, refund } = figures
      const profit = netTotal(figures) - netCost(figures)
      return {
        date: dateText(date),
        sales_total_amount: toCents(orders.total),
        sales_total_count: orders.count,
        sales_discount_amount: toCents(orders.goods + orders.fee - orders.total),
        sales_extend_fee: toCents(orders.fee),
        sales_total_cost: toCents(orders.cost),
        sales_profit_amount: toCents(profit),
        sales_profit_rate: percent(profit, orders.total),
        refund_total_amount: toCents(refund.total),
        refund_total_count: refund.count,
        refund_extend_fee: toCents(refund.fee),
        refund_total_cost: toCents(refund.cost),
      }
    })
}

/** What was sold and came back in a period, as the report by date adds it up. */
export function salesTotals(db: Database, company: string, scope: Scope) {
  const years = profitByDate(db, company, 'year', scope)
  const sum = (figure: Exclude<keyof (typeof years)[number], 'date'>) =>
    years.reduce((total, year) => total + toTenths(year[figure]), 0)
  return {
    sales_net_amount: toCents(sum('sales_total_amount') - sum('refund_total_amount')),
    sales_total_amount: toCents(sum('sales_total_amount')),
    sales_total_count: toCents(sum('sales_total_count')),
    sales_discount_amount: toCents(sum('sales_discount_amount')),
    refund_total_amount: toCents(sum('refund_total_amount')),
    refund_total_count: toCents(sum('refund_total_count')),
  }
}
