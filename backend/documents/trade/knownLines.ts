import type { Viewer } from '../../accounts/viewer.ts'
import { bidPriceIn } from '../../catalogue/stock.ts'
import type { Database } from '../../database/index.ts'
import {
  BID_PRICES,
  calculateRow,
  cent2yuan,
  FormulaError,
  mapMoneyFields,
  priceFields,
  trades,
  yuan2cent,
  type GoodsData,
  type OrdersLine,
  type TableColumn,
  type TradeKind,
} from '../../shared.ts'
import { keepSecrets, salesColumns, secretFields } from './sight.ts'

const isMissing = (value: unknown): boolean => value === undefined || value === null || value === ''

/** The lines of a document as they were saved last. */
const savedLines = (db: Database, company: string, id: string): OrdersLine[] =>
  db
    .all<{ id: string; data: string }>(
      'select id, data from trade_line where company = :company and orders = :id order by place',
      { company, id },
    )
    .map(({ id: line_id, data }) => ({ ...JSON.parse(data), line_id }))

/** Lines with what their goods are bought for on this day, where it is not known better. */
export function withBidPrices<Line extends OrdersLine>(db: Database, company: string, lines: readonly Line[]): Line[] {
  const ids = JSON.stringify(lines.filter(({ bid_price }) => isMissing(bid_price)).map(({ goods_id }) => goods_id))
  const rows = db.all<{ id: string; data: string }>(
    'select id, data from goods where company = :company and id in (select value from json_each(:ids))',
    { company, ids },
  )
  const found = new Map(rows.map(({ id, data }) => [id, JSON.parse(data) as GoodsData]))
  return lines.map((line) => {
    const goods = found.get(line.goods_id ?? '')
    if (!goods || !isMissing(line.bid_price)) return line
    const bid_price = bidPriceIn(goods, line.goods_unit ?? '', line.goods_spec ?? '')
    return bid_price ? { ...line, bid_price } : line
  })
}

/** Works out the columns that a line lacks. A formula that fails on it leaves them empty. */
async function withColumns<Line extends OrdersLine>(line: Line, columns: readonly TableColumn[]): Promise<Line> {
  const missing = columns.filter(({ name }) => isMissing(line[name]))
  if (!missing.length) return line
  const row = mapMoneyFields({ ...line }, cent2yuan) as Record<string, unknown>
  try {
    await calculateRow(row, missing)
  } catch (error) {
    if (error instanceof FormulaError) return line
    throw error
  }
  const told = missing.map(({ name }) => [name, row[name]]).filter(([, value]) => Number.isFinite(Number(value)))
  return { ...line, ...mapMoneyFields(Object.fromEntries(told), yuan2cent) }
}

/**
 * The lines of a sale with what its goods cost the seller, and what the company's columns make of it. Whoever enters them
 * may not see that, or does not look at it yet; whoever looks later finds the profit of that day.
 */
export async function knownLines<Line extends OrdersLine>(
  { db, company, member }: Viewer,
  kind: TradeKind,
  ordersId: string,
  lines: Line[],
): Promise<Line[]> {
  if (trades[kind].party !== 'store') return lines
  const columns = salesColumns(db, company)
  const hidden = secretFields(db, company, member)
  const kept = hidden.size ? keepSecrets(lines, savedLines(db, company, ordersId), hidden) : lines
  if (kind !== 'sales') return kept
  // What the books say of the cost is known once the goods have left.
  const secret = priceFields(BID_PRICES, columns)
  const costs = priceFields(['cost_price'], columns)
  const told = columns.filter(
    ({ name, valueFunc }) => valueFunc && secret.has(name) && !costs.has(name) && !BID_PRICES.includes(name),
  )
  // Form and detail page may have the same column.
  const missing = [...new Map(told.map((column) => [column.name, column])).values()]
  return Promise.all(withBidPrices(db, company, kept).map((line) => withColumns(line, missing)))
}
