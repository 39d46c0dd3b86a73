import { mayDo } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { initialsOf } from '../../catalogue/initials.ts'
import type { Database } from '../../database/index.ts'
import { endOf, part, toCents, toCount, toTenths, toThousandths } from '../../exact.ts'
import { averageCosts, costKey } from '../../ledgers/costs.ts'
import { batchesWithCustomer, serialsWithCustomer } from '../../ledgers/picks.ts'
import { refuse } from '../../refuse.ts'
import { constant, groupBy, trades, type Orders, type OrdersLine, type TradeKind } from '../../shared.ts'
import { secretFields, withoutSecrets } from './sight.ts'
import { ownParties } from '../who.ts'

export interface TradeRow {
  id: string
  kind: TradeKind
  no: string
  party: string
  maker: string
  member: string
  seller: string
  source: string
  create_time: number
  update_time: number
  orders_date: number
  approved: number | null
  shipped: number | null
  signed: number | null
  done: number | null
  voided: number | null
  stock_state: number
  state: number
  total: number
  settled: number
  discount: number
  chargeoff: number
  open: number
  /** Whether couriers were entered. */
  delivered: number
  /** Whether any of its goods have moved, and whether a stock order stands that did it. */
  moved: number
  booked: number
  data: string
}

export const TRADE_COLUMNS = `id, kind, no, party, maker, member, seller, source, create_time, update_time, orders_date,
  approved, shipped, signed, done, voided, stock_state, state, total, settled, discount, chargeoff, open, data,
  exists (select 1 from delivery where delivery.company = trade.company and delivery.orders = trade.id) delivered,
  exists (select 1 from trade_line line where line.company = trade.company and line.orders = trade.id
    and line.moved <> 0) moved,
  exists (select 1 from stock_order stock where stock.company = trade.company and stock.source = trade.id
    and stock.state = 1) booked`

/** What a document is found by: its number, its party, also by initials, and its remark. */
export const findOf = (no: string, party = '', remark = ''): string =>
  [no, party, remark, party && initialsOf(party)].join('\n').toLowerCase()

export function findTrade(db: Database, company: string, kind: TradeKind, id: string): TradeRow {
  const row = db.one<TradeRow>(
    `select ${TRADE_COLUMNS} from trade where company = :company and id = :id and kind = :kind`,
    { company, id, kind },
  )
  return row ?? refuse(`该${trades[kind].name}不存在或已删除`, 'document-gone')
}

/** A form that was open while a colleague changed the document would take his change back. */
export function checkUnchanged({ update_time }: TradeRow, loaded?: number): void {
  if (loaded && loaded !== update_time) refuse('单据已被他人修改，请重新打开')
}

/** Goods come back only from an order in force, and from whom they were sold to. */
export function checkSource(db: Database, company: string, kind: TradeKind, id: string, party: string): void {
  const isSales = trades[kind].party === 'store'
  const source = findTrade(db, company, isSales ? 'sales' : 'purchase', id)
  if (source.party !== party) refuse(`原单据${source.no}属于其他${isSales ? '客户' : '供应商'}，请重新选择`)
  if (source.state < 1) refuse(`原单据${source.no}${source.state < 0 ? '已作废' : '未审核'}，不能退货`)
}

/** The states of a document under their names on the wire. */
export const shownState = ({
  state,
  stock_state,
  shipped,
  delivered,
  open,
  settled,
  discount,
  chargeoff,
  moved,
  booked,
}: TradeRow) => ({
  state,
  has_moved: !!moved,
  has_booked: !!booked,
  stock_state,
  deliver_state: shipped ? 9 : delivered,
  settle_state: state > 0 && !open ? 9 : settled || discount || chargeoff ? 1 : 0,
})

/** Lists filter by the `settle_state` that the phone shows, so a query has to work it out in the same way. */
export const SETTLE_STATE = `iif(trade.state > 0 and trade.open = 0, 9,
  iif((trade.settled, trade.discount, trade.chargeoff) = (0, 0, 0), 0, 1))`

interface LineRow {
  id: string
  source_line: string
  orders: string
  goods: string
  combination: string
  unit: string
  count: number
  scale: number
  base: number
  total: number
  closed: number
  returned: number
  /** What the returned goods were credited with, at the price that was paid for them. */
  credited: number
  moved: number
  rest: number
  value: number
  data: string
}

export type CostedLine = Pick<LineRow, 'goods' | 'combination' | 'base' | 'returned' | 'moved' | 'value'>

const LINE_COLUMNS =
  'id, source_line, orders, goods, combination, unit, count, scale, closed, base, total, returned, credited, moved, rest, value, data'
type Costs = ReturnType<typeof averageCosts>

