import { mayUseWarehouse } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { newId, type Database } from '../database/index.ts'
import { dayOf, part, toCount } from '../exact.ts'
import { nextNumber } from './numbers.ts'
import { refuse } from '../refuse.ts'
import { averageCosts, boughtValue, costKey } from './costs.ts'
import type { CountedLine } from './lines.ts'
import { pickBatches, pickSerials, unpick, type Picks } from './picks.ts'
import { isSame, layAll, type IdLine, type Part } from './parts.ts'
import { refreshProgress, shareOf } from './progress.ts'
import { groupBy, isSerial, isTradeKind, trades } from '../shared.ts'
import { movedSince, refuseMoved } from './since.ts'
import {
  checkWorth,
  keepStock,
  leftWith,
  moved,
  NOTHING,
  ownOf,
  revalue,
  shareOfLeft,
  sharesOf,
  valueOf,
  type MovedPart,
  type Stock,
} from './worth.ts'

/** One line that moves: what it counts, at what price it comes in, and what was picked for it. */
export interface StockLine extends CountedLine, Picks {
  /** The line of its document that it moves; without one the document finds it. */
  line?: string
  /** Whether the goods were added as a gift or at a price. Where nobody has said so, they can be of either kind of line. */
  isFree?: boolean
  /** For one unit, in tenths of a cent; without one goods come in at what they left with or cost now. */
  price?: number
  /** What the whole line is worth, where that is known exactly. */
  worth?: number
  /** What a base unit of all that lies there costs from now on, in ten-thousandths of a cent. */
  cost?: number
  /** What the record shows of the line beyond its count: picture, remark. */
  show?: Record<string, unknown>
}

export interface StockOrder {
  /** The form may have named the order: sent again after a lost answer, it would else be booked twice. */
  id?: string
  /** Above 0 into stock, below 0 out of it; 0 takes the counts as they stand. */
  type: number
  warehouse: string
  lines: StockLine[]
  date?: number
  source?: { kind: string; id: string; no: string }
  /** Moved without picks: batches go by their expiry, serial-numbered goods are refused. */
  unpicked?: boolean
  /** A count of the stock may change a locked warehouse, and no other. */
  counting?: boolean
  /** What its document brings here is allowed by that: whoever books it needs no right to the warehouse. */
  granted?: boolean
  /** What the record shows beyond its lines: party, remark. */
  data?: Record<string, unknown>
  find?: string
}

/** Who changes the ledgers. */
export interface Mover extends Viewer {
  now: number
  /** Says what else there is to know beside that it has worked. */
  tell?(text: string): void
}

/** Stock orders are numbered by their direction. */
const PREFIX = (type: number) => (type > 0 ? 'RKD' : type < 0 ? 'CKD' : 'KTD')

/** Answers the name of a warehouse whose stock the member may change now. */
export function checkWarehouse(
  { db, company, member }: Mover,
  id: string,
  { counting = false, granted = false } = {},
): string {
  const warehouse = db.one<{ name: string; state: number }>(
    'select name, state from warehouse where company = :company and id = :id and deleted = 0',
    { company, id },
  )
  if (!warehouse) refuse(id ? '该仓库已删除，请重新选择' : '请选择仓库')
  if (!granted && !mayUseWarehouse(member, id)) refuse(`您没有仓库“${warehouse.name}”的权限`, 'no-permission')
  const isLocked = warehouse.state === 2
  if (isLocked && !counting) {
    refuse(`仓库“${warehouse.name}”正在盘点，已锁定出入库，盘点完成后请到“库存盘点”解锁`, 'warehouse-locked')
  }
  if (!isLocked && counting) refuse(`请先锁定仓库“${warehouse.name}”再盘点`, 'warehouse-open')
  return warehouse.name
}

