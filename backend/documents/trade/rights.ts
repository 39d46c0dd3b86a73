import { trades, type PermissionCode, type TradeKind } from '../../shared.ts'

/** Who may move goods, by hand or for some kind of document. */
export const anyMove: PermissionCode[] = Object.values(trades).flatMap(({ move }) => move)

interface Rights {
  /** May ask for lists: beside the readers those whose forms pick documents. */
  read: PermissionCode[]
  /** See what others have made. */
  seeAll: PermissionCode[]
  /** Know figures that count all of them, and see the documents behind these. */
  count: PermissionCode[]
  /** May take a step back. */
  undo: PermissionCode[]
}

/** Who takes money or pays needs to know what stands against it. */
export const settlers: PermissionCode[] = ['receipt-orders-create', 'payment-orders-create', 'chargeoff-orders-create']

const COUNT_SALES: PermissionCode[] = ['sales-stats-all', 'sales-report-all']

/** Who may do what with the trade documents of each kind, where no single document is asked about. */
export const rights: Record<TradeKind, Rights> = {
  sales: {
    read: ['sales-orders-query', 'sales-refund-create', ...settlers, 'settle-store-stats'],
    seeAll: ['query-orders-all', 'sales-orders-query-all'],
    count: COUNT_SALES,
    undo: ['sales-orders-cancel'],
  },
  'sales-refund': {
    read: ['sales-refund-query', ...settlers, 'settle-store-stats'],
    seeAll: ['query-orders-all', 'sales-refund-query-all'],
    count: COUNT_SALES,
    undo: ['sales-refund-cancel'],
  },
  purchase: {
    read: ['purchase-orders-query', 'purchase-refund-create', ...settlers, 'settle-supplier-stats'],
    seeAll: ['query-orders-all', 'purchase-orders-intostock', 'purchase-refund-outstock'],
    count: [],
    undo: ['purchase-orders-cancel'],
  },
  'purchase-refund': {
    read: ['purchase-refund-query', ...settlers, 'settle-supplier-stats'],
    seeAll: ['query-orders-all', 'purchase-orders-intostock', 'purchase-refund-outstock'],
    count: [],
    undo: ['purchase-orders-cancel', 'stock-out'],
  },
}
