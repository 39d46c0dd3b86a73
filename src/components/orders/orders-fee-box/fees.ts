import { Decimal } from 'decimal.js'
import { cent2yuan, yuan2cent } from '@/common/money'
import type { OrdersFee } from '@/records/orders'

/** A fee while it is entered: the amount in yuan, exactly as typed. */
export interface FeeRow {
  name: string
  value: string
}

/** A lone "-" or "." is the beginning of a number and counts as nothing yet. */
const typedNumber = (text: string): number => {
  const number = Number(text)
  return Number.isFinite(number) ? number : 0
}

/** In yuan: 0.1 and 0.2 are 0.3. */
export const rowsTotal = (rows: readonly FeeRow[]): number =>
  rows.reduce((all, { value }) => all.plus(typedNumber(value)), new Decimal(0)).toNumber()

/** Fees of a document as the box edits them. Older records name them otherwise. */
export const feeRows = (fees: readonly (Partial<OrdersFee> & { subject?: string; fee?: number })[] = []): FeeRow[] =>
  fees.map(({ name, subject, value, fee }) => ({ name: name ?? subject ?? '', value: cent2yuan(value ?? fee) }))

/** What the box holds as the document keeps it, in cents. */
export const rowFees = (rows: readonly FeeRow[]): OrdersFee[] =>
  rows.map(({ name, value }) => ({ name, value: yuan2cent(typedNumber(value)) }))

const MOST_RECENT = 6

/** The named rows come first, then what was remembered before; each name once, with its latest amount. */
export function recentFees(rows: readonly FeeRow[], remembered: readonly FeeRow[]): FeeRow[] {
  const recent = new Map<string, FeeRow>()
  for (const { name, value } of [...rows, ...remembered])
    if (name && !recent.has(name)) recent.set(name, { name, value })
  return [...recent.values()].slice(0, MOST_RECENT)
}
