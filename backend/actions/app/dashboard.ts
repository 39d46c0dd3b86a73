import { mayDo } from '../../accounts/members.ts'
import { action } from '../../call.ts'
import { toCents } from '../../exact.ts'
import { object } from '../../input.ts'
import { daysOf, period } from '../../reports/days.ts'
import { documentSums, sumOf } from '../../reports/documents.ts'
import type { PermissionCode } from '../../shared.ts'

/** Who may know what the whole company sold and bought; everybody else sees what he entered himself. */
const SEES_ALL: Record<'sales' | 'purchase', PermissionCode[]> = {
  sales: ['sales-purchase-report', 'sales-stats-all'],
  purchase: ['sales-purchase-report', 'purchase-manage'],
}

/** The day at a glance. The figures are worked out when they are asked for, so they are as new as the answer. */
export const getHomeStatsDataBySimple = action({
  access: 'member',
  input: object(period),
  run({ db, company, account, member, now }, dates) {
    const makerOf = (kind: 'sales' | 'purchase') => (mayDo(member, SEES_ALL[kind]) ? '' : account)
    const read = (maker: string) => documentSums(db, company, daysOf(dates), { maker })
    const sold = read(makerOf('sales'))
    const bought = makerOf('purchase') === makerOf('sales') ? sold : read(makerOf('purchase'))
    const [sales, purchase] = [sumOf(sold, 'sales'), sumOf(bought, 'purchase')]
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
