import { Decimal } from 'decimal.js'
import { mapPrices, PRICE_FIELDS, PRICE_NAMES, scaleYuan, type PriceField } from '@/common/goodsUtils'
import type { GoodsSku, GoodsSpec, GoodsUnit, PriceLevel, YuanText } from '@/records/goods'
import { fillCombinations, newSku } from './rows'

export type Prices = PriceLevel<YuanText>
export type Sku = GoodsSku<YuanText>

/** "元/瓶": the price of a box typed for that of a bottle would be multiplied on every sale. */
export const priceUnit = (unit: string): string => `元${unit && `/${unit}`}`

const isEmpty = (price: unknown): boolean => String(price ?? '').trim() === ''
export const hasPrices = (row: Prices): boolean => PRICE_FIELDS.some((field) => !isEmpty(row[field]))

/** Prices that were typed for many rows at once: 10 is "10.00", what was left empty empties the rows. */
export const evenPrices = (prices: Prices): Prices =>
  mapPrices(prices, (price) => (isEmpty(price) ? '' : new Decimal(Number(price)).toFixed(2)))

/** The wholesale price has to be above zero; the others may be missing, but not be anything else than amounts. */
export const wrongPrice = (row: Prices): PriceField | undefined =>
  PRICE_FIELDS.find((field) => {
    const amount = isEmpty(row[field]) ? 0 : Number(row[field])
    return !(amount < Infinity && (field === 'price' ? amount > 0 : amount >= 0))
  })
export const wrongPriceText = (field: PriceField): string =>
  `请检查${PRICE_NAMES[field]}，金额必需${field === 'price' ? '大于' : '不小于'}零`

/** The rows that cannot be sold at their prices, by unit and place among its rows: "箱_0". */
export function findWrongRows(rows: readonly Sku[]): string[] {
  const counts = new Map<string, number>()
  return rows.flatMap((row) => {
    const place = counts.get(row.unit) ?? 0
    counts.set(row.unit, place + 1)
    return wrongPrice(row) ? `${row.unit}_${place}` : []
  })
}

/** The rows of one unit for another: 1.5 a bottle is 18.00 a crate of 12. Codes stay with what they stand on. */
export const rowsByScale = (rows: readonly Sku[], { unit, unit_desc, scale }: GoodsUnit): Sku[] =>
  rows.map(({ sku_id: _, ...row }) => ({
    ...row,
    ...mapPrices(row, (price) => scaleYuan(price, Number(scale), row.scale || 1)),
    code: '',
    linked: [...PRICE_FIELDS],
    unit,
    unit_desc,
    scale: Number(scale),
  }))

/** Gives a unit one row for each combination of specs, or one for all of them. The rows of other units stay. */
export function splitRows(rows: readonly Sku[], unit: GoodsUnit, specs: GoodsSpec[], split: boolean): Sku[] {
  const others = rows.filter((row) => row.unit !== unit.unit)
  const own = rows.filter((row) => row.unit === unit.unit)
  return [...others, ...(split ? fillCombinations(own, specs, unit) : [newSku(unit)])]
}

/** One row for each unit of a goods without specs: its own prices, or none while it is priced by the base unit's. */
export function toUnitRows(units: readonly GoodsUnit[], rows: readonly Sku[]): Sku[] {
  const own = rows.filter((row) => units.some(({ unit }) => unit === row.unit))
  const others = units.filter(({ unit }) => !own.some((row) => row.unit === unit))
  return [...own.map((row) => ({ ...row })), ...others.map(emptyUnitRow)]
}

export const emptyUnitRow = ({ unit, unit_desc, scale }: GoodsUnit): Sku => ({ ...newSku({ unit, scale }), unit_desc })

/** Lets a price follow in the other rows: 2 for 个 is 48.00 for 箱 of 24. */
export function linkPrice(rows: readonly Sku[], from: Sku, field: PriceField): void {
  if (!Number.isFinite(Number(from[field]))) return
  for (const row of rows) if (row !== from) row[field] = scaleYuan(from[field], row.scale || 1, from.scale || 1)
}
