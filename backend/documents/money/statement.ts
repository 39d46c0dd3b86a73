import { randomBytes } from 'node:crypto'
import type { Database } from '../../database/index.ts'
import { toCents } from '../../exact.ts'
import { CAN_COUNT, IS_CLEARED } from '../../ledgers/money.ts'
import { dates, type Period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { constant } from '../../shared.ts'
import type { MoneyRow } from './money.ts'

/** Which documents make a party owe or be owed, and which settle it. */
export const SIDES = {
  store: { bizType: 1, orders: 'sales', refund: 'sales-refund', settles: 'receipt', repays: 'payment' },
  supplier: { bizType: 2, orders: 'purchase', refund: 'purchase-refund', settles: 'payment', repays: 'receipt' },
} as const
export type Side = keyof typeof SIDES

interface Sum {
  kind: string
  inside: number
  amount: number
  discount: number
  count: number
}

const TRADES = `from trade where company = :company and party = :party and kind in (:orders, :refund) and state > 0`
/** What a money document has settled on orders that were cleared since. */
const LOST = `from settle_line line where line.company = money_order.company and money = money_order.id and live = 1
  and not exists (select 1 from trade where trade.company = line.company and trade.id = line.trade)`
/** Money for orders that are gone is no credit; of an advance, only what they have not used up is. */
const MONEY = `from (
  select kind, id, no, orders_date, create_time, amount - coalesce((select sum(line.chargeoff) ${LOST}), 0) amount, discount, data
  from money_order where company = :company and party = :party and biz_type = :bizType
    and kind in ('receipt', 'payment') and state = 1 and (settle_type in (30, 40) or not exists (select 1 ${LOST})))
  where true`
/** What was paid by money documents that have been cleared since counts on the day of the document that it paid. */
const CLEARED = `from (
  select iif(kind = :orders, :settles, :repays) kind, no, orders_date, create_time, line.amount + line.chargeoff amount,
    line.discount discount
  from trade join settle_line line on line.company = trade.company and line.trade = trade.id
  where trade.company = :company and party = :party and kind in (:orders, :refund) and state > 0 and ${IS_CLEARED})
  where true`

function parametersOf(side: Side, company: string, party: string) {
  return { company, party, ...SIDES[side] }
}

/** What a party owed, or was owed, once a document of money was written, in tenths of a cent; a draft doesn't count yet. */
export function owedWith(db: Database, company: string, side: Side, { party, create_time, id }: MoneyRow): number {
  const { sum } = db.one<{ sum: number }>(
    `select coalesce(sum(iif(kind in (:orders, :repays), amount, -amount)), 0) sum from (
       select kind, total amount ${TRADES} and create_time <= :create_time
       union all select kind, amount + discount ${MONEY} and (create_time, id) <= (:create_time, :id)
       union all select kind, amount + discount ${CLEARED} and create_time <= :create_time)`,
    { ...parametersOf(side, company, party), create_time, id },
  )!
  return sum
}

/**
 * What a party owes, or is owed, from one day to another, in cents: the end is the start, plus orders, less returns and
 * what was settled. Approved documents count, by their date; charge-offs change nothing.
 */
export function statement(db: Database, company: string, side: Side, party: string, period: Period) {
  const { beforeDay } = dates(period).parameters
  const values = { ...parametersOf(side, company, party), startDay: period.startDay, beforeDay }
  const sums = db.all<Sum>(
    // What was cleared counts as money, and as a document that one could open no more.
    `select kind, orders_date >= :startDay inside, sum(amount) amount, sum(discount) discount, sum(here) count from (
       select kind, orders_date, total as amount, 0 as discount, 1 as here ${TRADES}
       union all select kind, orders_date, amount, discount, 1 as here ${MONEY}
       union all select kind, orders_date, amount, discount, 0 as here ${CLEARED})
     where :beforeDay = 0 or orders_date < :beforeDay group by 1, 2`,
    values,
  )
  // Whoever has paid isn't dunned because nobody has approved the receipt yet.
  const waiting = db.one<{ amount: number; count: number }>(
    `select coalesce(sum(iif(kind = :settles, 1, -1) * (amount + discount)), 0) amount, count(*) count from money_order
     where company = :company and party = :party and party <> '' and biz_type = :bizType
       and kind in ('receipt', 'payment') and state = 0 and ${CAN_COUNT}
       and (:beforeDay = 0 or orders_date < :beforeDay)`,
    values,
  )!
  const nothing = { amount: 0, discount: 0, count: 0 }
  const sumOf = (kind: string, inside: number) =>
    sums.find((sum) => sum.kind === kind && sum.inside === inside) ?? nothing

  const { orders, refund, settles } = SIDES[side]
  const sign = settles === 'receipt' ? 1 : -1
  const figures = (inside: number) => {
    const [receipt, payment] = [sumOf('receipt', inside), sumOf('payment', inside)]
    const settled = sign * (receipt.amount + receipt.discount - payment.amount - payment.discount)
    const owed = sumOf(orders, inside).amount - sumOf(refund, inside).amount - settled
    return { receipt, payment, settled, owed }
  }
  const before = figures(0)
  const { receipt, payment, settled, owed } = figures(1)
  return {
    start_unsettle_amount: toCents(before.owed),
    orders_amount: toCents(sumOf(orders, 1).amount),
    orders_count: sumOf(orders, 1).count,
    refund_amount: toCents(sumOf(refund, 1).amount),
    refund_count: sumOf(refund, 1).count,
    receipt_amount: toCents(receipt.amount),
    receipt_discount: toCents(receipt.discount),
    receipt_count: receipt.count,
    payment_amount: toCents(payment.amount),
    payment_discount: toCents(payment.discount),
    payment_count: payment.count,
    settled_amount: toCents(settled),
    end_unsettle_amount: toCents(before.owed + owed),
    waiting_amount: toCents(waiting.amount),
    waiting_count: waiting.count,
  }
}

/**
 * The documents behind the figures, the oldest first; `owed` is by how much each changes what is owed, in cents. Remarks
 * on money are for the company's own eyes, and the party gets this sheet.
 */
export function statementDocuments(db: Database, company: string, side: Side, party: string, period: Period) {
  const { condition, parameters } = dates(period)
  const { orders, refund, settles } = SIDES[side]
  const rows = db.all<{
    kind: string
    no: string
    orders_date: number
    amount: number
    discount: number
    remark: string
  }>(
    `select kind, no, orders_date, total as amount, 0 as discount, data ->> '$.remark' as remark ${TRADES} and ${condition}
     union all
     select kind, no, orders_date, amount, discount, '' ${MONEY} and ${condition}
     union all
     select kind, no, orders_date, amount, discount, '单据已清除' ${CLEARED} and ${condition}
     order by orders_date, no`,
    { ...parametersOf(side, company, party), ...parameters },
  )
  return rows.map(({ kind, no, orders_date, amount, discount, remark }) => ({
    name: constant.ORDERS_TYPES.find(({ type }) => type === kind)!.name,
    no,
    date: orders_date,
    owed: toCents((kind === refund || kind === settles ? -1 : 1) * (amount + discount)),
    discount: toCents(discount),
    isOrder: kind === orders || kind === refund,
    remark: remark ?? '',
  }))
}

/** The id by which a customer opens his statement of this period without a login; the same one every time. */
export function shareId(
  db: Database,
  company: string,
  party: string,
  { startDay, endDay }: Period,
  now: number,
): string {
  const key = { company, party, startDay, endDay }
  db.run(
    `insert or ignore into share (id, company, party, start_day, end_day, create_time)
     values (:id, :company, :party, :startDay, :endDay, :now)`,
    { ...key, id: randomBytes(16).toString('hex'), now },
  )
  return db.one<{ id: string }>(
    `select id from share where company = :company and party = :party and start_day = :startDay and end_day = :endDay`,
    key,
  )!.id
}

export function findShare(db: Database, id: string): Period & { company: string; party: string } {
  const share = db.one<Period & { company: string; party: string }>(
    'select company, party, start_day as startDay, end_day as endDay from share where id = :id',
    { id },
  )
  return share ?? refuse('对账单不存在或已失效，请联系商家重新分享', 'share-gone')
}
