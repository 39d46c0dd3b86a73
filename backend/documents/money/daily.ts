/*
 * Keeps the daily books: income and expenses that people enter by hand, stored as money documents
 * of the kind dailyacc. The form gives a positive sum, and the settle type decides the sign with
 * which it reaches the account. Adjustments and the halves of transfers are of the same kind, so
 * listing separates them by settle type, and approving and voiding turn away whatever belongs to a
 * transfer.
 */
import { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { toTenths } from '../../exact.ts'
import { amount, date, id, object, text } from '../../input.ts'
import { settle, unsettle } from '../../ledgers/money.ts'
import { nextNumber } from '../../ledgers/numbers.ts'
import type { Mover } from '../../ledgers/stock.ts'
import type { Page } from '../../page.ts'
import { refuse } from '../../refuse.ts'
import { entryOf } from '../../shared.ts'
import { accountName, findMoney, insertMoney, listMoney, moneyQuery, partyName, vouchers } from './money.ts'

/**
 * Only expenses (50) and income (51) can be entered. The other settle types, such as 60 for
 * adjustments, come from other code and are refused here.
 */
export const dailyForm = object({
  data: object({
    orders_date: date,
    settle_type: z.union([z.literal(50), z.literal(51)]),
    biz_type: z.coerce.number().int().default(0),
    biz_id: id,
    subject_id: text(64),
    actual_money: amount,
    account_id: text(64),
    vouchers,
    remark: text(1000),
  }),
})

/**
 * The direction is part of the search, so an income subject is not found for an expense even if
 * its code exists.
 */
export function subjectName({ db, company }: Mover, code: string, direction: 'credit' | 'debit'): string {
  const row = db.one<{ name: string }>(
    'select name from subject where company = :company and code = :code and direction = :direction',
    { company, code, direction },
  )
  return row ? row.name : refuse('请选择账目类型')
}

export function createDaily(mover: Mover, { data }: z.infer<typeof dailyForm>): string {
  const { db, company, now } = mover
  const isIncome = data.settle_type === 51
  const money = toTenths(data.actual_money)
  // The sign follows from the settle type, so a negative expense would turn into income.
  if (money <= 0) refuse('金额需大于零')
  // An expense of 100 is stored with a positive amount and a negative flow. The names are copied
  // into data, so the entry stays readable after its account or subject is renamed or deleted.
  // Without a party, insertMoney fills in type 0 and an empty id.
  return insertMoney(mover, {
    kind: 'dailyacc',
    no: nextNumber(db, company, 'RZD', now),
    settleType: data.settle_type,
    date: data.orders_date,
    account: data.account_id,
    subject: data.subject_id,
    amount: money,
    flow: isIncome ? money : -money,
    ...(data.biz_id && { bizType: data.biz_type, party: data.biz_id }),
    data: {
      subject_name: subjectName(mover, data.subject_id, isIncome ? 'credit' : 'debit'),
      subject_list: [],
      account_name: accountName(db, company, data.account_id),
      biz_name: data.biz_id && partyName(db, company, data.biz_type, data.biz_id),
      vouchers: data.vouchers,
      remark: data.remark,
    },
  })
}

/**
 * These texts become part of the query as they are, so only fixed ones belong here.
 */
const TABS: Record<string, string> = {
  income: 'settle_type = 51',
  expense: 'settle_type = 50',
  adjust: 'settle_type = 60',
}

export function listDaily(viewer: Viewer, query: z.infer<typeof moneyQuery>): Page {
  const isAdjustment = query.type === 'adjust'
  // Adjustments show what happened to a balance, so they need the right to the accounts and not
  // the one to the daily books.
  if (!mayDo(viewer.member, isAdjustment ? 'account-query' : ['incpay-orders-query', 'settle-member-stats']))
    refuse('无操作权限', 'no-permission')
  // Any other tab shows income and expenses together; adjustments and transfer halves stay out.
  const tab = entryOf(TABS, query.type) ?? 'settle_type in (50, 51)'
  return listMoney(viewer, 'dailyacc', query, tab)
}

/** An entry that stands alone: half of a transfer would make money appear or vanish. */
function findAlone({ db, company }: Mover, entry: string, state?: number): string {
  const row = findMoney(db, company, 'dailyacc', entry, state)
  // Entries made by a transfer carry its id and change only together with it.
  return row.transfer ? refuse(`单据${row.no}由账户转账产生，请在转账单中操作`) : row.id
}

/**
 * No seen state is passed on here, while voiding takes one and has it compared.
 */
export const approveDaily = (mover: Mover, entry: string): void => settle(mover, findAlone(mover, entry))
export const voidDaily = (mover: Mover, entry: string, state?: number): void =>
  unsettle(mover, findAlone(mover, entry, state))
