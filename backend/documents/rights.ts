import { trades, type PermissionCode, type TradeKind } from '../shared.ts'

/** Who may do what with documents and see what of them, where no single one is asked about. */

/** May move goods, by hand or for some kind of document. */
export const anyMove: PermissionCode[] = Object.values(trades).flatMap(({ move }) => move)

/** Takes money, pays or charges off, and needs to know what stands against it. */
const anySettling: PermissionCode[] = ['receipt-orders-create', 'payment-orders-create', 'chargeoff-orders-create']

interface Rights {
  /** May ask for lists: beside the readers those whose forms pick documents. */
  read: PermissionCode[]
  /** See what others have made. */
  seeAll: PermissionCode[]
  /** Know figures that count all of them, and see the documents behind these, or settle them whoever has made them. */
  count: PermissionCode[]
  /** May take a step back. */
  undo: PermissionCode[]
}

const COUNT_SALES: PermissionCode[] = ['sales-stats-all', 'sales-report-all']
/** Forms of money offer what is open with suppliers also to those who know nothing else of it. */
const SETTLE_PURCHASES: PermissionCode[] = ['receipt-orders-create', 'chargeoff-orders-create']

export const tradeRights: Record<TradeKind, Rights> = {
  sales: {
    read: ['sales-orders-query', 'sales-refund-create', ...anySettling, 'settle-store-stats'],
    seeAll: ['query-orders-all', 'sales-orders-query-all'],
    count: COUNT_SALES,
    undo: ['sales-orders-cancel'],
  },
  'sales-refund': {
    read: ['sales-refund-query', ...anySettling, 'settle-store-stats'],
    seeAll: ['query-orders-all', 'sales-refund-query-all'],
    count: COUNT_SALES,
    undo: ['sales-refund-cancel'],
  },
  purchase: {
    read: ['purchase-orders-query', 'purchase-refund-create', ...anySettling, 'settle-supplier-stats'],
    seeAll: ['query-orders-all', 'purchase-orders-intostock', 'purchase-refund-outstock'],
    count: SETTLE_PURCHASES,
    undo: ['purchase-orders-cancel'],
  },
  'purchase-refund': {
    read: ['purchase-refund-query', ...anySettling, 'settle-supplier-stats'],
    seeAll: ['query-orders-all', 'purchase-orders-intostock', 'purchase-refund-outstock'],
    count: SETTLE_PURCHASES,
    undo: ['purchase-orders-cancel', 'stock-out'],
  },
}

/** Money of a party flows both ways. */
const FLOWS: PermissionCode[] = [
  'receipt-orders-create',
  'payment-orders-create',
  'settle-store-stats',
  'settle-supplier-stats',
]
/** The readers of each kind have a right of its own beside these. */
export const moneyRights: Record<'receipt' | 'payment' | 'chargeoff' | 'dailyacc', Pick<Rights, 'read' | 'count'>> = {
  receipt: { read: FLOWS, count: ['receipt-orders-stats', 'account-query'] },
  payment: { read: FLOWS, count: ['payment-orders-stats', 'account-query'] },
  chargeoff: { read: [], count: [] },
  dailyacc: { read: ['settle-member-stats'], count: ['incpay-orders-stats', 'account-query'] },
}

/** Settles with a party, takes goods back from it or reads its figures: needs what colleagues have written down for it. */
export const partyRights: Record<'store' | 'supplier' | 'member', PermissionCode[]> = {
  store: [...anySettling, 'sales-refund-create', 'settle-store-stats', 'store-bill'],
  supplier: ['payment-orders-create', 'purchase-refund-create', 'settle-supplier-stats', 'supplier-bill'],
  member: ['settle-member-stats'],
}

/** Reads what customers (1), suppliers (2) and members (3) have settled, and still owe. */
export const settleRights = {
  1: 'settle-store-stats',
  2: 'settle-supplier-stats',
  3: 'settle-member-stats',
} as const satisfies Record<number, PermissionCode>
