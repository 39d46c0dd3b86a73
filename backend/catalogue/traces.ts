import { z } from 'zod'
import { isSeen, mayUseWarehouse, seenWarehouses } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import type { Database } from '../database/index.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { dayOf, endOf, toCount } from '../exact.ts'
import { id, list, object, oneOf, paging, text } from '../input.ts'
import { isCombination } from '../ledgers/lines.ts'
import { page, type Page } from '../page.ts'
import { refuse } from '../refuse.ts'
import type { GoodsData } from '../shared.ts'

/** Batches and serial numbers as pages read them. Only the stock ledger changes them. */

const state = z.preprocess((value) => Number(value) || 0, z.number().int())
const where = { goodsId: id, warehouseId: id, goodsSkuId: text(200), goodsSpec: text(200), keyword: text(100) }
/** A serial number's own id holds the number. */
export const serialQuery = object({ ...paging, ...where, lastId: text(200), state })
export const batchQuery = object({
  ...paging,
  /** The popup that spreads a quantity over the batches needs all of them. */
  pageSize: paging.pageSize.unwrap().optional(),
  ...where,
  type: oneOf(['normal', 'expire']).optional().catch(undefined),
  state,
  sortField: list(text(30), 2).default([]),
  showGoods: z.boolean().default(false),
})
export const traceQuery = object(where)

/** What the goods no longer come in may still lie there, and be ordered. */
const isStocked = (db: Database, company: string, goods: string, combination: string): boolean =>
  !!db.one(
    `select 1 from stock where company = :company and goods = :goods and combination = :combination and quantity > 0`,
    { company, goods, combination },
  )

/** The combination that is meant: by its name, since many may share one price row, else by a row of its own. */
function combinationOf(
  { db, company }: Viewer,
  { goodsId, goodsSkuId, goodsSpec }: z.infer<typeof traceQuery>,
): string | undefined {
  if (!goodsId || !(goodsSkuId || goodsSpec)) return undefined
  if (goodsSpec && isStocked(db, company, goodsId, goodsSpec)) return goodsSpec
  const row = db.one<{ data: string }>('select data from goods where company = :company and id = :goodsId', {
    company,
    goodsId,
  })
  const { spec_list = [], sku_datas = [] }: Partial<GoodsData> = row ? JSON.parse(row.data) : {}
  if (!spec_list.length) return undefined
  if (isCombination({ spec_list }, goodsSpec)) return goodsSpec
  return sku_datas.find(({ sku_id }) => sku_id === goodsSkuId)?.name || undefined
}

/** What lies, or last lay, in the warehouses that are looked into. */
function narrow(viewer: Viewer, query: z.infer<typeof traceQuery>) {
  const seen = seenWarehouses(viewer.member, query.warehouseId)
  return {
    which: `trace.company = :company and (:goodsId = '' or trace.goods = :goodsId) and ${isSeen(seen, 'trace.warehouse')}
      and (:combination is null or trace.combination = :combination)`,
    values: {
      company: viewer.company,
      goodsId: query.goodsId,
      seen,
      combination: combinationOf(viewer, query) ?? null,
    },
  }
}

/** What lies in a warehouse is for those who look into it. */
function checkSeen({ member }: Viewer, warehouse: string, name: string): void {
  if (!mayUseWarehouse(member, warehouse)) refuse(`您没有仓库“${name}”的权限`, 'no-permission')
}

interface SerialRow {
  goods: string
  name: string
  spec: string | null
  sn: string
  combination: string
  warehouse: string
  warehouse_name: string
  state: number
  create_time: number
  remark: string | null
}

/** A serial number is known by its goods and itself. */
const serialId = ({ goods, sn }: Pick<SerialRow, 'goods' | 'sn'>): string => `${goods}-${sn}`

const SERIALS = `from serial trace
  join goods on goods.company = trace.company and goods.id = trace.goods
  join warehouse on warehouse.company = trace.company and warehouse.id = trace.warehouse`

