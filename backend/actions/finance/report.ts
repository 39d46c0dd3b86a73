/*
 * Reports on money: total assets, receipts and payments by group, and both by date. The reports
 * module does the adding, while the actions turn the period into days, check rights and shape the
 * rows. Receipts and payments have separate rights, so asTold strips the side a member may not
 * see. Figures about one party follow settleRights instead.
 */
import { mayDo, type Member } from '../../accounts/members.ts'
import { action } from '../../action.ts'
import { settleRights } from '../../documents/rights.ts'
import { checkKnown } from '../../documents/who.ts'
import { toCents } from '../../exact.ts'
import { id, object } from '../../input.ts'
import { daysOf, period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { dateType } from '../../reports/days.ts'
import { assets, moneyByDate, moneyGroups } from '../../reports/money.ts'
import { bizType } from '../../reports/settle.ts'
import type { PermissionCode } from '../../shared.ts'

export const getTotalStatsData = action({
  access: 'account-stats',
  long: true,
  input: object(period),
  run: ({ db, company }, dates) => assets(db, company, daysOf(dates)),
})

const RECPAY = ['receipt-orders-stats', 'payment-orders-stats'] as const satisfies PermissionCode[]
/** Who adds up what customers have paid reads nothing of what suppliers are paid, nor the other way round. */
function asTold<Figures extends object>(member: Member, figures: Figures): Partial<Figures> {
  // The right's name yields the field prefix: without payment-orders-stats the prefix is payment_,
  // so payment_datas goes and receipt_datas stays. A new figure must start with receipt_ or
  // payment_ to be hidden this way.
  const hidden = RECPAY.filter((code) => !mayDo(member, code)).map((code) => code.replace('-orders-stats', '_'))
  const told = Object.entries(figures).filter(([name]) => !hidden.some((side) => name.startsWith(side)))
  return Object.fromEntries(told) as Partial<Figures>
}
export const getRecPayStatsData = action({
  access: RECPAY,
  long: true,
  input: object(period),
  run({ db, company, member }, dates) {
    const { receipts, payments, ...totals } = moneyGroups(db, company, 'settle', daysOf(dates))
    const read = ({ key, amount }: (typeof receipts)[number]) => ({
      _id: key,
      settle_type: key,
      actual_amount: toCents(amount),
    })
    return asTold(member, { ...totals, receipt_datas: receipts.map(read), payment_datas: payments.map(read) })
  },
})

export const getIncExpStatsData = action({
  access: 'incpay-orders-stats',
  long: true,
  input: object(period),
  run({ db, company }, dates) {
    const { receipts, payments, ...totals } = moneyGroups(db, company, 'daily', daysOf(dates))
    // A subject that was deleted is known from the entries that were booked under it.
    const nameOf = (code: string | number) =>
      db.one<{ name: string }>(
        `select name, 1 known from subject where company = :company and code = :code
         union all
         select * from (select data ->> '$.subject_name', 0 from money_order
           where company = :company and subject = :code and data ->> '$.subject_name' <> ''
           order by create_time desc limit 1)
         order by known desc limit 1`,
        { company, code: String(code) },
      )?.name
    const read = ({ key, amount }: (typeof receipts)[number]) => ({
      _id: key,
      name: nameOf(key) ?? '其他',
      actual_amount: toCents(amount),
    })
    return { ...totals, receipt_datas: receipts.map(read), payment_datas: payments.map(read) }
  },
})

/**
 * The access list lets in holders of any of these rights; which one is really needed depends on
 * the input, so run checks again.
 */
export const listDateSettleGroupData = action({
  access: [...Object.values(settleRights), ...RECPAY],
  long: true,
  input: object({ ...period, dateType, bizId: id, bizType: bizType.optional() }),
  run(context, { dateType, bizId, bizType, ...dates }) {
    const { db, company, member } = context
    // Who watches the debts of one side reads the money of its parties, and not that of the company.
    if (!mayDo(member, bizId && bizType ? settleRights[bizType] : RECPAY)) refuse('无操作权限', 'no-permission')
    // Type 1 is the one kind of party whose visibility is also checked for this member.
    if (bizId && bizType === 1) checkKnown(context, bizId)
    const days = daysOf(dates)
    // A party needs both its id and its type. With either missing, the figures are those of the
    // whole company.
    const party = bizId && bizType ? { id: bizId, bizType } : undefined
    if (bizType !== 3) {
      const rows = moneyByDate(db, company, 'settle', days, dateType, party)
      // For one party the settle right checked above covers both directions. Company-wide rows are
      // cut down to the side the member may read.
      return party ? rows : rows.map((row) => asTold(member, row))
    }
    // Type 3 is read from the daily entries, and its payment amount is repeated in a nested
    // payment object.
    return moneyByDate(db, company, 'daily', days, dateType, party).map((row) => ({
      ...row,
      payment: { actual_amount: row.payment_amount },
    }))
  },
})

export const listDateIncExpGroupData = action({
  access: 'incpay-orders-stats',
  long: true,
  input: object({ ...period, dateType }),
  run: ({ db, company }, { dateType, ...dates }) => moneyByDate(db, company, 'daily', daysOf(dates), dateType),
})
