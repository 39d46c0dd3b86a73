import { isAbove0 } from '@/common/goodsUtils'
import type { GoodsPack } from '@/records/goods'
import { packText } from './form'

/** A packing plan while it is being set: its value as typed. */
export type PackRow = Omit<GoodsPack, 'value'> & { value: number | string }

/** What is wrong with the packing plans, and in which one; nothing when they can be used. */
export function checkPacks(packs: readonly PackRow[]): { message: string; row: number } | undefined {
  for (const [row, { name, pack_unit, unit, value }] of packs.entries()) {
    if (!name) return { message: '包装名称必需设置', row }
    if (!pack_unit) return { message: '包装单位必需设置', row }
    if (!unit) return { message: '数量单位必需设置', row }
    if (!isAbove0(value)) return { message: '包装数量必需设置', row }
  }
}

/** Plans as the goods keeps them, each with its content in words. */
export const toGoodsPacks = (packs: readonly PackRow[]): GoodsPack[] =>
  packs.map((pack) => ({ ...pack, value: Number(pack.value), desc: packText(pack) }))