const SERIAL_COLUMNS = `trace.goods, sn, combination, trace.warehouse, warehouse.name warehouse_name, trace.state,
  trace.create_time, goods.name, goods.data ->> '$.spec' spec, trace.data ->> '$.remark' remark`

const readSerial = (row: SerialRow) => ({
  _id: serialId(row),
  sn: row.sn,
  state: row.state,
  goods_id: row.goods,
  goods_name: row.name,
  goods_spec: row.combination || row.spec || '',
  // What has gone lies nowhere.
  warehouse_name: row.state === 1 ? row.warehouse_name : '',
  remark: row.remark ?? '',
  create_time: row.create_time,
})

/** What an id of a serial number stands for; the number itself may hold hyphens. */
function readSerialId(id: string): { goods: string; sn: string } {
  const [goods = '', ...rest] = id.split('-')
  return { goods, sn: rest.join('-') }
}

export function listSerials(viewer: Viewer, query: z.infer<typeof serialQuery>): Page {
  const { db, company } = viewer
  const { pageNo, pageSize, keyword, state, lastId } = query
  const { which, values } = narrow(viewer, query)
  const conditions = `${which} and (:state = 0 or trace.state = :state)
    and (:keyword = '' or ${holds('lower(trace.sn)')} or ${holds('goods.find')})`
  const parameters = { ...values, state, ...soughtFor(keyword) }
  // Behind the last row that was shown, unless an undone stock-in has taken it away since.
  const last = lastId
    ? db.one<{ lastTime: number; lastRow: number }>(
        `select create_time lastTime, rowid lastRow from serial
         where company = :company and goods = :goods and sn = :sn`,
        { company, ...readSerialId(lastId) },
      )
    : undefined
  const rows = db.all<SerialRow>(
    `select ${SERIAL_COLUMNS} ${SERIALS} where ${conditions}
       ${last ? 'and (trace.create_time, trace.rowid) < (:lastTime, :lastRow)' : ''}
     order by trace.create_time desc, trace.rowid desc limit :size offset :offset`,
    { ...parameters, ...last, size: pageSize, offset: last ? 0 : (pageNo - 1) * pageSize },
  )
  const { total } = db.one<{ total: number }>(`select count(*) total ${SERIALS} where ${conditions}`, parameters)!
  return page(rows.map(readSerial), total)
}

/** One number of a goods: where it is in stock only that warehouse finds it, and only for its own colour and size. */
export function findSerial(viewer: Viewer, query: z.infer<typeof traceQuery>) {
  const { goodsId: goods, warehouseId: warehouse, keyword: sn } = query
  const seen = seenWarehouses(viewer.member, warehouse)
  const found = viewer.db.one<{ sn: string; state: number; remark: string }>(
    `select sn, state, coalesce(data ->> '$.remark', '') remark from serial where company = :company and goods = :goods and sn = :sn collate nocase
       and (state <> 1 or (warehouse = :warehouse and ${isSeen(seen)} and (:combination is null or combination = :combination)))`,
    { company: viewer.company, goods, sn, warehouse, seen, combination: combinationOf(viewer, query) ?? null },
  )
  return found ?? { sn: '', state: 0, remark: '' }
}

export interface BatchRow {
  id: string
  no: string
  quantity: number
  state: number
  prod_day: number
  expire_day: number
  period: number
  goods: string
  combination: string
  warehouse: string
  warehouse_name: string
  create_time: number
  record: string
}

const BATCHES = `from batch trace
  join goods on goods.company = trace.company and goods.id = trace.goods
  join warehouse on warehouse.company = trace.company and warehouse.id = trace.warehouse`
const BATCH_COLUMNS = `trace.id, no, quantity, trace.state, prod_day, expire_day, period, trace.goods, combination,
  trace.warehouse, warehouse.name warehouse_name, trace.create_time, goods.data record`

