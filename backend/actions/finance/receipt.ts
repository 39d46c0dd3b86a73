import { settleActions } from '../../documents/moneyActions.ts'

export const { createOrders, listOrders, getOrders, approvedOrders, deleteOrders, chargeOffOrders } =
  settleActions('receipt')
