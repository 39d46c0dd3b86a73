import { productOf, sumOf } from '@/common/shopPrices'
import type { CartLine, ShopGoods } from '@/records/shop'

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
export const isSame = (one: CartLine, other: CartLine): boolean =>
  one.goods_id === other.goods_id &&
  one.goods_unit === other.goods_unit &&
  one.goods_sku_id === other.goods_sku_id &&
  one.goods_spec === other.goods_spec

export function added({ goodsList }: Cart, line: CartLine): Cart {
  const known = goodsList.find((other) => isSame(other, line))
  if (!known) return withTotals([...goodsList, line])
  const sum = Math.round((known.goods_cnt + line.goods_cnt) * 1000) / 1000
  return withTotals(goodsList.map((other) => (other === known ? counted(line, sum) : other)))
}

/** What is left to order once `ordered` is. */
export const withoutOrdered = (lines: CartLine[], ordered: CartLine[]): CartLine[] =>
  lines.flatMap((line) => {
    const count = ordered.find((other) => isSame(other, line))?.goods_cnt ?? 0
    const rest = Math.round((line.goods_cnt - count) * 1000) / 1000
    return rest > 0 ? [count ? counted(line, rest) : line] : []
  })

/** What a buyer must know of goods that were in his cart. */
export interface News {
  goods_id: string
  goods_name: string
  kind: 'gone' | 'unfit' | 'resized' | 'priced'
  /** What it costs or holds now. */
  text?: string
}
/** What has been learned of goods since a list was read. */
export interface Learned {
  goods: ShopGoods[]
  /** Ids of what the trader has taken out of his shop. */
  gone: string[]
}
export const relisted = (rows: ShopGoods[], { goods, gone }: Learned): ShopGoods[] =>
  rows
    .filter(({ goods_id }) => !gone.includes(goods_id))
    .map((row) => goods.find(({ goods_id }) => goods_id === row.goods_id) ?? row)
