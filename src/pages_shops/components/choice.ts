import { cartLine, shopPrice } from '@/common/cartLine'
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

export const lineOf = (goods: ShopGoods, { unit, skus, num }: Choice): CartLine | undefined =>
  cartLine(goods, { unit, spec: skus.join('/'), count: num || 1 })
