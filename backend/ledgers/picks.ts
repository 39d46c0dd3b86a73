import { newId, type Database } from '../database/index.ts'
import { dayOf, toCount } from '../exact.ts'
import { refuse } from '../refuse.ts'
import type { CountedLine } from './lines.ts'
import { movedSince, refuseMoved } from './since.ts'

/** What was picked or entered for a line of traced goods. */
export interface Picks {
  serials?: { sn: string; remark?: string }[]
  batches?: {
    /** The id of a batch that is there already. */
    id?: string
    no: string
    /** Days as numbers, 0 for none. */
    prodDay?: number
    expireDay?: number
    period?: number
    /** In base units. */
    base: number
  }[]
}

interface Where {
  db: Database
  company: string
  now: number
  orders: string
  place: number
  warehouse: string
}
interface Moving extends Where {
  warehouseName: string
  type: number
  unpicked: boolean
}

const keep = (
  { db, company, orders, place }: Where,
  pick: { batch?: string; sn?: string; base: number; before?: string },
) =>
  db.run(
    `insert into pick (company, orders, place, batch, sn, base, before)
     values (:company, :orders, :place, :batch, :sn, :base, :before)
     on conflict do update set base = base + :base`, // the same batch can be entered twice
    { company, orders, place, batch: '', sn: '', before: '', ...pick },
  )

interface Serial {
  state: number
  warehouse: string
  combination: string
  remark?: string
}

/** Which pieces have moved nobody can tell but who picks them. */
export const refuseSerial = ({ name }: CountedLine): never =>
  refuse(`“${name}”按序列号管理，请在入库单、出库单中选择序列号后办理`)

/** As many numbers as base units; each is once in stock, and leaves from where it lies. */
export function pickSerials(where: Moving, line: CountedLine & Picks, base: number): void {
  const { db, company, now, warehouse, warehouseName, type } = where
  const { goods, combination, name } = line
  if (where.unpicked) refuseSerial(line)
  const serials = (line.serials ?? []).map(({ sn, remark = '' }) => ({ typed: sn.trim(), remark: remark.trim() }))
  const numbers = serials.map(({ typed }) => typed).filter(Boolean)
  if (numbers.length * 1000 !== Math.abs(base)) {
    refuse(`“${name}”需要${toCount(Math.abs(base))}个序列号，已选${numbers.length}个`)
  }
  if (new Set(numbers.map((sn) => sn.toLowerCase())).size < numbers.length) refuse(`“${name}”的序列号重复`)
  for (const { typed, remark } of serials) {
    if (!typed) continue
    const known = db.one<Serial & { sn: string }>(
      `select sn, state, warehouse, combination, coalesce(data ->> '$.remark', '') remark from serial
       where company = :company and goods = :goods and sn = :typed collate nocase order by sn = :typed desc limit 1`,
      { company, goods, typed },
    )
    const sn = known?.sn ?? typed
    const isTwice = db.one(
      `select 1 from pick where company = :company and orders = :orders and sn = :sn and place in
         (select place from stock_move where company = :company and orders = :orders and goods = :goods)`,
      { company, orders: where.orders, goods, sn },
    )
    if (isTwice) refuse(`“${name}”的序列号${sn}重复`)
    if (base > 0 && known?.state === 1) refuse(`“${name}”的序列号${sn}已在库中`)
    if (base < 0 && (known?.state !== 1 || known.warehouse !== warehouse || known.combination !== combination)) {
      refuse(`“${name}”的序列号${sn}不在“${warehouseName}”`)
    }
    db.run(
      `insert into serial (company, goods, sn, combination, warehouse, state, create_time, update_time, data)
       values (:company, :goods, :sn, :combination, :warehouse, :state, :now, :now, json_object('remark', :remark))
       on conflict do update set combination = :combination, warehouse = :warehouse, state = :state, update_time = :now,
         data = iif(:remark = '', data, json_set(data, '$.remark', :remark))`,
      { company, goods, sn, combination, warehouse, state: base > 0 ? 1 : type === -5 ? 3 : 2, now, remark },
    )
    keep(where, { sn, base: Math.sign(base) * 1000, before: known ? JSON.stringify(known) : '' })
  }
}

interface Batch {
  id: string
  no: string
  prod_day: number
  expire_day: number
  period: number
  quantity: number
}

/** Adds to a batch or takes from it; the check on its table is the last guard. */
function moveBatch(where: Where, id: string, base: number): void {
  const { db, company } = where
  db.run('update batch set quantity = quantity + :base where company = :company and id = :id', { company, id, base })
  keep(where, { batch: id, base })
}

