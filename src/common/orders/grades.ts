import { constant } from '../constant'

/** The share of the price that a customer pays by his grade, in tenths: 8.5 is 85 %, 0 is no discount. */
export function discountRate({
  sale_grade = 0,
  sale_discount_rate,
}: {
  sale_grade?: number | string
  sale_discount_rate?: number | string
}): number {
  const grade = Number(sale_grade) || 0
  if (grade <= 0) return 0
  if (grade === 9) return Number(sale_discount_rate) || 0
  const known = constant.SALE_GRADE_LIST.find(({ value }) => value === grade)
  return (known && 'discountRate' in known && known.discountRate) || 0
}
