import { part, toCount } from '../../exact.ts'
import type { Mover } from '../../ledgers/stock.ts'
import { cent2yuan } from '../../shared.ts'
import type { StoredLine } from './lines.ts'

interface Returned {
  goods: string
  combination: string
  name: string
  unit: string
  count: number
  price: number
}

/** What has gone back of a document was credited at a price that both sides agreed on: it stays when the document's changes. */
export function tellReturned(
  { db, company, tell }: Mover,
  source: string,
  now: readonly StoredLine[],
  isMeant: (line: Returned) => boolean,
): void {
  const isAsNow = ({ goods, combination, unit, price }: Returned) =>
    now.some(
      (line) => line.goods === goods && line.combination === combination && line.unit === unit && line.price === price,
    )
  const texts = db
    .all<Returned>(
      `select goods, combination, unit, sum(count) count, line.data ->> '$.goods_price' price,
         goods.name || iif(combination = '', '', '(' || combination || ')') name
       from trade join trade_line line on line.company = trade.company and line.orders = trade.id
         join goods on goods.company = line.company and goods.id = line.goods
       where trade.company = :company and source = :source and trade.state > 0
       group by goods, combination, unit, price`,
      { company, source },
    )
    .filter((line) => isMeant(line) && !isAsNow(line))
    .map(({ name, count, unit, price }) => `“${name}”${toCount(count)}${unit}（每${unit}${cent2yuan(price)}元）`)
  if (texts.length) tell?.(`${texts.join('、')}已退货，退货价不变`)
}

/** The same for a sale whose prices were put right. */
export function tellResold(
  mover: Mover,
  source: string,
  before: readonly StoredLine[],
  after: readonly StoredLine[],
): void {
  const changed = after.filter((line) => {
    const old = before.find(({ id }) => id === line.id)
    return old && Math.abs(part(old.total, line.base, old.base) - line.total) > 10
  })
  tellReturned(mover, source, after, ({ goods, combination }) =>
    changed.some((line) => line.goods === goods && line.combination === combination),
  )
}