/** The batch with this number and expiry day here, made when there is none. A number without a day is that of the known one. */
function batchFor(
  { db, company, now, warehouse }: Where,
  { goods, combination }: CountedLine,
  batch: Omit<Batch, 'id' | 'quantity'>,
): string {
  const values = { company, warehouse, goods, combination, no: batch.no, expire: batch.expire_day }
  const known = db.one<{ id: string }>(
    `select id from batch where company = :company and warehouse = :warehouse and goods = :goods
       and combination = :combination and no = :no and :expire in (0, expire_day)
     order by expire_day = :expire desc, create_time desc limit 1`,
    values,
  )
  if (known) return known.id
  const id = newId()
  db.run(
    `insert into batch (company, id, warehouse, goods, combination, no, prod_day, expire_day, period, create_time)
     values (:company, :id, :warehouse, :goods, :combination, :no, :prod, :expire, :period, :now)`,
    { ...values, id, prod: batch.prod_day, period: batch.period, now },
  )
  return id
}

/** Corrections, and what a stock-taking finds or misses. */
const COUNTS = [0, 1, -5]

/**
 * Whoever counts anew, before anything has come in since the last count, has mistyped that: what it did to the batches is
 * undone first, or their days would be lost. Answers what is left to move.
 */
function undoCount(where: Moving, { goods, combination }: CountedLine, base: number): number {
  const { db, company, warehouse } = where
  const last = db.one<{ orders: string }>(
    `select iif(stk_type = 0 or source_kind = 'invetak', orders, '') orders from stock_move move join stock_order booked on booked.company = move.company and booked.id = orders
     where move.company = :company and goods = :goods and combination = :combination and move.warehouse = :warehouse
       and reversal = 0 and booked.state = 1 and (base > 0 or (base < 0 and (stk_type = 0 or source_kind = 'invetak')))
     order by move.id desc limit 1`,
    { company, goods, combination, warehouse },
  )
  const picks = db.all<{ id: string; quantity: number; base: number }>(
    `select batch.id, batch.quantity, pick.base from pick join batch on batch.company = pick.company and batch.id = pick.batch
     where pick.company = :company and pick.orders = :orders and goods = :goods and combination = :combination
       and sign(pick.base) = -sign(:base)`,
    { company, orders: last?.orders ?? '', goods, combination, base },
  )
  let left = base
  for (const pick of picks) {
    const most = Math.min(Math.abs(left), Math.abs(pick.base))
    const share = left < 0 ? -Math.min(most, pick.quantity) : most
    if (share) moveBatch(where, pick.id, share)
    left -= share
  }
  return left
}

export function pickBatches(where: Moving, line: CountedLine & Picks, all: number): void {
  const { db, company, warehouse, warehouseName } = where
  const { goods, combination, name } = line
  const here = { company, warehouse, goods, combination }
  const base = where.unpicked && COUNTS.includes(where.type) ? undoCount(where, line, all) : all
  if (!base) return
  if (where.unpicked && !line.batches) {
    // An expired batch can be the last that was brought here, and what lies in it is not offered for sale.
    const newest = `expire_day between 1 and ${dayOf(where.now) - 1}, create_time desc, id desc`
    const batches = db.all<Batch>(
      `select id, quantity from batch where company = :company and warehouse = :warehouse and goods = :goods
         and combination = :combination and (quantity > 0 or (:base > 0 and exists (
           select 1 from pick join stock_order booked on booked.company = pick.company and booked.id = pick.orders
           where pick.company = :company and pick.batch = batch.id and booked.state = 1)))
       order by ${base < 0 ? 'expire_day = 0, expire_day, create_time, id' : newest}`,
      { ...here, base },
    )
    if (base > 0) {
      const [newest] = batches
      const none = { no: '默认批次', prod_day: 0, expire_day: 0, period: 0 }
      return moveBatch(where, newest?.id ?? batchFor(where, line, none), base)
    }
    let left = -base
    for (const { id, quantity } of batches) {
      const taken = Math.min(left, quantity)
      if (taken) moveBatch(where, id, -taken)
      left -= taken
    }
    if (left) refuse(`“${name}”在“${warehouseName}”的批次数量不足`)
    return
  }
  const picks = line.batches ?? []
  if (picks.reduce((all, one) => all + one.base, 0) !== Math.abs(base)) {
    refuse(`“${name}”的批次数量与${base > 0 ? '入库' : '出库'}数量不一致`)
  }
  for (const { id, no, prodDay = 0, expireDay = 0, period = 0, base: amount } of picks) {
    if (amount <= 0) refuse(`“${name}”的批次数量需大于零`)
    if (base > 0) {
      if (!no.trim()) refuse(`请填写“${name}”的批次号`)
      const batch = { no: no.trim(), prod_day: prodDay, expire_day: expireDay, period }
      moveBatch(where, batchFor(where, line, batch), amount)
      continue
    }
    const batch = db.one<Batch>(
      `select id, no, quantity from batch where company = :company and warehouse = :warehouse and goods = :goods
         and combination = :combination and id = :id`,
      { ...here, id: id ?? '' },
    )
    if (!batch) refuse(`“${name}”的批次${no}不在“${warehouseName}”`)
    if (batch.quantity < amount) refuse(`“${name}”的批次${batch.no}仅剩${toCount(batch.quantity)}`)
    moveBatch(where, batch.id, -amount)
  }
}

