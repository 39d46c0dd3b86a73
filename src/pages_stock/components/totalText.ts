import { cent2yuan, UNKNOWN } from '@/common/money'
import { $hasPermission } from '@/common/plugin/authorize'

/** What goods come to; prices that the member may not see do not add up to 0. */
export const totalText = (cents: number): string => (cents || $hasPermission('bid-price') ? cent2yuan(cents) : UNKNOWN)
