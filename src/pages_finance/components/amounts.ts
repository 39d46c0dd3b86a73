import { Decimal } from 'decimal.js'
import { formatPrice } from '@/common/money'

/** An amount as typed, or as a number of yuan. */
export type Typed = string | number

/** What was typed as a number, NaN when it is none; an empty field is 0. */
export const toNumber = (typed: Typed): number => Number(typed)

/** Yuan that stay open after the money and the discount; what is no number counts nothing here. */
export const leftOpen = (pending: Typed, amount: Typed, discount: Typed): number =>
  new Decimal(pending || 0)
    .minus(toNumber(amount) || 0)
    .minus(toNumber(discount) || 0)
    .toNumber()

interface Entered {
  amount: Typed
  discount: Typed
}

/** The money goes no further than what is owed: 120 over 100 becomes 100. */
export function capAmount(pending: Typed, { amount, discount }: Entered): Entered & { isCapped: boolean } {
  const isCapped = toNumber(amount) > Number(pending)
  return { amount: isCapped ? formatPrice(pending) : amount, discount, isCapped }
}

/** Nor does the discount go beyond what the money has left: 15 over 100 less 90 becomes 10. */
export function capDiscount(pending: Typed, { amount, discount }: Entered): Entered & { isCapped: boolean } {
  const rest = leftOpen(pending, amount, 0)
  const isCapped = toNumber(discount) > rest
  return { amount, discount: isCapped ? formatPrice(rest) : discount, isCapped }
}
