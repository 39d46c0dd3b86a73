import { mayDo } from '../../accounts/members.ts'
import { action } from '../../action.ts'
import { toCents } from '../../exact.ts'
import { object } from '../../input.ts'
import { tradeRights } from '../../documents/rights.ts'
import { seesMoney } from '../../documents/trade/sight.ts'
import { ownDocuments } from '../../documents/who.ts'
import { daysOf, period } from '../../period.ts'
import { documentSums, sumOf } from '../../reports/documents.ts'
import type { PermissionCode } from '../../shared.ts'

/** Who may know what the whole company sold and bought; everybody else sees what is his affair. */
const SEES_ALL: Record<'sales' | 'purchase', PermissionCode[]> = {
  sales: tradeRights.sales.count,
  purchase: ['sales-report-all', 'purchase-manage'],
}

/** The day at a glance. The figures are worked out when they are asked for, so they are as new as the answer. */
export const getHomeStatsDataBySimple = action({
  access: 'member',
  input: object(period),
  run(context, dates) {
    const { db, company, member, now } = context
    const [seesSold, seesBought] = [mayDo(member, SEES_ALL.sales), mayDo(member, SEES_ALL.purchase)]
    const read = (seesAll: boolean) =>
      documentSums(db, company, daysOf(dates), { own: seesAll ? undefined : ownDocuments(context, false) })
    const sold = read(seesSold)
    const bought = seesBought === seesSold ? sold : read(seesBought)
    const [sales, purchase] = [sumOf(sold, 'sales'), sumOf(bought, 'purchase')]
    // Who neither sells nor may see what others sell would read a 0 that is none.
    const knowsSold = seesSold || mayDo(member, 'sales-orders-create')
    const knowsBought = seesBought || mayDo(member, 'purchase-orders-create')
    const knowsSpent = knowsBought && seesMoney(member, 'purchase')
    return {
      ...(knowsSold && { sales_total_amount: toCents(sales.total), sales_total_count: sales.count }),
      ...(knowsBought && { purchase_total_count: purchase.count }),
      ...(knowsSpent && { purchase_total_amount: toCents(purchase.total) }),
      ...(knowsSold && knowsSpent && { biz_net_amount: toCents(sales.total - purchase.total) }),
      sales_last_uptime: now,
      purchase_last_uptime: now,
    }
  },
})
