import { Decimal } from 'decimal.js'
import type { OrdersLine } from '@/records/orders'

const exact = (value: unknown): Decimal => {
  const number = Number(value ?? 0)
  return new Decimal(Number.isFinite(number) ? number : 0)
}
const sum = (values: readonly unknown[]): Decimal =>
  values.reduce<Decimal>((all, one) => all.plus(exact(one)), exact(0))
const cents = (value: Decimal): number => value.toDecimalPlaces(1).toNumber()

export const wholeCents = (money: number): number => exact(money).toDecimalPlaces(0).toNumber()
/** 1250 cents are 1300 in whole yuan, -1250 are -1300. */
export const wholeYuan = (money: number): number => exact(money).div(100).toDecimalPlaces(0).times(100).toNumber()

interface Parts {
  lines: readonly (Pick<OrdersLine, 'goods_cnt' | 'total_money' | 'goods_ori_price' | 'total_ori_money'> &
    Partial<Pick<OrdersLine, 'goods_price'>>)[]
  /** What is added to the goods: transport, packing. */
  fee?: unknown
  /** On the whole order. */
  discount?: unknown
  whole?: boolean
}

const HALF_A_CENT = 0.5
/**
 * What a line would come to at its list price. Where a column of the company's own has made the total, by the square metre
 * or with tax, the list price goes the same way.
 */
function listedTotal({ goods_ori_price, goods_price, goods_cnt, total_money }: Parts['lines'][number]): Decimal {
  // A line without a list price costs what it costs.
  if (!Number(goods_ori_price)) return exact(total_money)
  const [price, total, count] = [exact(goods_price), exact(total_money), exact(goods_cnt)]
  const isUsual = price.isZero() || price.times(count).minus(total).abs().lessThanOrEqualTo(HALF_A_CENT)
  return isUsual ? exact(goods_ori_price).times(count) : total.times(exact(goods_ori_price)).div(price)
}

/**
 * What the lines of a document come to, in cents: their sums, and the total with fees and discount. That alone is in whole
 * cents: nobody can pay a tenth of one.
 */
export function ordersTotals({ lines, fee, discount, whole = false }: Parts) {
  const goods = sum(lines.map(({ total_money }) => total_money))
  const listed = lines.reduce((all, line) => all.plus(listedTotal(line)), exact(0))
  const total = wholeCents(goods.plus(exact(fee)).minus(exact(discount)).toNumber())
  return {
    goods_total_money: cents(goods),
    goods_original_money: cents(listed),
    goods_discount_money: cents(listed.minus(goods)),
    orders_total_money: whole ? wholeYuan(total) : total,
  }
}

/** What an order was let off as a whole, for goods that come to so much. */
export interface LetOff {
  discount: number
  goods: number
}
/** The share of that which belongs to some of the goods: 10.00 off 100.00 are 4.00 off a return of 40.00. */
export const shareOff = ({ discount, goods }: LetOff, lines: readonly { total_money?: number }[]): number =>
  goods
    ? cents(
        sum(lines.map(({ total_money }) => total_money))
          .times(discount)
          .div(goods),
      )
    : 0

/** What is added up from fee rows, each in cents. */
export const feeTotal = (fees: readonly { value?: unknown }[] = []): number =>
  cents(sum(fees.map(({ value }) => value)))
