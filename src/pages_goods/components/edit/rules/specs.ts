import { countCombinations, MOST_COMBINATIONS } from '@/common/goodsUtils'
import type { GoodsSpec } from '@/records/goods'

/** Why the specs cannot be used; "" when they can. */
export function checkSpecs(specs: readonly GoodsSpec[]): string {
  for (const { name, values } of specs) {
    if (!name) return '规格名称不能为空'
    if (!values.length) return '每个规格下至少填写一个具体规格'
  }
  return countCombinations(specs) > MOST_COMBINATIONS ? `规格组合过多，最多${MOST_COMBINATIONS}种` : ''
}
