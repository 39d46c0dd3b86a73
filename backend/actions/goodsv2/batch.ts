import { action, refuse } from '../../call.ts'
import { writeGoods } from '../../catalogue/goods.ts'
import { id, list, money, object, oneOf } from '../../input.ts'
import { PRICE_FIELDS, scalePrice, summarizeSkus, type GoodsData } from '../../shared.ts'

/** Gives all goods of a category the same prices for one base unit; other units follow by their scale. */
export const batchUpdateGoodsPrices = action({
  access: 'goods-batch-priceset',
  writes: true,
  input: object({
    type: oneOf(['category']),
    data: object({ categoryIds: list(id, 10), price: money, market_price: money, bid_price: money, min_price: money }),
  }),
  run({ db, company, now }, { data }) {
    // The path also names the parent, whose other goods are not meant.
    const category = data.categoryIds.at(-1) || refuse('请选择商品分类')
    if (!data.price) refuse('商品批发价不能为空')
    if (PRICE_FIELDS.some((field) => Number(data[field]) < 0)) refuse('价格项不能为负数')
    const given = PRICE_FIELDS.filter((field) => data[field] !== '')
    const rows = db.all<{ id: string; data: string }>(
      'select id, data from goods where company = :company and deleted = 0 and instr(cids, :category)',
      { company, category: ` ${category} ` },
    )
    for (const row of rows) {
      const goods: GoodsData = JSON.parse(row.data)
      for (const sku of goods.sku_datas) {
        for (const field of given) sku[field] = scalePrice(data[field], sku.scale)
      }
      writeGoods(db, company, row.id, { ...goods, ...summarizeSkus(goods.sku_datas, goods.unit) }, now)
    }
  },
})
