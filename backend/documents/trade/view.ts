/*
 * Builds what the other side of a trade gets on paper or as a picture. The row is opened for the
 * viewer first, then its contents and debts are read, and asKnown passes over them before a field
 * is picked, so what it withholds cannot come back through the lists. Head and lines are copied by
 * named keys, while values that belong to the paper alone are added afterwards.
 */
import type { Viewer } from '../../accounts/viewer.ts'
import { drawCode } from '../../files/drawCode.ts'
import { constant, routes, tellingFields, trades, type Orders, type TradeKind } from '../../shared.ts'
import { paperOf } from '../paper.ts'
import { openTrade } from './allowed.ts'
import { INTERNAL, LINE, pick } from './sales.ts'
import { asKnown, salesColumns } from './sight.ts'
import { arrears, readTrade } from './trade.ts'

/** What the other side may read. What is added to documents later stays inside until it is named here. */
const FIELDS = [
  '_id',
  'orders_no',
  'orders_date',
  'create_uname',
  'approved_uname',
  'state',
  'remark',
  'orders_remark',
  'settle_state',
  'store',
  'supplier',
  'signature_url',
  'signature_time',
  'reason_type',
  'reason_content',
  'goods_total_count',
  'goods_total_money',
  'goods_original_money',
  'goods_discount_money',
  'orders_extend_fee',
  'orders_extend_fees',
  'orders_discount_money',
  'orders_total_money',
  'settle_money',
  'settle_chargeoff_money',
  'settle_discount_money',
  'settle_advance_money',
  'unsettle_money',
  'prev_unsettle_money',
  'total_unsettle_money',
  'total_unsettle_count',
]

/** How it was paid: 微信、现金. */
const settledBy = ({ db, company }: Viewer, id: string) =>
  db.one<{ type: number | null; names: string | null }>(
    `select max(settle_type) type, group_concat(distinct nullif(money_order.data ->> '$.account_name', '')) names
     from settle_line line join money_order on money_order.company = line.company and money_order.id = money
     where line.company = :company and trade = :id and live = 1`,
    { company, id },
  )!

/** The maker has signed it once for all, if he wanted to. */
const signatureOf = ({ db }: Viewer, account: string): string =>
  db.one<{ url: string }>('select url from signature where account = :account and is_default = 1', { account })?.url ??
  ''

/** A document as it is printed or drawn for the other side. */
export function viewTrade(viewer: Viewer, kind: TradeKind, ordersId: string, origin: string) {
  const { db, company, member } = viewer
  const row = openTrade(viewer, kind, ordersId)
  // On a name that both results have, the figure from arrears wins, because it is spread last.
  const read = { ...readTrade(viewer, row), ...arrears(db, company, row) }
  const orders = asKnown(member, row, read)
  const paper = paperOf(db, company, trades[kind].paper)
  const columns = salesColumns(db, company)
  const internal = tellingFields(INTERNAL, columns)
  // A line carries the keys of LINE and the company's own columns, less those found in internal.
  const shown = columns.map(({ name }) => name).filter((name) => !internal.has(name))
  const party = (orders.store ?? orders.supplier)!
  // The query aggregates without grouping, so it gives a row even when nothing has settled the
  // document. Both values are null then and become 0 and an empty text below.
  const { type, names } = settledBy(viewer, row.id)
  // The -> operator yields JSON text, not a plain value, which is why identity is parsed below.
  const identity = db.one<{ identity: string | null }>(
    `select data -> '$.identity' identity from store where company = :company and id = :party`,
    { company, party: row.party },
  )?.identity
  const isWalkIn = row.party === constant.WALK_IN_STORE_ID
  // Only a sale has a page of its own for the customer.
  const address = kind === 'sales' ? `${origin}/app/#${routes.sales.ordersDetail}?share=true&id=${row.id}` : ''
  // The paper comes first, so bizInfo and orders replace keys of the same name in it. Outside
  // sales the empty address short-circuits and orders_qrcode stays an empty text.
  return {
    ...paper,
    bizInfo: { ...party, ...(identity && !isWalkIn && { identity: JSON.parse(identity) }) },
    orders: {
      ...pick(orders as Orders, FIELDS),
      company_id: company,
      settle_type: type ?? 0,
      settle_type_text: (names ?? '').replaceAll(',', '、'),
      create_signurl: signatureOf(viewer, row.maker),
      orders_qrcode: address && drawCode(address),
      orders_goods: orders.orders_goods!.map((line) => pick(line, [...LINE, ...shown])),
    },
  }
}
