import { Decimal } from 'decimal.js'
import type { Orders } from '@/records/orders'

const cents = (value: unknown): Decimal => new Decimal(Number(value) || 0)

type Settled = Pick<
  Orders,
  'unsettle_money' | 'orders_total_money' | 'settle_money' | 'settle_discount_money' | 'settle_chargeoff_money'
>

/** What a document still waits for: its total less what was paid, let off and charged off. Below 0 money flows back. */
export const openMoney = (orders: Settled): number =>
  orders.unsettle_money ||
  cents(orders.orders_total_money)
    .minus(cents(orders.settle_money))
    .minus(cents(orders.settle_discount_money))
    .minus(cents(orders.settle_chargeoff_money))
    .toNumber()

/** The oldest first: old debts may have been entered after what was sold since. */
export const byAge = (one: Dated, other: Dated): number =>
  one.orders_date - other.orders_date || (one.create_time ?? 0) - (other.create_time ?? 0)
type Dated = Pick<Orders, 'orders_date' | 'create_time'>

export interface Share {
  money: number
  discount: number
  /** What stays open. */
  left: number
}

/**
 * Lays money, then a discount over the open amounts of documents, in cents: 90 and 10 off over 60 and 40 close both.
 * Amounts below 0 flow back and are used up first: they make the money go further.
 */
export function allocate(open: readonly number[], money: number, discount = 0): { shares: Share[]; unused: number } {
  const back = open.filter((amount) => amount < 0).reduce((all, amount) => all.minus(amount), cents(0))
  let cash = cents(money).plus(back)
  let off = cents(discount)
  const take = (rest: Decimal, amount: Decimal) => Decimal.min(rest, amount)
  const shares = open.map((amount): Share => {
    if (amount < 0) return { money: amount, discount: 0, left: 0 }
    const paid = take(cash, cents(amount))
    cash = cash.minus(paid)
    return { money: paid.toNumber(), discount: 0, left: cents(amount).minus(paid).toNumber() }
  })
  for (const share of shares) {
    const letOff = take(off, cents(share.left))
    off = off.minus(letOff)
    share.discount = letOff.toNumber()
    share.left = cents(share.left).minus(letOff).toNumber()
  }
  return { shares, unused: cash.plus(off).toNumber() }
}
