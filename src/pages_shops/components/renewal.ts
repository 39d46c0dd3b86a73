import { cartLine, changesOf } from '@/common/cartLine'
import type { CartLine, ShopGoods } from '@/records/shop'
import type { News } from './cart'
import type { Choice } from './choice'

const TEXTS: Partial<Record<News['kind'], string>> = {
  gone: '已下架，已移除',
  unfit: '的单位或规格已变更，请重新选择',
  priced: '价格有变动，已更新',
}

/** Goods with the same fate share a sentence: “矿泉水”等3种商品已下架，已移除. What a box holds now is said of each. */
export const sentencesOf = (news: readonly News[]): string[] =>
  (['gone', 'unfit', 'resized', 'priced'] as const).flatMap((kind) => {
    const alike = news.filter((item) => item.kind === kind)
    if (!TEXTS[kind] || alike.length < 2)
      return alike.map(({ goods_name, text }) => `“${goods_name}”${text ?? TEXTS[kind]}`)
    return `“${alike[0]!.goods_name}”等${alike.length}种商品${TEXTS[kind]}`
  })

/** Only the latest of each goods counts. */
export const withLatest = (known: readonly News[], latest: readonly News[]): News[] => [
  ...known.filter(({ goods_id }) => !latest.some((item) => item.goods_id === goods_id)),
  ...latest,
]

/** What has been chosen, as far as the trader still has it. */
export const keptChoice = ({ unit: base, unit_list, spec_list }: ShopGoods, { unit, skus, num }: Choice): Choice => ({
  unit: unit_list.some((entry) => entry.unit === unit) ? unit : base,
  skus: spec_list.map(({ values }, place) => values.find((value) => value === skus[place]) ?? ''),
  num,
})

/**
 * The lines as the trader sells them today, without what he has taken out of his shop, and what the buyer must know of
 * that. `asked` are the goods that were looked for: those that are not among `goods` are gone.
 */
export function renewed(lines: CartLine[], goods: ShopGoods[], asked: string[] = []) {
  const known = new Map(goods.map((item) => [item.goods_id, item]))
  const removed = new Map<string, News>()
  const remove = ({ goods_id, goods_name }: CartLine, kind: 'gone' | 'unfit') => {
    removed.set(goods_id, { goods_id, goods_name, kind })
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
