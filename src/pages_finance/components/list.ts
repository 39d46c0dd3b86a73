import type { SettleKind } from '@/records/settle'

/** What sets the lists of receipts, payments and charge-offs apart. */
export interface SettleListTable {
  kind: SettleKind
  /** Whom the filter offers. */
  party: 'store' | 'supplier'
  /** Money that came without documents, and what using it up is called. */
  advance?: { settleType: number; text: string }
  tips: string
  form: string
  detail: string
}
