import type { TradeKind } from '@/records/orders'
import type { PermissionCode } from '../permissions'
import { routes } from '../routes'

const { sales, purchase } = routes

/** How the four trade documents differ. */
export interface Trade {
  kind: TradeKind
  name: string
  /** Its name where it stands among documents of all kinds, on paper too. */
  printed: string
  listUrl: string
  detailUrl: string
  /** Where their backend actions lie. */
  actions: 'salesv2/orders' | 'salesv2/refund' | 'purchasev2/orders' | 'purchasev2/refund'
  /** What their permission codes begin with. */
  right: 'sales-orders' | 'sales-refund' | 'purchase-orders' | 'purchase-refund'
  party: 'store' | 'supplier'
  bizType: 1 | 2
  isRefund: boolean
  /** What their goods do, as a word and as a stock type. */
  goods: '出库' | '入库'
  stockType: -1 | 3 | 2 | -2
  move: PermissionCode[]
  /** Receipt or payment that settles them, and the charge-off. */
  settledBy: 10 | 11 | 20 | 21
  chargeOff: 101 | 201
  number: string
  /** The settings of its print and of its picture. */
  paper: { print: string; picture: string }
}

/** Of a trade document that is neither a draft nor voided: figures count these. */
export const COUNTED_STATES = [1, 2, 3, 4, 9]

/** Looked up by everybody who handles trade documents, on the phone and in the backend. */
export const trades: Record<TradeKind, Trade> = {
  sales: {
    kind: 'sales',
    name: '销售单',
    printed: '销售单',
    listUrl: sales.ordersList,
    detailUrl: sales.ordersDetail,
    actions: 'salesv2/orders',
    right: 'sales-orders',
    party: 'store',
    bizType: 1,
    isRefund: false,
    goods: '出库',
    stockType: -1,
    move: ['sales-orders-outstock', 'stock-out'],
    settledBy: 10,
    chargeOff: 101,
    number: 'XSD',
    paper: { print: 'salesOrdersPrint', picture: 'salesOrdersView' },
  },
  'sales-refund': {
    kind: 'sales-refund',
    name: '退货单',
    printed: '销退单',
    listUrl: sales.refundList,
    detailUrl: sales.refundDetail,
    actions: 'salesv2/refund',
    right: 'sales-refund',
    party: 'store',
    bizType: 1,
    isRefund: true,
    goods: '入库',
    stockType: 3,
    move: ['sales-refund-intostock', 'stock-into'],
    settledBy: 11,
    chargeOff: 101,
    number: 'XTD',
    paper: { print: 'salesRefundPrint', picture: 'salesRefundView' },
  },
  purchase: {
    kind: 'purchase',
    name: '进货单',
    printed: '购货单',
    listUrl: purchase.ordersList,
    detailUrl: purchase.ordersDetail,
    actions: 'purchasev2/orders',
    right: 'purchase-orders',
    party: 'supplier',
    bizType: 2,
    isRefund: false,
    goods: '入库',
    stockType: 2,
    move: ['purchase-orders-intostock', 'stock-into'],
    settledBy: 20,
    chargeOff: 201,
    number: 'GHD',
    paper: { print: 'purchaseOrdersPrint', picture: 'purchaseOrdersView' },
  },
  'purchase-refund': {
    kind: 'purchase-refund',
    name: '进货退单',
    printed: '购退单',
    listUrl: purchase.refundList,
    detailUrl: purchase.refundDetail,
    actions: 'purchasev2/refund',
    right: 'purchase-refund',
    party: 'supplier',
    bizType: 2,
    isRefund: true,
    goods: '出库',
    stockType: -2,
    move: ['purchase-refund-outstock', 'stock-out'],
    settledBy: 21,
    chargeOff: 201,
    number: 'GTD',
    paper: { print: 'purchaseRefundPrint', picture: 'purchaseRefundView' },
  },
}
export const tradeKinds = Object.keys(trades) as TradeKind[]

export const isTradeKind = (kind: string): kind is TradeKind => Object.hasOwn(trades, kind)
