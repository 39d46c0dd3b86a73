import type { CartLine, ShopGoods } from '@/records/shop'
import { specCombinations } from './goodsUtils/skus'
import { productOf, shopPrice } from './shopPrices'

interface Wish {
  unit: string
  /** The chosen specs, "红/S". */
  spec: string
  count: number
  remark?: string
}

/**
 * What a buyer wants as the catalogue has it now; nothing where the goods has no such unit or spec. What the trader has no
 * price for costs nothing until he says what.
 */
export function cartLine(goods: ShopGoods, { unit, spec, count, remark = '' }: Wish): CartLine | undefined {
  const known = goods.unit_list.find((entry) => entry.unit === unit)
  const hasSpecs = goods.spec_list.length > 0
  const isKnown = !hasSpecs || specCombinations(goods.spec_list).some((values) => values.join('/') === spec)
  if (!known || !isKnown) return undefined
  const price = shopPrice(goods, unit, hasSpecs ? spec : '')
  return {
    goods_id: goods.goods_id,
    goods_name: goods.name,
    goods_no: goods.code,
    goods_img: goods.img,
    goods_sku_id: price?.sku_id ?? '',
    goods_unit: unit,
    goods_unitdesc: known.unit_desc,
    goods_spec: hasSpecs ? spec : goods.spec,
    goods_cnt: count,
    goods_price: price?.price ?? 0,
    total_money: productOf(price?.price, count),
    remark,
    ...(!price && { unpriced: true }),
  }
}
