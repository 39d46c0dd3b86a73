import { productOf, shopPrice } from '@/common/shopPrices'
import type { CartLine, ShopGoods } from '@/records/shop'

export interface Choice {
  unit: string
  /** The chosen value of each spec, "" where none is. */
  skus: string[]
  num: number
}

/** A goods opens on its base unit and on the specs of its first price row. */
export const startChoice = ({ unit, spec_list, sku_datas }: ShopGoods): Choice => ({
  unit,
  skus: spec_list.map((_, place) => sku_datas[0]?.skus[place] ?? ''),
  num: 1,
})

export const priceOf = (goods: ShopGoods, { unit, skus }: Choice) => shopPrice(goods, unit, skus.join('/'))

/** A line of the cart; what the trader has no price for costs nothing until he says what. */
export function lineOf(goods: ShopGoods, choice: Choice): CartLine {
  const price = priceOf(goods, choice)
  const goods_cnt = choice.num || 1
  return {
    goods_id: goods.goods_id,
    goods_name: goods.name,
    goods_no: goods.code,
    goods_img: goods.img,
    goods_sku_id: price?.sku_id ?? '',
    goods_unit: choice.unit,
    goods_unitdesc: goods.unit_list.find(({ unit }) => unit === choice.unit)?.unit_desc ?? '',
    goods_spec: choice.skus.join('/') || goods.spec,
    goods_cnt,
    goods_price: price?.price ?? 0,
    total_money: productOf(price?.price, goods_cnt),
    remark: '',
    ...(!price && { unpriced: true }),
  }
}
