import { mayUseWarehouse } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { newId, type Database } from '../database/index.ts'
import { dayOf, part, toCount, toTenths } from '../exact.ts'
import { MOST_MONEY } from '../input.ts'
import { nextNumber } from './numbers.ts'
import { refuse } from '../refuse.ts'
import { averageCosts, costKey, type Cost } from './costs.ts'
import type { CountedLine } from './lines.ts'
import { pickBatches, pickSerials, unpick, type Picks } from './picks.ts'
import { isSame, layAll, type IdLine, type Part } from './parts.ts'
import { refreshProgress, shareOf } from './progress.ts'
import { isSerial, isTradeKind, trades } from '../shared.ts'
import { movedSince, refuseMoved } from './since.ts'
import { worthWithout } from './worth.ts'

/** One line that moves: what it counts, at what price it comes in, and what was picked for it. */
export interface StockLine extends CountedLine, Picks {
  /** The line of its document that it moves; without one the document finds it. */
  line?: string
  /** Whether it was added for nothing, or at a price; of neither the books know. */
  isFree?: boolean
  /** For one unit, in tenths of a cent; without one goods come in at what they left with or cost now. */
  price?: number
  /** What the whole line is worth, where that is known exactly. */
  worth?: number
  /** What a base unit of all that lies there costs from now on, in ten-thousandths of a cent. */
  cost?: number
  /** By how much what came in with a receipt is worth more than was booked: moves no goods. */
  dearer?: number
  /** What the record shows of the line beyond its count: picture, remark. */
  show?: Record<string, unknown>
}

export interface StockOrder {
  /** That its form has given it. */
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

interface Stock {
  quantity: number
  value: number
  last_cost: number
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
  ) ?? { quantity: 0, value: 0, last_cost: 0 }

export const nameOf = ({ name, combination }: CountedLine): string => `“${name}${combination && `(${combination})`}”`

/** 27 bottles are 2箱3瓶: nobody sees three bottles in a quarter of a crate. */
export function amountText({ unit, scale, piece }: CountedLine, base: number): string {
  const rest = piece && scale > 1000 ? base % scale : 0
  const boxes = toCount(part(base - rest, 1000, scale))
  return [(boxes || !rest) && `${boxes}${unit}`, rest && `${toCount(rest)}${piece}`].filter(Boolean).join('')
}

/** Changes one stock record, and keeps what a piece cost when the last one leaves. */
function change(
  { db, company, now }: Mover,
  warehouse: string,
  { goods, combination }: CountedLine,
  stock: Stock,
  base: number,
  value: number,
  costBefore = stock.quantity ? part(stock.value, 1_000_000, stock.quantity) : stock.last_cost,
): void {
  const quantity = stock.quantity + base
  const worth = quantity ? stock.value + value : 0
  const cost = quantity ? part(worth, 1_000_000, quantity) : costBefore
  // Each factor may be in order and their product beyond what the ledger keeps exactly. What takes away always may.
  if (value >= 0 && (worth > toTenths(MOST_MONEY) || !Number.isSafeInteger(cost))) refuse('金额过大')
  db.run(
    `insert into stock (company, warehouse, goods, combination, quantity, value, last_cost, update_time)
     values (:company, :warehouse, :goods, :combination, :quantity, :worth, :cost, :now)
     on conflict do update set quantity = :quantity, value = :worth, last_cost = :cost, update_time = :now`,
    {
      company,
      warehouse,
      goods,
      combination,
      quantity,
      worth,
      cost,
      now,
    },
  )
  // Deleted goods come back with their stock: no list would show it, and nobody could sell or clear it.
  if (base > 0) {
    db.run('update goods set deleted = 0 where company = :company and id = :goods and deleted = 1', { company, goods })
  }
}

/** What goods that nobody prices are worth: as the others there, else as the last one was, else as they are bought. */
function usualValue({ db, company }: Mover, { quantity, value, last_cost }: Stock, line: CountedLine): number {
  if (quantity) return part(value, line.base, quantity)
  if (last_cost) return part(last_cost, line.base, 1_000_000)
  const cost = averageCosts(db, company, [line]).get(costKey(line.goods, line.combination))!
  return part(cost.value, line.base, cost.base)
}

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
    // Other rows want the same ones.
    const all = Math.abs(line.base) > rest ? '' : '合计'
    // The same goods may stand there twice.
    const which = named[0]?.total === 0 ? '（赠品）' : ''
    refuse(`${nameOf(line)}${which}${all}超出单据${no}的数量，仅剩${amountText(line, rest)}`)
  }
  return new Map([...laid].map(([line, { parts }]) => [line, parts]))
}

/** What the goods cost that come in for lines of a purchase. */
const boughtFor = (parts: Parts): number =>
  parts.reduce((all, { line, base }) => all + Math.abs(shareOf(line, line.moved, base)), 0)

/** Whether somebody has typed another price than that of the lines, give or take the rounding of one unit. */
function isAgreed({ price, worth, scale, base, count }: StockLine, bought: number): boolean {
  if (price === undefined) return false
  const value = worth ?? part(price, Math.abs(base), scale)
  return !value !== !bought || Math.abs(value - bought) > 1 + Math.abs(count) / 2000
}

