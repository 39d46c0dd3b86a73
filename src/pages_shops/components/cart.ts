import { cartLine, changesOf } from '@/common/cartLine'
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
  text: string
}
const TEXTS = {
  gone: '已下架，已移除',
  unfit: '的单位或规格已变更，请重新选择',
  priced: '价格有变动，已更新',
}

/** Goods with the same fate share a sentence: “矿泉水”等3种商品已下架，已移除. What a box holds now is said of each. */
export const sentencesOf = (news: readonly News[]): string[] =>
  (['gone', 'unfit', 'resized', 'priced'] as const).flatMap((kind) => {
    const alike = news.filter((item) => item.kind === kind)
    if (kind === 'resized' || alike.length < 2) return alike.map(({ goods_name, text }) => `“${goods_name}”${text}`)
    return `“${alike[0]!.goods_name}”等${alike.length}种商品${TEXTS[kind]}`
  })

/** Only the latest of each goods counts. */
export const withLatest = (known: readonly News[], latest: readonly News[]): News[] => [
  ...known.filter(({ goods_id }) => !latest.some((item) => item.goods_id === goods_id)),
  ...latest,
]

/**
 * The lines as the trader sells them today, without what he has taken out of his shop, and what the buyer must know of
 * that. `asked` are the goods that were looked for: those that are not among `goods` are gone.
 */
export function renewed(lines: CartLine[], goods: ShopGoods[], asked: string[] = []) {
  const known = new Map(goods.map((item) => [item.goods_id, item]))
  const removed = new Map<string, News>()
  const remove = ({ goods_id, goods_name }: CartLine, kind: 'gone' | 'unfit') => {
    removed.set(goods_id, { goods_id, goods_name, kind, text: TEXTS[kind] })
    return []
  }
  const renewals: { seen: CartLine; now: CartLine }[] = []
  const kept = lines.flatMap((line) => {
    const item = known.get(line.goods_id)
    if (!item && asked.includes(line.goods_id)) return remove(line, 'gone')
    // A list carries only some prices of goods with many.
    if (!item || item.sku_datas_hasNext) return line
    const { goods_unit: unit, goods_spec: spec, goods_cnt: count, remark } = line
    const now = cartLine(item, { unit, spec, count, remark })
    if (!now) return remove(line, 'unfit')
    renewals.push({ seen: line, now })
    return now
  })
  const changes = changesOf(renewals, known).map(({ isResized, ...change }): News => ({
    ...change,
    kind: isResized ? 'resized' : 'priced',
  }))
  return { lines: kept, news: [...removed.values(), ...changes] }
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
