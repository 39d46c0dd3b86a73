import type { Database } from '../database/index.ts'
import { toCents } from '../exact.ts'
import { dateText, type DateType } from './days.ts'
import {
  netProfit,
  netTotal,
  netWaived,
  salesFigures,
  salesSums,
  storesSoldTo,
  type Figures,
  type Scope,
} from './sales.ts'
import { percent } from './salesRows.ts'

/** What was taken off in rounding counts as a discount, and so does what was let off while the money was collected. */
const discountOf = (figures: Figures): number => {
  const { goods, fee, total } = figures.orders
  return goods + fee - total + netWaived(figures)
}

/** What was earned day by day, month by month or year by year, oldest first. */
export function profitByDate(db: Database, company: string, dateType: DateType, scope: Scope) {
  return [...salesFigures(db, company, dateType, scope)]
    .sort(([one], [other]) => Number(one) - Number(other))
    .map(([date, figures]) => {
      const { orders, refund } = figures
      const profit = netProfit(figures)
      return {
        date: dateText(date),
        sales_total_amount: toCents(orders.total),
        sales_total_count: orders.count,
        sales_discount_amount: toCents(discountOf(figures)),
        sales_waived_amount: toCents(netWaived(figures)),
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

/** What was sold, for those who may not know what it has cost. */
export const withoutCost = ({
  sales_total_cost: _,
  refund_total_cost: __,
  sales_profit_amount: ___,
  sales_profit_rate: ____,
  ...row
}: ReturnType<typeof profitByDate>[number]) => row

/** What was sold and came back in a period, as the report by date adds it up. */
export function salesTotals(db: Database, company: string, scope: Scope) {
  const figures = salesSums(db, company, scope)
  const { orders, refund } = figures
  return {
    sales_net_amount: toCents(netTotal(figures)),
    sales_total_amount: toCents(orders.total),
    sales_total_count: orders.count,
    sales_discount_amount: toCents(discountOf(figures)),
    refund_total_amount: toCents(refund.total),
    refund_total_count: refund.count,
    store_sales_count: storesSoldTo(db, company, scope),
  }
}
