/*
 * Answers the sales reports: totals, rows by customer, goods, category, brand or member, their
 * details, profit, sales beside purchases, and settlement by month. The dates of a request become
 * days, and for most reports scopeOf then narrows the figures to the caller's own documents where
 * he lacks the grant for all. Two actions are open to members in general and therefore check the
 * finer right themselves, before they read figures. The calculations are left to the report
 * modules.
 */
import { mayDo } from '../../accounts/members.ts'
import { action, type Context } from '../../action.ts'
import { seesMoney } from '../../documents/trade/sight.ts'
import { checkKnown, ownDocuments } from '../../documents/who.ts'
import { id, object, oneOf, optionalCount, text } from '../../input.ts'
import { daysOf, period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { dateType } from '../../reports/days.ts'
import { hubTotals, salesAndPurchases } from '../../reports/documents.ts'
import { profitByDate, withoutCost } from '../../reports/profit.ts'
import { salesDetail, salesOfOne, salesReport } from '../../reports/salesRows.ts'
import { settledByMonth } from '../../reports/settle.ts'
import { groupingOf, type PermissionCode } from '../../shared.ts'

/**
 * Gives true or refuses, so callers use it as a statement and need not look at the result.
 */
const check = ({ member }: Context, codes: PermissionCode | PermissionCode[]) =>
  mayDo(member, codes) || refuse('无操作权限', 'no-permission')

/** Who may look at one customer, goods or member may also see what was sold. */
const TARGETS: Record<'store' | 'goods' | 'member', PermissionCode[]> = {
  store: ['store-query', 'sales-store-report'],
  goods: ['goods-query', 'sales-goods-report'],
  member: ['sales-member-report'],
}

/** Without the grant for all figures a member sees those of the documents that his lists show him. */
const scopeOf = (context: Context, days: ReturnType<typeof daysOf>, all: PermissionCode) => ({
  days,
  ...(!mayDo(context.member, all) && { own: ownDocuments(context, false) }),
})

export const getSalesStatsData = action({
  access: 'member',
  long: true,
  input: object({
    ...period,
    version: optionalCount,
    type: oneOf(['store', 'goods', 'category', 'brand', 'member']).default('store'),
    keyword: text(64),
    targetId: id,
  }),
  run(context, { version, type, keyword, targetId, ...dates }) {
    const { db, company } = context
    const days = daysOf(dates)
    // A missing version and version 0 both mean the totals. They have grants of their own:
    // sales-stats to see them, sales-stats-all for figures beyond one's own.
    if (!version) {
      check(context, 'sales-stats')
      // With the grant for all, scopeOf leaves own out, so undefined goes in here and nothing is
      // narrowed.
      return hubTotals(db, company, 'sales', days, scopeOf(context, days, 'sales-stats-all').own)
    }
    const scope = scopeOf(context, days, 'sales-report-all')
    // TARGETS has no entry for category and brand. A targetId sent with one of them is passed
    // over, and the report by rows answers.
    if (targetId && type !== 'category' && type !== 'brand') {
      check(context, TARGETS[type])
      return salesOfOne(context, type, targetId, scope)
    }
    // The right is put together from the type: 'brand' asks for sales-brand-report.
    check(context, `sales-${type}-report`)
    return salesReport(context, type, scope, keyword)
  },
})

export const listSalesStatsDetail = action({
  access: 'member',
  long: true,
  input: object({
    ...period,
    type: oneOf(['store', 'goods', 'member']),
    groupBy: oneOf(['goods', 'date', 'store']),
    targetId: id,
  }),
  run(context, { type, groupBy, targetId, ...dates }) {
    // The right is checked before the empty target is answered, so that a caller without it is
    // refused in that case too.
    check(context, TARGETS[type])
    if (!targetId) return []
    const days = daysOf(dates)
    // 'date' is no final grouping: groupingOf works out from the period how the dates are put
    // together. 'goods' and 'store' go through as they are.
    const by = groupBy === 'date' ? groupingOf(dates) : groupBy
    return salesDetail(context, { kind: type, id: targetId, by }, scopeOf(context, days, 'sales-report-all'))
  },
})

export const getSalesProfitReportData = action({
  access: 'sales-profit-report',
  long: true,
  input: object({ ...period, dateType, storeId: id }),
  run(context, { dateType, storeId, ...dates }) {
    const scope = scopeOf(context, daysOf(dates), 'sales-report-all')
    // party is added only for a storeId that is not empty; an empty one would otherwise be looked
    // for as a customer.
    const rows = profitByDate(context.db, context.company, dateType, { ...scope, ...(storeId && { party: storeId }) })
    // The rows are calculated in full, and the cost is taken out afterwards for members without
    // cost-price.
    return mayDo(context.member, 'cost-price') ? rows : rows.map(withoutCost)
  },
})

export const getSalesPurchaseReportData = action({
  access: 'sales-purchase-report',
  long: true,
  input: object({ ...period, dateType }),
  run(context, { dateType, ...dates }) {
    // The purchase side takes two rights together: the one for all sales figures and the one to
    // see purchase money. The sales side is narrowed by scope on its own.
    const { db, company, member } = context
    // Nobody buys for himself: purchases are those of the company.
    const knowsPurchases = mayDo(member, 'sales-report-all') && seesMoney(member, 'purchase')
    const scope = scopeOf(context, daysOf(dates), 'sales-report-all')
    return salesAndPurchases(db, company, dateType, { ...scope, knowsPurchases })
  },
})

export const listSalesDateData = action({
  access: 'settle-store-stats',
  long: true,
  input: object({ ...period, storeId: id }),
  run(context, { storeId, ...dates }) {
    // Comes first, so that no figures are read for a customer the caller may not know.
    checkKnown(context, storeId)
    // The months are turned round and then given the field names that the page reads; open becomes
    // net_unsettle_amount, for one.
    return settledByMonth(context.db, context.company, 'sales', storeId, daysOf(dates))
      .reverse()
      .map(({ date, total, settled, discount, chargeoff, open }) => ({
        date,
        total_amount: total,
        net_settled_amount: settled,
        net_settled_discount: discount,
        settled_chargeoff_amount: chargeoff,
        net_unsettle_amount: open,
      }))
  },
})
