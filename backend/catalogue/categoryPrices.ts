import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { PRICE_FIELDS, scalePrice, summarizeSkus, type CategoryPrices, type GoodsData } from '../shared.ts'
import { writeGoods } from './goods.ts'

/** Gives all goods of a category the same prices for one base unit; other units follow by their scale. */
export function priceCategory(
  db: Database,
  company: string,
  data: Omit<CategoryPrices, 'categoryName'>,
  now: number,
): void {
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
}
