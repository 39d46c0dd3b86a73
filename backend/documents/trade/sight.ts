import { mayDo, type Member } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import type { Database } from '../../database/index.ts'
import {
  BID_PRICES,
  constant,
  hiddenPrices,
  lineFields,
  priceFields,
  purchaseMoney,
  trades,
  withFormula,
  type Orders,
  type OrdersLine,
  type PermissionCode,
  type TableColumn,
  type TradeKind,
} from '../../shared.ts'
import { partyRights, tradeRights } from '../rights.ts'
import { knowsStore, ownParties } from '../who.ts'
import type { TradeRow } from './trade.ts'

type SeenRow = Pick<TradeRow, 'kind' | 'state' | 'open'>

/**
 * What purchases cost is for those who may see purchase prices, or who buy and pay. Whoever books goods in needs to know
 * how much, and does it at the price of the document.
 */
export const seesMoney = (member: Member, kind: TradeKind): boolean =>
  trades[kind].party === 'store' || mayDo(member, purchaseMoney)

/**
 * What has settled a document tells what its party has paid for others, too. Payments of purchases are for those who may
 * see what purchases cost, receipts of sales for those who know the customer's account.
 */
export function seesSettlements(viewer: Viewer, party: string, bizType: number): boolean {
  if (bizType === trades.purchase.bizType) return seesMoney(viewer.member, 'purchase')
  const { member } = viewer
  if (mayDo(member, tradeRights.sales.seeAll) || ownParties(viewer, [party]).has(party)) return true
  return mayDo(member, partyRights.store) && knowsStore(viewer, party)
}

/** Whether a form that the member may fill in offers this document to be settled. */
const isOffered = (member: Member, { kind, state, open }: SeenRow): boolean =>
  state > 0 &&
  open !== 0 &&
  constant.SETTLE_TYPES.some(
    ({ type, takes }) =>
      takes?.includes(kind) &&
      // What is below 0 is settled by money that flows the other way.
      (type === 'chargeoff' || kind === takes[0] || open < 0) &&
      mayDo(member, `${type}-orders-create` as PermissionCode),
  )

/** What a form of money needs to know of a document, beside its number. */
const OPEN_SUMS = [
  'orders_total_money',
  'unsettle_money',
  'settle_money',
  'settle_discount_money',
  'settle_chargeoff_money',
]

/** A document as the member may know it. */
export function asKnown(member: Member, row: SeenRow, orders: Orders): Orders {
  if (seesMoney(member, row.kind)) return orders
  const sums = isOffered(member, row) ? only(orders, (name) => OPEN_SUMS.includes(name)) : {}
  return { ...withoutMoney(orders), ...sums }
}

export const withoutSettlements = (orders: Orders): Orders =>
  only(orders, (name) => name !== 'settle_orders_ids' && name !== 'settle_orders')

/** Lines may carry columns of the company's own, and what these tell nobody knows. */
const PLAIN = lineFields('stock')
const only = <T extends object>(record: T, test: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(record).filter(([name]) => test(name))) as T

/** A document that tells what was moved, and nothing of what it cost. */
const withoutMoney = (orders: Orders): Orders => ({
  ...only(withoutSettlements(orders), (name) => !/_(money|fees?|costs?)$/.test(name)),
  orders_goods: orders.orders_goods!.map((line) => only(line, (name) => PLAIN.includes(name))),
})

/** The columns that the company has chosen for its sales, on whatever page. */
export function salesColumns(db: Database, company: string): TableColumn[] {
  const settings = db.all<{ columns: string | null }>(
    `select data -> '$.tableColumns' columns from setting
     where company = :company and name in ('salesOrdersForm', 'salesOrdersDetail', 'salesOrdersTable')`,
    { company },
  )
  return settings.flatMap(({ columns }): TableColumn[] => (columns && JSON.parse(columns)) || []).map(withFormula)
}
/**
 * The fields of a sale's lines that tell a member what goods cost the seller: also columns that the company works out from
 * it. None for whoever may know it.
 */
export function secretFields(db: Database, company: string, member: Member): Set<string> {
  const prices = hiddenPrices((code) => mayDo(member, code))
  return prices.length ? priceFields(prices, salesColumns(db, company)) : new Set()
}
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
  return lines.map((sent) => {
    const line = withoutSecrets(sent, secret) as Line
    const stored = before.find(({ line_id }) => line_id === line.line_id)
    // A box costs something else than the bottle that it was, and so does what was typed over it.
    const isOther = (['goods_id', 'goods_spec', 'goods_unit'] as const).some(
      (name) => (stored?.[name] ?? '') !== (line[name] ?? ''),
    )
    if (!stored || isOther) return line
    const isSame = (['goods_cnt', 'goods_price', 'total_money'] as const).every((name) => stored[name] === line[name])
    return { ...line, ...only(stored, (name) => secret.has(name) && (isSame || BID_PRICES.includes(name))) }
  })
}
