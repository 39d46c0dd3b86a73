/*
 * Offers stocktaking to the phone: listing the counts, saving one and deleting one, each under its
 * own right. The work is done by the stocktaking module, which gets the context and the checked
 * input.
 */
import { action } from '../../action.ts'
import { deleteTaking, listTakings, saveTaking, takingForm } from '../../documents/stock/stocktaking.ts'
import { warehouseQuery } from '../../documents/stock/warehouseOrders.ts'
import { id, object } from '../../input.ts'

export const listOrders = action({
  access: ['stock-invetak-query', 'stock-invetak'],
  input: warehouseQuery,
  run: listTakings,
})

export const saveOrders = action({ access: 'stock-invetak-create', writes: true, input: takingForm, run: saveTaking })

export const deleteOrders = action({
  access: 'stock-invetak-delete',
  writes: true,
  input: object({ ordersId: id }),
  // Takes the bare id out of the input, as deleteTaking expects it.
  run: (context, { ordersId }) => deleteTaking(context, ordersId),
})
