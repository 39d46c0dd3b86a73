/*
 * Places orders and reads them back, by account and not by company.
 */
import { z } from 'zod'
import { action } from '../../action.ts'
import { id, object, paging } from '../../input.ts'
import { boughtOrders, ordersForm, placeOrder, readShopOrders } from '../../shop/orders.ts'

/**
 * Only placing an order asks for an open shop through buyers; reading and listing go without it,
 * so a closed shop does not stop them.
 */
export const createOrders = action({ access: 'login', buyers: true, writes: true, input: ordersForm, run: placeOrder })

export const getOrders = action({
  access: 'none',
  input: id,
  run: ({ db, account }, orders) => readShopOrders(db, account, orders),
})

export const listOrders = action({
  access: 'login',
  // Before the first tap on a tab the phone sends an empty list.
  input: object({ ...paging, state: z.string().max(10).catch('') }),
  run: ({ db, account }, query) => boughtOrders(db, account, query),
})
