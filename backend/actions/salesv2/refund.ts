/*
 * Hands out the shared trade actions bound to 'sales-refund', without getOrdersView.
 */
import { tradeActions } from '../../documents/trade/actions.ts'

export const {
  listOrders,
  getOrders,
  saveOrders,
  approvedOrders,
  applyStockOrders,
  completeOrders,
  cancelOrders,
  listMovedOn,
  deleteOrders,
} = tradeActions('sales-refund')
