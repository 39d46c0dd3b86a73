/*
 * Takes the receipt order actions from settleActions, without a getOrdersView.
 */
import { settleActions } from '../../documents/money/actions.ts'

export const { createOrders, listOrders, getOrders, approvedOrders, deleteOrders, chargeOffOrders } =
  settleActions('receipt')
