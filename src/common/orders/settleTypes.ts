import type { PermissionCode } from '../permissions'
import type { TradeKind } from '@/records/orders'

/** What money that changes hands is for. */
export interface SettleType {
  value: number
  /** The document that books it. */
  type: string
  name: string
  target?: 'store' | 'supplier'
  /** The documents that it settles; none for advances, which are paid before there are any. */
  takes?: readonly TradeKind[]
  refOrdersType?: string
  desc?: string
}

const settles = (
  value: number,
  type: 'receipt' | 'payment' | 'chargeoff',
  name: string,
  target: 'store' | 'supplier',
  takes: readonly TradeKind[],
  more: Partial<SettleType> = { refOrdersType: takes[0] ?? (target === 'store' ? 'sales' : 'purchase') },
): SettleType => ({ value, type, name, target, takes, ...more })

export const settleTypes: readonly SettleType[] = [
  settles(10, 'receipt', '销售收款', 'store', ['sales']),
  settles(11, 'payment', '销售退款', 'store', ['sales-refund', 'sales']),
  settles(20, 'payment', '进货付款', 'supplier', ['purchase']),
  settles(21, 'receipt', '进货退款', 'supplier', ['purchase-refund', 'purchase']),
  settles(30, 'receipt', '预收款', 'store', []),
  settles(40, 'payment', '预付款', 'supplier', []),
  { value: 50, type: 'dailyExpense', name: '日常支出', refOrdersType: 'dailyacc' },
  { value: 51, type: 'dailyIncome', name: '日常收入', refOrdersType: 'dailyacc' },
  { value: 60, type: 'blance', name: '余额调整', refOrdersType: 'dailyacc' },
  { value: 70, type: 'transferIn', name: '账户转入', refOrdersType: 'dailyacc' },
  { value: 71, type: 'transferOut', name: '账户转出', refOrdersType: 'dailyacc' },
  settles(101, 'chargeoff', '销退冲销售', 'store', ['sales-refund', 'sales'], {
    desc: '同一客户的资金来往对冲，销售退货单对冲销售单',
  }),
  settles(201, 'chargeoff', '购退冲进货', 'supplier', ['purchase-refund', 'purchase'], {
    desc: '同一供应商的资金来往对冲，进货退货单对冲进货单',
  }),
]

/** The right to fill in the form that settles documents in this way. */
export const rightToSettle = (way: SettleType['value']): PermissionCode =>
  `${settleTypes.find(({ value }) => value === way)!.type}-orders-create` as PermissionCode
