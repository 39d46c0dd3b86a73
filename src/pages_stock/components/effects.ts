import { constant } from '@/common/constant'
import { getTypeName } from '@/common/text'

export const stockOrderName = ({ stk_type = 0 }: { stk_type?: number }): string =>
  getTypeName(constant.STOCK_TYPES, stk_type)

/** What a line does to the stock: 5 in a stock-out order are -5, and -2 that come back in it are +2. */
export const stockEffect = (type: number, count: number): number => (type < 0 ? -count : count)

/** The same as text; lines of an adjustment stand as they are. */
export function effectText(type: number, count: number): string {
  const effect = stockEffect(type, count)
  return type && effect > 0 ? `+${effect}` : String(effect)
}
