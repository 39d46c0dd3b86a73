/*
 * Exports the order actions that tradeActions builds for the purchase side.
 */
import { tradeActions } from '../../documents/trade/actions.ts'

export const {
  listOrders,
  getOrders,
  getOrdersView,
  saveOrders,
  approvedOrders,
  applyStockOrders,
  completeOrders,
  cancelOrders,
  listMovedOn,
  deleteOrders,
} = tradeActions('purchase')
