import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'

interface Moved {
  orders: string
  place: number
}
export interface StockLink {
  orders_id: string
  orders_no: string
}

/** As many as a sentence can name. */
const MOST_NAMED = 3

/**
 * What has moved such goods on since a line of a stock order was booked, the latest first: out of its warehouse, or where
 * a serial number was picked, wherever that has gone.
 */
export const movedSince = (
  db: Database,
  company: string,
  { orders, place }: Moved,
  { batch = '', sn = '' }: { batch?: string; sn?: string } = {},
): StockLink[] =>
  db.all(
    `select booked.id orders_id, booked.no orders_no
     from stock_move own
     join stock_move move on move.company = own.company and move.goods = own.goods and move.id > own.id
       and move.reversal = 0 and (:sn <> '' or (move.base < 0 and move.warehouse = own.warehouse
         and move.combination = own.combination))
     join stock_order booked on booked.company = move.company and booked.id = move.orders and booked.state = 1
     where own.company = :company and own.orders = :orders and own.place = :place and own.reversal = 0
       and booked.id <> :orders and (:batch || :sn = '' or exists (
         select 1 from pick where pick.company = move.company and pick.orders = move.orders and pick.place = move.place
           and pick.batch = :batch and pick.sn = :sn))
     group by booked.id order by max(move.id) desc limit :most`,
    { company, orders, place, batch, sn, most: MOST_NAMED },
  )

/** Goods that have gone on can't be taken back: says with which orders they went, which the phone can open. */
export function refuseMoved(text: string, since: readonly StockLink[]): never {
  const named = since.map(({ orders_no }) => orders_no).join('、')
  refuse(`${text}${named && `（${named}）`}，不能撤销`, 'moved-on', { orders: since })
}
