/*
 * Reads the money accounts of a company and the figures around them: balance, what still waits for
 * approval, and the sums by month. A correction of the balance is not written into the account
 * directly but booked as a money document of its own, so the history keeps adding up to the
 * balance. Rows and documents hold sums in the finer unit of toTenths, and what goes out to
 * callers as a figure passes through toCents.
 */
import type { z } from 'zod'
import type { Database } from '../../database/index.ts'
import { toCents } from '../../exact.ts'
import { nextNumber } from '../../ledgers/numbers.ts'
import { CAN_COUNT, settle } from '../../ledgers/money.ts'
import type { Mover } from '../../ledgers/stock.ts'
import { object } from '../../input.ts'
import { dates, period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { insertMoney } from './money.ts'

/**
 * Opening and balance are in the stored unit and need toCents before they are shown. The fields
 * have to match COLUMNS.
 */
export interface AccountRow {
  id: string
  name: string
  no: string
  opening: number
  balance: number
}
const COLUMNS = 'id, name, no, opening, balance'

/**
 * An id such as '12' is built in; the ids of accounts that people add do not read as numbers.
 */
export const isBuiltIn = (account: string): boolean => !Number.isNaN(Number(account))

/** Money accounts as people keep them: the built-in ones, then their own. */
export const listAccounts = (db: Database, company: string): AccountRow[] =>
  db.all(
    `select ${COLUMNS} from money_account where company = :company and deleted = 0 order by sort, create_time, id`,
    { company },
  )

/**
 * Refuses instead of returning nothing, so callers can use the row without a check.
 */
export function findAccount(db: Database, company: string, account: string): AccountRow {
  const row = db.one<AccountRow>(
    `select ${COLUMNS} from money_account where company = :company and id = :account and deleted = 0`,
    { company, account },
  )
  return row ?? refuse('该账户不存在或已删除')
}

/** What will still move an account once it is approved: money that has left the drawer already, or lies in it. */
export function waitingOn(db: Database, company: string, account: string) {
  // Flows are summed with their sign: -20,000 and 5,000 waiting give -15,000 with a count of 2. An
  // aggregate without grouping returns a row even when nothing matches, hence the assertion.
  const { flow, count } = db.one<{ flow: number; count: number }>(
    `select coalesce(sum(flow), 0) flow, count(*) count from money_order
     where company = :company and account = :account and account <> '' and state = 0 and ${CAN_COUNT}`,
    { company, account },
  )!
  return { waiting_amount: toCents(flow), waiting_count: count }
}

/** Books the difference to what is really there; it counts at once. */
export function adjustBalance(mover: Mover, { id, name, balance }: AccountRow, wanted: number, remark: string): void {
  const { db, company, now } = mover
  // Both sums must be in the stored unit, and the balance must be the current one, or the
  // difference is booked wrongly.
  const amount = wanted - balance
  // An unchanged balance leaves no document behind.
  if (!amount) return
  const entry = insertMoney(mover, {
    kind: 'dailyacc',
    no: nextNumber(db, company, 'TZD', now),
    settleType: 60,
    date: now,
    account: id,
    amount,
    flow: amount,
    data: { account_name: name, remark },
  })
  // Inserting alone leaves the document waiting; only this step moves the balance.
  settle(mover, entry)
}

export const monthQuery = object(period)

/** What came in and went out of an account, by calendar month, the newest first. */
export function monthsOf(db: Database, company: string, account: string, query: z.infer<typeof monthQuery>) {
  const { condition, parameters } = dates(query)
  // Integer division cuts the day off: 20270203 becomes 202702. Only approved documents count, and
  // paid is turned positive.
  const rows = db.all<{ month: number; received: number; paid: number }>(
    `select day / 100 "month", coalesce(sum(flow) filter (where flow > 0), 0) received,
       -coalesce(sum(flow) filter (where flow < 0), 0) paid
     from money_order where company = :company and account = :account and state = 1 and ${condition}
     group by day / 100 order by day / 100 desc`,
    { ...parameters, company, account },
  )
  // 202702 is shown as 2027-02. The balance is what the month has added or taken, not what the
  // account held at its end.
  return rows.map(({ month, received, paid }) => ({
    date: `${Math.floor(month / 100)}-${String(month % 100).padStart(2, '0')}`,
    receipt_amount: toCents(received),
    payment_amount: toCents(paid),
    balance: toCents(received - paid),
  }))
}
