import { Decimal } from 'decimal.js'

/** A figure to calculate with to the last digit; nothing and texts that are no number are 0. */
export const exact = (value: unknown): Decimal => new Decimal(Number(value) || 0)

/**
 * Counts keep three decimals: 0.917 boxes of 12 mean 11 pieces, not 11.004. Of three thirds that come back one is 0.334,
 * which means as many pieces as the others.
 */
export function piecesIn(scale: number, count: unknown): number {
  const pieces = exact(count).times(scale).toDecimalPlaces(3)
  const whole = pieces.round()
  return (whole.minus(pieces).abs().times(1000).lt(scale) ? whole : pieces).toNumber()
}
