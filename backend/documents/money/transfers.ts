/*
 * Moves money between two accounts of a company, as one transfer row plus a daily-account entry
 * for each movement. Creating writes the row first and then the entries, which carry its id.
 * Approving or voiding marks the row and passes its entries one by one to the ledger, which is
 * where they are settled or unsettled. Reading turns rows back into the form's field names and
 * cents, and the list is narrowed by what the member may see.
 */
import { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { newId } from '../../database/index.ts'
import { newestRows } from '../../database/newestRows.ts'
import { dayOf, toCents, toTenths } from '../../exact.ts'
import { amount, date, object, text } from '../../input.ts'
import { FEE_SUBJECT, settle, unsettle } from '../../ledgers/money.ts'
import { nextNumber } from '../../ledgers/numbers.ts'
import type { Mover } from '../../ledgers/stock.ts'
import { page, type Page } from '../../page.ts'
import { dates } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { moneyRights } from '../rights.ts'
import { checkSeen } from '../seen.ts'
import { subjectName } from './daily.ts'
import { accountName, insertMoney, vouchers, type moneyQuery, type MoneyRow } from './money.ts'

/**
 * The two sides have their own dates, as money may arrive on a later day than it left.
 * `fee_paytype` says who bears the fee: 1 the receiving account, 0 the paying one.
 */
export const transferForm = object({
  data: object({
    orders_date: date,
    account_id: text(64),
    rec_orders_date: date,
    rec_account_id: text(64),
    actual_money: amount,
    fee_money: amount.default(0),
    fee_paytype: z.coerce
      .number()
      .pipe(z.literal([0, 1]))
      .default(0),
    vouchers,
    remark: text(1000),
  }),
})

export function createTransfer(mover: Mover, { data }: z.infer<typeof transferForm>): string {
  const { db, company, account: maker, member, now } = mover
  // Cents become tenths of a cent for storage, so 10,000 turns into 100,000; `readTransfer` goes
  // the other way.
  const money = toTenths(data.actual_money)
  const fee = toTenths(data.fee_money)
  if (data.account_id === data.rec_account_id) refuse('转出和转入账户不能相同')
  if (money <= 0) refuse('请填写转账金额')
  if (fee < 0) refuse('手续费不能小于零')
  // The names are looked up now and kept in the JSON beside the ids, so reading a transfer needs
  // no second lookup.
  const payer = { account: data.account_id, account_name: accountName(db, company, data.account_id) }
  const receiver = { account: data.rec_account_id, account_name: accountName(db, company, data.rec_account_id) }
  // Made ahead of the insert because the entries below refer to the transfer by it.
  const one = newId()
  db.run(
    `insert into money_transfer (company, id, no, maker, member, create_time, orders_date, day, account, rec_account, amount, fee, data)
     values (:company, :one, :no, :maker, :member, :now, :date, :day, :account, :receiver, :money, :fee, :data)`,
    {
      company,
      one,
      no: nextNumber(db, company, 'ZZD', now),
      maker,
      member: member.id,
      now,
      date: data.orders_date,
      day: dayOf(data.orders_date),
      account: payer.account,
      receiver: receiver.account,
      money,
      fee,
      data: JSON.stringify({
        rec_orders_date: data.rec_orders_date,
        account_name: payer.account_name,
        rec_account_name: receiver.account_name,
        fee_paytype: data.fee_paytype === 1 ? 1 : 0,
        vouchers: data.vouchers,
        remark: data.remark,
        create_uname: member.name,
      }),
    },
  )
  // `flow` is signed, negative when money leaves the account, while `amount` keeps its size only.
  // Each entry draws its own number.
  const book = (
    settleType: number,
    date: number,
    { account, account_name }: typeof payer,
    flow: number,
    subject = '',
  ) =>
    insertMoney(mover, {
      kind: 'dailyacc',
      no: nextNumber(db, company, 'RZD', now),
      settleType,
      date,
      account,
      subject,
      transfer: one,
      amount: Math.abs(flow),
      flow,
      data: {
        account_name,
        remark: data.remark,
        ...(subject && { subject_name: subjectName(mover, subject, 'debit') }),
      },
    })
  // Sending 1000 with a fee of 5 books -1000 and -5 on the payer and +1000 on the receiver. If the
  // receiver bears the fee, the -5 goes to his account, on the day of arrival. Without a fee there
  // are just two entries.
  book(71, data.orders_date, payer, -money)
  book(70, data.rec_orders_date, receiver, money)
  if (fee && data.fee_paytype === 1) book(50, data.rec_orders_date, receiver, -fee, FEE_SUBJECT)
  else if (fee) book(50, data.orders_date, payer, -fee, FEE_SUBJECT)
  return one
}

/**
 * `amount` and `fee` are in tenths of a cent. `state` is below zero once voided, 0 while waiting
 * for approval and above zero after it.
 */
interface TransferRow {
  id: string
  no: string
  maker: string
  create_time: number
  orders_date: number
  state: number
  account: string
  rec_account: string
  amount: number
  fee: number
  data: string
}
const COLUMNS = 'id, no, maker, create_time, orders_date, state, account, rec_account, amount, fee, data'

/**
 * The JSON is spread first so that the columns win wherever both hold the same key.
 */
const readTransfer = (row: TransferRow) => ({
  ...JSON.parse(row.data),
  _id: row.id,
  orders_no: row.no,
  orders_date: row.orders_date,
  create_time: row.create_time,
  create_uid: row.maker,
  settle_type: 70,
  state: row.state,
  account_id: row.account,
  rec_account_id: row.rec_account,
  actual_money: toCents(row.amount),
  fee_money: toCents(row.fee),
})

/**
 * A voided transfer counts as missing, so it can be neither opened nor voided a second time.
 */
function findTransfer({ db, company }: Pick<Mover, 'db' | 'company'>, one: string): TransferRow {
  const row = db.one<TransferRow>(
    `select ${COLUMNS} from money_transfer where company = :company and id = :one and state >= 0`,
    { company, one },
  )
  return row ?? refuse('该单据不存在或已作废')
}

/** Out, in, fee: the page of a transfer names them by their place. */
const entriesOf = ({ db, company }: Pick<Mover, 'db' | 'company'>, transfer: string) =>
  db.all<Pick<MoneyRow, 'id' | 'no' | 'settle_type' | 'data'>>(
    `select id, no, settle_type, data from money_order where company = :company and transfer = :transfer
     order by settle_type = 71 desc, settle_type = 70 desc`,
    { company, transfer },
  )

export function getTransfer(viewer: Viewer, one: string) {
  const entries = entriesOf(viewer, one).map(({ id: orders_id, no, settle_type, data }) => ({
    orders_id,
    orders_no: no,
    orders_type: 'dailyacc',
    settle_type,
    account_name: JSON.parse(data).account_name,
  }))
  return { ...readTransfer(findTransfer(viewer, one)), orders_list: entries }
}

/** Takes a transfer a step on, with all its entries or not at all. */
function step(mover: Mover, one: string, fact: 'approved' | 'voided', book: typeof settle): void {
  // The state is read before the update, and a transfer that is already approved stops here;
  // otherwise its entries would be settled twice. `fact` goes into the SQL as a column name, which
  // binding can't do, so it must stay one of the two literals.
  const { db, company, now } = mover
  const { no, state } = findTransfer(mover, one)
  if (fact === 'approved' && state) refuse(`单据${no}已审核`)
  db.run(`update money_transfer set ${fact} = :now where company = :company and id = :one`, { company, one, now })
  for (const entry of entriesOf(mover, one)) book(mover, entry.id)
}
export const approveTransfer = (mover: Mover, one: string) => step(mover, one, 'approved', settle)
/**
 * `checkSeen` has to come before `step`, whose own check of the state covers approval alone.
 */
export function voidTransfer(mover: Mover, one: string, seen?: number): void {
  const { no, state } = findTransfer(mover, one)
  checkSeen(no, state, seen)
  step(mover, one, 'voided', unsettle)
}

export function listTransfers({ db, company, account, member }: Viewer, query: z.infer<typeof moneyQuery>): Page {
  const time = dates(query)
  // A member id goes before a user id. The value matches the member on the transfer or, failing
  // that, a maker whose account belongs to this member.
  const by = query.memberId || query.userId
  // Whoever may count daily accounts sees the transfers behind a figure, even those made by
  // others, but only in this view; elsewhere it takes the right to query all orders.
  const isBehindFigures = query.viewMode === 'settle' && mayDo(member, moneyRights.dailyacc.count)
  // Filters that aren't set come out falsy and are dropped before joining, so an empty list of
  // states means every state but voided. With an account given, the dates are checked on its
  // entries: money sent on 31 January that arrives on 2 February is found in January for the payer
  // and in February for the receiver.
  const conditions = [
    'company = :company and state >= 0',
    !isBehindFigures && !mayDo(member, 'query-orders-all') && 'maker = :account',
    // An account counts it on the day on which the money has left or reached this account.
    query.accountId
      ? `id in (select transfer from money_order
           where company = :company and transfer <> '' and account = :accountId and ${time.condition})`
      : time.condition,
    query.state.length && 'state in (select value from json_each(:states))',
    by && '(member = :by or maker = (select account from member where company = :company and id = :by))',
  ]
    .filter(Boolean)
    .join(' and ')
  const values = {
    ...time.parameters,
    company,
    account,
    by,
    accountId: query.accountId,
    states: JSON.stringify(query.state),
  }
  const wanted = { columns: COLUMNS, table: 'money_transfer', conditions, values, page: query }
  const { rows, total } = newestRows<TransferRow>(db, wanted)
  return page(rows.map(readTransfer), total)
}
