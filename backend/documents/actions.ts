import { mayDo } from '../accounts/members.ts'
import { action, type Access } from '../call.ts'
import { id, object } from '../input.ts'
import { trades, type PermissionCode, type TradeKind } from '../shared.ts'
import { rights } from './rights.ts'
import { tradeForm, undoType } from './fields.ts'
import { knownLines, withBidPrices } from './knownLines.ts'
import { listTrades, tradeQuery } from './lists.ts'
import { readSale } from './sales.ts'
import { saveTrade } from './save.ts'
import { seesMoney, withoutMoney } from './sight.ts'
import { approve, complete, moveRest, remove, undo } from './steps.ts'
import { findTrade, readTrade } from './trade.ts'
import { checkAllowed } from './who.ts'

const ALL = 'approve-orders-all'

/** What can be done with each kind of trade document. */
export function tradeActions(kind: TradeKind) {
  const { right, isRefund, move } = trades[kind]
  const one = object({ ordersId: id })
  const read = kind === 'sales' ? readSale : readTrade
  const own = (name: string) => `${right}-${name}` as PermissionCode
  const step = (access: Access, name: Parameters<typeof checkAllowed>[2], run: typeof approve) =>
    action({
      access,
      writes: true,
      input: one,
      run(context, { ordersId }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        checkAllowed(context, kind, name, row)
        run(context, row)
      },
    })

  return {
    listOrders: action({
      access: rights[kind].read,
      input: tradeQuery,
      run: (context, query) => listTrades(context, kind, query),
    }),
    getOrders: action({
      access: 'member',
      input: one,
      run(context, { ordersId }) {
        const orders = read(context, findTrade(context.db, context.company, kind, ordersId))
        // Sales of long ago were stored without: a column that reckons with the price would take it for 0.
        if (kind === 'sales' && mayDo(context.member, 'bid-price')) {
          orders.orders_goods = withBidPrices(context.db, context.company, orders.orders_goods!)
        }
        return seesMoney(context.member, kind) ? orders : withoutMoney(orders)
      },
    }),
    saveOrders: action({
      access: own('create'),
      writes: true,
      input: tradeForm(kind),
      before: (context, { ordersId, data }) => knownLines(context, kind, ordersId, data.orders_goods),
      run: (context, { ordersId, data }, orders_goods) => saveTrade(context, kind, ordersId, { ...data, orders_goods }),
    }),
    approvedOrders: step([own('approve'), ALL], 'approve', approve),
    completeOrders: step(isRefund ? ALL : own('complete'), 'complete', complete),
    deleteOrders: step('member', 'delete', remove),
    applyStockOrders: action({
      access: move,
      writes: true,
      input: object({ ordersId: id, warehouseId: id }),
      run(context, { ordersId, warehouseId }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        checkAllowed(context, kind, 'move', row)
        moveRest(context, row, warehouseId)
      },
    }),
    cancelOrders: action({
      access: rights[kind].undo,
      writes: true,
      input: object({ ordersId: id, type: undoType, relOrdersId: id }),
      run(context, { ordersId, type, relOrdersId }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        const steps = { stock: 'cancelStock', deliver: 'cancelDeliver', complete: 'cancelComplete' } as const
        checkAllowed(context, kind, steps[type], row)
        undo(context, row, type, relOrdersId)
      },
    }),
  }
}
