import type { z } from 'zod'
import { isSeen, mayDo, seenWarehouses } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import type { Database } from '../../database/index.ts'
import { newestRows } from '../../database/newestRows.ts'
import { counted, list, object, paging, states, text } from '../../input.ts'
import { checkBoxes, countLines } from '../../ledgers/lines.ts'
import { refuseSerial } from '../../ledgers/picks.ts'
import { page, type Page } from '../../page.ts'
import { refuse } from '../../refuse.ts'
import { isSerial } from '../../shared.ts'
import { withBidPrices } from '../trade/knownLines.ts'
import { stockLine } from './orders.ts'

/** What transfers and stock-takings have alike: goods without picks, and a list by state. */

export const warehouseLine = { ...stockLine, goods_cnt: counted }
export const warehouseLines = list(object(warehouseLine), 1000)

/** Looks the goods of the lines up; serial numbers can be picked in the stock forms alone. */
export function countPicked(db: Database, company: string, lines: z.infer<typeof warehouseLines>) {
  if (!lines.length) refuse('未添加任何商品信息')
  const counted = countLines(db, company, lines)
  // What was counted in boxes of twelve is something else in boxes of ten.
  checkBoxes(lines, counted, '请核对数量后重新提交')
  for (const line of counted) {
    if (!line.goods) refuse(`请选择商品“${line.name}”`)
    if (isSerial(line.trace)) refuseSerial(line)
  }
  return counted
}

type Lines = z.infer<typeof warehouseLines>

/** What is moved or missing is worth something, also when somebody enters it who may not see what goods are bought for. */
export const priced = <Line extends Lines[number]>(
  { db, company, member }: Omit<Viewer, 'account'>,
  lines: Line[],
): Line[] =>
  mayDo(member, 'bid-price')
    ? lines
    : withBidPrices(db, company, lines).map(({ bid_price, ...line }: Line & { bid_price?: number }) => ({
        ...(line as unknown as Line),
        goods_price: line.goods_price || bid_price || 0,
      }))

export interface WarehouseRow {
  id: string
  no: string
  warehouse: string
  target?: string
  create_time: number
  orders_date: number
  state: number
  data: string
}

export const warehouseQuery = object({ ...paging, pageMode: text(20), states })

/** The condition for those that a member sees, by `seen`: a transfer on both of its sides. */
export const isSide = (table: 'transfer' | 'stocktaking', seen: string | null): string =>
  `(${isSeen(seen)}${table === 'transfer' ? ` or ${isSeen(seen, 'target')}` : ''})`

/** Deletes a document only below a state: a colleague may have carried it out meanwhile. Answers whether it was there. */
export function deleteBelow(
  { db, company, member }: Omit<Viewer, 'account'>,
  table: 'transfer' | 'stocktaking',
  id: string,
  state: number,
): boolean {
  const seen = seenWarehouses(member)
  const which = `company = :company and id = :id and state < :state and ${isSide(table, seen)}`
  return !!db.run(`delete from ${table} where ${which}`, { company, id, state, seen })
}

/** One page of transfers or stock-takings, the newest first. */
export function listWarehouseOrders(
  { db, company, member }: Viewer,
  table: 'transfer' | 'stocktaking',
  query: z.infer<typeof warehouseQuery>,
  read: (rows: WarehouseRow[]) => unknown[],
): Page {
  const seen = seenWarehouses(member)
  const conditions = `company = :company and (:states = '[]' or state in (select value from json_each(:states)))
    and ${isSide(table, seen)}`
  const values = { company, seen, states: JSON.stringify(query.states) }
  const { rows, total } = newestRows<WarehouseRow>(db, { columns: '*', table, conditions, values, page: query })
  return page(read(rows), total)
}

/** Documents show a warehouse by its present name, a deleted one by its last. */
export const warehouseNames = (db: Database, company: string): Map<string, string> =>
  new Map(
    db
      .all<{ id: string; name: string }>('select id, name from warehouse where company = :company', { company })
      .map(({ id, name }) => [id, name]),
  )
