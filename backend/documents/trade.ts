import { mayDo } from '../accounts/members.ts'
import type { Database } from '../database/index.ts'
import { dayOf, endOf, part, toCents, toCount } from '../exact.ts'
import { averageCosts, costKey } from '../ledgers/costs.ts'
import { IS_CLEARED } from '../ledgers/money.ts'
import { batchesWithCustomer } from '../ledgers/picks.ts'
import { refuse } from '../refuse.ts'
import { groupBy, trades, type Orders, type OrdersLine, type TradeKind } from '../shared.ts'
import { secretFields, withoutSecrets } from './sight.ts'
import type { Viewer } from './who.ts'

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
  data: string
}

export const TRADE_COLUMNS = `id, kind, no, party, maker, member, seller, source, create_time, update_time, orders_date,
  approved, shipped, signed, done, voided, stock_state, state, total, settled, discount, chargeoff, open, data,
  exists (select 1 from delivery where delivery.company = trade.company and delivery.orders = trade.id) delivered`

export function findTrade(db: Database, company: string, kind: TradeKind, id: string): TradeRow {
  const row = db.one<TradeRow>(
    `select ${TRADE_COLUMNS} from trade where company = :company and id = :id and kind = :kind`,
    { company, id, kind },
  )
  return row ?? refuse(`该${trades[kind].name}不存在或已删除`)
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
}: TradeRow) => ({
  state,
  stock_state,
  deliver_state: shipped ? 9 : delivered,
  settle_state: state > 0 && !open ? 9 : settled || discount || chargeoff ? 1 : 0,
})

