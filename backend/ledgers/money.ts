import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { constant } from '../shared.ts'
import type { Mover } from './stock.ts'

/** The subjects that every company starts with; the transfer fee is booked on one of them. */
const SUBJECTS = [
  ['101', '营业外收入'],
  ['102', '利息收入'],
  ['103', '其他收入'],
  ['201', '房租水电'],
  ['202', '员工工资'],
  ['203', '运费'],
  ['204', '办公费用'],
  ['205', '转账手续费'],
  ['206', '其他支出'],
] as const
export const FEE_SUBJECT = '205'

/** The money accounts and subjects of a new company. */
export function openBooks(db: Database, company: string, now: number): void {
  for (const { value, name } of constant.PAYMENT_TYPES) {
    db.run(
      `insert into money_account (company, id, name, sort, create_time) values (:company, :id, :name, :sort, :now)`,
      { company, id: String(value), name, sort: value, now },
    )
  }
  for (const [code, name] of SUBJECTS) {
    db.run(
      `insert into subject (company, id, code, name, direction, preset, sort, create_time)
       values (:company, :id, :code, :name, :direction, 1, :sort, :now)`,
      {
        company,
        id: newId(),
        code,
        name,
        direction: code.startsWith('1') ? 'credit' : 'debit',
        sort: Number(code),
        now,
      },
    )
  }
}

/** An account of the company's own. Its code begins with a letter: the phone takes a number for a built-in account. */
export function addAccount(
  db: Database,
  account: { company: string; name: string; no: string; opening: number; now: number },
): void {
  db.run(
    `insert into money_account (company, id, name, no, opening, balance, create_time)
     values (:company, :id, :name, :no, :opening, :opening, :now)`,
    { ...account, id: `a${newId()}` },
  )
}

/** What a money document does to one trade document, in tenths of a cent and in the direction of that document. */
export interface SettleLine {
  trade: string
  amount?: number
  discount?: number
  chargeoff?: number
}

interface StoredLine extends Required<SettleLine> {
  place: number
  no: string | null
  isOwn: number
  state: number
  open: number
}

/** Keeps what a document is to settle once it is approved. */
export function planLines(db: Database, company: string, money: string, lines: readonly SettleLine[]): void {
  for (const [place, { trade, amount = 0, discount = 0, chargeoff = 0 }] of lines.entries()) {
    db.run(
      `insert into settle_line (company, money, place, trade, amount, discount, chargeoff)
       values (:company, :money, :place, :trade, :amount, :discount, :chargeoff)`,
      { company, money, place, trade, amount, discount, chargeoff },
    )
  }
}

/** Lays one line on its document, or takes it off again. */
function post(db: Database, company: string, line: Required<SettleLine>, sign: 1 | -1): void {
  db.run(
    `update trade set settled = settled + :amount, discount = discount + :discount, chargeoff = chargeoff + :chargeoff
     where company = :company and id = :trade`,
    {
      company,
      trade: line.trade,
      amount: sign * line.amount,
      discount: sign * line.discount,
      chargeoff: sign * line.chargeoff,
    },
  )
}

/** Of money that waits: whether it can still be approved. What it is for may have been settled by others since. */
export const CAN_COUNT = `not exists (
  select 1 from settle_line line left join trade on trade.company = line.company and trade.id = line.trade
  where line.company = money_order.company and line.money = money_order.id and (
    trade.id is null or trade.party <> money_order.party or trade.state <= 0
    or abs(line.amount + line.discount + line.chargeoff) > abs(trade.open)
    or (line.amount + line.discount + line.chargeoff) * trade.open < 0))`

function settleLines(db: Database, company: string, money: string): void {
  const lines = db.all<StoredLine>(
    `select place, line.trade, line.amount, line.discount, line.chargeoff, trade.no, trade.state, trade.open,
       trade.party = money_order.party isOwn
     from settle_line line join money_order on money_order.company = line.company and money_order.id = line.money
     left join trade on trade.company = line.company and trade.id = line.trade
     where line.company = :company and line.money = :money and live = 0 order by place`,
    { company, money },
  )
  for (const line of lines) {
    // Documents go on living until the money is approved: deleted, entered anew for another party, settled by others.
    if (!line.no) refuse('待结单据已删除，请作废后重新开单')
    if (!line.isOwn) refuse(`单据${line.no}已改属其他往来单位，请作废后重新开单`)
    const sum = line.amount + line.discount + line.chargeoff
    const fits = line.state > 0 && Math.abs(sum) <= Math.abs(line.open) && sum * line.open >= 0
    if (!fits) refuse(`单据${line.no}的未结金额已有变动，请作废后重新开单`)
    post(db, company, line, 1)
  }
  db.run('update settle_line set live = 1 where company = :company and money = :money', { company, money })
}

interface MoneyOrder {
  no: string
  state: number
  account: string
  flow: number
}

const findOrder = (db: Database, company: string, id: string): MoneyOrder =>
  db.one<MoneyOrder>('select no, state, account, flow from money_order where company = :company and id = :id', {
    company,
    id,
  }) ?? refuse('没有找到该单据')

/** The one way in which a balance changes. A deleted account comes back with its money, or no sum would have it. */
const moveAccount = (db: Database, company: string, account: string, flow: number) =>
  account &&
  db.run(
    `update money_account set balance = balance + :flow, deleted = deleted and balance + :flow = 0
     where company = :company and id = :account`,
    { company, account, flow },
  )

