import { baseRowOf, PRICE_FIELDS, scaleYuan, toCents, type PriceField } from '@/common/goodsUtils'
import type { GoodsSku, YuanText } from '@/records/goods'

type Sku = GoodsSku<YuanText>

/** Either may have been worked out from the other: a crate of 12 for 50.00 makes a piece of 4.167. */
const fitsBase = (row: Sku, base: Sku, field: PriceField): boolean =>
  toCents(row[field]) === toCents(scaleYuan(base[field], row.scale, base.scale || 1)) ||
  toCents(base[field]) === toCents(scaleYuan(row[field], base.scale || 1, row.scale))

/** Notes which prices of further units are those of the base unit times the scale: they go on following it. */
export const markLinks = (rows: readonly Sku[], baseUnit: string): Sku[] =>
  rows.map((row) => {
    const base = row.unit === baseUnit ? undefined : baseRowOf(rows, row, baseUnit)
    return base ? { ...row, linked: PRICE_FIELDS.filter((field) => fitsBase(row, base, field)) } : row
  })

/** Works out the linked prices afresh, after another price or scale. The 50.00 of that crate stay while they fit. */
export const followBase = (rows: readonly Sku[], baseUnit: string): Sku[] =>
  rows.map((row) => {
    const base = row.linked?.length ? baseRowOf(rows, row, baseUnit) : undefined
    if (!base) return row
    const moved = row.linked!.filter((field) => !fitsBase(row, base, field))
    const prices = moved.map((field) => [field, scaleYuan(base[field], row.scale, base.scale || 1)])
    return { ...row, ...Object.fromEntries(prices) }
  })

/**
 * Drops the rows whose price followed a row that has gone: a crate at 24 times the one price of all bottles. Its unit is
 * priced by each bottle again.
 */
export const dropLoose = (rows: readonly Sku[], baseUnit: string): Sku[] =>
  rows.filter((row) => !row.linked?.includes('price') || baseRowOf(rows, row, baseUnit))

/** A price was typed: those linked to it follow, and it follows no other any more. */
export function typePrice(
  rows: readonly Sku[],
  typed: Sku,
  field: PriceField,
  price: YuanText,
  baseUnit: string,
): void {
  typed[field] = price
  typed.linked = typed.linked?.filter((other) => other !== field)
  if (typed.unit !== baseUnit) return
  for (const row of rows) {
    if (row === typed || !row.linked?.includes(field) || baseRowOf(rows, row, baseUnit) !== typed) continue
    row[field] = scaleYuan(price, row.scale, typed.scale || 1)
  }
}