interface LineRow {
  orders: string
  goods: string
  combination: string
  unit: string
  count: number
  scale: number
  base: number
  total: number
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
  'orders, goods, combination, unit, count, scale, base, total, returned, credited, moved, rest, value, data'
type Costs = ReturnType<typeof averageCosts>

const linesOf = (db: Database, company: string, id: string): LineRow[] =>
  db.all(`select ${LINE_COLUMNS} from trade_line where company = :company and orders = :id order by place`, {
    company,
    id,
  })

/** A line with its progress, in its own unit. What it still has to move is its count less both figures. */
function readLine({ count, scale, base, total, returned, credited, rest, data }: LineRow): OrdersLine {
  const gone = count - part(rest, 1000, scale)
  // Thirds of a box are rounded: one figure takes what the other leaves, or the rest would be a piece and a bit.
  const back = base - returned - rest ? part(returned, 1000, scale) : gone
  const line: OrdersLine = JSON.parse(data)
  return {
    ...line,
    goods_cnt: toCount(count),
    unit_scale: toCount(scale),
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
  warehouse: string
}

const link = ({ id, no }: Link) => ({ orders_id: id, orders_no: no })

/** What the goods of a line cost that were not returned: as they left, or as they would leave now. */
export function costOf({ goods, combination, base, returned, moved, value }: CostedLine, costs: Costs): number {
  const kept = base - returned
  const gone = base > 0 ? Math.min(kept, moved) : Math.max(kept, moved)
  const cost = costs.get(costKey(goods, combination))
  return (gone ? part(value, gone, moved) : 0) + (cost ? part(cost.value, kept - gone, cost.base) : 0)
}

/** What was earned by sales: their total less returns, the goods at their cost, and inner costs. */
function profitOf({ total }: TradeRow, lines: readonly LineRow[], returned: number, innerCost: number, costs: Costs) {
  const cost = lines.reduce((all, line) => all + costOf(line, costs), innerCost)
  const sold = total - returned
  return {
    orders_cost_money: toCents(cost),
    orders_profit_money: toCents(sold - cost),
    orders_profit_rate: sold > 0 ? part(sold - cost, 10_000, sold) / 100 : 0,
  }
}

/** Documents of one company as the phone reads them, with the links and figures of this moment. */
export function readTrades({ db, company, member }: Viewer, rows: readonly TradeRow[]): Orders[] {
  const ids = JSON.stringify(rows.map(({ id }) => id))
  const lines = groupBy(
    db.all<LineRow>(
      `select ${LINE_COLUMNS} from trade_line
       where company = :company and orders in (select value from json_each(:ids)) order by orders, place`,
      { company, ids },
    ),
    ({ orders }) => orders,
  )
  const stock = groupBy(
    db.all<Link>(
      `select source, id, no, total, warehouse from stock_order
       where company = :company and source in (select value from json_each(:ids)) and state = 1 order by create_time, id`,
      { company, ids },
    ),
    ({ source }) => source,
  )
  const returns = groupBy(
    db.all<Link>(
      `select source, id, no, total, '' warehouse from trade where company = :company and source in (select value from json_each(:ids)) and state > 0
       order by create_time, id`,
      { company, ids },
    ),
    ({ source }) => source,
  )
  const settled = groupBy(
    db.all<{ trade: string; money: string }>(
      `select distinct trade, money from settle_line line
       where company = :company and live = 1 and trade in (select value from json_each(:ids)) and not (${IS_CLEARED})`,
      { company, ids },
    ),
    ({ trade }) => trade,
  )
  const secret = mayDo(member, 'bid-price') ? undefined : secretFields(db, company)
  const seesProfit = member.isAdmin && rows.some(({ kind }) => kind === 'sales')
  const costs = seesProfit ? averageCosts(db, company, [...lines.values()].flat()) : new Map()

  return rows.map((row) => {
    const { party, ...data } = JSON.parse(row.data)
    const isSales = row.kind === 'sales'
    const own = lines.get(row.id) ?? []
    const moved = stock.get(row.id) ?? []
    const back = returns.get(row.id) ?? []
    const backTotal = back.reduce((all, { total }) => all + total, 0)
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
      [partyField]: party,
      [`${partyField}_id`]: row.party,
      orders_goods: own
        .map(readLine)
        .map((line) => (partyField === 'store' && secret ? withoutSecrets(line, secret) : line)),
      orders_total_money: toCents(row.total),
      settle_money: toCents(row.settled),
      settle_discount_money: toCents(row.discount),
      settle_chargeoff_money: toCents(row.chargeoff),
      unsettle_money: toCents(row.open),
      settle_orders_ids: (settled.get(row.id) ?? []).map(({ money }) => money),
      stock_orders_ids: moved.map(({ id }) => id),
      stock_orders: moved.map(link),
      warehouse_ids: [...new Set(moved.map(({ warehouse }) => warehouse))],
      rel_warehouse_id: moved.at(-1)?.warehouse ?? '',
      refund_orders_ids: back.map(({ id }) => id),
      refund_orders: back.map(link),
      refund_total_money: toCents(backTotal),
      ...(trades[row.kind].isRefund && { rel_orders_id: row.source }),
      ...(isSales && seesProfit && profitOf(row, own, backTotal, innerCost, costs)),
    } as Orders
  })
}

/** What one party owes or is owed: before this document and with it; for suppliers what is open this year. */
function arrears(db: Database, company: string, { id, kind, party, orders_date, create_time, state }: TradeRow) {
  if (trades[kind].isRefund) return {}
  const year = Math.floor(dayOf(orders_date) / 10_000)
  const sums = db.one<{ before: number; own: number; year: number; count: number }>(
    `select coalesce(sum(amount) filter (where (orders_date, create_time, id) < (:date, :made, :id)), 0) before,
       coalesce(sum(amount) filter (where id = :id), 0) own,
       coalesce(sum(amount) filter (where day / 10000 = :year), 0) year,
       count(*) filter (where :isSales or day / 10000 = :year) count
     from (select id, orders_date, create_time, day, iif(kind in ('sales-refund', 'purchase-refund'), -open, open) amount
       from trade where company = :company and party = :party and kind in (:kind, :back) and state > 0 and open <> 0)`,
    {
      company,
      party,
      id,
      date: orders_date,
      made: create_time,
      year,
      isSales: kind === 'sales',
      kind,
      back: `${kind}-refund`,
    },
  )!
  if (kind === 'purchase') return { total_unsettle_money: toCents(sums.year), total_unsettle_count: sums.count }
  const advances = db.one<{ unused: number }>(
    `select coalesce(sum(amount - used), 0) unused from money_order
     where company = :company and party = :party and state = 1 and settle_type = 30`,
    { company, party },
  )!
  const before = sums.before - advances.unused
  return {
    prev_unsettle_money: toCents(before),
    total_unsettle_money: toCents(before + (state > 0 ? sums.own : 0)),
    total_unsettle_count: sums.count,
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
    // Returned goods come back at what they left with.
    for (const { goods, combination, value, moved } of linesOf(db, company, row.source)) {
      if (moved) costs.set(costKey(goods, combination), { value, base: moved })
    }
    for (const [place, { goods, combination, scale, rest, value, moved }] of lines.entries()) {
      // What is still to leave costs what it costs today.
      const cost = moved && !rest ? { value, base: moved } : costs.get(costKey(goods, combination))
      if (cost) orders!.orders_goods![place]!.cost_price = toCents(part(cost.value, scale, cost.base))
    }
  }
  if (row.kind === 'sales-refund' && row.source) {
    const batches = batchesWithCustomer(db, company, row.source)
    for (const [place, { goods, combination }] of lines.entries()) {
      orders!.orders_goods![place]!.bn_list = batches
        .filter((batch) => batch.goods === goods && batch.combination === combination)
        .map(({ no, quantity, prod_day, expire_day, period }) => ({
          bn: no,
          quantity: toCount(quantity),
          prod_date: endOf(prod_day),
          expire_date: endOf(expire_day),
          period_num: period,
        }))
    }
  }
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
  return { ...orders!, ...arrears(db, company, row) }
}
