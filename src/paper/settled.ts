import type { PrintData } from '@/records/print'

/**
 * What has been settled of a document, by the words for money and for what was let off: [["本单收款", "50.00"],
 * ["收款优惠", "3.71"]]. The debt before the document, its total and these come to the debt after it.
 */
export function settledParts(
  { ordersType, ordersDetail }: PrintData,
  [paid, letOff]: readonly [paid: string, letOff: string],
): [name: string, yuan: string][] {
  const { settle_money, settle_discount_money, settle_advance_money, settle_chargeoff_money } = ordersDetail
  const charged = (Number(settle_chargeoff_money) || 0) - (Number(settle_advance_money) || 0)
  const more: [string, string][] = [
    [letOff, settle_discount_money],
    [ordersType === 'sales' ? '预收抵扣' : '预付抵扣', settle_advance_money],
    ['核销', charged.toFixed(2)],
  ]
  return [[paid, settle_money], ...more.filter(([, yuan]) => Number(yuan))]
}