/** What goods cost when they left, for those of them that come back now; nothing where that isn't known. */
function leftWith(db: Database, company: string, parts: Parts): number | undefined {
  let [all, isKnown] = [0, parts.length > 0]
  for (const { line, base } of parts) {
    const left = db.one<Cost>(
      `select coalesce(sum(iif(line.id = :of, part.base, -part.base)), 0) base,
         coalesce(sum(iif(line.id = :of, part.value, -part.value)), 0) value
       from (select id from trade_line where company = :company and id = :of union all
         select line.id from trade_line own cross join trade document on document.company = own.company and document.id = own.orders
           cross join trade back on back.company = own.company and back.source = document.id
           cross join trade_line line on line.company = own.company and line.orders = back.id and line.source_line = own.id
         where own.company = :company and own.id = :of) line
       cross join moved_part part on part.company = :company and part.line = line.id`,
      { company, of: line.of },
    )!
    isKnown &&= left.base >= base
    // More has left than comes back: the last piece brings the rest.
    if (isKnown) all += part(left.value, base, left.base)
  }
  return isKnown ? all : undefined
}

/**
 * Books a stock order: its movements, serial numbers, batches and cost, and brings its source document up to date. The
 * only way, beside `unbook`, in which stock ever changes.
 */
export function book(mover: Mover, order: StockOrder): string {
  const { db, company, account, member, now } = mover
  const { type, warehouse, source, data = {}, date = now } = order
  const lines = order.lines.filter(({ goods, base, cost, dearer }) => goods && (base || (dearer ?? cost) !== undefined))
  if (!lines.length) refuse('没有需要出入库的商品')
  const warehouseName = checkWarehouse(mover, warehouse, order)
  const moving = lines.filter(({ base }) => base)
  const laid = source && isTradeKind(source.kind) ? partsOf(db, company, source, type, moving) : undefined
  const id = order.id || newId()
  const no = nextNumber(db, company, PREFIX(type), now)
  let total = 0
  const moves: { line: StockLine; base: number; value: number }[] = []
  const moved: (string | number)[][] = []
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
    const inward = { ...line, base: Math.abs(base) }
    const parts = laid?.get(line) ?? []
    const bought = source?.kind === 'purchase' && base > 0 ? boughtFor(parts) : undefined
    const agreed = bought !== undefined && isAgreed(line, bought)
    const own =
      line.dearer ??
      (agreed ? undefined : bought) ??
      line.worth ??
      (line.price !== undefined
        ? Math.max(0, part(line.price, inward.base, line.scale))
        : base > 0 && source?.kind === 'sales-refund'
          ? leftWith(db, company, parts)
          : undefined)
    const value =
      line.cost !== undefined
        ? part(line.cost, stock.quantity + base, 1_000_000) - stock.value
        : base < 0
          ? -part(stock.value, -base, stock.quantity)
          : (own ?? usualValue(mover, stock, inward))
    // Where nothing lies the new cost is only kept for what comes next.
    change(mover, warehouse, line, { ...stock, last_cost: line.cost ?? stock.last_cost }, base, value)
    db.run(
      `insert into stock_move (company, orders, place, warehouse, goods, combination, unit, count, scale, base, value,
         cost, usual, time, day)
       values (:company, :id, :place, :warehouse, :goods, :combination, :unit, :count, :scale, :base, :value,
         :cost, :usual, :now, :day)`,
      {
        company,
        id,
        place,
        warehouse,
        goods: line.goods,
        combination: line.combination,
        unit: line.unit,
        count: line.count,
        scale: line.scale,
        base,
        value,
        cost: line.cost ?? null,
        usual: own === undefined,
        now,
        day: dayOf(date),
      },
    )
    const unpicked = !!order.unpicked && !line.serials
    const where = { db, company, now, orders: id, place, warehouse, warehouseName, type, unpicked }
    if (base && isSerial(line.trace)) pickSerials(where, line, base)
    else if (base && line.trace === 2) pickBatches(where, line, base)
    let share = 0
    for (const { line: of, base: some } of parts) {
      const worth = part(value, share + some, line.base) - part(value, share, line.base)
      moved.push([of.id, place, some, Math.sign(type) * worth, Number(agreed)])
      share += some
    }
    total += value
    moves.push({ line, base, value })
  }
  db.run(
    `insert into stock_order (company, id, no, stk_type, warehouse, maker, member, create_time, orders_date, day,
       source_kind, source, total, find, data)
     values (:company, :id, :no, :type, :warehouse, :account, :member, :now, :date, :day,
       :kind, :source, :total, :find, :data)`,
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
      // An adjustment counts as stocked in or out by its sign.
      total: type ? Math.abs(total) : total,
      find: [no, order.find ?? '', ...new Set(lines.map(({ name }) => name))].join('\n').toLowerCase(),
      data: JSON.stringify({
        create_uname: member.name,
        ...(source && { rel_orders_no: source.no }),
        ...data,
        orders_goods: lines.map(({ show = {} }) => show),
      }),
    },
  )
  if (moved.length) {
    db.run(
      `insert into moved_part (company, orders, line, place, base, value, agreed)
       select :company, :id, value ->> 0, value ->> 1, value ->> 2, value ->> 3, value ->> 4 from json_each(:moved)`,
      { company, id, moved: JSON.stringify(moved) },
    )
  }
  if (source) refreshProgress(db, company, source.id)
  return id
}

