/*
 * Exposes transfers between accounts: create, list, read, approve and void. Each action passes its
 * checked input to the transfer documents together with the context, so only rights and input
 * shapes are settled here. Approving and voiding accept either of two rights, reading does not.
 */
import { action } from '../../action.ts'
import {
  approveTransfer,
  createTransfer,
  getTransfer,
  listTransfers,
  transferForm,
  voidTransfer,
} from '../../documents/money/transfers.ts'
import { moneyQuery } from '../../documents/money/money.ts'
import { seen } from '../../documents/seen.ts'
import { id, object } from '../../input.ts'

const one = object({ ordersId: id })

export const saveOrders = action({
  access: 'transf-orders-create',
  writes: true,
  input: transferForm,
  run: createTransfer,
})

export const listOrders = action({ access: 'transf-orders-query', input: moneyQuery, run: listTransfers })

export const getOrders = action({
  access: 'transf-orders-query',
  input: one,
  run: (context, { ordersId }) => getTransfer(context, ordersId),
})

// The list asks for the rights of daily entries, the transfer's own page for those of transfers.
export const approvedOrders = action({
  access: ['transf-orders-approve', 'incpay-orders-approve'],
  writes: true,
  input: one,
  run: (context, { ordersId }) => approveTransfer(context, ordersId),
})

/**
 * The form's state goes along with the id, so voidTransfer learns which state the caller had
 * before him.
 */
export const deleteOrders = action({
  access: ['transf-orders-delete', 'incpay-orders-delete'],
  writes: true,
  input: seen,
  run: (context, { ordersId, state }) => voidTransfer(context, ordersId, state),
})
