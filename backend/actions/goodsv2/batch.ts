/*
 * Sets new prices for all goods of one category through priceCategory. The categoryIds list has
 * room for ten ids, and category is the only type accepted.
 */
import { action } from '../../action.ts'
import { priceCategory } from '../../catalogue/categoryPrices.ts'
import { id, list, money, object, oneOf } from '../../input.ts'

export const batchUpdateGoodsPrices = action({
  access: 'goods-batch-priceset',
  writes: true,
  input: object({
    type: oneOf(['category']),
    data: object({ categoryIds: list(id, 10), price: money, market_price: money, bid_price: money, min_price: money }),
  }),
  run: ({ db, company, now }, { data }) => priceCategory(db, company, data, now),
})