/** Approves a money document: its documents are settled and its account moves. */
export function settle({ db, company, member, now }: Mover, id: string): void {
  const { no, account, flow } = findOrder(db, company, id)
  const approved = db.run(
    `update money_order set approved = :now, data = json_set(data, '$.approved_uname', :name)
     where company = :company and id = :id and state = 0`,
    { company, id, now, name: member.name },
  )
  if (!approved) refuse(`单据${no}已审核或已作废`)
  settleLines(db, company, id)
  moveAccount(db, company, account, flow)
}

/** Voids a money document and undoes exactly what it has booked. */
export function unsettle({ db, company, now }: Mover, id: string): void {
  const { no, state, account, flow } = findOrder(db, company, id)
  const voided = db.run(
    'update money_order set voided = :now, used = 0 where company = :company and id = :id and state >= 0',
    {
      company,
      id,
      now,
    },
  )
  if (!voided) refuse(`单据${no}已作废`)
  const lines = db.all<Required<SettleLine>>(
    `select trade, amount, discount, chargeoff from settle_line
     where company = :company and money = :id and live = 1`,
    { company, id },
  )
  for (const line of lines) post(db, company, line, -1)
  db.run('update settle_line set live = 0 where company = :company and money = :id', { company, id })
  if (state > 0) moveAccount(db, company, account, -flow)
}

/** What a customer has paid ahead, or a supplier was paid, and no order has used up, in tenths of a cent. */
export const unusedAdvance = (db: Database, company: string, party: string, kind: 'sales' | 'purchase'): number =>
  db.one<{ advance: number }>(
    `select coalesce(sum(amount - used), 0) advance from money_order
     where company = :company and party = :party and settle_type = :type and state = 1`,
    { company, party, type: kind === 'sales' ? 30 : 40 },
  )!.advance

/** Lays what is left of an advance, at `most` so much, over open orders, the oldest first. */
export function useAdvance(
  { db, company }: Mover,
  id: string,
  kind: 'sales' | 'purchase',
  most = Number.MAX_SAFE_INTEGER,
): void {
  const advance = db.one<{ party: string; left: number; places: number }>(
    `select party, amount - used "left",
       (select count(*) from settle_line where company = :company and money = :id) places
     from money_order where company = :company and id = :id and state = 1 and settle_type in (30, 40)`,
    { company, id },
  )
  if (!advance) refuse('没有找到已审核的预收预付单')
  if (!advance.left) refuse('该单据已全部核销')
  const orders = db.all<{ id: string; open: number }>(
    `select id, open from trade where company = :company and party = :party and kind = :kind and state > 0 and open > 0
     order by orders_date, create_time, id`,
    { company, party: advance.party, kind },
  )
  if (!orders.length) refuse('没有可核销的未结单据')
  let { places } = advance
  const money = Math.min(advance.left, most)
  let left = money
  for (const { id: trade, open } of orders) {
    const chargeoff = Math.min(left, open)
    if (!chargeoff) break
    db.run(
      `insert into settle_line (company, money, place, trade, chargeoff, live)
       values (:company, :id, :place, :trade, :chargeoff, 1)`,
      { company, id, place: places++, trade, chargeoff },
    )
    post(db, company, { trade, amount: 0, discount: 0, chargeoff }, 1)
    left -= chargeoff
  }
  db.run('update money_order set used = used + :laid where company = :company and id = :id', {
    ...{ company, id },
    laid: money - left,
  })
}

/** Lines whose money documents were cleared: what they settled is settled, and nobody can take it back. */
export const IS_CLEARED = `live = 1 and not exists
  (select 1 from money_order where money_order.company = line.company and money_order.id = line.money)`

/** Whether money in force stands on a document. */
export const isSettled = (db: Database, company: string, trade: string): boolean =>
  !!db.one(
    `select 1 from settle_line line where company = :company and trade = :trade and live = 1 and not (${IS_CLEARED})`,
    { company, trade },
  )

/**
 * A document that is voided starts anew, should it come back. A return that was set off against orders leaves these open
 * again, and an order its returns, as if the charge-off had been voided first.
 */
export function forgetCleared(db: Database, company: string, trade: string): void {
  const settled = db.all<{ money: string }>(
    `select distinct money from settle_line line where company = :company and trade = :trade and ${IS_CLEARED}`,
    { company, trade },
  )
  for (const { money } of settled) {
    const lines = db.all<Required<SettleLine> & { place: number; kind: string }>(
      `select place, line.trade, line.amount, line.discount, line.chargeoff, kind from settle_line line
       join trade on trade.company = line.company and trade.id = line.trade
       where line.company = :company and money = :money and live = 1`,
      { company, money },
    )
    // An advance has paid orders alone, and each of them for itself.
    const isChargeOff = lines.some(({ kind, chargeoff }) => chargeoff && kind !== lines[0]!.kind)
    for (const { place, kind: _, ...line } of lines) {
      if (!isChargeOff && line.trade !== trade) continue
      post(db, company, line, -1)
      db.run('delete from settle_line where company = :company and money = :money and place = :place', {
        company,
        money,
        place,
      })
    }
  }
}
