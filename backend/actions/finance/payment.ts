/*
 * Takes the payment order actions, getOrdersView included, from the shared settleActions.
 */
import { settleActions } from '../../documents/money/actions.ts'

export const { createOrders, listOrders, getOrders, getOrdersView, approvedOrders, deleteOrders, chargeOffOrders } =
  settleActions('payment')
