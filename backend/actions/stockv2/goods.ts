/*
 * Answers for the stock of goods: lists, the page of one goods, its movements, and the corrections
 * of count and cost. The inputs are checked by their schemas, and the catalogue and stock modules
 * do the work with the caller's context. What is decided here is little: who is turned away from
 * the page of a goods, and which of two cost prices counts.
 */
import { seenWarehouses } from '../../accounts/members.ts'
import { action, refuse } from '../../action.ts'
import { findGoods } from '../../catalogue/goods.ts'
import {
  listMoves,
  listStockGoods,
  listStockSkus,
  stockQuery,
  stockSkuQuery,
  warningOf,
} from '../../catalogue/listStock.ts'
import { readPlaces, readSkuStocks, readStockGoods } from '../../catalogue/stock.ts'
import { changeCost, clearStock, correctStock } from '../../documents/stock/corrections.ts'
import { amount, count, counted, id, list, money, object, optionalCount, paging, text } from '../../input.ts'
import type { GoodsData } from '../../shared.ts'

export const listGoods = action({ access: 'stock-query', input: stockQuery, run: listStockGoods })
export const listGoodsSkus = action({ access: 'stock-query', input: stockSkuQuery, run: listStockSkus })

export const getGoodsDetail = action({
  access: 'member',
  input: object({ goodsId: id }),
  run(context, { goodsId }) {
    const row = findGoods(context.db, context.company, goodsId)
    // trace_type falls back to 0 for goods whose stored data does not name it.
    const { spec_list, trace_type = 0 }: GoodsData = JSON.parse(row.data)
    // A 0 would be taken for sold out.
    if (seenWarehouses(context.member) === '[]') refuse('您还没有任何仓库的权限', 'no-permission')
    const [stock] = readStockGoods(context, [row])
    // Later parts win where names coincide: the warning bounds over the stock row, then the goods'
    // own specs and trace type, and last the places.
    return { ...stock!, ...warningOf(row), spec_list, trace_type, stocks: readPlaces(context, goodsId) }
  },
})

export const getGoodsSkuStockData = action({
  access: 'member',
  input: object({ goodsId: id, goodsSkuId: text(200), warehouseId: id }),
  // The goods is looked up in the caller's company first; the sku and the warehouse then narrow
  // what is read of it.
  run: (context, { goodsId, goodsSkuId, warehouseId }) =>
    readSkuStocks(context, findGoods(context.db, context.company, goodsId), {
      skuId: goodsSkuId,
      warehouse: warehouseId,
    }),
})

export const listGoodsStream = action({
  access: 'member',
  input: object({ ...paging, goodsId: id }),
  run: (context, { goodsId, ...place }) => listMoves(context, goodsId, place),
})

export const deleteGoods = action({
  access: 'stock-goods-delete',
  writes: true,
  input: object({ goodsId: id, stockId: text(300) }),
  run: (context, { goodsId, stockId }) => clearStock(context, goodsId, stockId),
})

/**
 * Beside the typed count and price each row may carry loaded_count and loaded_price, what the
 * table showed when it was opened. correctStock gets both and so can tell a typed change from a
 * sale made meanwhile.
 */
export const updateGoodsStock = action({
  access: 'stock-edit-count',
  writes: true,
  input: object({
    goodsId: id,
    warehouseId: id,
    stockData: list(
      object({
        stock_id: text(300),
        sku_id: text(200),
        cost_price: money,
        remain_count: counted,
        loaded_count: optionalCount,
        loaded_price: amount.optional(),
      }),
    ),
  }),
  run: (context, { goodsId, warehouseId, stockData }) => correctStock(context, goodsId, warehouseId, stockData),
})

export const updateGoodsCostPrice = action({
  access: 'stock-edit-cost',
  writes: true,
  input: object({ goodsId: id, costPrice: amount, unitScale: count.default(1), unitPrice: amount.optional() }),
  // A unitPrice of 1000 with a unitScale of 12 gives 83.33… a piece, where costPrice says 83.3.
  // Without a unitPrice, or with a scale of 0 that can't be divided by, costPrice counts.
  run(context, { goodsId, costPrice, unitScale, unitPrice }) {
    // The price for a piece was rounded on the phone: 10.00 for a dozen would come back as 9.996.
    const price = unitPrice !== undefined && unitScale > 0 ? unitPrice / unitScale : costPrice
    changeCost(context, goodsId, price)
  },
})
