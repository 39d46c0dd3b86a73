/*
 * Lists, reads, creates, corrects and deletes the money accounts of a company. Balances are stored
 * in tenths and travel in cents, so toTenths is applied on the way in and toCents on the way out.
 * A correction is compared with the balance the user saw before adjustBalance gets it, because
 * others may book in the meantime. Built-in accounts can have their balance corrected but cannot
 * be renamed or deleted.
 */
import { mayDo } from '../../accounts/members.ts'
import { action } from '../../action.ts'
import {
  adjustBalance,
  findAccount,
  isBuiltIn,
  listAccounts,
  monthQuery,
  monthsOf,
  waitingOn,
  type AccountRow,
} from '../../documents/money/accounts.ts'
import { toCents, toTenths } from '../../exact.ts'
import { amount, flag, object, text } from '../../input.ts'
import { addAccount } from '../../ledgers/money.ts'
import { refuse } from '../../refuse.ts'

const code = text(64).default('')
const one = object({ id: code })

/** What was counted is compared with a balance that others may have moved since. */
function checkBalance({ balance }: AccountRow, seen: number, advice = '请重新选择账户'): void {
  // Both sides are compared in tenths, the unit of the stored balance.
  if (toTenths(seen) !== balance) refuse(`账户余额已有变动，${advice}`)
}

export const listAccount = action({
  access: 'member',
  input: object({ showBalance: flag }),
  run({ db, company, member }, { showBalance }) {
    // Asking for balances is not enough: without the right the list still comes, only without
    // them.
    const shows = showBalance && mayDo(member, 'account-query')
    return listAccounts(db, company).map(({ id, name, balance }) => ({
      _id: id,
      code: id,
      name,
      ...(isBuiltIn(id) && { acc_id: Number(id) }),
      ...(shows && { balance: toCents(balance) }),
    }))
  },
})

export const getAccount = action({
  access: ['account-create', 'account-query'],
  input: one,
  run({ db, company }, { id }) {
    const { name, balance } = findAccount(db, company, id)
    return { _id: id, code: id, name, balance: toCents(balance), ...waitingOn(db, company, id) }
  },
})

export const getAccountStats = action({
  access: 'account-query',
  input: one,
  run({ db, company }, { id }) {
    const { name, no, opening, balance } = findAccount(db, company, id)
    // An aggregate without grouping yields one row even when nothing matches, hence the assertion
    // and the zeros from coalesce. Only orders in state 1 count. Flows of 500, -200 and -100 give
    // received 500, paid 300, one receipt and two payments; the minus sign turns paid into a
    // positive figure.
    const moved = db.one<{ received: number; paid: number; receipts: number; payments: number }>(
      `select coalesce(sum(flow) filter (where flow > 0), 0) received, -coalesce(sum(flow) filter (where flow < 0), 0) paid,
         count(*) filter (where flow > 0) receipts, count(*) filter (where flow < 0) payments
       from money_order where company = :company and account = :id and state = 1`,
      { company, id },
    )!
    return {
      accId: id,
      accNo: no,
      name,
      balance: toCents(balance),
      begin_balance: toCents(opening),
      receipt_amount: toCents(moved.received),
      receipt_count: moved.receipts,
      payment_amount: toCents(moved.paid),
      payment_count: moved.payments,
      ...waitingOn(db, company, id),
    }
  },
})

export const listAccountDateGroupData = action({
  access: 'account-query',
  input: monthQuery.extend({ accId: code }),
  run: ({ db, company }, { accId, ...query }) => monthsOf(db, company, accId, query),
})

export const saveAccount = action({
  access: 'account-create',
  writes: true,
  input: object({
    id: code,
    // The balance of today, spelled as the phone spells it; never the opening one, or each change would count twice.
    // `old_balance` is what the dialog was opened with.
    data: object({ accno: text(40), accname: text(50), beigin_balance: amount, old_balance: amount.optional() }),
  }),
  run(context, { id, data: { accno: no, accname: name, beigin_balance, old_balance } }) {
    const { db, company, now, member } = context
    const balance = toTenths(beigin_balance)
    if (!name) refuse('请填写账户名称')
    // For a new account the amount is its opening balance; below, the same field means the balance
    // of today.
    if (!id) return addAccount(db, { company, name, no, opening: balance, now })
    // Creating needs account-create alone, changing an existing account needs an admin as well.
    if (!member.isAdmin) refuse('无权限设置，请联系管理员', 'no-permission')
    const row = findAccount(db, company, id)
    if (!isBuiltIn(id)) {
      db.run('update money_account set name = :name, no = :no where company = :company and id = :id', {
        company,
        id,
        name,
        no,
      })
    }
    // Who only renames an account leaves alone what others have moved since.
    if (old_balance === beigin_balance) return
    // A changed amount is checked against the opening one: going from 100 to 120 is refused once
    // the stored balance is 150. A form without old_balance skips this comparison.
    if (old_balance !== undefined) checkBalance(row, old_balance, '请取消后重新修改')
    adjustBalance(context, row, balance, '修改账户余额')
  },
})

export const modifyAccountBalance = action({
  access: 'account-create',
  writes: true,
  input: object({ id: code, data: object({ old_balance: amount, balance: amount, remark: text(1000) }) }),
  run(context, { id, data }) {
    const row = findAccount(context.db, context.company, id)
    checkBalance(row, data.old_balance)
    adjustBalance(context, row, toTenths(data.balance), data.remark)
  },
})

export const deleteAccount = action({
  access: 'admin',
  writes: true,
  input: one,
  run({ db, company }, { id }) {
    const { name, balance } = findAccount(db, company, id)
    if (isBuiltIn(id)) refuse('系统账户不能删除')
    // State 0 marks orders that still wait for approval; one is enough to refuse, and its number
    // is named in the message.
    const waiting = db.one<{ no: string }>(
      'select no from money_order where company = :company and account = :id and state = 0',
      { company, id },
    )
    if (waiting) refuse(`待审核单据${waiting.no}正在使用账户${name}，不能删除`)
    if (balance) refuse(`账户${name}的余额不为零，请先转账或调账后再删除`)
    // The row is only marked, so orders that name this account keep something to refer to.
    db.run('update money_account set deleted = 1 where company = :company and id = :id', { company, id })
  },
})
