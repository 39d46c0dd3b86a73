import { mayDo, type Member } from '../accounts/members.ts'
import { trades, type Orders, type OrdersLine, type PermissionCode, type TradeKind } from '../shared.ts'

/** Who may ask for lists: beside the readers those whose forms pick documents. */
export const READERS: Record<TradeKind, PermissionCode[]> = {
  sales: [
    'sales-orders-query',
    'sales-refund-create',
    'receipt-orders-create',
    'chargeoff-orders-create',
    'settle-store-stats',
  ],
  'sales-refund': ['sales-refund-query', 'payment-orders-create', 'chargeoff-orders-create'],
  purchase: [
    'purchase-orders-query',
    'purchase-refund-create',
    'payment-orders-create',
    'chargeoff-orders-create',
    'settle-supplier-stats',
  ],
  'purchase-refund': ['purchase-refund-query', 'receipt-orders-create', 'chargeoff-orders-create'],
}

/**
 * Every member may open a purchase, from the goods that it brought. What they cost is for those who may see purchase
 * prices or deal with purchases: also for whoever books the goods in, which he does at the price of the document.
 */
export const seesMoney = (member: Member, kind: TradeKind): boolean =>
  trades[kind].party === 'store' ||
  mayDo(member, ['bid-price', 'approve-orders-all', ...READERS[kind], ...trades[kind].move]) ||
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

/** What goods cost the seller, as the form of a sale copies it into the lines. */
const BID_PRICES = ['bid_price', 'last_bid_price']
export const withoutBidPrices = (line: OrdersLine): OrdersLine => only(line, (name) => !BID_PRICES.includes(name))

/** Who may not see purchase prices sends lines without them: those that were stored stay. */
export function keepBidPrices<Line extends OrdersLine>(lines: readonly Line[], before: readonly OrdersLine[]): Line[] {
  const left = [...before]
  return lines.map((line) => {
    const place = left.findIndex(
      ({ goods_id, goods_spec = '', goods_unit }) =>
        goods_id === line.goods_id && goods_spec === (line.goods_spec ?? '') && goods_unit === line.goods_unit,
    )
    const [stored] = place < 0 ? [] : left.splice(place, 1)
    return stored ? { ...line, ...only(stored, (name) => BID_PRICES.includes(name)) } : line
  })
}
