import { action } from '../../call.ts'
import { tradeActions } from '../../documents/actions.ts'
import { supplements } from '../../documents/fields.ts'
import { codeQuery, listSalesWithCode } from '../../documents/lists.ts'
import { ship, supplement } from '../../documents/steps.ts'
import { findTrade } from '../../documents/trade.ts'
import { checkAllowed } from '../../documents/who.ts'
import { id, object } from '../../input.ts'

export const {
  listOrders,
  getOrders,
  saveOrders,
  approvedOrders,
  applyStockOrders,
  completeOrders,
  cancelOrders,
  deleteOrders,
} = tradeActions('sales')

export const deliverOrders = action({
  access: 'sales-orders-deliver',
  writes: true,
  input: object({ ordersId: id }),
  run(context, { ordersId }) {
    const row = findTrade(context.db, context.company, 'sales', ordersId)
    checkAllowed(context, 'sales', 'ship', row)
    ship(context, row)
  },
})

export const updateOrders = action({
  access: 'sales-orders-query',
  writes: true,
  input: object({ ordersId: id, upDatas: supplements }),
  run(context, { ordersId, upDatas }) {
    const row = findTrade(context.db, context.company, 'sales', ordersId)
    checkAllowed(context, 'sales', 'supplement', row)
    supplement(context, row, upDatas)
  },
})

export const queryOrdersByCode = action({
  access: 'xcode-query',
  input: codeQuery,
  run: listSalesWithCode,
})
