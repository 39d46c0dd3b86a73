import type { SettleKind } from '@/records/settle'

/** What sets the pages of receipts, payments and charge-offs apart. */
export interface SettleDetailTable {
  kind: SettleKind
  word: '收款' | '付款' | '核销'
  labels: { party: string; number: string; date: string; type: string }
}
