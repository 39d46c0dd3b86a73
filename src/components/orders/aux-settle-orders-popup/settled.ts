import { constant } from '@/common/constant'
import { formatDate } from '@/common/dates'
import { getTypeName } from '@/common/text'
import type { Settlement } from '@/records/settle'
import type { DetailRow } from '../aux-orders-detail/rows'

const AMOUNTS = { receipt: '收款金额', payment: '付款金额', chargeoff: '核销金额' }

/** What a money document has settled of one document; of one that names no documents all that it moved. */
export function settledMoney(record: Settlement, ordersId: string): number {
  const own = record.orders_list?.find(({ orders_id }) => orders_id === ordersId)
  if (!own) return record.actual_money || record.chargeoff_money || 0
  return own.settle_return_money || own.settle_money || own.settle_chargeoff_money || own.chargeoff_money || 0
}

export function settleRows(record: Settlement, ordersId: string): DetailRow[] {
  const { orders_type, settle_type, discount_money = 0, account_id, account_name, create_uname } = record
  return [
    { label: '单据日期', text: formatDate(record.orders_date) },
    { label: '单据编号', text: record.orders_no },
    { label: '结算类型', text: getTypeName(constant.SETTLE_TYPES, settle_type) },
    { label: AMOUNTS[orders_type] ?? '', cents: settledMoney(record, ordersId) },
    ...(discount_money > 0 ? [{ label: '优惠金额', words: '结算优惠', cents: discount_money }] : []),
    ...(account_id
      ? [{ label: '结算账户', text: account_name || getTypeName(constant.PAYMENT_TYPES, account_id) }]
      : []),
    { label: '经办人', text: create_uname },
  ]
}