export function readBatch({ record, ...row }: BatchRow) {
  const { name, code, img, unit, unit_list, stock_unit, spec }: GoodsData & { spec?: string } = JSON.parse(record)
  return {
    _id: row.id,
    bn: row.no,
    quantity: toCount(row.quantity),
    state: row.state,
    prod_date: endOf(row.prod_day),
    expire_date: endOf(row.expire_day),
    period_num: row.period,
    goods_id: row.goods,
    goods: { name, spec: row.combination || spec || '', code, img, unit, unit_list, stock_unit },
    warehouse_id: row.warehouse,
    warehouse_name: row.warehouse_name,
    create_time: row.create_time,
  }
}

const IS_EXPIRED = '(expire_day > 0 and expire_day < :today)'
/** What the tabs of the popup show; "" is every batch there ever was. */
const TYPES = {
  '': 'true',
  normal: `quantity > 0 and trace.state = 1 and not ${IS_EXPIRED}`,
  expire: `quantity > 0 and (trace.state = 3 or ${IS_EXPIRED})`,
}
const STATES: Record<number, string> = {
  1: `trace.state = 1 and not ${IS_EXPIRED}`,
  2: `trace.state = 1 and ${IS_EXPIRED}`,
  3: 'trace.state = 3',
}

export function listBatches(viewer: Viewer & { now: number }, query: z.infer<typeof batchQuery>) {
  const { db, now } = viewer
  const { pageNo, pageSize, keyword, type = '', state, sortField, lastId } = query
  const { which, values } = narrow(viewer, query)
  const conditions = `${which} and ${TYPES[type]} and ${STATES[state] ?? 'true'} and :today > 0
    and (:keyword = '' or ${holds('lower(no)')} or ${holds('goods.find')})`
  const parameters = { ...values, today: dayOf(now), ...soughtFor(keyword) }
  const order = sortField[1] === 'asc' ? 'asc' : 'desc'
  // Of batches that came in together the one that expires first counts as the oldest.
  const key = ['create_time', 'expire_day', 'id'].map((column) => `trace.${column}`)
  const next = `and (${key.join()}) ${order === 'asc' ? '>' : '<'}
    (select create_time, expire_day, id from batch where company = :company and id = :lastId)`
  const rows = db.all<BatchRow>(
    `select ${BATCH_COLUMNS} ${BATCHES} where ${conditions} ${lastId && next}
     order by ${key.map((column) => `${column} ${order}`).join()} limit :size offset :offset`,
    {
      ...parameters,
      ...(lastId && { lastId }),
      size: pageSize ?? -1,
      offset: pageSize && !lastId ? (pageNo - 1) * pageSize : 0,
    },
  )
  const { total } = db.one<{ total: number }>(`select count(*) total ${BATCHES} where ${conditions}`, parameters)!
  return { rows: rows.map(readBatch), total }
}

/** One batch by its number, with what it holds. */
export function findBatch(viewer: Viewer & { now: number }, query: z.infer<typeof traceQuery>) {
  const today = dayOf(viewer.now)
  const { which, values } = narrow(viewer, query)
  const row = viewer.db.one<BatchRow>(
    `select ${BATCH_COLUMNS} ${BATCHES} where ${which} and no = :no
     order by quantity > 0 desc, trace.create_time limit 1`,
    { ...values, no: query.keyword },
  )
  if (!row) return { bn: '' }
  const isExpired = row.expire_day > 0 && row.expire_day < today
  return { ...readBatch(row), state: row.state === 1 && isExpired ? 2 : row.state }
}

interface Moved {
  id: string
  no: string
  stk_type: number
  create_time: number
  base: number
  undone: number | null
}

