import { mayDo } from '../../accounts/members.ts'
import { newId } from '../../database/index.ts'
import { dayOf, part, toCents, toCount, toTenths } from '../../exact.ts'
import { checkBoxes, countLines, type CountedLine } from '../../ledgers/lines.ts'
import { nextNumber } from '../../ledgers/numbers.ts'
import { refreshProgress } from '../../ledgers/progress.ts'
import type { Part } from '../../ledgers/parts.ts'
import { repriceReceipts, type Mover } from '../../ledgers/stock.ts'
import { refuse } from '../../refuse.ts'
import { feeTotal, ordersTotals, trades, wholeCents, wholeYuan, type TradeKind } from '../../shared.ts'
import { checkAllowed } from './allowed.ts'
import type { TradeForm } from './fields.ts'
import {
  checkKept,
  checkQuantities,
  linesBefore,
  storedLines,
  takenBack,
  type SentLine,
  type StoredLine,
} from './lines.ts'
import { notePrices } from './prices.ts'
import { tellReturned } from './returned.ts'
import { approve, moveRest } from './steps.ts'
import { checkSource, checkUnchanged, findOf, findTrade, leftDiscount, type TradeRow } from './trade.ts'

/**
 * The customer or supplier as the document keeps him. One who has been deleted since keeps his old documents, and what
 * he bought can still come back.
 */
function partyOf({ db, company }: Mover, kind: TradeKind, form: TradeForm, before?: TradeRow) {
  const { party: table, isRefund } = trades[kind]
  const what = table === 'store' ? '客户' : '供应商'
  const [id = '', sent = {}] = table === 'store' ? [form.store_id, form.store] : [form.supplier_id, form.supplier]
  if (!id) refuse(`请选择${isRefund && table === 'store' ? '退货' : ''}${what}`)
  const row = db.one<{ name: string; hidden: number }>(
    `select name, hidden from ${table} where company = :company and id = :id`,
    { company, id },
  )
  const isOld = before?.party === id || (isRefund && !!form.rel_orders_id)
  if (!row || (row.hidden && !isOld)) refuse(`该${what}已删除，请重新选择`)
  return { id, snapshot: { ...sent, id, name: sent.name || row.name } }
}

/** Line totals stay as they were entered; the document comes to their sum, exactly or in whole yuan. */
function totalsOf(form: TradeForm) {
  const fees = form.orders_extend_fees?.length ? feeTotal(form.orders_extend_fees) : (form.orders_extend_fee ?? 0)
  const totals = ordersTotals({ lines: form.orders_goods, fee: fees, discount: form.orders_discount_money })
  const exact = totals.orders_total_money
  const total = wholeCents(form.orders_total_money)
  if (![exact, wholeYuan(exact)].includes(total)) refuse('单据金额与商品明细不符，请检查后重新保存')
  return { ...totals, orders_extend_fee: fees, orders_total_money: total }
}

function sourceOf(mover: Mover, kind: TradeKind, form: TradeForm, party: string): string {
  const id = trades[kind].isRefund ? (form.rel_orders_id ?? '') : ''
  if (id) checkSource(mover.db, mover.company, kind, id, party)
  return id
}

/**
 * The member who sold: the one who was chosen, or who sold what comes back, whoever fetches it. A held order stays that of
 * its maker when somebody else finishes it, since he may have left.
 */
function sellerOf({ db, company, member }: Mover, form: TradeForm, source: string, before?: TradeRow): string {
  const { sale_manid: chosen, new_id = '' } = form
  if (chosen) {
    const known = db.one('select 1 from member where company = :company and id = :chosen', { company, chosen })
    return known ? chosen : refuse('该业务员已删除，请重新选择')
  }
  if (source && source !== before?.source) {
    return db.one<{ seller: string }>('select seller from trade where company = :company and id = :source', {
      company,
      source,
    })!.seller
  }
  if (before) return before.seller
  const holder = db.one<{ id: string }>(
    `select member.id from pending join member on member.company = pending.company
       and coalesce(member.account, member.data ->> 'left_account') = pending.maker
     where pending.company = :company and pending.id = :new_id order by member.deleted`,
    { company, new_id },
  )
  return holder?.id ?? member.id
}

