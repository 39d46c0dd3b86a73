/*
 * Puts the shared trade steps to work on sales orders and adds what sales alone need: shipping,
 * later additions, lookup by code, parcels, and the customer's page with its signature. The staff
 * actions that write take the same path: find the row within the caller's company, check that the
 * step is allowed on it, check that it has not changed since it was read, then act. The customer's
 * two actions run without a login, so they take the company from the shared sale instead of from
 * the caller.
 */
import { action, refuse } from '../../action.ts'
import { tradeActions } from '../../documents/trade/actions.ts'
import { checkAllowed, openTrade } from '../../documents/trade/allowed.ts'
import { deliveriesOf } from '../../documents/trade/deliveries.ts'
import { supplements } from '../../documents/trade/fields.ts'
import { codeQuery, listSalesWithCode } from '../../documents/trade/lists.ts'
import { checkSignature, findSharedSale, readSale, readSharedSale, signFault } from '../../documents/trade/sales.ts'
import { ship, sign, supplement } from '../../documents/trade/steps.ts'
import { checkUnchanged, findTrade, readTrades } from '../../documents/trade/trade.ts'
import { outsider } from '../../accounts/viewer.ts'
import { pathOf } from '../../files/accountFiles.ts'
import { id, object, text, time } from '../../input.ts'

export const {
  listOrders,
  getOrders,
  getOrdersView,
  saveOrders,
  approvedOrders,
  applyStockOrders,
  completeOrders,
  cancelOrders,
  listMovedOn,
  deleteOrders,
} = tradeActions('sales')

export const deliverOrders = action({
  access: 'sales-orders-deliver',
  writes: true,
  input: object({ ordersId: id, update_time: time.optional() }),
  run(context, { ordersId, update_time }) {
    const row = findTrade(context.db, context.company, 'sales', ordersId)
    // Both checks come before ship, so a refusal leaves the order as it was. update_time is
    // optional and is handed on as it came.
    checkAllowed(context, 'sales', 'ship', row)
    checkUnchanged(row, update_time)
    ship(context, row)
  },
})

export const updateOrders = action({
  access: 'sales-orders-query',
  writes: true,
  input: object({ ordersId: id, upDatas: supplements, update_time: time.optional() }),
  run(context, { ordersId, upDatas, update_time }) {
    const row = findTrade(context.db, context.company, 'sales', ordersId)
    checkAllowed(context, 'sales', 'supplement', row)
    checkUnchanged(row, update_time)
    supplement(context, row, upDatas)
  },
})

export const queryOrdersByCode = action({
  access: 'xcode-query',
  input: codeQuery,
  run: listSalesWithCode,
})

/** The parcels of an order, with what their page says of the order itself. */
export const getOrdersDelivers = action({
  access: 'sales-orders-deliver',
  input: object({ ordersId: id }),
  run(context, { ordersId }) {
    const { db, company } = context
    // readTrades takes and returns a list; with one trade put in, its first row is the order.
    const [orders] = readTrades(context, [openTrade(context, 'sales', ordersId)])
    const { _id, orders_no, store_id, store, state, create_uname } = orders!
    // These six fields are picked by name, so what else the row holds does not reach the page.
    return {
      orders: { _id, orders_no, store_id, store, state, create_uname },
      deliver_orders: deliveriesOf(db, company, ordersId),
    }
  },
})

/** The order as its customer sees it, who has no login. */
export const getOrdersWithShare = action({
  access: 'none',
  input: object({ ordersId: id }),
  run: ({ db }, { ordersId }) => readSharedSale(db, ordersId),
})

export const signOrders = action({
  access: 'none',
  writes: true,
  input: object({ ordersId: id, signUrl: text(500), version: text(20) }),
  run({ db, now }, { ordersId, signUrl, version }) {
    // Without a login there is no company in the context. The one found with the sale is used for
    // reading the version and for signing.
    const { company, row } = findSharedSale(db, ordersId)
    const fault = signFault(db, ordersId)
    if (fault) refuse(fault)
    // Nobody signs for goods or a sum that he has not seen.
    if (version && version !== readSale(outsider(db, company), row).version) refuse('订单内容已变更，请核对后重新签收')
    checkSignature(db, ordersId, pathOf(signUrl))
    // Signing stands last, after the fault, the version and the picture have been checked.
    sign({ db, company, now }, row, signUrl)
  },
})
