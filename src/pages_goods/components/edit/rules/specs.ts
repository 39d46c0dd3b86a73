import type { GoodsSpec } from '@/records/goods'

/** How many combinations the values of all specs give; a spec without values leaves none. */
export const countCombinations = (specs: readonly GoodsSpec[]): number =>
  specs.reduce((count, { values }) => count * values.length, 1)

/** Why the specs cannot be used; "" when they can. */
export function checkSpecs(specs: readonly GoodsSpec[]): string {
  for (const { name, values } of specs) {
    if (!name) return '规格名称不能为空'
    if (!values.length) return '每个规格下至少填写一个具体规格'
  }
  return ''
}
