import { action } from '../../call.ts'
import { toCents } from '../../exact.ts'
import { object } from '../../input.ts'
import { daysOf, period } from '../../reports/days.ts'
import { documentSums, sumOf } from '../../reports/documents.ts'

/** The day at a glance. The figures are worked out when they are asked for, so they are as new as the answer. */
export const getHomeStatsDataBySimple = action({
  access: 'member',
  input: object(period),
  run({ db, company, now }, dates) {
    const sums = documentSums(db, company, daysOf(dates))
    const [sales, purchase] = [sumOf(sums, 'sales'), sumOf(sums, 'purchase')]
    return {
      sales_total_amount: toCents(sales.total),
      sales_total_count: sales.count,
      purchase_total_amount: toCents(purchase.total),
      purchase_total_count: purchase.count,
      biz_net_amount: toCents(sales.total - purchase.total),
      sales_last_uptime: now,
      purchase_last_uptime: now,
    }
  },
})
