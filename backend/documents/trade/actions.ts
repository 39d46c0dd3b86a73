import { mayDo } from '../../accounts/members.ts'
import { action, type Access } from '../../action.ts'
import { id, object, time } from '../../input.ts'
import { trades, type PermissionCode, type TradeKind } from '../../shared.ts'
import { checkAllowed, openTrade } from './allowed.ts'
import { tradeRights } from '../rights.ts'
import { tradeForm, undoType } from './fields.ts'
import { knownLines, withBidPrices } from './knownLines.ts'
import { listTrades, tradeQuery } from './lists.ts'
import { readSale } from './sales.ts'
import { saveTrade } from './save.ts'
import { asKnown, seesSettlements, withoutSettlements } from './sight.ts'
import { approve, complete, moveRest, remove, undo } from './steps.ts'
import { checkUnchanged, findTrade, readTrade } from './trade.ts'
import { viewTrade } from './view.ts'

const ALL = 'approve-orders-all'

/** What can be done with each kind of trade document. */
export function tradeActions(kind: TradeKind) {
  const { right, isRefund, move } = trades[kind]
  const one = object({ ordersId: id })
  /** With the version that was seen: nobody approves, voids or takes back what a colleague has made of it since. */
  const seen = { ordersId: id, update_time: time.optional() }
  const read = kind === 'sales' ? readSale : readTrade
  const own = (name: string) => `${right}-${name}` as PermissionCode
  const step = (access: Access, name: Parameters<typeof checkAllowed>[2], run: typeof approve) =>
    action({
      access,
      writes: true,
      input: object(seen),
      run(context, { ordersId, update_time }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        checkAllowed(context, kind, name, row)
        checkUnchanged(row, update_time)
        run(context, row)
      },
    })

  return {
    listOrders: action({
      access: tradeRights[kind].read,
      input: tradeQuery,
      run: (context, query) => listTrades(context, kind, query),
    }),
    getOrders: action({
      access: 'member',
      input: one,
      run(context, { ordersId }) {
        const row = openTrade(context, kind, ordersId)
        const orders = read(context, row)
        // Sales of long ago were stored without: a column that reckons with the price would take it for 0.
        if (kind === 'sales' && mayDo(context.member, 'bid-price')) {
          orders.orders_goods = withBidPrices(context.db, context.company, orders.orders_goods!)
        }
        const known = asKnown(context.member, row, orders)
        return seesSettlements(context, row.party, trades[kind].bizType) ? known : withoutSettlements(known)
      },
    }),
    /** The document for paper and pictures. */
    getOrdersView: action({
      access: 'member',
      input: one,
      run: (context, { ordersId }) => viewTrade(context, kind, ordersId, context.origin),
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
      input: object({ ...seen, warehouseId: id }),
      run(context, { ordersId, warehouseId, update_time }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        checkAllowed(context, kind, 'move', row)
        checkUnchanged(row, update_time)
        moveRest(context, row, warehouseId)
      },
    }),
    cancelOrders: action({
      access: tradeRights[kind].undo,
      writes: true,
      input: object({ ...seen, type: undoType, relOrdersId: id }),
      run(context, { ordersId, type, relOrdersId, update_time }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        const steps = {
          stock: 'cancelStock',
          deliver: 'cancelDeliver',
          complete: 'cancelComplete',
          all: 'cancelAll',
        } as const
        checkAllowed(context, kind, steps[type], row)
        checkUnchanged(row, update_time)
        undo(context, row, type, relOrdersId)
      },
    }),
    /** Refused with what stands in the way where goods can't be taken back. Earlier phones expect a list. */
    listMovedOn: action({
      access: tradeRights[kind].undo,
      input: object({ ordersId: id, relOrdersId: id }),
      run(context, { ordersId, relOrdersId }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        context.db.attempt(() => undo(context, row, 'stock', relOrdersId))
        return []
      },
    }),
  }
}
