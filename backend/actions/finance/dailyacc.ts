/*
 * Exposes the daily income and expense entries: create, list, read, approve and void. The work
 * lies in the daily and money documents; what is decided here is which right opens which action
 * and which part of the input is passed on. Orders are addressed by ordersId within the caller's
 * company.
 */
import { action } from '../../action.ts'
import { approveDaily, createDaily, dailyForm, listDaily, voidDaily } from '../../documents/money/daily.ts'
import { findMoney, moneyQuery, openMoney, readMoney } from '../../documents/money/money.ts'
import { seen } from '../../documents/seen.ts'
import { viewMoney } from '../../documents/money/view.ts'
import { id, object } from '../../input.ts'

const one = object({ ordersId: id })

export const createOrders = action({
  access: 'incpay-orders-create',
  writes: true,
  input: dailyForm,
  run: createDaily,
})

export const listOrders = action({
  access: ['incpay-orders-query', 'account-query', 'settle-member-stats'],
  input: moneyQuery,
  run: listDaily,
})

export const getOrders = action({
  access: 'incpay-orders-query',
  input: one,
  // The order is first found as a dailyacc of this company, then goes through openMoney with the
  // caller's context, and only then is read.
  run: (context, { ordersId }) =>
    readMoney(openMoney(context, findMoney(context.db, context.company, 'dailyacc', ordersId))),
})

/**
 * Also open to those who only create entries, unlike getOrders.
 */
export const getOrdersView = action({
  access: ['incpay-orders-query', 'incpay-orders-create'],
  input: one,
  run: (context, { ordersId }) => viewMoney(context, 'dailyacc', ordersId),
})

export const approvedOrders = action({
  access: 'incpay-orders-approve',
  writes: true,
  input: one,
  run: (context, { ordersId }) => approveDaily(context, ordersId),
})

export const deleteOrders = action({
  access: 'incpay-orders-delete',
  writes: true,
  input: seen,
  // The state from the form goes along with the id, so voidDaily knows which state the caller was
  // acting on.
  run: (context, { ordersId, state }) => voidDaily(context, ordersId, state),
})
