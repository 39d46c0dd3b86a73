import { remembersPrices } from '../../catalogue/goods.ts'
import { part, toTenths } from '../../exact.ts'
import type { CountedLine } from '../../ledgers/lines.ts'
import type { Mover } from '../../ledgers/stock.ts'
import { constant, type TradeKind } from '../../shared.ts'
import type { TradeForm } from './fields.ts'
import type { StoredLine } from './lines.ts'
import type { TradeRow } from './trade.ts'

const priceKey = ({ goods, combination, unit }: CountedLine, price: number) =>
  [goods, combination, unit, price].join('\n')

/**
 * Remembers what goods cost last, for everybody and for this customer. Gifts and returned goods tell nothing, nor do
 * prices that an earlier document had before: newer ones may have been agreed since.
 */
function rememberPrices(
  mover: Mover,
  kind: TradeKind,
  party: string,
  form: TradeForm,
  lines: readonly CountedLine[],
  before: readonly StoredLine[],
) {
  const { db, company, now } = mover
  const known = new Set(before.map((line) => priceKey(line, line.price)))
  const remembers = remembersPrices(db, company)
  const column = kind === 'sales' ? 'last_price' : 'last_bid_price'
  for (const [place, line] of lines.entries()) {
    const { goods, combination, unit, scale, base, closed } = line
    if (!goods) continue
    const { goods_price, gift, biz_type } = form.orders_goods[place]!
    const price = toTenths(goods_price)
    const isPrice = base > 0 && !closed && !gift && !biz_type && price > 0 && !known.has(priceKey(line, goods_price))
    db.run(
      `update goods set order_time = :now ${isPrice ? `, ${column} = :piece` : ''} where company = :company and id = :goods`,
      { company, goods, now, piece: part(price, 1000, scale) },
    )
    if (kind !== 'sales' || !isPrice) continue
    db.run(
      `insert into party_price (company, party, goods, combination, unit, last_price, own_price)
       values (:company, :party, :goods, :combination, :unit, :price, :own)
       on conflict do update set last_price = :price, own_price = :own`,
      {
        company,
        party,
        goods,
        combination,
        unit,
        price,
        own: remembers && party !== constant.WALK_IN_STORE_ID ? price : null,
      },
    )
  }
}

/**
 * A line of a sales order that was deleted, or had been entered for another customer, tells nothing: what he paid before
 * it is his price again.
 */
export function forgetPrices({ db, company }: Mover, party: string, lines: readonly StoredLine[]): void {
  for (const { goods, combination, unit, scale, price } of lines) {
    const told = { company, party, goods, combination, unit, price: toTenths(price) }
    const isIt = `company = :company and party = :party and goods = :goods and combination = :combination
      and unit = :unit and last_price = :price`
    if (!db.one(`select 1 from party_price where ${isIt}`, told)) continue
    // Crates may have been smaller then, or called otherwise. No order is older than its goods: of a new one the many
    // orders of passing customers are not looked through.
    const before = db.one<{ price: number; scale: number }>(
      `select line.data ->> '$.goods_price' price, scale
       from trade cross join trade_line line on line.company = trade.company and line.orders = trade.id
       where trade.company = :company and trade.party = :party and trade.kind = 'sales' and state >= 0
         and trade.create_time >= (select create_time from goods where company = :company and id = :goods)
         and goods = :goods and combination = :combination and (unit = :unit or scale = :scale) and closed = 0
         and base > 0 and line.data ->> '$.goods_price' > 0
         and coalesce(line.data ->> '$.gift', '') in ('', 0) and coalesce(line.data ->> '$.biz_type', '') = ''
       order by trade.create_time desc, trade.id desc, place desc limit 1`,
      { ...told, scale },
    )
    const earlier = before ? part(toTenths(before.price), scale, before.scale) : null
    db.run(
      `update party_price set last_price = :earlier, own_price = iif(own_price = :price, :earlier, own_price)
       where ${isIt}`,
      { ...told, earlier },
    )
  }
}

/** Takes note of what a document that is saved tells of prices, and forgets what it says no more. */
export function notePrices(
  mover: Mover,
  kind: TradeKind,
  party: string,
  form: TradeForm,
  lines: readonly CountedLine[],
  before: TradeRow | undefined,
  old: readonly StoredLine[],
): void {
  const isSame = before?.party === party && !before.voided
  rememberPrices(mover, kind, party, form, lines, isSame ? old : [])
  if (!before || kind !== 'sales') return
  const told = new Set(lines.map((line, place) => priceKey(line, form.orders_goods[place]!.goods_price)))
  forgetPrices(mover, before.party, isSame ? old.filter((line) => !told.has(priceKey(line, line.price))) : old)
}