const linesOf = (db: Database, company: string, id: string): LineRow[] =>
  db.all(`select ${LINE_COLUMNS} from trade_line where company = :company and orders = :id order by place`, {
    company,
    id,
  })

interface Today {
  trace: number | null
  units: { unit: string; scale: number }[]
}
/** How goods are traced and boxed today: an order may have waited since before that. */
const readToday = (db: Database, company: string, lines: readonly LineRow[]): Map<string, Today> =>
  new Map(
    db
      .all<{ id: string; trace: number | null; units: string }>(
        `select id, data ->> '$.trace_type' trace, data -> '$.unit_list' units from goods
         where company = :company and id in (select value from json_each(:ids))`,
        { company, ids: JSON.stringify([...new Set(lines.map(({ goods }) => goods))]) },
      )
      .map(({ id, trace, units }) => [id, { trace, units: JSON.parse(units) }]),
  )

/** A line with its progress, in its own unit. What it still has to move is its count less both figures. */
function readLine(
  { id, source_line, goods, unit, count, scale, closed, base, total, returned, credited, rest, data }: LineRow,
  today: ReadonlyMap<string, Today>,
): OrdersLine {
  const gone = count - part(rest, 1000, scale)
  // Thirds of a box are rounded: one figure takes what the other leaves, or the rest would be a piece and a bit.
  const back = base - returned - rest ? part(returned, 1000, scale) : gone
  const line: OrdersLine = JSON.parse(data)
  const now = today.get(goods)
  const today_scale = now?.units.find((one) => one.unit === unit)?.scale
  // Bags that are called 斤 by now are still one piece each.
  const renamed = !closed && !today_scale && now?.units.find((one) => toThousandths(one.scale) === scale)
  return {
    ...line,
    line_id: id,
    ...(source_line && { source_line }),
    ...(now && { trace_type: now.trace ?? 0 }),
    goods_cnt: toCount(count),
    unit_scale: toCount(scale),
    ...(today_scale && { today_scale }),
    ...(renamed && { today_unit: renamed.unit }),
    refund_cnt: toCount(back),
    stock_cnt: toCount(gone - back),
    ...(returned && { left_money: toCents(total - credited) }),
  }
}

interface Link {
  source: string
  id: string
  no: string
  total: number
  discount: number
  warehouse: string
}

const link = ({ id, no }: Link) => ({ orders_id: id, orders_no: no })

/** What the goods of a line cost that were not returned: as they left, or as they would leave now. */
export function costOf({ goods, combination, base, returned, moved, value }: CostedLine, costs: Costs): number {
  const kept = Math.abs(returned) < Math.abs(base) ? base - returned : 0
  const gone = base > 0 ? Math.min(kept, moved) : Math.max(kept, moved)
  const cost = costs.get(costKey(goods, combination))
  return (gone ? part(value, gone, moved) : 0) + (cost ? part(cost.value, kept - gone, cost.base) : 0)
}

const sumOf = (returns: readonly Link[], figure: 'total' | 'discount') =>
  returns.reduce((all, one) => all + one[figure], 0)

/** What was earned by sales: their total less returns, the goods at their cost, inner costs, and what was let off. */
function profitOf(
  { total, discount }: TradeRow,
  lines: readonly LineRow[],
  returns: readonly Link[],
  innerCost: number,
  costs: Costs,
) {
  const cost = lines.reduce((all, line) => all + costOf(line, costs), innerCost)
  const sold = total - sumOf(returns, 'total')
  const profit = sold - cost - discount + sumOf(returns, 'discount')
  return {
    orders_cost_money: toCents(cost),
    orders_profit_money: toCents(profit),
    orders_profit_rate: sold > 0 ? part(profit, 10_000, sold) / 100 : 0,
  }
}

