import { Decimal } from 'decimal.js'
import { splitStockNumByUnits } from '@/common/goodsUtils'
import type { GoodsUnit } from '@/records/goods'

export interface UnitField {
  unit: string
  scale: number
  text: string
}

/** A quantity in base units as one field a unit: 30 of a box of 12 are "2" and "6". */
export function unitFields(quantity: number, units: GoodsUnit[]): UnitField[] {
  const parts = splitStockNumByUnits(quantity, units)
  const whole = parts.reduce((all, { value, scale }) => all.plus(new Decimal(value).times(scale)), new Decimal(0))
  return parts.map(({ unit, scale, value }, place) => {
    // What is weighed has decimals: they stay with the smallest unit.
    const isLast = place === parts.length - 1
    const own = isLast ? new Decimal(quantity).minus(whole).div(scale).plus(value).toNumber() : value
    return { unit, scale, text: own ? String(own) : '' }
  })
}

/** What the fields come to in base units; nothing while one of them is no number. */
export function typedQuantity(fields: readonly UnitField[]): number | undefined {
  if (fields.some(({ text }) => !Number.isFinite(Number(text)))) return undefined
  return fields
    .reduce((all, { text, scale }) => all.plus(new Decimal(Number(text)).times(scale)), new Decimal(0))
    .toNumber()
}
