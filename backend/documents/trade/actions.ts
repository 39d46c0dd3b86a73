import { mayDo } from '../../accounts/members.ts'
import { action, type Access } from '../../action.ts'
import { toCount } from '../../exact.ts'
import { id, object, time } from '../../input.ts'
import { leftSince } from '../../ledgers/since.ts'
import { trades, type PermissionCode, type TradeKind } from '../../shared.ts'
import { checkAllowed } from './allowed.ts'
import { rights } from './rights.ts'
import { tradeForm, undoType } from './fields.ts'
import { knownLines, withBidPrices } from './knownLines.ts'
import { listTrades, tradeQuery } from './lists.ts'
import { readSale } from './sales.ts'
import { saveTrade } from './save.ts'
import { seesMoney, withoutMoney } from './sight.ts'
import { approve, complete, moveRest, remove, undo } from './steps.ts'
import { checkUnchanged, findTrade, readTrade } from './trade.ts'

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
      input: object({ ordersId: id, warehouseId: id, update_time: time.optional() }),
      run(context, { ordersId, warehouseId, update_time }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        checkAllowed(context, kind, 'move', row)
        checkUnchanged(row, update_time)
        moveRest(context, row, warehouseId)
      },
    }),
    cancelOrders: action({
      access: rights[kind].undo,
      writes: true,
      input: object({ ordersId: id, type: undoType, relOrdersId: id }),
      run(context, { ordersId, type, relOrdersId }) {
        const row = findTrade(context.db, context.company, kind, ordersId)
        const steps = {
          stock: 'cancelStock',
          deliver: 'cancelDeliver',
          complete: 'cancelComplete',
          all: 'cancelAll',
        } as const
        checkAllowed(context, kind, steps[type], row)
        undo(context, row, type, relOrdersId)
      },
    }),
    /** What somebody should know before he takes goods back that have come in: these have left since, at their old cost. */
    listMovedOn: action({
      access: rights[kind].undo,
      input: object({ ordersId: id, relOrdersId: id }),
      run({ db, company }, { ordersId, relOrdersId }) {
        const booked = db.all<{ id: string }>(
          `select id from stock_order where company = :company and source = :id and state = 1
             and (:one = '' or id = :one)`,
          { company, id: findTrade(db, company, kind, ordersId).id, one: relOrdersId },
        )
        return leftSince(
          db,
          company,
          booked.map(({ id }) => id),
        ).map(({ name, base, unit }) => ({ goods_name: name, goods_cnt: toCount(base), goods_unit: unit }))
      },
    }),
  }
}
