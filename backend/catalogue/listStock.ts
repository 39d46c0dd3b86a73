import type { z } from 'zod'
import { isSeen, mayUseWarehouse, seenWarehouses } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { toCount } from '../exact.ts'
import { object, id, paging, text } from '../input.ts'
import { page, type Page } from '../page.ts'
import { entryOf } from '../shared.ts'
import { GOODS_COLUMNS, type GoodsRow } from './goods.ts'
import { lotsOf, readRecordId, readStockGoods, readStockSkus, recordId } from './stock.ts'

const sorting = { stockNumSort: text(4), warehouseId: id, keyword: text(64) }
export const stockQuery = object({ ...paging, ...sorting, cid: id })
/** Its rows are stock records, whose ids name a place and a combination. */
export const stockSkuQuery = object({ ...paging, ...sorting, lastId: text(300), goodsId: id })

/** The direction of a list that is sorted by stock; "" for the usual order. */
const directionOf = (sort: string) => (sort === 'asc' || sort === 'desc' ? sort : '')

/** Goods outside their bounds, or below nothing in a warehouse that is looked into. */
const warned: Record<string, (seen: string | null) => string> = {
  threshold: () => 'and warning = 1 and (quantity > threshold_max or quantity < threshold_min)',
  negative: (
    seen,
  ) => `and exists (select 1 from stock below where below.company = goods.company and below.goods = goods.id
    and below.quantity < 0 and ${isSeen(seen, 'below.warehouse')})`,
}

/**
 * Every goods with its stock, also those without any; whoever works in some warehouses, and chooses none, sees the goods
 * that have ever been in them. The usual order is that of the goods list.
 */
export function listStockGoods(
  viewer: Viewer,
  query: Omit<z.infer<typeof stockQuery>, 'stockNumSort'> & { stockNumSort?: string; warning?: string },
): Page {
  const { db, company, member } = viewer
  const { warehouseId, cid, lastId, pageNo, pageSize, totalCount, warning = '' } = query
  const direction = directionOf(query.stockNumSort ?? '')
  const seen = seenWarehouses(member, warehouseId)
  // The bounds of a goods are those of the whole shop: what lies in one of its rooms is always too little.
  const counted = warning === 'threshold' && !warehouseId ? null : seen
  const needsStock = direction || warning
  const from = needsStock
    ? `(select id, company, deleted, cids, find, is_top, create_time, warning, threshold_max, threshold_min,
         coalesce(held.quantity, 0) quantity from goods left join
         (select goods, sum(quantity) quantity from stock where company = :company and ${isSeen(counted)} group by goods) held
         on held.goods = goods.id) goods`
    : 'goods'
  const isOneRoom = !!warehouseId && mayUseWarehouse(member, warehouseId) && !warning
  const lies = `and exists (select 1 from stock there
    where there.company = :company and there.goods = goods.id and ${isSeen(seen)})`
  const conditions = `company = :company and deleted = 0 and (:cid = '' or instr(cids, :cid))
    and (:keyword = '' or ${holds('find')}) ${entryOf(warned, warning)?.(seen) ?? ''} ${seen === null || isOneRoom ? '' : lies}`
  const filter = {
    company,
    cid: cid && ` ${cid} `,
    ...soughtFor(query.keyword),
    seen,
  }
  const key = direction ? ['quantity', 'id'] : ['is_top', 'create_time', 'id']
  const order = direction || 'desc'
  const next = `and (${key}) ${order === 'asc' ? '>' : '<'} (select ${key} from ${from} where company = :company and id = :lastId)`
  const ids = db.all<{ id: string }>(
    `select id from ${from} where ${conditions} ${lastId && next}
     order by ${key.map((column) => `${column} ${order}`)} limit :size offset :offset`,
    { ...filter, ...(lastId && { lastId }), size: pageSize, offset: lastId ? 0 : (pageNo - 1) * pageSize },
  )
  const total = lastId
    ? totalCount
    : db.one<{ total: number }>(`select count(*) total from ${from} where ${conditions}`, filter)!.total
  const rows = db.all<GoodsRow>(
    `select ${GOODS_COLUMNS} from json_each(:ids) wanted cross join goods on goods.company = :company and goods.id = wanted.value
     order by wanted.key`,
    { company, ids: JSON.stringify(ids.map(({ id }) => id)) },
  )
  const stock = readStockGoods(viewer, rows, counted)
  if (!warning) return page(stock, total)
  return page(
    stock.map((one, place) => ({ ...one, ...warningOf(rows[place]!) })),
    total,
  )
}

export const warningOf = ({ warning, threshold_max, threshold_min }: GoodsRow) => ({
  stock_warning_enable: warning === 1,
  stock_threshold_max: toCount(threshold_max),
  stock_threshold_min: toCount(threshold_min),
})

/**
 * The records among those of a found goods that are meant: all of them when its own words were typed, its name, number or
 * initials, which stand last; else those with this spec, or with a price row of this code.
 */
const IS_MEANT = `(combination = '' or ${holds('lower(goods.name)')} or ${holds(`lower(goods.data ->> '$.code')`)}
  or ${holds(`replace(find, rtrim(find, replace(find, char(10), '')), '')`)} or ${holds('lower(combination)')}
  or exists (select 1 from json_each(goods.data, '$.sku_datas') price
    where price.value ->> '$.name' = combination and ${holds(`lower(coalesce(price.value ->> '$.code', ''))`)}))`