export const findStock = (
  db: Database,
  company: string,
  warehouse: string,
  { goods, combination }: CountedLine,
): Stock =>
  db.one<Stock>(
    `select quantity, value, last_cost from stock
     where company = :company and warehouse = :warehouse and goods = :goods and combination = :combination`,
    { company, warehouse, goods, combination },
  ) ?? NOTHING

const nameOf = ({ name, combination }: CountedLine): string => `“${name}${combination && `(${combination})`}”`

/** 27 bottles are 2箱3瓶: nobody sees three bottles in a quarter of a crate. */
function amountText({ unit, scale, piece }: CountedLine, base: number): string {
  const rest = piece && scale > 1000 ? base % scale : 0
  const boxes = toCount(part(base - rest, 1000, scale))
  return [(boxes || !rest) && `${boxes}${unit}`, rest && `${toCount(rest)}${piece}`].filter(Boolean).join('')
}

/** Deleted goods come back with their stock: no list would show it, and nobody could sell or clear it. */
const showGoods = (db: Database, company: string, goods: string): void =>
  void db.run('update goods set deleted = 0 where company = :company and id = :goods and deleted = 1', {
    company,
    goods,
  })

/** A line of a document with what has moved of it and what is still to move. */
interface OpenLine extends IdLine {
  of: string
  moved: number
  rest: number
  closed: number
}
type Parts = readonly Part<OpenLine>[]

/** Which lines of its document a stock order moves: what they still have to move, and nothing else. */
function partsOf(
  db: Database,
  company: string,
  { kind, id, no }: NonNullable<StockOrder['source']>,
  type: number,
  lines: readonly StockLine[],
): Map<StockLine, Parts> {
  const document = db.one<{ kind: string; state: number }>(
    'select kind, state from trade where company = :company and id = :id',
    { company, id },
  )
  if (!document || document.kind !== kind || !isTradeKind(kind)) refuse('没有找到原单据')
  if (document.state < 1) refuse(`单据${no}${document.state ? '已废弃' : '未审核'}，不能出入库`)
  if (trades[kind].stockType !== type) refuse(`${trades[kind].name}不能按该类型出入库`)
  const rows = db.all<OpenLine>(
    `select id, source_line "of", goods, combination, unit, scale, base, total, moved, rest, closed from trade_line
     where company = :company and orders = :id and goods <> '' order by place`,
    { company, id },
  )
  // Two boxes of twelve would leave as 24 boxes.
  const other = lines.find(({ goods }) => rows.some((row) => row.closed && row.goods === goods))
  if (other) refuse(`${nameOf(other)}的基本单位已修改，请重新开单后再出入库`)
  const laid = layAll(rows, lines, ({ rest }) => rest)
  for (const [line, { left }] of laid) {
    if (!left) continue
    const named = rows.filter((row) => row.id === line.line && isSame(row, line))
    const open = named.length ? named : rows.filter((row) => isSame(row, line))
    const rest = Math.abs(open.reduce((all, row) => all + row.rest, 0))
    // Each row by itself may fit: the user has to look for the others with these goods.
    const all = Math.abs(line.base) > rest ? '' : '合计'
    // A document can hold the same goods twice, bought and as a gift.
    const which = named[0]?.total === 0 ? '（赠品）' : ''
    refuse(`${nameOf(line)}${which}${all}超出单据${no}的数量，仅剩${amountText(line, rest)}`)
  }
  return new Map([...laid].map(([line, { parts }]) => [line, parts]))
}

/** Whether somebody has typed another price than that of the lines, give or take the rounding of one unit. */
function isAgreed({ price, worth, scale, base, count }: StockLine, bought: number): boolean {
  if (price === undefined) return false
  const value = worth ?? part(price, Math.abs(base), scale)
  return !value !== !bought || Math.abs(value - bought) > 1 + Math.abs(count) / 2000
}

/**
 * The parts of what comes in with their own worth: those of a purchase cost their share of its lines, and goods that were
 * sold what they have left with. Whatever else comes in has none.
 */