/** Documents of one company as the phone reads them, with the links and figures of this moment. */
export function readTrades(viewer: Viewer, rows: readonly TradeRow[]): Orders[] {
  const { db, company, member } = viewer
  const ids = JSON.stringify(rows.map(({ id }) => id))
  const parties = rows.filter(({ kind }) => trades[kind].party === 'store').map(({ party }) => party)
  const own = ownParties(viewer, parties)
  const lines = groupBy(
    db.all<LineRow>(
      `select ${LINE_COLUMNS} from trade_line
       where company = :company and orders in (select value from json_each(:ids)) order by orders, place`,
      { company, ids },
    ),
    ({ orders }) => orders,
  )
  const today = readToday(db, company, [...lines.values()].flat())
  const stock = groupBy(
    db.all<Link>(
      `select source, id, no, total, 0 discount, warehouse from stock_order
       where company = :company and source in (select value from json_each(:ids)) and state = 1 order by create_time, no`,
      { company, ids },
    ),
    ({ source }) => source,
  )
  const returns = groupBy(
    db.all<Link>(
      `select source, id, no, total, discount, '' warehouse from trade
       where company = :company and source in (select value from json_each(:ids)) and state > 0
       order by create_time, no`,
      { company, ids },
    ),
    ({ source }) => source,
  )
  const settled = groupBy(
    db.all<Link>(
      `select distinct trade source, money id, no, 0 total, 0 discount, '' warehouse from settle_line line
         join money_order on money_order.company = line.company and money_order.id = money
       where line.company = :company and live = 1 and trade in (select value from json_each(:ids))`,
      { company, ids },
    ),
    ({ source }) => source,
  )
  const secret = secretFields(db, company, member)
  const seesProfit = member.isAdmin && rows.some(({ kind }) => kind === 'sales')
  const costs = seesProfit ? averageCosts(db, company, [...lines.values()].flat()) : new Map()

  return rows.map((row) => {
    const { party, entry_id: _, ...data } = JSON.parse(row.data)
    const isSales = row.kind === 'sales'
    const sold = lines.get(row.id) ?? []
    const shown = sold.map((line) => readLine(line, today))
    const moved = stock.get(row.id) ?? []
    const back = returns.get(row.id) ?? []
    const innerCost = Math.round((data.orders_inner_cost ?? 0) * 10)
    const partyField = trades[row.kind].party
    return {
      ...data,
      _id: row.id,
      orders_no: row.no,
      orders_date: row.orders_date,
      create_time: row.create_time,
      create_date: row.create_time,
      update_time: row.update_time,
      create_uid: row.maker,
      sale_manid: row.seller,
      ...shownState(row),
      ...(own.has(row.party) && { is_own_party: true }),
      [partyField]: party,
      [`${partyField}_id`]: row.party,
      has_trace: shown.some(({ trace_type = 0 }) => trace_type > 0),
      orders_goods: shown.map((line) => (partyField === 'store' && secret.size ? withoutSecrets(line, secret) : line)),
      orders_total_money: toCents(row.total),
      settle_money: toCents(row.settled),
      settle_discount_money: toCents(row.discount),
      settle_chargeoff_money: toCents(row.chargeoff),
      unsettle_money: toCents(row.open),
      settle_orders_ids: (settled.get(row.id) ?? []).map(({ id }) => id),
      settle_orders: (settled.get(row.id) ?? []).map(link),
      stock_orders_ids: moved.map(({ id }) => id),
      stock_orders: moved.map(link),
      warehouse_ids: [...new Set(moved.map(({ warehouse }) => warehouse))],
      rel_warehouse_id: moved.at(-1)?.warehouse ?? '',
      refund_orders_ids: back.map(({ id }) => id),
      refund_orders: back.map(link),
      refund_total_money: toCents(sumOf(back, 'total')),
      ...(trades[row.kind].isRefund && { rel_orders_id: row.source }),
      ...(isSales && seesProfit && profitOf(row, sold, back, innerCost, costs)),
    } as Orders
  })
}

/**
 * What one party owes or is owed, whatever the year: before this document, and with it, also while it is a draft. What
 * lies between is its total, less what was paid, let off and charged off of it; an advance is told apart, since he who
 * has paid it looks for it.
 */
export function arrears(db: Database, company: string, row: TradeRow) {
  const { id, kind, party, orders_date, create_time, state, open } = row
  const { isRefund, party: side } = trades[kind]
  const [orders, advance] = side === 'store' ? ['sales', 30] : ['purchase', 40]
  const sums = db.one<{ before: number; count: number; unused: number }>(
    `select coalesce(sum(iif(kind = :orders, open, -open))
         filter (where (orders_date, create_time, id) < (:date, :made, :id)), 0) before, count(*) count,
       (select coalesce(sum(amount - used), 0) from money_order
         where company = :company and party = :party and state = 1 and settle_type = :advance) unused
     from trade where company = :company and party = :party and kind in (:orders, :back) and state > 0 and open <> 0`,
    { company, party, id, date: orders_date, made: create_time, orders, back: `${orders}-refund`, advance },
  )!
  const { fromAdvance } = db.one<{ fromAdvance: number }>(
    `select coalesce(sum(line.chargeoff), 0) fromAdvance
     from settle_line line join money_order on money_order.company = line.company and money_order.id = line.money
     where line.company = :company and trade = :id and live = 1 and settle_type = :advance`,
    { company, id, advance },
  )!
  const before = sums.before - sums.unused
  const own = state < 0 ? 0 : isRefund ? -open : open
  return {
    prev_unsettle_money: toCents(before),
    total_unsettle_money: toCents(before + own),
    settle_advance_money: toCents(fromAdvance),
    total_unsettle_count: sums.count,
  }
}

