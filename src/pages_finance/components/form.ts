import type { SettleData } from '@/records/settle'

/** What sets the forms of receipts and payments apart. */
export interface SettleFormTable {
  kind: 'receipt' | 'payment'
  word: '收款' | '付款'
  /** What its numbers begin with. */
  prefix: string
  settleType: number
  bizType: 1 | 2
  /** The orders of its own party. */
  settles: 'sales' | 'purchase'
  /** Money without documents: there is nothing to allocate and nothing to let off. */
  advance: number
  account: string
  party: string
  missing: { party: string; date: string; account: string }
  /** Why this amount cannot be saved, "" when it can. */
  amountFault(amount: number, pending: number): string
  list: string
}

/** The document of a form: amounts as typed, in yuan. */
export type SettleForm = Omit<SettleData, 'actual_money' | 'discount_money'> & {
  actual_money: string | number
  discount_money: string | number
  account_id: string
  account_name: string
}
