/*
 * Creates, finds and lists the money documents that all money in the shop goes through. For a
 * settlement, createSettle checks the type and the party, reads the chosen trades afresh, splits
 * the sum over them and stores the document together with its planned lines; balances and open
 * sums move later, on approval. Inside, sums are in the unit of toTenths and carry a sign; the
 * form and the answers use cents. Reading goes through findMoney or listMoney, and the latter adds
 * what the viewer may see to each query.
 */
import { z } from 'zod'
import { newId, type Database } from '../../database/index.ts'
import { holds, soughtFor } from '../../database/keyword.ts'
import { newestRows } from '../../database/newestRows.ts'
import { dayOf, toCents, toTenths } from '../../exact.ts'
import { amount, date, id, list, object, paging, picture, states, text } from '../../input.ts'
import { planLines, type SettleLine } from '../../ledgers/money.ts'
import type { Mover } from '../../ledgers/stock.ts'
import { page, type Page } from '../../page.ts'
import { dates, period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { allocate, cent2yuan, constant, isTradeKind, trades, type TradeKind } from '../../shared.ts'
import { mayDo } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { moneyRights } from '../rights.ts'
import { checkSeen } from '../seen.ts'
import { seesSettlements } from '../trade/sight.ts'
import { SETTLE_STATE } from '../trade/trade.ts'
import { ownDocuments, seenMoney } from '../who.ts'

export type SettleKind = 'receipt' | 'payment' | 'chargeoff'

/** What money is for that somebody enters: its document, its party and the documents that it settles. */
function typeOf(value: number): { kind: SettleKind; bizType: 1 | 2; takes: readonly TradeKind[] } | undefined {
  const found = constant.SETTLE_TYPES.find((type) => type.value === value)
  // Types without takes cannot be entered here. An empty list passes, and createSettle reads it as
  // an advance, which settles no document.
  if (!found?.takes) return undefined
  return { kind: found.type as SettleKind, bizType: found.target === 'store' ? 1 : 2, takes: found.takes }
}

/**
 * A field that was cleared on the phone counts as 0 instead of failing as bad input.
 */
const cents = z.preprocess((value) => (value === '' || value === null ? 0 : value), amount)
export const vouchers = list(picture, 4).default([])

/**
 * A list of documents that cannot be read becomes an empty one. An advance never looks at it, and
 * any other type is then refused for want of documents.
 */
export const settleForm = object({
  data: object({
    orders_no: text(40),
    orders_date: date,
    settle_type: z.coerce.number().int(),
    biz_type: z.coerce.number().int(),
    biz_id: id,
    orders_list: list(object({ orders_id: id, unsettle_money: amount.optional() }), 500).catch([]),
    actual_money: cents,
    discount_money: cents.default(0),
    account_id: text(64).default(''),
    vouchers,
    remark: text(1000),
  }),
})
type Form = z.infer<typeof settleForm>['data']

/**
 * Open is in the stored unit and signed: below 0 the money flows the other way.
 */
interface OpenTrade {
  id: string
  kind: TradeKind
  no: string
  party: string
  state: number
  open: number
}

/** The form has been overtaken: the phone reads all its documents again. */
const outdated = (text: string) => refuse(text, 'open-changed')

/** The documents as they stand now: what the phone says of them may be old. */
function openTrades({ db, company }: Mover, form: Form): OpenTrade[] {
  const ids = form.orders_list.map(({ orders_id }) => orders_id)
  // A document listed twice would take its open sum twice.
  if (new Set(ids).size < ids.length) refuse('同一单据不能重复结算')
  // The ids travel as one JSON parameter, so the query stays the same for any number of them.
  const rows = db.all<OpenTrade>(
    `select id, kind, no, party, state, open from trade
     where company = :company and id in (select value from json_each(:ids))`,
    { company, ids: JSON.stringify(ids) },
  )
  // The type is known by now, as createSettle has checked it before calling.
  const { takes } = typeOf(form.settle_type)!
  // The rows come back in no particular order. Going by the ids restores the order of the form, on
  // which the split and the comparison by place below depend.
  const found = ids.map((one) => {
    const trade = rows.find((row) => row.id === one) ?? outdated('待结单据不存在或已删除，请移除后重试')
    if (trade.party !== form.biz_id) refuse(`单据${trade.no}属于其他往来单位`)
    // State 0 still waits for approval and below 0 is voided; neither has an open sum to settle.
    if (trade.state < 1) outdated(`单据${trade.no}${trade.state < 0 ? '已作废' : '未审核'}，不能结算`)
    if (!takes.includes(trade.kind)) refuse(`单据${trade.no}不能按该类型结算`)
    return trade
  })
  const settled = found.filter(({ open }) => !open)
  if (settled.length) {
    // With three settled documents the message names the first and adds 等3笔.
    const more = settled.length > 1 ? `等${settled.length}笔` : ''
    outdated(`单据${settled[0]!.no}${more}已结清，请勿重复结算`)
  }
  // The money would be split in another way than it was shown.
  const changed = found.find(({ open }, place) => {
    // Found was built from the same list, so both share their places.
    const { unsettle_money } = form.orders_list[place]!
    // A form that states no open sum is not compared. Otherwise both sides are in the stored unit,
    // as cents against tenths would never match.
    return unsettle_money !== undefined && toTenths(unsettle_money) !== open
  })
  if (changed) outdated(`单据${changed.no}的未结金额已变为${cent2yuan(toCents(changed.open))}，请核对后重新提交`)
  return found
}

/** Money lies first on what flows back, then on the others in their order; the discount on what these have left. */
function settlement(
  trades: readonly OpenTrade[],
  takes: readonly TradeKind[],
  money: number,
  discount: number,
): SettleLine[] {
  // A receipt takes back what a purchase order below 0 left open, and a payment that of a sales order.
  const turned = ({ kind, no, open }: OpenTrade) => {
    // The first kind in takes is the usual one for this type and keeps its sign, also below 0.
    if (kind === takes[0]) return false
    // The other kind fits only when its open sum is below 0; above that it belongs to the opposite
    // type of document.
    return open < 0 || refuse(`单据${no}不能按该类型结算`)
  }
  // A turned document with -300 open goes into the split as 300, and a share of 300 is booked as
  // -300. The same sign has to be applied on the way in and out.
  const signs = trades.map((trade) => (turned(trade) ? -1 : 1))
  const { shares, unused } = allocate(
    trades.map(({ open }, place) => open * signs[place]!),
    money,
    discount,
  )
  // Money or discount that finds no open sum is refused; whoever wants to pay ahead enters an
  // advance.
  if (unused) refuse('结算金额大于待结金额，请检查后重新提交')
  return trades.map((trade, place) => {
    const share = shares[place]!
    // Documents open with 100 and 50 and a sum of 100 leave nothing for the second, so it has to
    // be removed from the form rather than be listed without effect.
    if (!share.money && !share.discount) refuse(`金额不足以结算单据${trade.no}，请移除`)
    return { trade: trade.id, amount: share.money * signs[place]!, discount: share.discount * signs[place]! }
  })
}

/** Returns against orders: the same sum on both sides. */
function chargeOffs(trades: readonly OpenTrade[], [back]: readonly TradeKind[], money: number): SettleLine[] {
  // The first kind in takes are the returns; everything else stands on the other side.
  const sides = [trades.filter(({ kind }) => kind === back), trades.filter(({ kind }) => kind !== back)]
  if (money <= 0 || sides.some((side) => !side.length)) refuse('核销双方均需选择单据，且核销金额需大于零')
  // The same sum is split on each side separately. A return of 80 against orders of 50 and 60 with
  // a sum of 80 gives 80 on one side and 50 + 30 on the other. With 100 the return could not take
  // it all, and the whole is refused.
  return sides.flatMap((side) => {
    const { shares, unused } = allocate(
      side.map(({ open }) => open),
      money,
    )
    if (unused) refuse('核销金额大于待结金额，请检查后重新提交')
    return side.map(({ id: trade, no }, place) => {
      const chargeoff = shares[place]!.money
      // A document without a share is refused here too: with a sum of 50 the order of 60 above
      // would get nothing.
      return chargeoff ? { trade, chargeoff } : refuse(`金额不足以核销单据${no}，请移除`)
    })
  })
}

/**
 * The place in the list is the party type. Place 0 is empty and leads to a refusal, as does a type
 * beyond the end.
 */
const PARTY_TABLES = ['', 'store', 'supplier', 'member']

/** The name of a customer (1), supplier (2) or member (3). */
export function partyName(db: Database, company: string, type: number, party: string): string {
  // The table name becomes part of the query, so it must come from the fixed list and never from
  // input.
  const table = PARTY_TABLES[type]
  const row =
    table &&
    db.one<{ name: string }>(`select name from ${table} where company = :company and id = :party`, { company, party })
  return row ? row.name : refuse('请选择业务方')
}

/**
 * A deleted account is refused, so no new document can be entered on it.
 */
export function accountName(db: Database, company: string, account: string): string {
  const row = db.one<{ name: string }>(
    'select name from money_account where company = :company and id = :account and deleted = 0',
    { company, account },
  )
  return row ? row.name : refuse('请选择结算账户')
}

/** A number from the phone is made of date and second: one that is taken already is counted up. */
export function freeNumber(db: Database, company: string, no: string): string {
  let [, prefix = '', digits = ''] = /^([A-Z]{3})(\d{14})$/.exec(no) ?? refuse('单号有误，请重新打开页面', 'bad-data')
  // Voided documents keep their numbers, as the search does not ask for the state.
  while (db.one('select 1 from money_order where company = :company and no = :no', { company, no: prefix + digits })) {
    // A number ending in 59 goes on to 60: after that it is only a number and no longer a time.
    digits = String(BigInt(digits) + 1n)
  }
  return prefix + digits
}

/**
 * Amount, discount and flow are in the stored unit. Fields left out are stored as 0 or empty text,
 * which the queries read as none.
 */
export interface MoneyRecord {
  kind: SettleKind | 'dailyacc'
  no: string
  settleType: number
  bizType?: number
  party?: string
  date: number
  account?: string
  subject?: string
  /**
   * The transfer that made this entry. Once it is set, the entry cannot be approved or voided from
   * the daily books.
   */
  transfer?: string
  amount: number
  discount?: number
  /** What the account gets by it, below 0 what it gives. */
  flow: number
  /**
   * Kept as JSON for display, such as names as they were at that time. The keys biz_name and
   * remark also feed the search text.
   */
  data: Record<string, unknown>
}

/** Stores a money document that waits for its approval: until then nothing has moved. */
export function insertMoney({ db, company, account: maker, member, now }: Mover, record: MoneyRecord): string {
  const one = newId()
  const { kind, no, settleType, date, amount, flow } = record
  // The state is left to the table, which makes the document wait. Day is stored beside the date
  // because monthsOf groups by it. The search text holds number, party name and remark in lower
  // case, so a later renaming of the party does not change what finds the document.
  db.run(
    `insert into money_order (company, id, kind, no, settle_type, biz_type, party, maker, member, create_time,
       orders_date, day, account, subject, transfer, amount, discount, flow, find, data)
     values (:company, :one, :kind, :no, :settleType, :bizType, :party, :maker, :member, :now,
       :date, :day, :account, :subject, :transfer, :amount, :discount, :flow, :find, :data)`,
    {
      company,
      one,
      kind,
      no,
      settleType,
      bizType: record.bizType ?? 0,
      party: record.party ?? '',
      maker,
      member: member.id,
      now,
      date,
      day: dayOf(date),
      account: record.account ?? '',
      subject: record.subject ?? '',
      transfer: record.transfer ?? '',
      amount,
      discount: record.discount ?? 0,
      flow,
      find: [no, record.data.biz_name ?? '', record.data.remark ?? ''].join('\n').toLowerCase(),
      data: JSON.stringify({ ...record.data, create_uname: member.name }),
    },
  )
  return one
}

/**
 * Returns the id of the new document. The checks come before the insert, so a refused form stores
 * no document here.
 */
export function createSettle(mover: Mover, kind: SettleKind, form: Form): string {
  const { db, company } = mover
  const type = typeOf(form.settle_type)
  // The right was checked for one kind, so a form with the type of another kind must not pass. The
  // party type is compared as well, since it picks the table for the name.
  if (type?.kind !== kind || type.bizType !== form.biz_type) refuse('结算类型与业务方不符，请重新选择')
  const biz_name = partyName(db, company, form.biz_type, form.biz_id)
  const money = toTenths(form.actual_money)
  const discount = toTenths(form.discount_money)
  if (money < 0 || discount < 0) refuse('金额不能小于零')
  const isChargeOff = kind === 'chargeoff'
  const account_name = isChargeOff ? '' : accountName(db, company, form.account_id)
  // Nothing is split for an advance: the whole sum is laid over open orders later, by useAdvance.
  const isAdvance = !type.takes.length
  const found = isAdvance ? [] : openTrades(mover, form)
  if (!isAdvance && !found.length) refuse('请添加待结订单')
  const lines = isAdvance
    ? []
    : isChargeOff
      ? chargeOffs(found, type.takes, money)
      : settlement(found, type.takes, money, discount)
  // A receipt of 500 with a discount of 20 settles 520 but brings the account only 500. A payment
  // takes its sum out, and a charge-off touches no account, so its flow is 0 and its account
  // empty.
  const one = insertMoney(mover, {
    kind,
    no: freeNumber(db, company, form.orders_no),
    settleType: form.settle_type,
    bizType: form.biz_type,
    party: form.biz_id,
    date: form.orders_date,
    account: isChargeOff ? '' : form.account_id,
    amount: money,
    discount: isAdvance ? 0 : discount,
    flow: isChargeOff ? 0 : kind === 'receipt' ? money : -money,
    data: { biz_name, account_name, vouchers: form.vouchers, remark: form.remark },
  })
  // The lines need the id of the stored document and are only planned; the trades keep their open
  // sums until approval.
  planLines(db, company, one, lines)
  return one
}

export interface MoneyRow {
  id: string
  kind: SettleKind | 'dailyacc'
  no: string
  settle_type: number
  biz_type: number
  party: string
  maker: string
  create_time: number
  orders_date: number
  state: number
  account: string
  subject: string
  transfer: string
  amount: number
  discount: number
  /**
   * How much of the amount has been laid over orders, in the same unit.
   */
  used: number
  data: string
}
/**
 * Has to name every field of MoneyRow, since the compiler cannot compare the two.
 */
export const MONEY_COLUMNS = `id, kind, no, settle_type, biz_type, party, maker, create_time, orders_date, state, account,
  subject, transfer, amount, discount, used, data`

/** On which side of the payment the party stands. */
function sideOf({ kind, settle_type, party, biz_type }: MoneyRow, name: string) {
  // Without a party there is nobody to name, and in a charge-off no money changes hands.
  if (!party || kind === 'chargeoff') return {}
  // Income of the daily books (51) counts like a receipt, so the party gets payer_id, payer_type
  // and payer_name. Otherwise the three begin with payee.
  const side = kind === 'receipt' || settle_type === 51 ? 'payer' : 'payee'
  return { [`${side}_id`]: party, [`${side}_type`]: biz_type, [`${side}_name`]: name }
}

/**
 * The stored data comes first, so the columns win where names are the same. An advance of 500 with
 * 300 used shows 300 as charged off and is not at its end; with 500 used it is. The test above 0
 * keeps a document with a sum of 0 from counting as used up.
 */
const readRow = (row: MoneyRow, data: Record<string, any>) => ({
  ...data,
  ...sideOf(row, data.biz_name),
  _id: row.id,
  orders_no: row.no,
  orders_date: row.orders_date,
  orders_type: row.kind,
  create_time: row.create_time,
  create_uid: row.maker,
  settle_type: row.settle_type,
  state: row.state,
  biz_type: row.biz_type,
  biz_id: row.party,
  account_id: row.account,
  subject_id: row.subject,
  actual_money: toCents(row.amount),
  discount_money: toCents(row.discount),
  chargeoff_money: toCents(row.kind === 'chargeoff' ? row.amount : row.used),
  chargeoff_end: row.used > 0 && row.used === row.amount,
})
export const readMoney = (row: MoneyRow) => readRow(row, JSON.parse(row.data))

/** A money document that has not been voided. */
export function findMoney(
  db: Database,
  company: string,
  kind: MoneyRow['kind'],
  one: string,
  state?: number,
): MoneyRow {
  // A document of another kind is treated like a missing one, which keeps the rights of the kinds
  // apart.
  const row = db.one<MoneyRow>(
    `select ${MONEY_COLUMNS} from money_order where company = :company and id = :one and kind = :kind and state >= 0`,
    { company, one, kind },
  )
  if (!row) refuse('该单据不存在或已作废')
  // Refusals over a state that has moved on come from here, before the caller acts on the row.
  checkSeen(row.no, row.state, state)
  return row
}

/** Refuses a money document to whoever finds it in no list, nor on a document that it has settled. */
export function openMoney(viewer: Viewer, row: MoneyRow): MoneyRow {
  const { db, company } = viewer
  const { condition, parameters } = seenMoney(viewer, row.kind)
  // The second way is asked only if the first finds no row. It leads over the party, and entries
  // of the daily books do not have it.
  const isOpen =
    db.one(`select 1 from money_order where company = :company and id = :id and ${condition}`, {
      ...parameters,
      company,
      id: row.id,
    }) ??
    (row.kind !== 'dailyacc' && seesSettlements(viewer, row.party, row.biz_type))
  return isOpen ? row : refuse('没有查看该单据的权限', 'no-permission')
}

/**
 * Money and trade are the ids of the two documents here, not sums.
 */
interface SettledRow {
  money: string
  trade: string
  kind: string
  no: string
  orders_date: number
  total: number
  amount: number
  discount: number
  chargeoff: number
  settle_state: number
  goods_cnt: number
}

/** The documents that money documents settle, as booked or as planned. */
export function settledLines(db: Database, company: string, ids: readonly string[]): Map<string, object[]> {
  // Sorting by place keeps the lines of each document in the order in which they were planned.
  const rows = db.all<SettledRow>(
    `select money, line.trade, trade.kind, trade.no, trade.orders_date, trade.total, line.amount, line.discount,
       line.chargeoff, trade.data ->> '$.goods_total_count' goods_cnt,
       ${SETTLE_STATE} settle_state
     from settle_line line join trade on trade.company = line.company and trade.id = line.trade
     where line.company = :company and money in (select value from json_each(:ids)) order by money, place`,
    { company, ids: JSON.stringify(ids) },
  )
  const lines = new Map<string, object[]>()
  for (const row of rows) {
    // A line of -300 is shown as settle_money -300 and also as settle_return_money 300. Lines that
    // are not negative lack the second field.
    const shown = {
      orders_id: row.trade,
      orders_no: row.no,
      orders_date: row.orders_date,
      orders_type: row.kind,
      orders_goods_cnt: row.goods_cnt,
      orders_total_money: toCents(row.total),
      settle_money: toCents(row.amount),
      ...(row.amount < 0 && { settle_return_money: toCents(-row.amount) }),
      chargeoff_money: toCents(row.chargeoff),
      settle_chargeoff_money: toCents(row.chargeoff),
      discount_money: toCents(row.discount),
      settle_state: row.settle_state,
      settle_type: isTradeKind(row.kind) ? trades[row.kind].settledBy : 0,
    }
    // Documents without lines get no key at all, so callers have to supply an empty list.
    lines.set(row.money, [...(lines.get(row.money) ?? []), shown])
  }
  return lines
}

/**
 * A settleType or bizType that is missing or no number becomes 0, which listMoney takes as no
 * filter.
 */
export const moneyQuery = object({
  ...paging,
  ...period,
  pageMode: text(20),
  type: text(20),
  settleType: z.preprocess((value) => Number(value) || 0, z.number().int()),
  /** Of customers (1), suppliers (2) or members (3) alone. */
  bizType: z.preprocess((value) => Number(value) || 0, z.number().int()),
  bizId: id,
  storeId: id,
  supplierId: id,
  memberId: id,
  userId: id,
  accountId: text(64).default(''),
  subjectId: text(64).default(''),
  keyword: text(64),
  viewMode: text(20),
  state: states,
})

/** The newest first; voided ones never. A condition of the caller's own narrows the rows. */
export function listMoney(
  viewer: Viewer,
  kind: MoneyRow['kind'],
  query: z.infer<typeof moneyQuery>,
  condition = 'true',
): Page {
  const { db, company, member } = viewer
  const party = query.bizId || query.storeId || query.supplierId
  // Whoever comes from a figure should find the documents behind it. That takes either a certain
  // party or the right to count this kind; otherwise the usual limit to own documents applies.
  const isBehindFigures = query.viewMode === 'settle' && (party || mayDo(member, moneyRights[kind].count))
  const own = isBehindFigures ? seenMoney(viewer, kind) : ownDocuments(viewer, mayDo(member, 'query-orders-all'))
  const time = dates(query)
  // A member is matched as the one noted on the document or, through the account, as its maker.
  const by = query.memberId || query.userId
  // Filters that are empty or 0 fall out before joining. The rest is joined with and, so a
  // condition from the caller that contains or needs its own parentheses. Input reaches the query
  // only as bound values.
  const conditions = [
    'company = :company and kind = :kind and state >= 0',
    condition,
    own.condition,
    time.condition,
    query.state.length && 'state in (select value from json_each(:states))',
    query.settleType && 'settle_type = :settleType',
    query.bizType && 'biz_type = :bizType',
    party && 'party = :party',
    by && '(member = :by or maker = (select account from member where company = :company and id = :by))',
    query.accountId && 'account = :accountId',
    query.subjectId && 'subject = :subjectId',
    query.keyword && holds('find'),
  ]
    .filter(Boolean)
    .join(' and ')
  const values = {
    ...own.parameters,
    ...time.parameters,
    company,
    kind,
    party,
    by,
    states: JSON.stringify(query.state),
    settleType: query.settleType,
    bizType: query.bizType,
    accountId: query.accountId,
    subjectId: query.subjectId,
    ...soughtFor(query.keyword),
  }
  const wanted = { columns: MONEY_COLUMNS, table: 'money_order', conditions, values, page: query }
  // The total comes beside the rows of the page, so the caller learns how many there are
  // altogether.
  const { rows, total } = newestRows<MoneyRow>(db, wanted)
  return page(rows.map(readMoney), total)
}
