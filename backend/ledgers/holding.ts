import type { Database } from '../database/index.ts'

/** What approved documents still have to take out of one combination of a goods, in base units. */
export interface Holding {
  goods: string
  combination: string
  base: number
}

/** A sale names no warehouse before its goods leave: it holds goods back of the whole stock only. */
const PROMISED = `from trade_line where company = :company and goods <> '' and kind in ('sales', 'purchase-refund')
  and live = 1 and rest > 0`

export const holdings = (db: Database, company: string, goods: readonly string[], warehouse: string): Holding[] =>
  warehouse
    ? []
    : db.all(
        `select goods, combination, sum(rest) base ${PROMISED} and goods in (select value from json_each(:goods))
         group by goods, combination`,
        { company, goods: JSON.stringify(goods) },
      )

/** The same of all goods together. */
export const heldBack = (db: Database, company: string, warehouse: string): number =>
  warehouse ? 0 : db.one<{ base: number }>(`select coalesce(sum(rest), 0) base ${PROMISED}`, { company })!.base
