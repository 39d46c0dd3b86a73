import type { Database } from '../database/index.ts'
import { toCents } from '../exact.ts'
import type { Days } from '../period.ts'
import { DATES, dateText, type DateType } from './days.ts'
import { settleRows, settleTotals, type BizType } from './settle.ts'

/** Money that came in and money that went out: with customers and suppliers, or by daily entries. */
const FLOWS = {
  settle: { income: `kind = 'receipt'`, expense: `kind = 'payment'`, group: 'settle_type' },
  daily: { income: 'settle_type = 51', expense: 'settle_type = 50', group: 'subject' },
}
export type Flow = keyof typeof FLOWS

interface Group {
  key: string | number
  amount: number
  count: number
}

/** What came in and went out in these days, by settle type or by subject, the largest first. */
export function moneyGroups(db: Database, company: string, flow: Flow, { from, to }: Days) {
  const { income, expense, group } = FLOWS[flow]
  const groupsOf = (side: string) =>
    db.all<Group>(
      `select ${group} key, sum(amount) amount, count(*) count from money_order
       where company = :company and state = 1 and ${side} and day between :from and :to group by 1 order by 2 desc, 1`,
      { company, from, to },
    )
  const total = (groups: Group[], name: 'amount' | 'count') => groups.reduce((all, one) => all + one[name], 0)
  const [receipts, payments] = [groupsOf(income), groupsOf(expense)]
  return {
    receipt_amount: toCents(total(receipts, 'amount')),
    receipt_count: total(receipts, 'count'),
    receipts,
    payment_amount: toCents(total(payments, 'amount')),
    payment_count: total(payments, 'count'),
    payments,
  }
}

/** The same by date, oldest first; also of one party, whose daily entries are those that were booked for him. */
export function moneyByDate(
  db: Database,
  company: string,
  flow: Flow,
  days: Days,
  dateType: DateType,
  party?: { id: string; bizType: BizType },
) {
  const { income, expense } = FLOWS[flow]
  return db
    .all<{ date: number; receipt: number; payment: number }>(
      `select ${DATES[dateType]} date, sum(iif(${income}, amount, 0)) receipt, sum(iif(${expense}, amount, 0)) payment
       from money_order where company = :company and state = 1 and (${income} or ${expense})
         and day between :from and :to ${party ? 'and party = :id and biz_type = :bizType' : ''} group by 1 order by 1`,
      { company, ...party, ...days },
    )
    .map(({ date, receipt, payment }) => ({
      date: dateText(date),
      receipt_amount: toCents(receipt),
      payment_amount: toCents(payment),
    }))
}

/** What the company has in its accounts, is owed and owes. What was paid ahead is still his who has paid it. */
export function assets(db: Database, company: string, days: Days) {
  const open = (bizType: BizType) => settleTotals(settleRows(db, company, { bizType, days })).unsettle_amount
  const { balance } = db.one<{ balance: number }>(
    'select coalesce(sum(balance), 0) balance from money_account where company = :company and deleted = 0',
    { company },
  )!
  const { ahead } = db.one<{ ahead: number }>(
    `select coalesce(sum(iif(settle_type = 30, used - amount, amount - used)), 0) ahead from money_order
     where company = :company and settle_type in (30, 40) and state = 1`,
    { company },
  )!
  const [receivable, payable] = [open(1), open(2)]
  return {
    net_assets_amount: Math.round(balance + ahead + (receivable - payable) * 10) / 10,
    accounts_receivable_amount: receivable,
    accounts_payable_amount: payable,
  }
}
