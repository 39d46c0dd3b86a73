import { mayDo, type Member } from '../accounts/members.ts'
import type { Database } from '../database/index.ts'
import {
  BID_PRICES,
  bidPriceFields,
  trades,
  type Orders,
  type OrdersLine,
  type TableColumn,
  type TradeKind,
} from '../shared.ts'
import { rights } from './rights.ts'

/**
 * Every member may open a purchase, from the goods that it brought. What they cost is for those who may see purchase
 * prices or deal with purchases: also for whoever books the goods in, which he does at the price of the document.
 */
export const seesMoney = (member: Member, kind: TradeKind): boolean =>
  trades[kind].party === 'store' ||
  mayDo(member, ['bid-price', 'approve-orders-all', ...rights[kind].read, ...trades[kind].move]) ||
  member.permissions.some((code) => code.startsWith('purchase-'))

/** Lines may carry columns of the company's own, and what these tell nobody knows. */
const PLAIN = [
  'goods_id',
  'goods_sku_id',
  'goods_img',
  'goods_no',
  'goods_name',
  'goods_spec',
  'goods_unit',
  'goods_cnt',
  'goods_cnt_items',
  'remark',
  'trace_type',
  'unit_scale',
  'refund_cnt',
  'stock_cnt',
]
const only = <T extends object>(record: T, test: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => test(name))) as T

/** A document that tells what was moved, and nothing of what it cost. */
export const withoutMoney = (orders: Orders): Orders => ({
  ...only(orders, (name) => !/_(money|fees?|costs?)$/.test(name)),
  orders_goods: orders.orders_goods!.map((line) => only(line, (name) => PLAIN.includes(name))),
})

/** The columns that the company has chosen for its sales, on whatever page. */
export function salesColumns(db: Database, company: string): TableColumn[] {
  const settings = db.all<{ columns: string | null }>(
    `select data -> '$.tableColumns' columns from setting
     where company = :company and name in ('salesOrdersForm', 'salesOrdersDetail', 'salesOrdersTable')`,
    { company },
  )
  return settings.flatMap(({ columns }) => (columns && JSON.parse(columns)) || [])
}
/** The fields of a sale's lines that tell what goods cost the seller: also columns that the company works out from it. */
export const secretFields = (db: Database, company: string): Set<string> => bidPriceFields(salesColumns(db, company))
export const withoutSecrets = (line: OrdersLine, secret: ReadonlySet<string>): OrdersLine =>
  only(line, (name) => !secret.has(name))

/**
 * Who may not see purchase prices cannot tell them: those that were stored stay. What was worked out from them stays as
 * long as the line does.
 */
export function keepSecrets<Line extends OrdersLine>(
  lines: readonly Line[],
  before: readonly OrdersLine[],
  secret: ReadonlySet<string>,
): Line[] {
  const left = [...before]
  return lines.map((sent) => {
    const line = withoutSecrets(sent, secret) as Line
    const place = left.findIndex(
      ({ goods_id, goods_spec = '', goods_unit }) =>
        goods_id === line.goods_id && goods_spec === (line.goods_spec ?? '') && goods_unit === line.goods_unit,
    )
    const [stored] = place < 0 ? [] : left.splice(place, 1)
    if (!stored) return line
    const isSame = (['goods_cnt', 'goods_price', 'total_money'] as const).every((name) => stored[name] === line[name])
    return { ...line, ...only(stored, (name) => (isSame ? secret.has(name) : BID_PRICES.includes(name))) }
  })
}
