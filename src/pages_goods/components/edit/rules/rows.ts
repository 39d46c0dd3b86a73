import { mapPrices, noPrices, scaleYuan, specCombinations } from '@/common/goodsUtils'
import type { GoodsSku, GoodsSpec, GoodsUnit, YuanText } from '@/records/goods'
import { followBase } from './links'

type Sku = GoodsSku<YuanText>

export const newSku = ({ unit, scale }: GoodsUnit, row: Partial<Sku> = {}): Sku => ({
  name: '',
  unit,
  scale: Number(scale) || 1,
  code: '',
  img: '',
  ...noPrices(),
  zsort: 0,
  ...row,
})

/**
 * Gives every spec combination a row in one unit: of the unit's rows those that still name a combination stay, empty
 * ones for the others follow. Without combinations only rows without a name stay.
 */
export function fillCombinations(rows: Sku[], specs: GoodsSpec[], unit: GoodsUnit): Sku[] {
  const combinations = specCombinations(specs)
  if (!combinations.length) return rows.filter(({ name }) => !name)
  const places = new Map(combinations.map((values, index) => [values.join('/'), index]))
  const kept = rows
    .filter(({ name }) => places.has(name ?? ''))
    .map((row) => ({ ...row, zsort: places.get(row.name ?? '')! }))
  const present = new Set(kept.map(({ name }) => name))
  const missing = [...places].filter(([name]) => !present.has(name))
  return [...kept, ...missing.map(([name, zsort]) => newSku(unit, { name, skus: combinations[zsort]!, zsort }))]
}

/** Rows in the order of the units, so that those of the base unit come first. */
export function sortSkus<Row extends { unit: string }>(rows: Row[], units: GoodsUnit[]): Row[] {
  const place = ({ unit }: Row) => units.findIndex((entry) => entry.unit === unit)
  return [...rows].sort((one, other) => place(one) - place(other))
}

/**
 * The rows after a change of units: they follow a unit that only got another name, every row takes the scale of its
 * unit, and linked prices with it; rows of units that have gone are dropped.
 */
export function followUnits(rows: Sku[], units: GoodsUnit[], before: GoodsUnit[] = []): Sku[] {
  const [base] = units
  if (!base) return rows
  const oldBase = before[0]?.unit ?? base.unit
  const isUnit = (name: string) => [...units, ...before].some(({ unit }) => unit === name)
  const isBase = ({ unit, scale }: Sku) => !unit || !scale || unit === oldBase || (Number(scale) === 1 && !isUnit(unit))
  // 12 pieces that are called 件 instead of 箱 cost the same.
  const renamed = (name: string) => {
    const place = before.findIndex(({ unit }) => unit === name)
    const now = units[place]
    const isNew = now && !before.some(({ unit }) => unit === now.unit)
    return isNew && Number(now.scale) === Number(before[place]!.scale) ? now : undefined
  }
  const followed = rows.flatMap((row) => {
    // A crate whose name the base unit has taken is gone: its price is not that of a piece.
    const unit = isBase(row) ? base : (units.slice(1).find((entry) => entry.unit === row.unit) ?? renamed(row.unit))
    if (!unit) return []
    const [scale, earlier] = [Number(unit.scale), Number(row.scale) || Number(unit.scale)]
    // 46 for a crate of 24 is 38.33 for one of 20, also where it is no multiple of the piece.
    const prices = scale === earlier ? {} : mapPrices(row, (price) => scaleYuan(price, scale, earlier))
    return [{ ...row, ...prices, unit: unit.unit, unit_desc: unit.unit_desc ?? '', scale }]
  })
  return sortSkus(followBase(followed, base.unit), units)
}
