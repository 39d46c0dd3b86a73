import type { z } from 'zod'
import { isSeen, seenWarehouses } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { holds, soughtFor } from '../../database/keyword.ts'
import { newestRows } from '../../database/newestRows.ts'
import { endOf, part, toCount, toThousandths } from '../../exact.ts'
import { id, object, paging, text } from '../../input.ts'
import { page, type Page } from '../../page.ts'
import { dates, period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import type { GoodsData, StockOrders, StockOrdersLine } from '../../shared.ts'
import { openTrades, type OwnDocuments } from '../who.ts'

export const stockOrdersQuery = object({
  ...paging,
  ...period,
  direction: text(10),
  keyword: text(64),
  stkType: text(10),
  warehouseId: id,
})

interface Row {
  id: string
  no: string
  stk_type: number
  state: number
  create_time: number
  orders_date: number
  source_kind: string
  source: string
  warehouse_name: string
  /** Whether its document is open to the viewer. */
  opens: number
  data: string
}
interface Line {
  orders: string
  place: number
  goods: string
  name: string
  img: string
  combination: string
  unit: string
  count: number
  scale: number
  trace: number
  units: string
}
interface Pick {
  place: number
  sn: string
  batch: string
  no: string
  base: number
  prod_day: number
  expire_day: number
  /** What is noted of a piece. */
  remark: string
}

/** A gift stands beside the purchase, or beside the receipt, that it came with. */
const GIVEN_WITH = `stock_order.data ->> '$.given_with'`
const SOURCES = `stock_order.source, ${GIVEN_WITH}, (select receipt.source from stock_order receipt
  where receipt.company = stock_order.company and receipt.id = ${GIVEN_WITH})`
/** Whose goods they were is told to those who may open the document that says so. */
const opensSource = (viewer: Viewer): OwnDocuments => {
  const { condition, parameters } = openTrades(viewer)
  const hidden = `select 1 from trade where trade.company = stock_order.company and trade.id in (${SOURCES}) and not ${condition}`
  return { condition: `not exists (${hidden})`, parameters }
}

const columns = (
  viewer: Viewer,
) => `${opensSource(viewer).condition} opens, stock_order.id, no, stk_type, stock_order.state, stock_order.create_time, orders_date, source_kind, source,
  (select name from warehouse where company = stock_order.company and id = warehouse) warehouse_name, data`

/** Serial numbers and batches that a line has moved tell how it was traced, whatever has become of its goods. */
const LINES = `select move.orders, move.place, move.goods, goods.name, goods.data ->> '$.img' img, goods.data -> '$.unit_list' units,
    combination, unit, count, scale, (select iif(count(*) = 0, 0, iif(max(sn) <> '', 1, 2)) from pick where pick.company = move.company
      and pick.orders = move.orders and pick.place = move.place) trace
  from stock_move move join goods on goods.company = move.company and goods.id = move.goods
  where move.company = :company and reversal = 0 and move.orders in (select value from json_each(:ids))
  order by move.orders, move.place`

/** What a box held when it was moved, where boxes have another size by now: "24瓶". */
function oldSize({ unit, scale, units }: Line): string {
  const [base, ...boxes]: GoodsData['unit_list'] = JSON.parse(units)
  const box = boxes.find((one) => one.unit === unit)
  return box && toThousandths(box.scale) !== scale ? `${toCount(scale)}${base!.unit}` : ''
}

function readOrders({ db, company }: Viewer, rows: readonly Row[]): StockOrders[] {
  const lines = db.all<Line>(LINES, { company, ids: JSON.stringify(rows.map(({ id }) => id)) })
  return rows.map((row) => {
    const { orders_goods: shown, digest: _, biz_id, biz_name = '', ...data } = JSON.parse(row.data)
    return {
      ...data,
      ...(row.opens && { biz_id, biz_name }),
      _id: row.id,
      orders_no: row.no,
      orders_date: row.orders_date,
      create_time: row.create_time,
      stk_type: row.stk_type,
      state: row.state,
      warehouse_name: row.warehouse_name,
      rel_orders_type: row.source_kind,
      rel_orders_id: row.opens ? row.source : '',
      rel_extend: { name: row.opens ? biz_name : '' },
      orders_goods: lines
        .filter(({ orders }) => orders === row.id)
        .map((line): StockOrdersLine => {
          const { place, goods, name, img, combination, unit, count, trace } = line
          const unit_size = oldSize(line)
          const { goods_img = img, goods_spec = combination, remark = '' } = shown[place] ?? {}
          return {
            goods_id: goods,
            goods_img,
            goods_name: name,
            goods_spec,
            goods_unit: unit,
            goods_cnt: toCount(count),
            remark,
            trace_type: trace,
            ...(unit_size && { unit_size }),
          }
        }),
    }
  })
}

/** Stock orders in force, the newest first. Adjustments count as stocked in or out by the sign of their value then. */
export function listStockOrders(viewer: Viewer, query: z.infer<typeof stockOrdersQuery>): Page {
  const { db, company, member } = viewer
  const { direction, stkType, warehouseId } = query
  const seen = seenWarehouses(member, warehouseId)
  const time = dates(query)
  const opens = opensSource(viewer)
  const conditions = [
    'company = :company and state = 1',
    time.condition,
    direction === 'outstock' && '(stk_type < 0 or (stk_type = 0 and way < 0))',
    direction === 'instock' && '(stk_type > 0 or (stk_type = 0 and way > 0))',
    stkType && 'stk_type = cast(:stkType as integer)',
    isSeen(seen),
    // Nor is a customer looked for whose name is not told.
    query.keyword && `${holds('find')} and (${opens.condition} or not ${holds(`lower(data ->> '$.biz_name')`)})`,
  ]
    .filter(Boolean)
    .join(' and ')
  const values = {
    ...opens.parameters,
    ...time.parameters,
    company,
    ...(stkType && { stkType }),
    seen,
    ...(query.keyword && soughtFor(query.keyword)),
  }
  const wanted = { columns: columns(viewer), table: 'stock_order', conditions, values, page: query }
  const { rows, total } = newestRows<Row>(db, wanted)
  return page(readOrders(viewer, rows), total)
}

/** One stock order with the serial numbers and batches that it has moved, voided or not. */
export function readStockOrder(viewer: Viewer, id: string): StockOrders {
  const { db, company, member } = viewer
  // One that a document names is read by whoever sees the document.
  const seen = seenWarehouses(member)
  const opens = opensSource(viewer)
  const row = db.one<Row>(
    `select ${columns(viewer)} from stock_order
     where company = :company and id = :id and (source <> '' and ${opens.condition} or ${isSeen(seen)})`,
    { ...opens.parameters, company, id, seen },
  )
  if (!row) refuse('没有找到该出入库单')
  const [order] = readOrders(viewer, [row])
  const picks = db.all<Pick>(
    `select place, sn, batch, coalesce(no, '') no, pick.base, coalesce(prod_day, 0) prod_day, coalesce(expire_day, 0) expire_day,
       coalesce((select piece.data ->> '$.remark' from stock_move move join serial piece
         on piece.company = move.company and piece.goods = move.goods and piece.sn = pick.sn
         where move.company = pick.company and move.orders = pick.orders and move.place = pick.place), '') remark
     from pick left join batch on batch.company = pick.company and batch.id = pick.batch
     where pick.company = :company and orders = :id order by place, sn, no`,
    { company, id },
  )
  const moves = db.all<{ place: number; scale: number }>(
    'select place, scale from stock_move where company = :company and orders = :id and reversal = 0 order by place',
    { company, id },
  )
  for (const [index, line] of order!.orders_goods.entries()) {
    const { place, scale } = moves[index]!
    const own = picks.filter((pick) => pick.place === place)
    if (line.trace_type === 1) line.snlist = own.map(({ sn, remark }) => ({ sn, remark }))
    if (line.trace_type !== 2) continue
    line.bnlist = own.map(({ batch, no, base, prod_day, expire_day }) => ({
      batch_id: batch,
      bn: no,
      prod_date: endOf(prod_day),
      expire_date: endOf(expire_day),
      quantity: toCount(part(Math.abs(base), 1000, scale)),
    }))
  }
  return order!
}
