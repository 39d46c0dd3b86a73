import { action } from '../../call.ts'
import { toCount } from '../../exact.ts'
import { id, object } from '../../input.ts'

export const getGoodsSkuStockData = action({
  access: 'member',
  input: object({ goodsId: id, warehouseId: id }),
  run: ({ db, company }, { goodsId, warehouseId }) =>
    db
      .all<{ sku_name: string; quantity: number }>(
        `select combination sku_name, sum(quantity) quantity from stock
         where company = :company and goods = :goodsId and (:warehouseId = '' or warehouse = :warehouseId)
         group by combination`,
        { company, goodsId, warehouseId },
      )
      .map(({ sku_name, quantity }) => ({ sku_name, remain_count: toCount(quantity) })),
})