/** A piece can have come back and left again since: where it lies now doesn't tell which order moved it last. */
const hasMovedOn = ({ db, company, orders, place }: Where, goods: string, sn: string): boolean =>
  !!db.one(
    `select 1 from pick cross join stock_move move
       on move.company = pick.company and move.orders = pick.orders and move.place = pick.place
     cross join stock_order booked on booked.company = pick.company and booked.id = pick.orders
     where pick.company = :company and pick.sn = :sn and pick.orders <> :orders and move.goods = :goods
       and move.reversal = 0 and booked.state = 1 and move.id >
         (select id from stock_move where company = :company and orders = :orders and place = :place and reversal = 0)`,
    { company, orders, place, goods, sn },
  )

/** Puts batches and serial numbers back as they were before a line moved them. */
export function unpick(where: Where, name: string): void {
  const { db, company, orders, place, now } = where
  const picks = db.all<{
    batch: string
    sn: string
    base: number
    before: string
    goods: string
    combination: string
  }>(
    `select batch, sn, pick.base, before, move.goods, move.combination from pick
     join stock_move move on move.company = pick.company and move.orders = pick.orders and move.place = pick.place
     where pick.company = :company and pick.orders = :orders and pick.place = :place and reversal = 0`,
    { company, orders, place },
  )
  for (const { batch, sn, base, before, goods, combination } of picks) {
    if (batch) {
      const enough = db.run(
        `update batch set quantity = quantity - :base where company = :company and id = :batch and quantity >= :base`,
        { company, batch, base },
      )
      if (!enough) refuseMoved(`${name}的批次已有变动`, movedSince(db, company, where, { batch }))
      continue
    }
    if (hasMovedOn(where, goods, sn)) {
      refuseMoved(`${name}的序列号${sn}已有变动`, movedSince(db, company, where, { sn }))
    }
    if (!before) {
      db.run('delete from serial where company = :company and goods = :goods and sn = :sn', { company, goods, sn })
      continue
    }
    const old: Serial = JSON.parse(before)
    db.run(
      `update serial set state = :state, warehouse = :warehouse, combination = :combination, update_time = :now,
         data = iif(:remark is null, data, json_set(data, '$.remark', :remark))
       where company = :company and goods = :goods and sn = :sn`,
      // What left comes back as its spec is called by now.
      {
        ...{ ...old, company, goods, sn, now },
        combination: base < 0 ? combination : old.combination,
        remark: old.remark ?? null,
      },
    )
  }
}

/** What a stock order has taken from batches, to bring it elsewhere with the same numbers and dates. */
export const batchesOf = (
  db: Database,
  company: string,
  orders: string,
  place: number,
): NonNullable<Picks['batches']> =>
  db
    .all<Batch & { base: number }>(
      `select no, prod_day, expire_day, period, -pick.base base from pick
       join batch on batch.company = pick.company and batch.id = pick.batch
       where pick.company = :company and pick.orders = :orders and pick.place = :place`,
      { company, orders, place },
    )
    .map(({ no, prod_day, expire_day, period, base }) => ({
      no,
      prodDay: prod_day,
      expireDay: expire_day,
      period,
      base,
    }))

/** The stock orders by which goods have gone to a customer and come back from him. */
const WITH_CUSTOMER = `trade cross join stock_order booked
    on booked.company = trade.company and booked.source = trade.id and booked.state = 1
  cross join pick on pick.company = booked.company and pick.orders = booked.id`

/** The batches that a customer has and did not bring back yet, the first to expire before the others. */
export const batchesWithCustomer = (db: Database, company: string, party: string, goods: readonly string[]) =>
  db.all<Omit<Batch, 'id'> & { goods: string; combination: string }>(
    `select goods, combination, batch.no, prod_day, expire_day, period, -sum(pick.base) quantity
     from ${WITH_CUSTOMER} cross join batch on batch.company = pick.company and batch.id = pick.batch
     where trade.company = :company and trade.party = :party and trade.kind in ('sales', 'sales-refund')
       and goods in (select value from json_each(:goods))
     group by goods, combination, batch.no, expire_day having sum(pick.base) < 0
     order by expire_day = 0, expire_day, batch.no`,
    { company, party, goods: JSON.stringify(goods) },
  )

/** The numbered pieces that a customer has: those that left last with an order of his. */
export const serialsWithCustomer = (db: Database, company: string, party: string, goods: readonly string[]) =>
  db.all<{ goods: string; combination: string; sn: string }>(
    `select serial.goods, serial.combination, serial.sn from serial
     where serial.company = :company and serial.goods in (select value from json_each(:goods)) and serial.state = 2
       and serial.sn in (
         select pick.sn from ${WITH_CUSTOMER}
           join stock_move move on move.company = pick.company and move.orders = pick.orders and move.place = pick.place
             and move.reversal = 0 and move.goods = serial.goods
         where trade.company = :company and trade.party = :party and trade.kind in ('sales', 'sales-refund')
           and pick.sn <> ''
         group by pick.sn having sum(pick.base) < 0)
     order by serial.goods, serial.sn`,
    { company, party, goods: JSON.stringify(goods) },
  )
