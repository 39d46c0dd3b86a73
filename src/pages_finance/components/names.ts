/*
 * Brings older records to the current field names by trying the possible prefixes in a fixed
 * order, keeping the original fields beside the new ones.
 */
import type { MoneyRecord, Party } from '@/records/settle'

const KINDS = ['receipt', 'payment', 'chargeoff']
const SIDES = ['biz', 'payer', 'payee']

/** Older records name number, date, amount and party after what they were for: `receipt_no`, `payer_name`. */
export function ownNames<T extends MoneyRecord & Party>(record: T): T {
  const fields = record as Record<string, any>
  // Takes the first truthy value, so 0 and "" are passed over in favour of a later name.
  const first = (names: string[]) => names.map((name) => fields[name]).find(Boolean)
  const of = (field: string) => first(['orders', ...KINDS].map((kind) => `${kind}_${field}`))
  // `biz` wins over payer and payee when several ids are set.
  const party = SIDES.find((side) => fields[`${side}_id`]) ?? 'biz'
  return {
    ...record,
    orders_no: of('no') ?? '',
    orders_date: of('date'),
    actual_money: first(['actual_money', ...KINDS.map((kind) => `${kind}_money`)]) ?? 0,
    biz_id: fields[`${party}_id`],
    biz_type: fields[`${party}_type`],
    biz_name: fields[`${party}_name`],
  }
}
