/*
 * Builds the set of actions for one kind of settlement document, so that receipts, payments and
 * charge-offs share their code and differ in rights and kind. Every action names the rights it
 * needs and the shape of its input, then hands over to the functions of money.ts or to the ledger.
 * Where an id comes in, it is first looked up together with the kind, so the right for one kind
 * does not reach the documents of another.
 */
import { mayDo } from '../../accounts/members.ts'
import { action } from '../../action.ts'
import { toTenths } from '../../exact.ts'
import { amount, id, object } from '../../input.ts'
import { settle, unsettle, useAdvance } from '../../ledgers/money.ts'
import { purchaseMoney, type PermissionCode } from '../../shared.ts'
import {
  createSettle,
  findMoney,
  listMoney,
  moneyQuery,
  openMoney,
  readMoney,
  settledLines,
  settleForm,
  type SettleKind,
} from './money.ts'
import { viewMoney } from './view.ts'
import { moneyRights } from '../rights.ts'
import { seen } from '../seen.ts'

/** What can be done with receipts, payments and charge-offs. */
export function settleActions(kind: SettleKind) {
  // For receipts own('create') gives receipt-orders-create. The cast keeps the compiler from
  // checking the result, so a new action needs a code of this pattern.
  const own = (name: string) => `${kind}-orders-${name}` as PermissionCode
  const one = object({ ordersId: id })
  return {
    createOrders: action({
      access: own('create'),
      writes: true,
      input: settleForm,
      run: (context, { data }) => createSettle(context, kind, data),
    }),
    listOrders: action({
      access: [own('query'), ...moneyRights[kind].read],
      input: moneyQuery,
      run(context, query) {
        // Who comes here by way of customers reads nothing of what suppliers are paid.
        const seesSuppliers = mayDo(context.member, [own('query'), ...purchaseMoney])
        // The parentheses matter, as listMoney joins its conditions with and. It sets no :account
        // itself; that has to come with the parameters of the other conditions it puts in.
        return listMoney(context, kind, query, seesSuppliers ? undefined : '(biz_type <> 2 or maker = :account)')
      },
    }),
    getOrders: action({
      access: own('query'),
      input: one,
      run(context, { ordersId }) {
        const { db, company } = context
        // Finding the document proves only that it exists; openMoney then asks whether this viewer
        // may see it.
        const row = openMoney(context, findMoney(db, company, kind, ordersId))
        // An advance settles nothing and has no entry in the map, so it gets an empty list.
        return { ...readMoney(row), orders_list: settledLines(db, company, [row.id]).get(row.id) ?? [] }
      },
    }),
    /** The document for paper and pictures, also an entry of the daily books. */
    getOrdersView: action({
      access: [own('query'), own('create'), 'incpay-orders-query', 'incpay-orders-create'],
      input: one,
      run: (context, { ordersId }) => viewMoney(context, kind, ordersId),
    }),
    approvedOrders: action({
      access: own('approve'),
      writes: true,
      input: one,
      run: (context, { ordersId }) => settle(context, findMoney(context.db, context.company, kind, ordersId).id),
    }),
    deleteOrders: action({
      access: own('delete'),
      writes: true,
      input: seen,
      // The state is the one the caller has seen; findMoney compares it before anything is
      // reversed.
      run: (context, { ordersId, state }) =>
        unsettle(context, findMoney(context.db, context.company, kind, ordersId, state).id),
    }),
    /** Lays what is left of an advance over the party's open orders. */
    chargeOffOrders: action({
      access: own('approve'),
      writes: true,
      // Not more than the question has named.
      input: object({ ordersId: id, money: amount.min(0).optional() }),
      // Without a sum no limit is passed on. A sum of 0 is a limit too, so the test is for
      // undefined and not for a falsy value.
      run: (context, { ordersId, money }) =>
        useAdvance(
          context,
          findMoney(context.db, context.company, kind, ordersId).id,
          kind === 'receipt' ? 'sales' : 'purchase',
          money === undefined ? undefined : toTenths(money),
        ),
    }),
  }
}
