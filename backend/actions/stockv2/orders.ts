import { action } from '../../call.ts'
import { bookForm, stockForm } from '../../documents/stockOrders.ts'
import { listStockOrders, readStockOrder, stockOrdersQuery } from '../../documents/stockRecords.ts'
import { id, object } from '../../input.ts'
import { unbook } from '../../ledgers/stock.ts'

export const listOrders = action({ access: 'stock-stream', input: stockOrdersQuery, run: listStockOrders })
export const getOrders = action({
  access: 'member',
  input: object({ ordersId: id }),
  run: (context, { ordersId }) => readStockOrder(context, ordersId),
})

export const intoOrders = action({
  access: 'stock-into',
  writes: true,
  input: stockForm,
  run: (context, { data }) => bookForm(context, data, 1),
})

export const outOrders = action({
  access: 'stock-out',
  writes: true,
  input: stockForm,
  run: (context, { data }) => bookForm(context, data, -1),
})

export const deleteOrders = action({
  access: ['stock-into', 'stock-out'],
  writes: true,
  input: object({ ordersId: id }),
  run: (context, { ordersId }) => unbook(context, ordersId),
})
