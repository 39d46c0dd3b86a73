import { tradeActions } from '../../documents/actions.ts'

export const {
  listOrders,
  getOrders,
  saveOrders,
  approvedOrders,
  applyStockOrders,
  completeOrders,
  cancelOrders,
  deleteOrders,
} = tradeActions('sales-refund')