/** A line of a document with its id, and that of the line which it takes back. */
type OwnLine = CountedLine & { id: string; of: string; total: number }

/** Goods that come back out of several lines of their order are as many lines: each names its own. */
function splitBack(sent: TradeForm['orders_goods'][number], line: OwnLine, parts: readonly Part<StoredLine>[] = []) {
  const [one] = parts
  if (parts.length < 2) return [{ sent, line: { ...line, of: one?.line.id ?? '' } }]
  let taken = 0
  return parts.map(({ line: { id: of }, base }) => {
    const share = (all: number) => part(all, taken + base, line.base) - part(all, taken, line.base)
    const [count, total] = [share(line.count), share(line.total)]
    const id = taken ? newId() : line.id
    taken += base
    return {
      sent: { ...sent, goods_cnt: toCount(count), total_money: toCents(total) },
      line: { ...line, id, of, count, base, total },
    }
  })
}

function writeLines(
  mover: Mover,
  row: Pick<TradeRow, 'id' | 'kind' | 'party' | 'seller'>,
  form: TradeForm,
  lines: readonly OwnLine[],
  old: readonly StoredLine[],
) {
  const { db, company } = mover
  const { id, kind, party, seller } = row
  db.run('delete from trade_line where company = :company and orders = :id', { company, id })
  for (const [place, line] of lines.entries()) {
    const { line_id: _, source_line: __, ...sent } = form.orders_goods[place]!
    const before = old.find(({ id }) => id === line.id)
    db.run(
      `insert into trade_line (company, id, source_line, orders, place, kind, day, party, seller, live, goods, combination, unit, count,
         scale, base, closed, total, moved, returned, rest, data)
       values (:company, :line, :of, :id, :place, :kind, :day, :party, :seller,
         (select state > 0 from trade where company = :company and id = :id),
         :goods, :combination, :unit, :count, :scale, :base, :closed, :total, :moved, :returned, :rest, :data)`,
      {
        company,
        line: line.id,
        of: line.of,
        id,
        place,
        kind,
        day: dayOf(form.orders_date),
        party,
        seller,
        goods: line.goods,
        combination: line.combination,
        unit: line.unit,
        count: line.count,
        scale: line.scale,
        base: line.base,
        closed: line.closed ?? 0,
        total: line.total,
        moved: before?.moved ?? 0,
        returned: before?.returned ?? 0,
        // Nothing of a new line has moved, and a return waits for its order.
        rest: before?.rest ?? (line.goods && !line.of ? line.base : 0),
        // An order that has waited may call unit and spec as they were.
        data: JSON.stringify({
          ...sent,
          goods_unit: line.unit,
          ...(line.combination && { goods_spec: line.combination }),
          trace_type: line.trace,
        }),
      },
    )
  }
}

/** Codes that were read off the goods, by which the order is found later. */
function writeCodes({ db, company }: Mover, id: string, form: TradeForm): void {
  db.run('delete from trade_code where company = :company and orders = :id', { company, id })
  const codes = new Set(form.orders_identifys?.map(({ content }) => content.trim()).filter(Boolean))
  for (const code of codes) {
    db.run('insert into trade_code (company, code, orders) values (:company, :code, :id)', { company, code, id })
  }
}

/** Who also moves the goods on saving needs the right to move them, whoever approves. */
function checkDirect({ member }: Mover, kind: TradeKind, lines: readonly CountedLine[]): void {
  const { move, goods, name } = trades[kind]
  if (!mayDo(member, move[0]!)) refuse(`没有${name}直接${goods}的权限`, 'no-permission')
  const traced = lines.find(({ trace, base }) => trace && base)
  // As the switch is called in the form.
  const direct = `${kind === 'sales-refund' ? '退货' : '直接'}${goods}`
  if (traced) refuse(`“${traced.name}”按序列号或批次管理，请关闭“${direct}”，保存后在${goods}单中办理`)
}

/** With money or a return on it a document keeps its party, and comes to no less than was paid. */
function checkBound({ db, company }: Mover, before: TradeRow, party: string, total: number): void {
  const paid = before.settled + before.discount + before.chargeoff
  if (before.party !== party) {
    if (paid) refuse('单据已结算，不能更换往来单位')
    const back = db.one('select 1 from trade where company = :company and source = :id and state > 0', {
      company,
      id: before.id,
    })
    if (back) refuse('单据已有退货，不能更换往来单位')
  }
  if (paid && (paid * total < 0 || Math.abs(total) < Math.abs(paid)))
    refuse('单据金额不能低于已结算的金额，请先作废结算单')
}