/** The stock orders that have moved a batch or a serial number, the newest first; a voided one has moved it twice. */
function recordsOf({ db, company }: Viewer, condition: string, parameters: Record<string, string>) {
  const moves = db.all<Moved>(
    `select booked.id, no, stk_type, create_time, pick.base,
       (select time from stock_move back where back.company = pick.company and back.orders = pick.orders
          and back.place = pick.place and reversal = 1) undone
     from pick join stock_order booked on booked.company = pick.company and booked.id = pick.orders
     join stock_move move on move.company = pick.company and move.orders = pick.orders and move.place = pick.place
       and move.reversal = 0
     where pick.company = :company and ${condition} order by move.id desc`,
    { company, ...parameters },
  )
  const record = ({ id, no, stk_type }: Moved, time: number, base: number) => ({
    _id: id,
    orders_id: id,
    orders_no: no,
    date: time,
    create_time: time,
    stk_type,
    type: Math.sign(base),
    quantity: toCount(Math.abs(base)),
  })
  return moves
    .flatMap((move) => [
      ...(move.undone === null ? [] : [record(move, move.undone, -move.base)]),
      record(move, move.create_time, move.base),
    ])
    .sort((one, other) => other.date - one.date)
}

export const serialDetailQuery = object({ id: text(200), sn: text(100), goodsId: id })

/** One serial number with its whole way, by its id or by its goods and itself. */
export function readSerialDetail(viewer: Viewer, query: z.infer<typeof serialDetailQuery>) {
  const { goods, sn } = query.id ? readSerialId(query.id) : { goods: query.goodsId, sn: query.sn }
  const row = viewer.db.one<SerialRow>(
    `select ${SERIAL_COLUMNS} ${SERIALS} where trace.company = :company and trace.goods = :goods and sn = :sn`,
    { company: viewer.company, goods, sn },
  )
  if (!row) refuse('没有找到该序列号')
  if (row.state === 1) checkSeen(viewer, row.warehouse, row.warehouse_name)
  return { ...readSerial(row), records: recordsOf(viewer, 'pick.sn = :sn and move.goods = :goods', { sn, goods }) }
}

/** Who has delivered a batch; it keeps its number and its last day when it is brought to another warehouse. */
const supplierOf = ({ db, company }: Viewer, { goods, combination, no, expire_day }: BatchRow): string | undefined =>
  db.one<{ name: string }>(
    `select supplier.name from batch join pick on pick.company = batch.company and pick.batch = batch.id
     join stock_order booked on booked.company = pick.company and booked.id = pick.orders
     join trade on trade.company = booked.company and trade.id = booked.source and trade.kind = 'purchase'
     join supplier on supplier.company = trade.company and supplier.id = trade.party
     where batch.company = :company and goods = :goods and combination = :combination and batch.no = :no
       and expire_day = :expire_day and booked.state = 1 order by booked.create_time desc limit 1`,
    { company, goods, combination, no, expire_day },
  )?.name

/** One batch with its whole way and the other batches of the same goods. */
export function readBatchDetail(viewer: Viewer & { now: number }, id: string) {
  const { db, company, member, now } = viewer
  const seen = seenWarehouses(member)
  const row = db.one<BatchRow>(`select ${BATCH_COLUMNS} ${BATCHES} where trace.company = :company and trace.id = :id`, {
    company,
    id,
  })
  if (!row) refuse('没有找到该批次')
  checkSeen(viewer, row.warehouse, row.warehouse_name)
  const others = db.all<BatchRow>(
    `select ${BATCH_COLUMNS} ${BATCHES} where trace.company = :company and trace.goods = :goods
       and combination = :combination and trace.id <> :id and ${isSeen(seen, 'trace.warehouse')}
     order by trace.create_time desc, trace.id desc`,
    { company, goods: row.goods, combination: row.combination, id, seen },
  )
  const isExpired = row.expire_day > 0 && row.expire_day < dayOf(now)
  return {
    ...readBatch(row),
    state: row.state === 1 && isExpired ? 2 : row.state,
    in_serial_count: 0,
    supplier_name: supplierOf(viewer, row) ?? '',
    records: recordsOf(viewer, 'pick.batch = :id', { id }),
    sibling_batches: others.map(readBatch),
  }
}
