import { isAbove0 } from '@/common/goodsUtils'
import type { GoodsUnit } from '@/records/goods'

/** A unit while it is being set: its scale as typed. */
export interface UnitRow {
  unit: string
  scale: number | string
}

/** What is wrong with the units, and in which row; nothing when they can be used. */
export function checkUnits(rows: readonly UnitRow[]): { message: string; row: number } | undefined {
  for (const [row, { unit, scale }] of rows.entries()) {
    if (!unit) return { message: '单位必需设置', row }
    if (!isAbove0(scale)) return { message: '换算关系必需设置', row }
  }
}

/** Units as the goods keeps them: 箱 of 12 个 carries "(=12个)". */
export function toGoodsUnits(rows: readonly UnitRow[]): GoodsUnit[] {
  const baseUnit = rows[0]?.unit ?? ''
  return rows.map(({ unit, scale }) =>
    Number(scale) === 1 ? { unit, scale: 1 } : { unit, scale: Number(scale), unit_desc: `(=${scale}${baseUnit})` },
  )
}
