import { isSeen } from '../accounts/members.ts'
import type { Database } from '../database/index.ts'

/** What approved documents still have to take out of one combination of a goods, in base units. */
export interface Holding {
  goods: string
  combination: string
  base: number
}

/**
 * A sale names no warehouse before its goods leave: it holds goods back of the whole stock only. A transfer does. The
 * goods are asked for on both sides, where an index finds them.
 */
const promised = (seen: string | null, which = '') => `from (
  select goods, combination, rest base from trade_line where ${seen === null} and company = :company and goods <> ''
    and kind in ('sales', 'purchase-refund') and live = 1 and rest > 0 ${which}
  union all
  select goods, combination, base from transfer_line line
    join transfer on transfer.company = line.company and transfer.id = line.orders
  where line.company = :company and state = 1 and ${isSeen(seen)} ${which})`

export const holdings = (db: Database, company: string, goods: readonly string[], seen: string | null): Holding[] =>
  db.all(
    `select goods, combination, sum(base) base ${promised(seen, 'and goods in (select value from json_each(:goods))')}
     group by goods, combination`,
    { company, seen, goods: JSON.stringify(goods) },
  )

/** The base units that documents hold back of all goods together. */
export const heldBack = (db: Database, company: string, seen: string | null): number =>
  db.one<{ base: number }>(
    // What is open of goods that have gone can be found nowhere.
    `select coalesce(sum(base), 0) base
     ${promised(seen, 'and not exists (select 1 from goods gone where gone.company = :company and gone.id = goods and deleted = 1)')}`,
    { company, seen },
  )!.base

/** As many as a sentence can name. */
const MOST_NAMED = 5

/** Documents, approved or not, that have still to move some of a goods. */
const AWAITED = `
  select no, combination from trade_line line join trade on trade.company = line.company and trade.id = line.orders
  where line.company = :company and goods = :goods and goods <> '' and rest <> 0 and voided is null
  union
  select no, combination from transfer_line line
    join transfer on transfer.company = line.company and transfer.id = line.orders
  where line.company = :company and goods = :goods and state < 2`

/** The numbers of the documents that somebody has to finish before the goods can go. */
export const awaitedBy = (db: Database, company: string, goods: string): string[] =>
  db
    .all<{ no: string }>(`select distinct no from (${AWAITED}) order by no limit :most`, {
      company,
      goods,
      most: MOST_NAMED,
    })
    .map(({ no }) => no)
export const isAwaited = (db: Database, company: string, goods: string): boolean =>
  awaitedBy(db, company, goods).length > 0

/** The combinations of a goods that lie somewhere or are waited for, each with "库存" and the numbers of the documents. */
export function heldCombinations(db: Database, company: string, goods: string): Map<string, string[]> {
  const held = new Map<string, string[]>()
  const rows = db.all<{ combination: string; no: string }>(
    `select distinct combination, '' no from stock where company = :company and goods = :goods and quantity > 0
     union all select combination, no from (${AWAITED}) order by combination, no`,
    { company, goods },
  )
  for (const { combination, no } of rows) held.set(combination, [...(held.get(combination) ?? []), no || '库存'])
  return held
}
