import type { Database } from '../database/index.ts'
import { toCount } from '../exact.ts'
import { refuse } from '../refuse.ts'
import { trades } from '../shared.ts'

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

/**
 * How much of what stock orders have brought, gifts included, has left since and not come back, where other stock made up
 * for it; or what of the goods paid for has left the company.
 */
export const leftSince = (db: Database, company: string, orders: readonly string[], isSold = false) =>
  db.all<{ goods: string; combination: string; name: string; base: number; unit: string }>(
    `with own as (
       select company, goods, combination, warehouse, sum(base) base, min(id) first from stock_move
       where company = :company and base > 0 and reversal = 0 and orders in (
         select value from json_each(:orders)
         union all
         select id from stock_order where company = :company and source = '' and state = 1 and not :isSold
           and data ->> '$.given_with' in (select value from json_each(:orders)))
       group by goods, combination, warehouse)
     select own.goods, combination, unit, sum(min(base, gone)) base,
       name || iif(combination = '', '', '(' || combination || ')') name
     from (select own.*, coalesce((
         select -sum(move.base) from stock_move move
           join stock_order booked on booked.company = move.company and booked.id = move.orders and booked.state = 1
         where move.company = own.company and move.goods = own.goods and move.combination = own.combination
           and move.warehouse = own.warehouse and move.id > own.first and move.reversal = 0
           and (move.base < 0 or stk_type = :back) and not (:isSold and source_kind = 'transfer')), 0) gone from own) own
       join (select id, name, data ->> '$.unit' unit from goods where company = :company) goods on goods.id = own.goods
     where gone > 0 group by own.goods, combination`,
    { company, orders: JSON.stringify(orders), back: trades['sales-refund'].stockType, isSold },
  )

/** The same as the phone reads it. */
export const shownLeft = ({ name, base, unit }: { name: string; base: number; unit: string }) => ({
  goods_name: name,
  goods_cnt: toCount(base),
  goods_unit: unit,
})

/** Goods that have gone on can't be taken back: says with which orders they went, which the phone can open. */
export function refuseMoved(text: string, since: readonly StockLink[]): never {
  const named = since.map(({ orders_no }) => orders_no).join('、')
  refuse(`${text}${named && `（${named}）`}，不能撤销`, 'moved-on', { orders: since })
}
