import type { Database } from '../database/index.ts'
import { part, toTenths, toThousandths } from '../exact.ts'
import { boughtAt, type GoodsData } from '../shared.ts'

export const costKey = (goods: string, combination: string): string => `${goods}\n${combination}`

/** A value for so many base units: what goods cost without a price for the single one that had to be rounded. */
export interface Cost {
  value: number
  base: number
}

/** What goods cost that nobody has had yet: as they are bought. */
export function boughtCost(goods: GoodsData, combination: string): Cost {
  const { cents, pieces } = boughtAt(goods, combination)
  return { value: toTenths(cents), base: toThousandths(pieces) }
}

const goodsData = (db: Database, company: string, ids: readonly string[]): Map<string, GoodsData> =>
  new Map(
    db
      .all<{ id: string; data: string }>(
        'select id, data from goods where company = :company and id in (select value from json_each(:ids))',
        { company, ids: JSON.stringify(ids) },
      )
      .map(({ id, data }) => [id, JSON.parse(data)]),
  )

/** What so many base units would cost if they were bought, in tenths of a cent. */
export function boughtValue(db: Database, company: string, goods: string, combination: string, base: number): number {
  const data = goodsData(db, company, [goods]).get(goods)
  if (!data) return 0
  const cost = boughtCost(data, combination)
  return part(cost.value, base, cost.base)
}

/** What goods cost now, as a value for so many base units: the average of the stock, else the last one, else as bought. */
export function averageCosts(
  db: Database,
  company: string,
  lines: readonly { goods: string; combination: string }[],
): Map<string, Cost> {
  const keys = new Map(
    lines
      .filter(({ goods }) => goods)
      .map(({ goods, combination }) => [costKey(goods, combination), [goods, combination]]),
  )
  const rows = db.all<{ goods: string; combination: string; base: number; value: number; last: number }>(
    `select key.value ->> 0 goods, key.value ->> 1 combination, coalesce(sum(quantity), 0) base,
       coalesce(sum(stock.value), 0) value, coalesce(max(last_cost), 0) last
     from json_each(:keys) key left join stock indexed by stock_goods
       on stock.company = :company and stock.goods = key.value ->> 0 and stock.combination = key.value ->> 1
     group by key.key`,
    { company, keys: JSON.stringify([...keys.values()]) },
  )
  const unstocked = rows.filter(({ base, last }) => !base && !last).map(({ goods }) => goods)
  const bought = unstocked.length ? goodsData(db, company, unstocked) : new Map<string, GoodsData>()
  const priceOf = (goods: string, combination: string): Cost => {
    const data = bought.get(goods)
    return data ? boughtCost(data, combination) : { value: 0, base: 1000 }
  }
  return new Map(
    rows.map(({ goods, combination, base, value, last }) => [
      costKey(goods, combination),
      base ? { value, base } : last ? { value: last, base: 1_000_000 } : priceOf(goods, combination),
    ]),
  )
}
