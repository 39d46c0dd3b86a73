import { productOf, sumOf } from '@/common/shopPrices'
import type { CartLine } from '@/records/shop'

export interface Cart {
  /** One entry for each goods, in the order in which they came in. */
  goodsIds: string[]
  goodsList: CartLine[]
  /** Lines, not pieces. */
  totalCount: number
  totalAmount: number
}

export const emptyCart = (): Cart => ({ goodsIds: [], goodsList: [], totalCount: 0, totalAmount: 0 })

export const withTotals = (goodsList: CartLine[]): Cart => ({
  goodsIds: [...new Set(goodsList.map(({ goods_id }) => goods_id))],
  goodsList,
  totalCount: goodsList.length,
  totalAmount: sumOf(goodsList),
})

export const counted = (line: CartLine, goods_cnt: number): CartLine => ({
  ...line,
  goods_cnt,
  total_money: productOf(line.goods_price, goods_cnt),
})

/** One price row may serve all specs, and a combination without a price has no row: the spec itself tells them apart. */
const isSame = (one: CartLine, other: CartLine): boolean =>
  one.goods_id === other.goods_id &&
  one.goods_unit === other.goods_unit &&
  one.goods_sku_id === other.goods_sku_id &&
  one.goods_spec === other.goods_spec

export function added({ goodsList }: Cart, line: CartLine): Cart {
  const known = goodsList.find((other) => isSame(other, line))
  if (!known) return withTotals([...goodsList, line])
  const sum = Math.round((known.goods_cnt + line.goods_cnt) * 1000) / 1000
  return withTotals(
    goodsList.map((other) => (other === known ? counted({ ...known, goods_price: line.goods_price }, sum) : other)),
  )
}
