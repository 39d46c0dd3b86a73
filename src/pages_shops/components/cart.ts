import { cartLine } from '@/common/cartLine'
import { cent2yuan } from '@/common/money'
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
  return withTotals(
    goodsList.map((other) => (other === known ? counted({ ...known, goods_price: line.goods_price }, sum) : other)),
  )
}

/** What is left to order once `ordered` is. */
export const withoutOrdered = (lines: CartLine[], ordered: CartLine[]): CartLine[] =>
  lines.flatMap((line) => {
    const count = ordered.find((other) => isSame(other, line))?.goods_cnt ?? 0
    const rest = Math.round((line.goods_cnt - count) * 1000) / 1000
    return rest > 0 ? [count ? counted(line, rest) : line] : []
  })

/** “矿泉水”, or “矿泉水”等3种商品 */
const called = (lines: CartLine[]): string =>
  `“${lines[0]!.goods_name}”${lines.length > 1 ? `等${lines.length}种商品` : ''}`

/**
 * The lines at today's prices, without what the trader has taken out of his shop, and the sentences that say so. `asked`
 * are the goods that were looked for: those that are not among `goods` are gone.
 */
export function renewed(lines: CartLine[], goods: ShopGoods[], asked: string[] = []) {
  const known = new Map(goods.map((item) => [item.goods_id, item]))
  const gone: CartLine[] = []
  const unfit: CartLine[] = []
  const priced: CartLine[] = []
  const kept = lines.flatMap((line) => {
    const item = known.get(line.goods_id)
    if (!item && asked.includes(line.goods_id)) return (gone.push(line), [])
    // A list carries only some prices of goods with many.
    if (!item || item.sku_datas_hasNext) return line
    const { goods_unit: unit, goods_spec: spec, goods_cnt: count, remark } = line
    const now = cartLine(item, { unit, spec, count, remark })
    if (!now) return (unfit.push(line), [])
    if (now.goods_price === line.goods_price && now.unpriced === line.unpriced) return line
    priced.push(now)
    return now
  })
  const news: string[] = []
  if (gone.length) news.push(`${called(gone)}已下架，已移除`)
  if (unfit.length) news.push(`${called(unfit)}的单位或规格已变更，请重新选择`)
  const [first] = priced
  if (priced.length > 1) news.push(`${called(priced)}价格有变动，已更新`)
  else if (first)
    news.push(
      `“${first.goods_name}”${first.unpriced ? '价格待定' : `现价${cent2yuan(first.goods_price)}元/${first.goods_unit}`}`,
    )
  return { lines: kept, news }
}
