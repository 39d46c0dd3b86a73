import type { PermissionCode } from './permissions'

/** The role that makes a member an administrator. */
export const ADMINISTRATOR = 'manager-admin'

/** What everybody is granted with his invitation tells what he may see in his work, and gives him none. */
const LOOKS = /^(wh-.+|all-wh|(all-|bid-|market-|min-|cost-)?price)$/
/** Whether these roles and grants give a member anything to do. */
export const giveWork = (roles: readonly string[], permissions: readonly string[]): boolean =>
  roles.length > 0 || permissions.some((code) => !LOOKS.test(code))

/** Reads the orders by which goods have come and gone: one code has a box, the other comes with a ready-made role. */
export const readsStockOrders: PermissionCode[] = ['stock-orders', 'stock-stream']

/** Knows what purchases cost: sees purchase prices, or buys and pays. Salesmen collect money and charge returns off, too. */
export const purchaseMoney: PermissionCode[] = [
  'bid-price',
  'purchase-orders-create',
  'purchase-orders-approve',
  'purchase-refund-create',
  'purchase-refund-approve',
  'approve-orders-all',
  'payment-orders-create',
  'settle-supplier-stats',
]
