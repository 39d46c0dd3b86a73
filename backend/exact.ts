/** Money is kept in whole tenths of a cent, quantities in whole thousandths: sums stay exact. */
export const toTenths = (cents: number | string | null | undefined): number => Math.round((Number(cents) || 0) * 10)
export const toCents = (tenths: number): number => tenths / 10
export const toThousandths = (count: number | string | null | undefined): number =>
  Math.round((Number(count) || 0) * 1000)
export const toCount = (thousandths: number): number => thousandths / 1000

const EXACT = 2 ** 51

/** The share of a value that belongs to some of the whole: 3 of 7 pieces that cost 100. Halves go away from zero. */
export function part(value: number, some: number, whole: number): number {
  const product = Math.abs(value * some)
  const all = Math.abs(whole)
  // Most products are exact by themselves: that is much faster where thousands of movements are worked out.
  if (all && all < EXACT && product < EXACT) {
    const share = Math.floor((product * 2 + all) / (all * 2))
    return share && (value < 0 !== some < 0) !== whole < 0 ? -share : share
  }
  const top = BigInt(value) * BigInt(some)
  const bottom = BigInt(whole)
  const isNegative = top < 0n !== bottom < 0n
  const [a, b] = [top < 0n ? -top : top, bottom < 0n ? -bottom : bottom]
  const rounded = (a * 2n + b) / (b * 2n)
  return Number(isNegative ? -rounded : rounded)
}

/** A price or a scale times a quantity in thousandths. */
export const times = (value: number, thousandths: number): number => part(value, thousandths, 1000)

/**
 * Counts keep three decimals: 0.917 boxes of 12 mean 11 pieces, not 11.004. Of three thirds that come back one is 0.334,
 * which means as many pieces as the others.
 */
export function piecesIn(scale: number, count: number): number {
  const pieces = times(scale, count)
  const whole = Math.round(pieces / 1000) * 1000
  return Math.abs(whole - pieces) * 1000 < scale ? whole : pieces
}

const EIGHT_HOURS = 28_800_000
/** The day of the shops as a number, 20270131. */
export const dayOf = (time: number): number =>
  Number(new Date(time + EIGHT_HOURS).toISOString().slice(0, 10).replaceAll('-', ''))
/** The last moment of such a day: what expires today is good until tonight. 0 for none. */
export const endOf = (day: number): number =>
  day && Date.UTC(Math.floor(day / 10_000), (Math.floor(day / 100) % 100) - 1, (day % 100) + 1) - EIGHT_HOURS - 1
