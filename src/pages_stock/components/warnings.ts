import { formatStockNumText } from '@/common/goodsUtils'
import type { BatchWarning, WarnedGoods } from '@/records/stockGoods'

/** Which bound the stock has passed, told in the unit that is shown: "低出下限值：1箱". */
export function stockWarnText(goods: WarnedGoods): string {
  const { stock_num, stock_threshold_max: max, stock_threshold_min: min, unit_list, unit } = goods
  if (stock_num > max) return `超出上限值：${formatStockNumText(max, unit_list, unit)}`
  if (stock_num < min) return `低出下限值：${formatStockNumText(min, unit_list, unit)}`
  return ''
}

export type ExpiryLevel = 'expired' | 'danger' | 'warn'

/** Half of the warning time has gone: now it is urgent. */
export function getExpiryLevel({ expired, residue_days, warn_days }: Partial<BatchWarning>): ExpiryLevel {
  if (expired) return 'expired'
  const [left, warned] = [Number(residue_days), Number(warn_days)]
  return !Number.isNaN(left) && warned > 0 && left <= warned / 2 ? 'danger' : 'warn'
}

export function formatExpiryText(batch: Partial<BatchWarning>): string {
  if (batch.expired) return '已过期'
  return batch.residue_days === null || batch.residue_days === undefined ? '有效期未知' : `剩余${batch.residue_days}天`
}
