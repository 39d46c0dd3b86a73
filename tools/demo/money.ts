/*
 * Plays through 120 days of money matters by putting a clock of its own in place of Date.now. For
 * each day it books the daily entries, transfers and advances that fall due, and approves those
 * that are old enough. At the end it reads how low each account went and sets an opening balance
 * that covers it. Date.now is changed for the whole process meanwhile, so other work that reads
 * the time should not run alongside.
 */
import type { Database } from '../../backend/database/index.ts'
import type { Caller } from '../../backend/caller.ts'
import { secondOf } from './trade.ts'

const DAY = 86_400_000
const DAYS = 120

/** Amounts in yuan. Every so many days, from that day on: what it was for, through which account, and a word on it. */
const DAILY = [
  { every: 30, from: 4, type: 50, subject: '201', amount: 4800, account: '13', remark: '门店及仓库租金' },
  { every: 30, from: 9, type: 50, subject: '202', amount: 13_600, account: '13', remark: '店员工资' },
  { every: 30, from: 11, type: 50, subject: '201', amount: 864.35, account: '11', remark: '水电费' },
  { every: 6, from: 2, type: 50, subject: '203', amount: 350, account: '12', remark: '送货油费' },
  { every: 17, from: 7, type: 50, subject: '204', amount: 128.5, account: '10', remark: '打印纸、标签' },
  { every: 14, from: 13, type: 51, subject: '103', amount: 186, account: '12', remark: '卖纸箱' },
  { every: 30, from: 20, type: 51, subject: '102', amount: 42.18, account: '13', remark: '存款利息' },
] as const

/**
 * Also in yuan. Amounts and fees are whole numbers here, as they are multiplied by 100 without
 * rounding.
 */
const TRANSFERS = [
  { every: 15, from: 8, account: '10', receiver: '13', amount: 6000, fee: 6, remark: '微信提现' },
  { every: 30, from: 16, account: '13', receiver: '12', amount: 3000, fee: 0, remark: '备用金' },
] as const

/**
 * Each happens once, on the given day counted from 0, so a day has to stay below DAYS. The used
 * ones are charged off right after their approval.
 */
const ADVANCES = [
  { day: 40, kind: 'receipt', type: 30, amount: 5000, isUsed: true },
  { day: 112, kind: 'receipt', type: 30, amount: 8000, isUsed: false },
  { day: 100, kind: 'payment', type: 40, amount: 10_000, isUsed: false },
] as const

/** Rent, wages and fuel, money between the accounts, advances, and what was there when the business began. */
export async function fillMoney(db: Database, owner: Caller): Promise<void> {
  const { data: stores } = await owner.call<{ data: { _id: string }[] }>('storev2/index/listStore', { pageSize: 20 })
  const { data: suppliers } = await owner.call<{ data: { _id: string }[] }>('supplierv2/index/listSupplier')
  // Kept before the clock is replaced: it gives the true time for the approval limit and is put
  // back at the end.
  const real = Date.now
  const start = real() - DAYS * DAY
  let clock = start
  // What happened then carries the time of then.
  Date.now = () => clock
  /** The newest ones still wait for their approval. */
  const approve = (actions: string, ordersId: string) =>
    clock < real() - 2 * DAY ? owner.call(`finance/${actions}/approvedOrders`, { ordersId }) : undefined
  // Compares remainders, so 30 and 4 give the days 4, 34, 64 and 94. A from must be smaller than
  // its every to be the first day: 35 with 30 would already be due on day 5.
  const isDue = (day: number, { every, from }: { every: number; from: number }) => day % every === from % every

  // Creates the order, approves it and then charges it off if it is used; each step needs the id
  // from the first. The party is the first of the given list, which must not be empty.
  async function advance(
    { kind, type, amount, isUsed }: (typeof ADVANCES)[number],
    [party]: readonly { _id: string }[],
  ): Promise<void> {
    const isReceipt = kind === 'receipt'
    const form = {
      orders_no: `${isReceipt ? 'SKD' : 'FKD'}${secondOf(clock)}`,
      orders_date: clock,
      settle_type: type,
      biz_type: isReceipt ? 1 : 2,
      biz_id: party!._id,
      account_id: '13',
      actual_money: amount * 100,
    }
    const ordersId = await owner.call<string>(`finance/${kind}/createOrders`, { data: form })
    await approve(kind, ordersId)
    if (isUsed) await owner.call(`finance/${kind}/chargeOffOrders`, { ordersId })
  }

  try {
    for (let day = 0; day < DAYS; day++) {
      // Set before anything of the day is booked, because the forms and whatever reads Date.now
      // take their time from it.
      clock = start + day * DAY
      for (const entry of DAILY.filter((one) => isDue(day, one))) {
        const { type, subject, amount, account, remark } = entry
        // Actions take hundredths of a yuan. Rounding removes the fraction that a product such as
        // 864.35 × 100 can leave in floating point.
        const data = {
          orders_date: clock,
          settle_type: type,
          subject_id: subject,
          actual_money: Math.round(amount * 100),
          account_id: account,
          remark,
        }
        await approve('dailyacc', await owner.call('finance/dailyacc/createOrders', { data }))
      }
      for (const { account, receiver, amount, fee, remark } of TRANSFERS.filter((one) => isDue(day, one))) {
        const data = {
          orders_date: clock,
          rec_orders_date: clock,
          account_id: account,
          rec_account_id: receiver,
          actual_money: amount * 100,
          fee_money: fee * 100,
          remark,
        }
        await approve('transfer', await owner.call('finance/transfer/saveOrders', { data }))
      }
      for (const one of ADVANCES.filter((advance) => advance.day === day)) {
        // The remainder picks different customers: day 40 takes the sixth store and day 112 the
        // first. Suppliers are not shifted.
        await advance(one, one.kind === 'receipt' ? stores.slice(day % 7) : suppliers)
      }
    }
    // Back to the first day, so that the opening balances are dated before the movements. They
    // come last because their size depends on all of these.
    clock = start
    await openAccounts(db, owner)
  } finally {
    // Runs after a failed call too; otherwise the process would go on with a wrong time.
    Date.now = real
  }
}

/** The business began with as much money as keeps every account above zero, also when all that waits is paid. */
async function openAccounts(db: Database, owner: Caller): Promise<void> {
  // Adds up each account's flow in order of time and keeps the lowest point. Orders in state 0
  // count only if they take money out, so income that is not yet approved cannot hide a gap.
  // Accounts without any such movement are left out by the having clause.
  const lowest = db.all<{ id: string; balance: number; low: number }>(
    `select account.id, account.balance, coalesce(min(running), 0) low from money_account account left join
       (select account, sum(flow) over (partition by account order by orders_date, create_time, id) running
        from money_order where company = :company and (state = 1 or state = 0 and flow < 0)) moved on moved.account = account.id
     where account.company = :company group by account.id having count(running) > 0`,
    { company: owner.company },
  )
  for (const { id, balance, low } of lowest) {
    const old_balance = balance / 10
    // The stored numbers are ten times those the action takes, hence the division by 10 above. A
    // low of -3,450,000 is rounded up to 4 steps of 100,000, and with the reserve of 200,000 makes
    // 600,000. An account that never fell below zero gets the reserve alone.
    const opening = Math.ceil(Math.max(0, -low) / 1_000_000) * 100_000 + 200_000
    const data = { old_balance, balance: old_balance + opening, remark: '期初余额' }
    await owner.call('finance/account/modifyAccountBalance', { id, data })
  }
}
