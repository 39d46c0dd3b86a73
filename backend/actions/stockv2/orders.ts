import { action } from '../../action.ts'
import { anyMove } from '../../documents/rights.ts'
import { bookForm, deleteStockOrder, stockForm } from '../../documents/stock/orders.ts'
import { id, list, object } from '../../input.ts'
import { listStockOrders, readStockOrder, stockOrdersQuery } from '../../documents/stock/list.ts'
import { readsStockOrders } from '../../shared.ts'

export const listOrders = action({ access: readsStockOrders, input: stockOrdersQuery, run: listStockOrders })
export const getOrders = action({
  access: 'member',
  input: object({ ordersId: id }),
  run: (context, { ordersId }) => readStockOrder(context, ordersId),
})

export const intoOrders = action({
  access: anyMove,
  writes: true,
  input: stockForm,
  run: (context, { data }) => bookForm(context, data, 1),
})

export const outOrders = action({
  access: anyMove,
  writes: true,
  input: stockForm,
  run: (context, { data }) => bookForm(context, data, -1),
})

const one = object({ ordersId: id })
export const deleteOrders = action({
  access: ['stock-into', 'stock-out'],
  writes: true,
  input: one,
  run: (context, { ordersId }) => deleteStockOrder(context, ordersId),
})
/** Refused with what stands in the way where one can't be voided. Earlier phones expect a list. */
export const listMovedOn = action({
  access: ['stock-into', 'stock-out'],
  input: one,
  run(context, { ordersId }) {
    context.db.attempt(() => deleteStockOrder(context, ordersId))
    return []
  },
})

/** Names those of the stock orders that can still be undone, in the order in which they were made. */
export const getSimpleOrdersList = action({
  access: 'member',
  input: object({ ordersIds: list(id, 1000).default([]) }),
  run: ({ db, company }, { ordersIds }) =>
    db.all(
      `select id _id, no orders_no from stock_order
       where company = :company and id in (select value from json_each(:ids)) and state = 1 order by create_time, no`,
      { company, ids: JSON.stringify(ordersIds) },
    ),
})