/** One page of the stock records that fit, by their places, and how many there are. */
function findRecords({ db, company, member }: Viewer, query: z.infer<typeof stockSkuQuery>) {
  const { goodsId, warehouseId, lastId, pageNo, pageSize, totalCount } = query
  const direction = directionOf(query.stockNumSort)
  const seen = seenWarehouses(member, warehouseId)
  const narrowed = `${goodsId && 'and stock.goods = :goodsId'} and ${isSeen(seen)}`
  const found = query.keyword && `and ${holds('find')} and ${IS_MEANT}`
  const filter = {
    company,
    ...(goodsId && { goodsId }),
    seen,
    ...(query.keyword && soughtFor(query.keyword)),
  }
  const records = found
    ? `from stock join goods on goods.company = stock.company and goods.id = stock.goods
       where stock.company = :company and deleted = 0 ${found} ${narrowed}`
    : `from stock where stock.company = :company ${narrowed}
       and stock.goods not in (select id from goods where company = :company and deleted = 1)`
  // The usual order is that of the goods list, so the goods lead; sorted by stock nothing else of them is needed.
  const from = direction
    ? records
    : `from goods cross join stock on stock.company = goods.company and stock.goods = goods.id
       where goods.company = :company and deleted = 0 ${found} ${narrowed}`
  const place = 'stock.goods, combination, warehouse'
  const key = direction ? `quantity, ${place}` : `is_top, goods.create_time, ${place}`
  const order = direction || 'desc'
  const last = readRecordId(lastId)
  const after = `(select ${key} from goods join stock on stock.company = :company and warehouse = :lastWarehouse
    and stock.goods = goods.id and combination = :lastCombination where goods.company = :company and id = :lastGoods)`
  const places = db.all<{ goods: string; warehouse: string; combination: string }>(
    `select stock.goods, warehouse, combination ${from} ${lastId && `and (${key}) ${order === 'asc' ? '>' : '<'} ${after}`}
     order by ${key
       .split(', ')
       .map((column) => `${column} ${order}`)
       .join(', ')} limit :size offset :offset`,
    {
      ...filter,
      ...(lastId && { lastGoods: last.goods, lastCombination: last.combination, lastWarehouse: last.warehouse }),
      size: pageSize,
      offset: lastId ? 0 : (pageNo - 1) * pageSize,
    },
  )
  const total = lastId ? totalCount : db.one<{ total: number }>(`select count(*) total ${records}`, filter)!.total
  return { places, total }
}

/** One row for each combination and warehouse that goods have ever been in. */
export function listStockSkus(viewer: Viewer, query: z.infer<typeof stockSkuQuery>): Page {
  const { db, company } = viewer
  const { places, total } = findRecords(viewer, query)
  const ids = [...new Set(places.map((row) => row.goods))]
  const lots = new Map(
    lotsOf(viewer, ids, null).map((lot) => [recordId(lot.warehouse, lot.goods, lot.combination), lot]),
  )
  const goods = new Map(
    db
      .all<GoodsRow>(
        `select ${GOODS_COLUMNS} from goods where company = :company and id in (select value from json_each(:ids))`,
        { company, ids: JSON.stringify(ids) },
      )
      .map((row) => [row.id, row]),
  )
  const names = new Map(
    db
      .all<{ id: string; name: string }>('select id, name from warehouse where company = :company', { company })
      .map(({ id, name }) => [id, name]),
  )
  const rows = places.map(({ goods: id, warehouse, combination }) => ({
    ...goods.get(id)!,
    ...lots.get(recordId(warehouse, id, combination))!,
    warehouse_name: names.get(warehouse)!,
  }))
  return page(readStockSkus(viewer, rows), total)
}

interface Move {
  id: number
  orders: string
  type: number
  count: number
  unit: string
  no: string
  date: number
  time: number
}

/**
 * The movements of a goods in the stock orders in force, the newest first. All that the last order of a page has moved
 * stands on that page, so that the next one can begin behind the order.
 */
export function listMoves(
  { db, company, member }: Viewer,
  goods: string,
  { pageNo, pageSize, totalCount, lastId }: { pageNo: number; pageSize: number; totalCount: number; lastId: string },
): Page {
  const seen = seenWarehouses(member)
  const from = `from stock_move move join stock_order booked on booked.company = move.company and booked.id = move.orders
    where move.company = :company and goods = :goods and reversal = 0 and booked.state = 1
      and ${isSeen(seen, 'booked.warehouse')}`
  const columns = `move.id, move.orders, stk_type type, count, unit, no, orders_date date, create_time time`
  const next = `and move.id < (select min(id) from stock_move
    where company = :company and goods = :goods and orders = :lastId and reversal = 0)`
  const moves = db.all<Move>(
    `select ${columns} ${from} ${lastId && next} order by move.id desc limit :pageSize offset :offset`,
    { company, goods, seen, ...(lastId && { lastId }), pageSize, offset: lastId ? 0 : (pageNo - 1) * pageSize },
  )
  const last = moves.at(-1)
  const rest = last
    ? db.all<Move>(`select ${columns} ${from} and move.orders = :orders and move.id < :id order by move.id desc`, {
        company,
        goods,
        seen,
        orders: last.orders,
        id: last.id,
      })
    : []
  const total = lastId
    ? totalCount
    : db.one<{ total: number }>(`select count(*) total ${from}`, { company, goods, seen })!.total
  return page(
    [...moves, ...rest].map(({ orders, type, count, unit, no, date, time }) => ({
      _id: orders,
      orders_id: orders,
      stk_type: type,
      goods_cnt: toCount(count),
      goods_unit: unit,
      orders_no: no,
      orders_date: date,
      create_time: time,
    })),
    total,
  )
}

export const warningQuery = object({
  ...paging,
  type: text(20),
  keyword: text(64),
  warehouseId: id,
  days: text(5),
})
