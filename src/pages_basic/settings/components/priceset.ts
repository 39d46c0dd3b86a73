import { mapPrices, noPrices, PRICE_FIELDS, toCents } from '@/common/goodsUtils'
import type { CategoryPrices, PriceLevel, YuanText } from '@/records/goods'

/** New prices as typed; an empty one leaves the price of the goods as it is. */
export interface PriceForm extends PriceLevel<YuanText> {
  categoryIds: string[]
  categoryName: string
}

export const emptyForm = (): PriceForm => ({ categoryIds: [], categoryName: '', ...noPrices() })

export const toChange = (form: PriceForm): CategoryPrices => ({ ...form, ...mapPrices(form, toCents) })

/** Why the change cannot be sent, in words for the user; "" when it can. */
export function checkChange(change: CategoryPrices): string {
  if (!change.categoryIds.length) return '请选择商品分类'
  if (!change.price) return '商品批发价不能为空'
  const fits = PRICE_FIELDS.every((field) => Number(change[field]) >= 0 && Number(change[field]) < Infinity)
  return fits ? '' : '价格项不能为负数'
}
