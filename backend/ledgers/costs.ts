import type { Database } from '../database/index.ts'
import { part } from '../exact.ts'

export const costKey = (goods: string, combination: string): string => `${goods}\n${combination}`

/** The price at which a goods is bought, in cents for a base unit; it may have one for the combination. */
const bidPrice = (
  combination: string,
): string => `coalesce((select row.value ->> 'bid_price' from json_each(goods.data, '$.sku_datas') row
    where row.value ->> 'name' = ${combination} and row.value ->> 'scale' = 1 limit 1), data ->> 'bid_price')`

/** What so many base units would cost if they were bought, in tenths of a cent. */
export function boughtValue(db: Database, company: string, goods: string, combination: string, base: number): number {
  const row = db.one<{ bid: number | string | null }>(
    `select ${bidPrice(':combination')} bid from goods where company = :company and id = :goods`,
    { company, goods, combination },
  )
  return part(Math.round((Number(row?.bid) || 0) * 10), base, 1000)
}

/** What goods cost now, as a value for so many base units: the average of the stock, else the last one, else as bought. */
export function averageCosts(
  db: Database,
  company: string,
  lines: readonly { goods: string; combination: string }[],
): Map<string, { value: number; base: number }> {
  const keys = new Map(
    lines
      .filter(({ goods }) => goods)
      .map(({ goods, combination }) => [costKey(goods, combination), [goods, combination]]),
  )
  const rows = db.all<{ goods: string; combination: string; base: number; value: number; last: number; bid: number }>(
    `select key.value ->> 0 goods, key.value ->> 1 combination, coalesce(sum(quantity), 0) base,
       coalesce(sum(stock.value), 0) value, coalesce(max(last_cost), 0) last,
       coalesce((select ${bidPrice('key.value ->> 1')} from goods where company = :company and id = key.value ->> 0), 0) bid
     from json_each(:keys) key left join stock indexed by stock_goods
       on stock.company = :company and stock.goods = key.value ->> 0 and stock.combination = key.value ->> 1
     group by key.key`,
    { company, keys: JSON.stringify([...keys.values()]) },
  )
  return new Map(
    rows.map(({ goods, combination, base, value, last, bid }) => [
      costKey(goods, combination),
      base
        ? { value, base }
        : last
          ? { value: last, base: 1_000_000 }
          : { value: Math.round((Number(bid) || 0) * 10), base: 1000 },
    ]),
  )
}