function comingFor(db: Database, company: string, kind: string | undefined, parts: Parts): MovedPart[] {
  return parts.map(({ line, base }) => ({
    base,
    own:
      kind === 'purchase'
        ? shareOf(line, line.moved, base)
        : line.of
          ? shareOfLeft(leftWith(db, company, line.of), base)
          : undefined,
  }))
}

/**
 * Books a stock order: its movements, serial numbers, batches and cost, and brings its source document up to date. The
 * only way, beside `unbook`, in which stock ever changes.
 */
export function book(mover: Mover, order: StockOrder): string {
  const { db, company, account, member, now } = mover
  const { type, warehouse, source, data = {}, date = now } = order
  const lines = order.lines.filter(({ goods, base, cost }) => goods && (base || cost !== undefined))
  if (!lines.length) refuse('没有需要出入库的商品')
  const warehouseName = checkWarehouse(mover, warehouse, order)
  const moving = lines.filter(({ base }) => base)
  const laid = source && isTradeKind(source.kind) ? partsOf(db, company, source, type, moving) : undefined
  const id = order.id || newId()
  const no = nextNumber(db, company, PREFIX(type), now)
  let total = 0
  const moves: { line: StockLine; base: number; value: number }[] = []
  const rows: (string | number)[][] = []
  const writeParts = () =>
    db.run(
      `insert into moved_part (company, orders, line, place, base, value, agreed)
       select :company, :id, value ->> 0, value ->> 1, value ->> 2, value ->> 3, value ->> 4 from json_each(:rows)`,
      { company, id, rows: JSON.stringify(rows.splice(0)) },
    )
  for (const [place, line] of lines.entries()) {
    const base = type < 0 ? -line.base : line.base
    const stock = findStock(db, company, warehouse, line)
    if (stock.quantity + base < 0) {
      // Another line of the order may have taken some.
      const taken = moves
        .filter((move) => move.line.goods === line.goods && move.line.combination === line.combination)
        .reduce((all, move) => all + move.base, 0)
      refuse(`${nameOf(line)}库存不足，“${warehouseName}”仅剩${amountText(line, stock.quantity - taken)}`)
    }
    const { goods, combination, price, worth, cost = null } = line
    const parts = laid?.get(line) ?? []
    const coming = base > 0 ? comingFor(db, company, source?.kind, parts) : parts
    const known = ownOf(coming)
    const typed = worth ?? (price === undefined ? undefined : Math.max(0, part(price, Math.abs(base), line.scale)))
    const agreed = source?.kind === 'purchase' && known !== undefined && isAgreed(line, known)
    const own = agreed ? typed : (known ?? typed)
    const input = { base, cost, own }
    const others = () => averageCosts(db, company, [line]).get(costKey(goods, combination))!
    const value = valueOf(input, stock, others)
    const after = moved(stock, input, value)
    checkWorth(after, stock.value)
    keepStock(db, { company, warehouse, goods, combination }, after, now)
    if (base > 0) showGoods(db, company, goods)
    // Goods of a purchase or a transfer cost what that says: a price kept here as well would outlive its correction.
    const isOpen = base > 0 && cost === null && source?.kind !== 'purchase' && source?.kind !== 'transfer'
    db.run(
      `insert into stock_move (company, orders, place, warehouse, goods, combination, unit, count, scale, base, value,
         paid, listed, cost, time, day)
       values (:company, :id, :place, :warehouse, :goods, :combination, :unit, :count, :scale, :base, :value,
         :paid, :listed, :cost, :now, :day)`,
      {
        company,
        id,
        place,
        warehouse,
        goods,
        combination,
        unit: line.unit,
        count: line.count,
        scale: line.scale,
        base,
        value,
        paid: isOpen && !parts.length ? (typed ?? null) : null,
        listed: isOpen && typed === undefined ? boughtValue(db, company, goods, combination, base) : null,
        cost,
        now,
        day: dayOf(date),
      },
    )
    const unpicked = !!order.unpicked && !line.serials
    const where = { db, company, now, orders: id, place, warehouse, warehouseName, type, unpicked }
    if (base && isSerial(line.trace)) pickSerials(where, line, base)
    else if (base && line.trace === 2) pickBatches(where, line, base)
    const shares = sharesOf(agreed ? parts : coming, Math.sign(type) * value)
    for (const [turn, { line: own, base: some }] of parts.entries()) {
      own.moved += some
      rows.push([own.id, place, some, shares[turn]!, agreed ? 1 : 0])
      // The next row may bring back more of what the same line had left with.
      if (own.of) writeParts()
    }
    total += value
    moves.push({ line, base, value })
  }
  db.run(
    `insert into stock_order (company, id, no, stk_type, warehouse, maker, member, create_time, orders_date, day,
       source_kind, source, total, way, find, data)
     values (:company, :id, :no, :type, :warehouse, :account, :member, :now, :date, :day,
       :kind, :source, :total, :way, :find, :data)`,
    {
      company,
      id,
      no,
      type,
      warehouse,
      account,
      member: member.id,
      now,
      date,
      day: dayOf(date),
      kind: source?.kind ?? '',
      source: source?.id ?? '',
      total: type ? Math.abs(total) : total,
      // An adjustment counts as stocked in or out by its sign.
      way: Math.sign(type || total) || 1,
      find: [no, order.find ?? '', ...new Set(lines.map(({ name }) => name))].join('\n').toLowerCase(),
      data: JSON.stringify({
        create_uname: member.name,
        ...(source && { rel_orders_no: source.no }),
        ...data,
        orders_goods: lines.map(({ show = {} }) => show),
      }),
    },
  )
  if (rows.length) writeParts()
  if (source) refreshProgress(db, company, source.id)
  return id
}

