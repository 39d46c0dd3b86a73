/*
 * Looks up one barcode among the goods of the caller's company and returns fields to fill a form
 * with. findByCode supplies the goods and, where a price row carries the code, that row's id, from
 * which the spec is taken.
 */
import { action, refuse } from '../../action.ts'
import { findByCode } from '../../catalogue/goods.ts'
import { flag, object, text } from '../../input.ts'
import type { GoodsData } from '../../shared.ts'

/** What the company's own goods tell about a retail barcode. */
export const queryBarCode = action({
  access: 'goods-edit',
  input: object({ barcode: text(100), isOptional: flag.optional() }),
  run({ db, company }, { barcode, isOptional }) {
    // An empty barcode skips the search and ends in the same branch as an unknown one.
    const row = barcode && findByCode(db, company, barcode)
    if (!row) return isOptional ? {} : refuse('未查询到该条码的商品信息，请手动填写')
    const goods: GoodsData = JSON.parse(row.data)
    const sku = row.sku && goods.sku_datas.find(({ sku_id }) => sku_id === row.sku)
    return {
      goods_id: row.id,
      name: goods.name,
      brand: goods.brand_name,
      manuName: goods.producer,
      spec: (sku && sku.name) || goods.spec,
      image: goods.img,
    }
  },
})
