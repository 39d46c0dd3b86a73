/*
 * Exposes stock transfers as actions that check access and input, then delegate to the transfers
 * module. Every action except the listing sets writes. The three progress steps share one access
 * name, while listing, saving and deleting have their own.
 */
import { action } from '../../action.ts'
import {
  advance,
  carryOut,
  complete,
  deleteTransfer,
  listTransfers,
  saveTransfer,
  transferForm,
} from '../../documents/stock/transfers.ts'
import { warehouseQuery } from '../../documents/stock/warehouseOrders.ts'
import { seen } from '../../documents/seen.ts'
import { id, object } from '../../input.ts'

const one = object({ ordersId: id })

export const listOrders = action({ access: 'stock-transfer-query', input: warehouseQuery, run: listTransfers })

export const saveOrders = action({
  access: 'stock-transfer-create',
  writes: true,
  input: transferForm,
  run: saveTransfer,
})

export const approvedOrders = action({
  access: 'stock-transfer',
  writes: true,
  input: one,
  // The 0 and 1 are fixed here, so the request picks the order but not this pair.
  run: (context, { ordersId }) => advance(context, ordersId, 0, 1),
})

export const processOrders = action({
  access: 'stock-transfer',
  writes: true,
  input: one,
  run: (context, { ordersId }) => carryOut(context, ordersId),
})

export const completeOrders = action({
  access: 'stock-transfer',
  writes: true,
  input: one,
  run: (context, { ordersId }) => complete(context, ordersId),
})

export const deleteOrders = action({
  access: 'stock-transfer-delete',
  writes: true,
  input: seen,
  // Unlike the progress steps, deletion also forwards a state taken from the input.
  run: (context, { ordersId, state }) => deleteTransfer(context, ordersId, state),
})
