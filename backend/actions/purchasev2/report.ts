/*
 * Reports purchase figures over a period: totals of orders and refunds, and amounts settled with a
 * supplier by date. Both actions turn the period into days with daysOf before querying.
 */
import { action } from '../../action.ts'
import { seesMoney } from '../../documents/trade/sight.ts'
import { id, object } from '../../input.ts'
import { daysOf, period } from '../../period.ts'
import { hubTotals } from '../../reports/documents.ts'
import { settledByMonth } from '../../reports/settle.ts'

export const getPurchaseStatsData = action({
  access: 'purchase-manage',
  long: true,
  input: object(period),
  run({ db, company, member }, dates) {
    const totals = hubTotals(db, company, 'purchase', daysOf(dates))
    if (seesMoney(member, 'purchase')) return totals
    // Without the right to see money, only the two counts leave the server. They are picked by
    // name, so a field added to the totals stays hidden until listed here.
    const { orders_total_count, refund_total_count } = totals
    return { orders_total_count, refund_total_count }
  },
})

export const listPurchaseDateData = action({
  access: 'settle-supplier-stats',
  long: true,
  input: object({ ...period, supplierId: id }),
  // Splits supplierId from the period fields, then renames each row's amounts to the names the
  // caller receives; open becomes unsettle_orders_amount.
  run: ({ db, company }, { supplierId, ...dates }) =>
    settledByMonth(db, company, 'purchase', supplierId, daysOf(dates)).map(
      ({ date, total, settled, discount, chargeoff, open }) => ({
        date,
        orders_total_amount: total,
        settled_orders_amount: settled,
        settled_discount_amount: discount,
        settled_chargeoff_amount: chargeoff,
        unsettle_orders_amount: open,
      }),
    ),
})
