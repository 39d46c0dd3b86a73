import { part, toCount } from '../../exact.ts'
import type { Mover } from '../../ledgers/stock.ts'
import { cent2yuan } from '../../shared.ts'
import type { StoredLine } from './lines.ts'

/** What has gone back of a document was credited at a price that both sides agreed on: it stays when the document's changes. */
export function tellReturned(
  { db, company, tell }: Mover,
  source: string,
  before: readonly StoredLine[],
  after: readonly StoredLine[],
): void {
  const changed = after.filter(({ id, total, base }) => {
    const old = before.find((line) => line.id === id)
    return old && base && Math.abs(part(old.total, base, old.base) - total) > 10
  })
  if (!changed.length) return
  const texts = db
    .all<{ name: string; unit: string; count: number; price: number }>(
      `select goods.name || iif(back.combination = '', '', '(' || back.combination || ')') name, back.unit,
         sum(back.count) count, back.data ->> '$.goods_price' price
       from trade cross join trade_line back on back.company = trade.company and back.orders = trade.id
         join trade_line line on line.company = back.company and line.id = back.source_line
         join goods on goods.company = back.company and goods.id = back.goods
       where trade.company = :company and source = :source and back.live = 1
         and line.id in (select value from json_each(:ids))
         and (back.unit, back.data ->> '$.goods_price') <> (line.unit, line.data ->> '$.goods_price')
       group by back.goods, back.combination, back.unit, price`,
      { company, source, ids: JSON.stringify(changed.map(({ id }) => id)) },
    )
    .map(({ name, count, unit, price }) => `“${name}”${toCount(count)}${unit}（每${unit}${cent2yuan(price)}元）`)
  if (texts.length) tell?.(`${texts.join('、')}已退货，退货价不变`)
}