/** A return is credited without its share of what the whole order was let off, and with no more off than that. */
function checkCredit({ db, company }: Mover, source: string, id: string, form: TradeForm): void {
  const off = toTenths(form.orders_discount_money)
  if (!off) return
  const kind = form.store_id ? 'sales' : 'purchase'
  const left =
    source && leftDiscount(db, company, findTrade(db, company, kind, source), storedLines(db, company, source), id)
  if (!left || off * left < 0 || Math.abs(off) > Math.abs(left)) refuse('原单的优惠已有变动，请重新选择原单')
}

/** What the form sends and the table keeps in places of its own. */
const COLUMNS = [
  'orders_goods',
  'targetWarehouseId',
  'update_time',
  'orders_date',
  'store_id',
  'store',
  'supplier_id',
  'supplier',
  'sale_manid',
  'rel_orders_id',
  'new_id',
]

/** What a document has been given since it was entered. Its form knows nothing of it. */
function givenSince({ data, state }: TradeRow): object {
  const { create_uname, approved_uname, orders_inner_costs, orders_inner_cost } = JSON.parse(data)
  // A voided document comes back as a draft.
  return { create_uname, ...(state > 0 && { approved_uname }), orders_inner_costs, orders_inner_cost }
}

/** Approves a document that was just saved, if need be, and moves its goods through one warehouse. */
function moveAtOnce(mover: Mover, kind: TradeKind, id: string, warehouse: string): void {
  const read = () => findTrade(mover.db, mover.company, kind, id)
  const stored = read()
  if (stored.state === 0) approve(mover, stored)
  const approved = read()
  // Cut down to what has moved already, it is finished.
  if (approved.stock_state < 9) moveRest(mover, approved, warehouse)
}

/**
 * Its first reply was lost, or a held document was taken up on two phones. As long as nobody else has touched it, what was
 * typed since may still go into it: the phone learns of which version. Customers open an order by its id alone, so no
 * other company may store one under it.
 */
function refuseSaved({ db, company, account }: Mover, id: string, entry = ''): void {
  const stored = db.one<{ company: string; maker: string; create_time: number; update_time: number; entry: string }>(
    `select company, maker, create_time, update_time, data ->> '$.entry_id' entry from trade where id = :id`,
    { id },
  )
  if (!stored) return
  // Two phones may share a login: only the form that has made it knows what stands in it.
  const isOurs = stored.maker === account && !!entry && stored.entry === entry
  const isUntouched = isOurs && stored.update_time === stored.create_time
  refuse('该单据已保存过，请在单据列表中查看', 'saved-already', {
    ...(stored.company === company && { id, ...(isUntouched && { update_time: stored.update_time }) }),
  })
}

