import type { CartLine, ShopGoods, ShopSku } from '@/records/shop'
import { exact } from './exact'

/** Cents with up to three decimals: 1.5 at 250 make 375. */
export const productOf = (price: unknown, count: unknown): number =>
  exact(price).times(exact(count)).toDecimalPlaces(3).toNumber()

export const sumOf = (lines: readonly Pick<CartLine, 'total_money'>[]): number =>
  lines.reduce((sum, { total_money }) => sum.plus(exact(total_money)), exact(0)).toNumber()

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
