import { Decimal } from 'decimal.js'
import type { GoodsData } from '@/records/goods'
import { baseRowOf } from './skus'

/** Cents for so many base units. */
export interface Worth {
  cents: number
  pieces: number
}

/** What so many pieces come to, in cents with one decimal. */
export const worthFor = ({ cents, pieces }: Worth, count: number): number =>
  new Decimal(cents).times(count).div(pieces).toDecimalPlaces(1).toNumber()

/**
 * What goods are bought for. 40.00 for a crate of 24 bottles is no price that a bottle can have: where both say the same,
 * the crate says it exactly.
 */
export function boughtAt(
  { sku_datas, unit, bid_price }: Pick<GoodsData, 'sku_datas' | 'unit' | 'bid_price'>,
  combination: string,
): Worth {
  const piece = Number(baseRowOf(sku_datas, { name: combination }, unit)?.bid_price ?? bid_price) || 0
  const [box] = sku_datas
    .filter(({ name = '', scale }) => scale > 1 && (!name || name === combination))
    .map((row) => ({ cents: Number(row.bid_price) || 0, pieces: row.scale }))
    .filter((row) => worthFor(row, 1) === piece)
    .sort((one, other) => other.pieces - one.pieces)
  return box ?? { cents: piece, pieces: 1 }
}
