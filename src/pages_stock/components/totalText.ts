import { cent2yuan, UNKNOWN } from '@/common/money'
import { $hasPermission } from '@/app/authorize'
import type { GoodsRow } from '@/records/selected'

/** What goods come to; prices that the member may not see do not add up to 0, nor do the others to the whole. */
export function totalText(cents: number, lines: readonly GoodsRow[] = []): string {
  const isKnown = cents && !lines.some(({ goods_price }) => goods_price === '')
  return isKnown || $hasPermission('bid-price') ? cent2yuan(cents) : UNKNOWN
}
