import type { CartLine, ShopGoods, ShopSku } from '@/records/shop'
import { cent2yuan } from './money'
import { specCombinations } from './goodsUtils/skus'
import { productOf } from './shopPrices'

export type ShopPrice = Pick<ShopSku, 'sku_id' | 'price' | 'market_price'>

/**
 * What one of this unit costs in this combination of specs, "红/S" or "" without specs. Nothing where the trader has no
 * price, or several.
 */
export function shopPrice(goods: ShopGoods, unit: string, combination: string): ShopPrice | undefined {
  const { unit: base, unit_list: units, spec_list: specs, sku_datas: rows } = goods
  const scale = units.find((entry) => entry.unit === unit)?.scale || 1
  const from = (source: Partial<ShopPrice>, factor = 1): ShopPrice => ({
    sku_id: source.sku_id ?? '',
    price: productOf(source.price, factor),
    market_price: productOf(source.market_price, factor),
  })
  if (!specs.length && unit === base) return from(goods)
  const fitting = specs.length ? rows.filter(({ name }) => name === combination) : rows
  const own = fitting.filter((row) => row.unit === unit)
  if (own.length) return own.length === 1 ? from(own[0]!) : undefined
  if (!specs.length) return from(goods, scale)
  const pieces = fitting.filter((row) => row.unit === base)
  return pieces.length === 1 ? from(pieces[0]!, scale) : undefined
}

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
    unit_scale: known.scale,
    goods_spec: hasSpecs ? spec : goods.spec,
    goods_cnt: count,
    goods_price: price?.price ?? 0,
    total_money: productOf(price?.price, count),
    remark,
    ...(!price && { unpriced: true }),
  }
}

export interface Change {
  goods_id: string
  goods_name: string
  /** "每箱现为12瓶，现价50.00元/箱" */
  text: string
  /** A box holds more or less than it did. */
  isResized: boolean
}
type Seen = Pick<CartLine, 'goods_price' | 'unit_scale' | 'unpriced'>

const priceText = ({ unpriced, goods_price, goods_unit }: CartLine): string =>
  unpriced ? '价格待定' : `现价${cent2yuan(goods_price)}元/${goods_unit}`

/** What the trader has changed since a buyer saw these lines, goods by goods. */
export function changesOf(
  lines: readonly { seen: Seen; now: CartLine }[],
  goods: ReadonlyMap<string, ShopGoods>,
): Change[] {
  const changes = new Map<string, { name: string; sizes: Set<string>; prices: Set<string> }>()
  for (const { seen, now } of lines) {
    const { goods_id: id, goods_name: name, goods_unit: unit, unit_scale: scale } = now
    const change = changes.get(id) ?? { name, sizes: new Set(), prices: new Set() }
    changes.set(id, change)
    // Who has had the shop open for long may not say what he has seen.
    if (seen.unit_scale && seen.unit_scale !== scale) change.sizes.add(`每${unit}现为${scale}${goods.get(id)!.unit}`)
    if (seen.goods_price !== now.goods_price || seen.unpriced !== now.unpriced) change.prices.add(priceText(now))
  }
  return [...changes].flatMap(([goods_id, { name, sizes, prices }]) => {
    const texts = [...sizes, ...(prices.size > 1 ? ['价格有变动'] : prices)]
    return texts.length ? [{ goods_id, goods_name: name, text: texts.join('，'), isResized: sizes.size > 0 }] : []
  })
}
