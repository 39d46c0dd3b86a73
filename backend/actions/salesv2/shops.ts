/*
 * Lets staff list the orders that came in through the online shop and accept them, within their
 * own company.
 */
import { action } from '../../action.ts'
import { id } from '../../input.ts'
import { acceptOrders, receivedOrders, receivedQuery } from '../../shop/orders.ts'

export const listOrders = action({
  access: 'online-orders-query',
  input: receivedQuery,
  run: ({ db, company }, query) => receivedOrders(db, company, query),
})

export const approvedOrders = action({
  access: 'online-orders-query',
  writes: true,
  input: id,
  // The input is a bare id here, not an object with an ordersId.
  run: ({ db, company }, orders) => acceptOrders(db, company, orders),
})