/** Stores a new document, or what was changed on one. Answers its id. */
export function saveTrade(mover: Mover, kind: TradeKind, ordersId: string, form: TradeForm): string {
  const { db, company, account, member, now } = mover
  const { isRefund, number } = trades[kind]
  const before = ordersId ? findTrade(db, company, kind, ordersId) : undefined
  if (before) {
    // That somebody else has approved it is the reason, not a right that is missing.
    checkUnchanged(before, form.update_time)
    checkAllowed(mover, kind, 'edit', before)
  }
  if (!before && form.new_id) refuseSaved(mover, form.new_id, form.entry_id)
  if (!form.orders_goods.length) refuse('商品清单不能为空')
  const party = partyOf(mover, kind, form, before)
  const source = sourceOf(mover, kind, form, party.id)
  const old = before ? storedLines(db, company, ordersId) : []
  // A unit or spec of the order that is taken back may have another name today.
  const sold = source ? storedLines(db, company, source) : []
  // As long as nothing has moved, a document that is corrected counts in the boxes of today.
  const isOpen = !old.some(({ moved, returned }) => moved || returned)
  const own = old.map((line) => ({ ...line, isOpen }))
  const sent = countLines(db, company, form.orders_goods, [...sold, ...own]).map((line, place): SentLine => ({
    ...line,
    line: form.orders_goods[place]!.line_id,
  }))
  const known = linesBefore(sent, old)
  checkBoxes(form.orders_goods, sent)
  if (isRefund && sent.some(({ count }) => count <= 0)) refuse('退货数量必须大于零')
  if (kind === 'purchase' && before?.state === 2 && before.moved) checkQuantities(sent, known, old)
  if (before) checkKept(sent, known, old, isRefund)
  const named = sent.map((line, place): OwnLine => {
    const { source_line, total_money } = form.orders_goods[place]!
    const own = known.get(line)
    return { ...line, id: own?.id ?? newId(), of: source_line || (own?.of ?? ''), total: toTenths(total_money) }
  })
  const back = source ? takenBack(db, company, { id: ordersId, source }, named) : undefined
  // As long as a return waits for its approval, another one may take back what it doesn't name.
  const isCertain = (line: OwnLine) => (one: Part<StoredLine>) => !!before?.approved || one.line.id === line.of
  const split = named.flatMap((line, place) =>
    splitBack(form.orders_goods[place]!, line, back?.get(line)?.filter(isCertain(line))),
  )
  const lines = split.map(({ line }) => line)
  form = { ...form, orders_goods: split.map((one) => one.sent) }
  if (isRefund) checkCredit(mover, source, ordersId, form)
  if (form.targetWarehouseId) checkDirect(mover, kind, lines)
  const totals = totalsOf(form)
  const total = toTenths(totals.orders_total_money)
  if (before) checkBound(mover, before, party.id, total)

  const id = ordersId || form.new_id || newId()
  const seller = sellerOf(mover, form, source, before)
  const data = {
    ...Object.fromEntries(Object.entries(form).filter(([name]) => !COLUMNS.includes(name))),
    ...totals,
    party: party.snapshot,
    ...(before ? givenSince(before) : { create_uname: member.name }),
    goods_total_count: toCount(lines.reduce((all, { count }) => all + count, 0)),
    has_trace: lines.some(({ trace }) => trace > 0),
  }
  const no = before?.no ?? nextNumber(db, company, number, now)
  const values = {
    company,
    id,
    party: party.id,
    seller,
    source,
    now,
    date: form.orders_date,
    day: dayOf(form.orders_date),
    total,
    find: findOf(no, party.snapshot.name, form.remark),
    data: JSON.stringify(data),
  }
  if (before) {
    // A voided document that is saved again is a draft.
    db.run(
      `update trade set party = :party, seller = :seller, source = :source, orders_date = :date, day = :day,
         total = :total, find = :find, data = :data, update_time = max(:now, update_time + 1),
         approved = iif(voided > 0, null, approved), shipped = iif(voided > 0, null, shipped),
         signed = iif(voided > 0, null, signed), done = iif(voided > 0, null, done), voided = null
       where company = :company and id = :id`,
      values,
    )
  } else {
    db.run(
      `insert into trade (company, id, kind, no, party, maker, member, seller, source, create_time, update_time,
         orders_date, day, total, find, data)
       values (:company, :id, :kind, :no, :party, :account, :member, :seller, :source, :now, :now,
         :date, :day, :total, :find, :data)`,
      { ...values, kind, no, account, member: member.id },
    )
  }
  writeLines(mover, { id, kind, party: party.id, seller }, form, lines, old)
  if (kind === 'sales') writeCodes(mover, id, form)
  if (!isRefund) notePrices(mover, kind, party.id, form, lines, before, old)
  refreshProgress(db, company, id)
  if (before?.source && before.source !== source) refreshProgress(db, company, before.source)
  if (kind === 'purchase' && before?.moved) repriceReceipts(mover, id)
  if (before && !isRefund) tellReturned(mover, id, old, storedLines(db, company, id))
  if (form.targetWarehouseId) moveAtOnce(mover, kind, id, form.targetWarehouseId)
  // A form that goes on after a lost reply takes the time of this call for that of its document.
  db.run('update trade set update_time = :time where company = :company and id = :id', {
    company,
    id,
    time: before ? Math.max(now, before.update_time + 1) : now,
  })
  return id
}
