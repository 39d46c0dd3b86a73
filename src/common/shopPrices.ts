/*
 * Multiplies and adds through `exact`, turning the result into a plain number only at the end.
 */
import type { CartLine } from '@/records/shop'
import { exact } from './exact'

/** Cents with up to three decimals: 1.5 at 250 make 375. */
export const productOf = (price: unknown, count: unknown): number =>
  exact(price).times(exact(count)).toDecimalPlaces(3).toNumber()

/**
 * No lines give 0; the sum itself isn't rounded.
 */
export const sumOf = (lines: readonly Pick<CartLine, 'total_money'>[]): number =>
  lines.reduce((sum, { total_money }) => sum.plus(exact(total_money)), exact(0)).toNumber()
