import { createHash } from 'node:crypto'
import { findCompany } from '../../accounts/companies.ts'
import { outsider } from '../../accounts/viewer.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import type { Database } from '../../database/index.ts'
import { readSetting } from '../../database/settings.ts'
import { refuse } from '../../refuse.ts'
import {
  lineFields,
  tellingFields,
  type Orders,
  type OrdersLine,
  type OrdersParty,
  type TableColumn,
} from '../../shared.ts'
import { deliveriesOf } from './deliveries.ts'
import { findTrade, readTrade, type TradeRow } from './trade.ts'

/** Who sells, as the customer sees him. */
function publisherOf(db: Database, company: string): OrdersParty {
  const { name, contact = '', telephone = '', address } = findCompany(db, company)
  return { name, contact, telephone, address }
}

/** A sales order whole, with its seller and its parcels. */
export function readSale(viewer: Viewer, row: TradeRow): Orders {
  const orders = readTrade(viewer, row)
  return {
    ...orders,
    version: versionOf(orders),
    publisher: publisherOf(viewer.db, viewer.company),
    deliver_orders: deliveriesOf(viewer.db, viewer.company, row.id),
  }
}

/** What a customer signs for. What the company notes beside it is no reason to ask him again. */
const SIGNED = ['remark', 'orders_extend_fees', 'orders_discount_money', 'orders_total_money'] as const
function versionOf(orders: Orders): string {
  const lines = orders.orders_goods!.map((line) =>
    pick(line, ['goods_name', 'goods_spec', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money']),
  )
  const content = JSON.stringify([orders.store?.name, pick(orders, SIGNED), lines])
  return createHash('sha256').update(content).digest('base64url').slice(0, 16)
}

/** Whoever knows the id of an order may open it; the company is that of the order. */
export function findSharedSale(db: Database, id: string): { company: string; row: TradeRow } {
  const found = db.one<{ company: string }>(`select company from trade where id = :id and kind = 'sales'`, { id })
  if (!found) refuse('该销售单不存在或已删除', 'document-gone')
  return { company: found.company, row: findTrade(db, found.company, 'sales', id) }
}

/** All that the customer is told of an order. What is added to orders later stays inside until it is named here. */
const SHOWN = [
  '_id',
  'orders_no',
  'orders_date',
  'create_uname',
  'state',
  'stock_state',
  'settle_state',
  'publisher',
  'remark',
  'goods_total_count',
  'goods_total_money',
  'goods_original_money',
  'goods_discount_money',
  'orders_extend_fee',
  'orders_extend_fees',
  'orders_discount_money',
  'orders_total_money',
  'orders_identifys',
  'stock_orders_ids',
  'refund_orders_ids',
  'refund_total_money',
  'settle_money',
  'settle_discount_money',
  'settle_chargeoff_money',
  'signature_url',
  'signature_time',
  'version',
] as const satisfies readonly (keyof Orders)[]
const ARREARS = ['prev_unsettle_money', 'total_unsettle_money', 'total_unsettle_count'] as const

export const LINE = lineFields('shared')
/** What goods cost the seller, what others pay for them, and where they come from. */
export const INTERNAL = ['cost_price', 'bid_price', 'last_bid_price', 'last_price', 'min_price', 'supplier_name']

export const pick = <T extends object>(record: T, names: readonly string[]): Partial<T> =>
  Object.fromEntries(Object.entries(record).filter(([name]) => names.includes(name))) as Partial<T>

/** The seller's settings of the page, as far as they concern the customer. */
function sharedTheme(db: Database, company: string): Record<string, any> | null {
  const theme = readSetting(db, company, 'salesOrdersDetail')
  if (!theme) return null
  const columns: TableColumn[] = theme.tableColumns ?? []
  const internal = tellingFields(INTERNAL, columns)
  return {
    ...pick(theme, ['showState', 'tableMode', 'tableItems', 'tableSummary', 'showSignature', 'showUnSettleAccumulate']),
    tableColumns: columns
      .filter(({ name }) => !internal.has(name))
      .map((column) => pick(column, ['name', 'label', 'width', 'inputType', 'valueType', 'sum'])),
  }
}

export function readSharedSale(db: Database, id: string) {
  const { company, row } = findSharedSale(db, id)
  const orders = readSale(outsider(db, company), row)
  // It is no affair of his any more, and may be entered anew for somebody else.
  if (row.state < 0) return pick(orders, ['_id', 'orders_no', 'orders_date', 'state', 'publisher'])
  const theme_data = sharedTheme(db, company)
  const columns: string[] = (theme_data?.tableColumns ?? []).map(({ name }: TableColumn) => name)
  const shownColumns = columns.filter((name) => theme_data!.tableItems?.includes(name))
  return {
    ...pick(orders, [...SHOWN, ...(theme_data?.showUnSettleAccumulate ? ARREARS : [])]),
    store: pick(orders.store!, ['name', 'contact', 'telephone', 'address']),
    orders_goods: orders.orders_goods!.map((line: OrdersLine) => pick(line, [...LINE, ...shownColumns])),
    deliver_orders: orders.deliver_orders!.map((parcel) =>
      pick(parcel, ['_id', 'express_no', 'express_name', 'imgs', 'remark']),
    ),
    theme_data,
  }
}

/** Signatures lie under their month, and their names begin with the order: "temp-sign-file/202701/ID-3059.png". */
const signedOrder = (path: string): string => /^temp-sign-file\/\d{6}\/([a-z\d]+)-/.exec(path)?.[1] ?? ''

/** Why an order cannot be signed as it stands; "" when it can. */
export function signFault(db: Database, id: string): string {
  const order = db.one<{ state: number; signed: number | null }>(
    `select state, signed from trade where id = :id and kind = 'sales'`,
    { id },
  )
  if (!order) return '该销售单不存在或已删除'
  if (order.state < 0) return '该订单已作废，无需签收'
  if (order.signed) return '该订单已签收'
  return order.state < 2 ? '订单尚未出库，暂不能签收' : ''
}

/** The order for which a picture with this path would be the signature, and what speaks against that. */
export function orderToSign(db: Database, path: string): { id: string; fault: string } {
  const id = signedOrder(path)
  return { id, fault: id && signFault(db, id) }
}

/** Somebody may not like his signature and sign again, but nobody fills the disk with the help of a link. */
const MOST_SIGNATURES = 20
export function hasManySignatures(db: Database, id: string): boolean {
  const { sent } = db.one<{ sent: number }>('select count(*) sent from file where path glob :name', {
    name: `temp-sign-file/*/${id}-*`,
  })!
  return sent >= MOST_SIGNATURES
}

/** Only a picture that was taken for this very order is a signature of it. */
export function checkSignature(db: Database, id: string, path: string): void {
  const isPicture = db.one(`select 1 from file where path = :path and type like 'image/%'`, { path })
  if (!isPicture || signedOrder(path) !== id) refuse('签名图片有误，请重新签名', 'bad-data')
}