interface Move extends CountedLine {
  place: number
  closed: number
}

/** Profit that somebody has looked at may be another by now. */
const REVALUED = '已重算成本和利润'

/** Kinds of documents whose stock orders cannot be taken back. */
const BOUND: Record<string, string> = {
  transfer: '调拨单生成，不能单独作废，如有误请反向调拨',
  invetak: '盘点单生成，不能单独作废，如有误请重新盘点',
}

/** What a supplier gave away with a receipt, or for a purchase without anything that was paid for, the latest first. */
export const giftsWith = (db: Database, company: string, id: string): string[] =>
  db
    .all<{ id: string }>(
      `select id from stock_order where company = :company and source = '' and state = 1
         and data ->> '$.given_with' = :id order by create_time desc, id desc`,
      { company, id },
    )
    .map((order) => order.id)

/**
 * Takes a stock order back as if it had never been, with what was given away with it: all that moved later is worth what it
 * would be without it. Refused when the goods have moved on, and nothing else can have left in their place.
 */
export function unbook(mover: Mover, id: string): void {
  const { db, company, now } = mover
  const order = db.one<{ no: string; state: number; warehouse: string; source_kind: string; source: string }>(
    'select no, state, warehouse, source_kind, source from stock_order where company = :company and id = :id',
    { company, id },
  )
  if (!order) refuse('没有找到该出入库单')
  if (order.state < 0) refuse(`单据${order.no}已作废`)
  if (BOUND[order.source_kind]) refuse(`该单据由${BOUND[order.source_kind]}`)
  const name = checkWarehouse(mover, order.warehouse)
  if (order.source_kind === 'purchase') for (const gift of giftsWith(db, company, id)) unbook(mover, gift)
  const moves = db.all<Move>(
    `select place, move.goods, combination, unit, count, scale, base, closed, goods.name, 0 trace
     from stock_move move join goods on goods.company = move.company and goods.id = move.goods
     where move.company = :company and orders = :id order by place desc`,
    { company, id },
  )
  const refuseGone = (move: Move): never =>
    refuseMoved(`${nameOf(move)}已从“${name}”出库`, movedSince(db, company, { orders: id, place: move.place }))
  for (const move of moves) {
    if (move.closed) refuse(`${nameOf(move)}的基本单位或序列号、批次管理已修改，不能撤销此前的单据`)
    unpick({ db, company, now, orders: id, place: move.place, warehouse: order.warehouse }, nameOf(move))
    if (move.base < 0) showGoods(db, company, move.goods)
  }
  db.run('update stock_move set voided = 1 where company = :company and orders = :id', { company, id })
  db.run(
    `insert into stock_move (company, orders, place, warehouse, goods, combination, unit, count, scale, base, value,
       reversal, voided, time, day)
     select company, orders, place, warehouse, goods, combination, unit, -count, scale, -base, -value, 1, 1, :now, :day
     from stock_move where company = :company and orders = :id order by place desc`,
    { company, id, now, day: dayOf(now) },
  )
  db.run('update stock_order set state = -1 where company = :company and id = :id', { company, id })
  db.run('delete from moved_part where company = :company and orders = :id', { company, id })
  // What else came of a purchase takes over its share of the line before that is worked out.
  if (order.source) refreshProgress(db, company, order.source)
  const goods = groupBy(moves, (move) => costKey(move.goods, move.combination))
  for (const own of goods.values()) {
    const most = own.reduce((one, other) => (other.base > one.base ? other : one))
    if (revalue(mover, most, () => refuseGone(most))) mover.tell?.(REVALUED)
  }
}

