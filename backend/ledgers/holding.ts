import type { Database } from '../database/index.ts'

/** What approved documents still have to take out of one combination of a goods, in base units. */
export interface Holding {
  goods: string
  combination: string
  base: number
}

/** A sale names no warehouse before its goods leave: of one warehouse only transfers hold something back. */
function promised(warehouse: string, goods = ''): string {
  const transfers = `select line.goods, line.combination, line.base from transfer
    join transfer_line line on line.company = transfer.company and line.orders = transfer.id
    where transfer.company = :company and state = 1 ${warehouse && 'and warehouse = :warehouse'} ${goods && `and line.goods ${goods}`}`
  if (warehouse) return transfers
  return `select goods, combination, rest base from trade_line
    where company = :company and goods <> '' and kind in ('sales', 'purchase-refund') and live = 1 and rest > 0
      ${goods && `and goods ${goods}`}
    union all ${transfers}`
}

export const holdings = (db: Database, company: string, goods: readonly string[], warehouse: string): Holding[] =>
  db.all(
    `select goods, combination, sum(base) base
     from (${promised(warehouse, 'in (select value from json_each(:goods))')}) group by goods, combination`,
    { company, goods: JSON.stringify(goods), ...(warehouse && { warehouse }) },
  )

/** The same of all goods together. */
export const heldBack = (db: Database, company: string, warehouse: string): number =>
  db.one<{ base: number }>(`select coalesce(sum(base), 0) base from (${promised(warehouse)})`, {
    company,
    ...(warehouse && { warehouse }),
  })!.base
