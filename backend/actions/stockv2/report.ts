/*
 * Gives the stock figures of one warehouse, or of all when warehouseId is empty.
 */
import { action } from '../../action.ts'
import { readStockStats } from '../../catalogue/stock.ts'
import { id, object } from '../../input.ts'

export const getStockStatsData = action({
  access: 'stock-manage',
  long: true,
  input: object({ warehouseId: id }),
  run: (context, { warehouseId }) => readStockStats(context, warehouseId),
})
