import { Decimal } from 'decimal.js'
import type { OrdersLine } from '@/records/orders'

const exact = (value: unknown): Decimal => {
  const number = Number(value ?? 0)
  return new Decimal(Number.isFinite(number) ? number : 0)
}
const sum = (values: readonly unknown[]): Decimal =>
  values.reduce<Decimal>((all, one) => all.plus(exact(one)), exact(0))
const cents = (value: Decimal): number => value.toDecimalPlaces(1).toNumber()

/** 1250 cents are 1300 in whole yuan, -1250 are -1300. */
export const wholeYuan = (money: number): number => exact(money).div(100).toDecimalPlaces(0).times(100).toNumber()

interface Parts {
  lines: readonly Pick<OrdersLine, 'goods_cnt' | 'total_money' | 'goods_ori_price' | 'total_ori_money'>[]
  /** What is added to the goods: transport, packing. */
  fee?: unknown
  /** On the whole order. */
  discount?: unknown
  whole?: boolean
}

/** What the lines of a document come to, in cents: their sums, and the total with fees and discount. */
export function ordersTotals({ lines, fee, discount, whole = false }: Parts) {
  const goods = sum(lines.map(({ total_money }) => total_money))
  // A line without a list price costs what it costs.
  const listed = sum(
    lines.map(({ goods_ori_price, goods_cnt, total_money }) =>
      Number(goods_ori_price) ? exact(goods_ori_price).times(exact(goods_cnt)) : total_money,
    ),
  )
  const total = cents(goods.plus(exact(fee)).minus(exact(discount)))
  return {
    goods_total_money: cents(goods),
    goods_original_money: cents(listed),
    goods_discount_money: cents(listed.minus(goods)),
    orders_total_money: whole ? wholeYuan(total) : total,
  }
}

/** What is added up from fee rows, each in cents. */
export const feeTotal = (fees: readonly { value?: unknown }[] = []): number =>
  cents(sum(fees.map(({ value }) => value)))
