import { Decimal } from 'decimal.js'
import type { Cents, GoodsSku, PriceLevel, YuanText } from '@/records/goods'
import { cent2yuan, yuan2cent } from '../money'

export const PRICE_FIELDS = ['price', 'market_price', 'bid_price', 'min_price'] as const
export type PriceField = (typeof PRICE_FIELDS)[number]
export const PRICE_NAMES: Record<PriceField, string> = {
  price: '批发价',
  market_price: '零售价',
  bid_price: '进货价',
  min_price: '最低售价',
}

/** The four prices of a record, each converted. */
export const mapPrices = <P, R>(
  prices: Partial<PriceLevel<P>>,
  convert: (price: P | undefined) => R,
): PriceLevel<R> => ({
  price: convert(prices.price),
  market_price: convert(prices.market_price),
  bid_price: convert(prices.bid_price),
  min_price: convert(prices.min_price),
})

export const noPrices = (): PriceLevel<''> => mapPrices({}, () => '')

/** A price as a form shows it: 0 counts as not filled in. */
export const toYuanText = (cents?: Cents): YuanText => (Number(cents) ? cent2yuan(cents) : '')

/** A typed price as it is stored. A text that is no number becomes NaN, which the checks refuse. */
export const toCents = (yuan?: YuanText): Cents => (String(yuan ?? '').trim() === '' ? '' : yuan2cent(yuan))

/** 12.5 cents for one are 150 for a dozen; an empty price stays empty. `from` is what the price is for. */
export const scalePrice = (cents: Cents, scale: number, from = 1): Cents =>
  cents === '' ? '' : new Decimal(cents).times(scale).div(from).toDecimalPlaces(1).toNumber()

/** The same for a price as typed; what is no number gives an empty one. */
export function scaleYuan(yuan: YuanText | undefined, scale: number, from = 1): YuanText {
  const cents = toCents(yuan)
  return cents === '' || !Number.isFinite(cents) ? '' : cent2yuan(scalePrice(cents, scale, from))
}

/** The range of the wholesale prices of rows in yuan, as they are stored: "5 ~ 60", "5" when all are equal. */
export function getPriceTitle(rows: { price: YuanText }[]): string {
  if (!rows.length) return ''
  const prices = rows.map(({ price }) => Number(cent2yuan(yuan2cent(price))) || 0)
  const lowest = Math.min(...prices)
  const highest = Math.max(...prices)
  return lowest === highest ? String(lowest) : `${lowest} ~ ${highest}`
}

/**
 * What a goods tells of its price rows: the prices of the first row of the base unit, and the range of all rows. Where
 * all cost the same there is no range, so that lists write 12.50 for every goods at that price.
 */
export function summarizeSkus(rows: GoodsSku[], unit: string) {
  const differ = rows.some(({ price }) => price !== rows[0]!.price)
  return {
    ...mapPrices(rows.find((row) => row.unit === unit) ?? noPrices(), (price): Cents => price ?? ''),
    price_title: differ ? getPriceTitle(rows.map(({ price }) => ({ price: cent2yuan(price) }))) : '',
    sku_diff_price: rows.some(({ name }) => !!name),
  }
}