interface Move extends CountedLine {
  place: number
  value: number
  closed: number
}

/** Kinds of documents whose stock orders cannot be taken back. */
const BOUND: Record<string, string> = {
  transfer: '调拨单生成，不能单独作废，如有误请反向调拨',
  invetak: '盘点单生成，不能单独作废，如有误请重新盘点',
}

/** What corrected the price of a receipt goes with it. */
const correctionsOf = (db: Database, company: string, source: string, receipt: string): string[] =>
  db
    .all<{ id: string }>(
      `select id from stock_order where company = :company and source = :source and source <> '' and state = 1
         and data ->> '$.corrects' = :receipt order by create_time desc, id desc`,
      { company, source, receipt },
    )
    .map(({ id }) => id)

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
 * Takes a stock order back with the quantities and values that it has moved, what was given away with it, and what
 * corrected its prices, which goes only with it. Refused when the goods have moved on.
 */
export function unbook(mover: Mover, id: string, receipt = ''): void {
  const { db, company, now } = mover
  const order = db.one<{
    no: string
    state: number
    warehouse: string
    source_kind: string
    source: string
    corrects: string | null
  }>(
    `select no, state, warehouse, source_kind, source, data ->> '$.corrects' corrects from stock_order
     where company = :company and id = :id`,
    { company, id },
  )
  if (!order) refuse('没有找到该出入库单')
  if (order.state < 0) refuse(`单据${order.no}已作废`)
  if (BOUND[order.source_kind]) refuse(`该单据由${BOUND[order.source_kind]}`)
  if (order.corrects && order.corrects !== receipt) refuse('进价更正随其入库单一起撤销，请撤销原入库单')
  const name = checkWarehouse(mover, order.warehouse)
  if (order.source_kind === 'purchase') for (const gift of giftsWith(db, company, id)) unbook(mover, gift)
  for (const correction of correctionsOf(db, company, order.source, id)) unbook(mover, correction, id)
  const moves = db.all<Move>(
    `select place, move.goods, combination, unit, count, scale, base, value, closed, goods.name, 0 trace
     from stock_move move join goods on goods.company = move.company and goods.id = move.goods
     where move.company = :company and orders = :id order by place desc`,
    { company, id },
  )
  for (const move of moves) {
    if (move.closed) refuse(`${nameOf(move)}的基本单位或序列号、批次管理已修改，不能撤销此前的单据`)
    const stock = findStock(db, company, order.warehouse, move)
    if (stock.quantity < move.base) {
      const since = movedSince(db, company, { orders: id, place: move.place })
      refuseMoved(`${nameOf(move)}已从“${name}”出库`, since)
    }
    const without = worthWithout(
      db,
      company,
      { ...move, warehouse: order.warehouse },
      { orders: id, place: move.place },
    )
    const value = (stock.quantity === move.base ? 0 : without.value) - stock.value
    change(mover, order.warehouse, move, stock, -move.base, value, without.cost)
    const { place, goods, combination, unit, count, scale, base } = move
    db.run(
      `insert into stock_move
         (company, orders, place, warehouse, goods, combination, unit, count, scale, base, value, reversal, time, day)
       values (:company, :id, :place, :warehouse, :goods, :combination, :unit, :count, :scale, :base, :value, 1, :now, :day)`,
      {
        company,
        id,
        place,
        warehouse: order.warehouse,
        goods,
        combination,
        unit,
        count: -count,
        scale,
        base: -base,
        value,
        now,
        day: dayOf(now),
      },
    )
    unpick({ db, company, now, orders: id, place, warehouse: order.warehouse }, nameOf(move))
  }
  db.run('update stock_order set state = -1 where company = :company and id = :id', { company, id })
  db.run('delete from moved_part where company = :company and orders = :id', { company, id })
  if (order.source) refreshProgress(db, company, order.source)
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
 * Nor can documents move what they counted in another base unit. The new one holds so many of the old one, and costs as
 * much.
 */
export function closeLines(db: Database, company: string, goods: string, scale: number): void {
  db.run(`update trade_line set closed = 1 where company = :company and goods = :goods and goods <> ''`, {
    company,
    goods,
  })
  db.run(
    `update stock set last_cost = cast(round(last_cost * :scale) as integer)
     where company = :company and goods = :goods`,
    { company, goods, scale },
  )
}

/** Whether any of a goods lies anywhere: it can then be neither deleted nor counted in another way. */
export const holdsStock = (db: Database, company: string, goods: string): boolean =>
  !!db.one('select 1 from stock where company = :company and goods = :goods and quantity > 0', { company, goods })