/** What has come in for a purchase has cost what that says by now, from the start on and wherever it is. */
export function repriceReceipts(mover: Mover, id: string): void {
  const { db, company } = mover
  const changed = db.all<{ goods: string; combination: string }>(
    `select distinct goods, combination from (
       select move.goods, move.combination
       from trade_line line cross join moved_part part on part.company = line.company and part.line = line.id
         cross join stock_move move on move.company = part.company and move.orders = part.orders and move.place = part.place
       where line.company = :company and line.orders = :id and move.base > 0
       group by move.id having sum(part.value) <> move.value)`,
    { company, id },
  )
  const isSold = changed.map((goods) => revalue(mover, goods)).some(Boolean)
  if (isSold) mover.tell?.(REVALUED)
}

/** Takes the empty record of a combination that the goods no longer has off the lists. */
export function forgetStock(
  { db, company }: Mover,
  place: { warehouse: string; goods: string; combination: string },
): void {
  db.run(
    `delete from stock where company = :company and warehouse = :warehouse and goods = :goods
       and combination = :combination and quantity = 0`,
    { company, ...place },
  )
}

/** Goods without stock are counted or traced in another way from now on: what moved before can't come back as it was. */
export function closeMoves(db: Database, company: string, goods: string): void {
  db.run('update stock_move set closed = 1 where company = :company and goods = :goods', { company, goods })
}

/**
 * Documents can't move any more what they counted in another base unit. One of the new units holds `scale` of the old
 * ones, and costs as much as these.
 */
export function closeLines(db: Database, company: string, goods: string, scale: number): void {
  db.run(`update trade_line set closed = 1 where company = :company and goods = :goods and goods <> ''`, {
    company,
    goods,
  })
  db.run(
    `update stock_move set factor = coalesce(factor, 1) * :scale where id in (select max(id) from stock_move
       where company = :company and goods = :goods and voided = 0 group by combination)`,
    { company, goods, scale },
  )
  db.run(
    `update stock set last_cost = cast(round(last_cost * :scale) as integer)
     where company = :company and goods = :goods`,
    { company, goods, scale },
  )
}

/** Whether any of a goods lies anywhere: it can then be neither deleted nor counted in another way. */
export const holdsStock = (db: Database, company: string, goods: string): boolean =>
  !!db.one('select 1 from stock where company = :company and goods = :goods and quantity > 0', { company, goods })
