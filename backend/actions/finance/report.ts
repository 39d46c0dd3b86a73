import { action } from '../../call.ts'
import { toCents } from '../../exact.ts'
import { id, object } from '../../input.ts'
import { dateType, daysOf, period } from '../../reports/days.ts'
import { assets, moneyByDate, moneyGroups } from '../../reports/money.ts'
import { bizType } from '../../reports/settle.ts'

export const getTotalStatsData = action({
  access: 'account-stats',
  input: object(period),
  run: ({ db, company }, dates) => assets(db, company, daysOf(dates)),
})

export const getRecPayStatsData = action({
  access: ['receipt-orders-stats', 'payment-orders-stats'],
  input: object(period),
  run({ db, company }, dates) {
    const { receipts, payments, ...totals } = moneyGroups(db, company, 'settle', daysOf(dates))
    const read = ({ key, amount }: (typeof receipts)[number]) => ({
      _id: key,
      settle_type: key,
      actual_amount: toCents(amount),
    })
    return { ...totals, receipt_datas: receipts.map(read), payment_datas: payments.map(read) }
  },
})

export const getIncExpStatsData = action({
  access: 'incpay-orders-stats',
  input: object(period),
  run({ db, company }, dates) {
    const { receipts, payments, ...totals } = moneyGroups(db, company, 'daily', daysOf(dates))
    const names = new Map(
      db
        .all<{ code: string; name: string }>('select code, name from subject where company = :company', { company })
        .map(({ code, name }) => [code, name]),
    )
    const read = ({ key, amount }: (typeof receipts)[number]) => ({
      _id: key,
      name: names.get(String(key)) ?? '其他',
      actual_amount: toCents(amount),
    })
    return { ...totals, receipt_datas: receipts.map(read), payment_datas: payments.map(read) }
  },
})

export const listDateSettleGroupData = action({
  access: [
    'settle-store-stats',
    'settle-supplier-stats',
    'settle-member-stats',
    'receipt-orders-stats',
    'payment-orders-stats',
  ],
  input: object({ ...period, dateType, bizId: id, bizType: bizType.optional() }),
  run({ db, company }, { dateType, bizId, bizType, ...dates }) {
    const days = daysOf(dates)
    if (bizType !== 3) return moneyByDate(db, company, 'settle', days, dateType, bizId)
    return moneyByDate(db, company, 'daily', days, dateType, bizId).map((row) => ({
      ...row,
      payment: { actual_amount: row.payment_amount },
    }))
  },
})

export const listDateIncExpGroupData = action({
  access: 'incpay-orders-stats',
  input: object({ ...period, dateType }),
  run: ({ db, company }, { dateType, ...dates }) => moneyByDate(db, company, 'daily', daysOf(dates), dateType),
})