/** The page of a purchase tells all that its supplier is owed, that of a return nothing. */
function arrearsOnPage(db: Database, company: string, row: TradeRow) {
  if (row.kind === 'sales') return arrears(db, company, row)
  if (row.kind !== 'purchase') return {}
  const { all, count } = db.one<{ all: number; count: number }>(
    `select coalesce(sum(iif(kind = 'purchase', open, -open)), 0) "all", count(*) count from trade
     where company = :company and party = :party and kind in ('purchase', 'purchase-refund') and state > 0 and open <> 0`,
    { company, party: row.party },
  )!
  return { total_unsettle_money: toCents(all), total_unsettle_count: count }
}

/** What an order was let off as a whole, by a discount or by rounding, and no return was credited without yet. */
export function leftDiscount(
  db: Database,
  company: string,
  { id, total, data }: TradeRow,
  lines: readonly Pick<LineRow, 'total'>[],
  except = '',
): number {
  // Each of them comes to whole cents: the last one takes what the others have left of these, too.
  const { credited } = db.one<{ credited: number }>(
    `select coalesce(sum((select sum(line.total) from trade_line line
       where line.company = trade.company and line.orders = trade.id) - total), 0) credited
     from trade where company = :company and source = :id and state > 0 and id <> :except`,
    { company, id, except },
  )!
  const goods = lines.reduce((all, line) => all + line.total, 0)
  return goods + toTenths(JSON.parse(data).orders_extend_fee) - total - credited
}

/** Traced goods that come back are most likely those that this customer has; of passing customers nobody can tell. */
function proposePicks(
  { db, company }: Viewer,
  { kind, party }: TradeRow,
  lines: readonly LineRow[],
  shown: readonly OrdersLine[],
): void {
  if (trades[kind].party !== 'store' || party === constant.WALK_IN_STORE_ID) return
  const back = shown.filter(
    ({ trace_type }, place) => trace_type && (kind === 'sales-refund' || lines[place]!.base < 0),
  )
  if (!back.length) return
  const ids = back.map(({ goods_id = '' }) => goods_id)
  const batches = batchesWithCustomer(db, company, party, ids)
  const serials = serialsWithCustomer(db, company, party, ids)
  for (const [place, { goods, combination }] of lines.entries()) {
    const line = shown[place]!
    if (!back.includes(line)) continue
    const isIt = (one: { goods: string; combination: string }) => one.goods === goods && one.combination === combination
    line.sn_list = serials.filter(isIt).map(({ sn }) => sn)
    line.bn_list = batches.filter(isIt).map(({ no, quantity, prod_day, expire_day, period }) => ({
      bn: no,
      quantity: toCount(quantity),
      prod_date: endOf(prod_day),
      expire_date: endOf(expire_day),
      period_num: period,
    }))
  }
}

/**
 * One document whole, with the cost of its lines for those who may see it. Whoever sends goods back to a supplier enters
 * what they cost; for sales the books know it.
 */
export function readTrade(viewer: Viewer, row: TradeRow): Orders {
  const { db, company, member } = viewer
  const [orders] = readTrades(viewer, [row])
  const { move } = trades[row.kind]
  const lines = linesOf(db, company, row.id)
  if (
    row.kind !== 'purchase' &&
    mayDo(member, row.kind === 'purchase-refund' ? ['cost-price', ...move] : 'cost-price')
  ) {
    const costs = averageCosts(db, company, lines)
    const sold = new Map(linesOf(db, company, row.source).map((line) => [line.id, line]))
    for (const [place, line] of lines.entries()) {
      const { goods, combination, scale, rest, source_line } = line
      // Returned goods come back at what they left with; what is still to leave costs what it costs today.
      const { moved = 0, value = 0 } = (line.moved && !rest ? line : sold.get(source_line)) ?? {}
      const cost = moved ? { value, base: moved } : costs.get(costKey(goods, combination))
      if (cost) orders!.orders_goods![place]!.cost_price = toCents(part(cost.value, scale, cost.base))
    }
  }
  proposePicks(viewer, row, lines, orders!.orders_goods!)
  if (!trades[row.kind].isRefund) orders!.left_discount_money = toCents(leftDiscount(db, company, row, lines))
  if (row.source) {
    const source = db.one<{ no: string; data: string }>(
      'select no, data from trade where company = :company and id = :id',
      {
        company,
        id: row.source,
      },
    )
    // A draft stays readable when its order has been deleted for good.
    if (source) {
      orders!.rel_orders = {
        orders_id: row.source,
        orders_no: source.no,
        orders_uname: JSON.parse(source.data).create_uname,
      }
    }
  }
  return { ...orders!, ...arrearsOnPage(db, company, row) }
}
