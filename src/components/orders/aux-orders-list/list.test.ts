/*
 * Pins the wording a card shows for a document's state and for what has been settled of it, one
 * table row per case.
 */
import { expect, test } from 'vitest'
import type { Orders, TradeKind } from '@/records/orders'
import { formatStateText, settledFigures } from './list'

// No state reads as still to be approved; a number without wording, like 7, gives empty text.
test.each<[TradeKind, number | undefined, string]>([
  ['sales', undefined, '待审核'],
  ['sales', 3, '待签收'],
  ['sales', -1, '已废弃'],
  ['purchase', 2, '已入库'],
  ['purchase-refund', 1, '待出库'],
  ['sales', 7, ''],
])('%s in state %s reads "%s"', (kind, state, text) => expect(formatStateText(kind, state)).toBe(text))

// Money is kept in hundredths, so 470_000 reads 4700.00.
test.each<[TradeKind, Partial<Orders>, string]>([
  ['sales', { settle_state: 0, settle_money: 100 }, ''],
  ['sales', { settle_state: 9, settle_money: 470_000, settle_discount_money: 2000 }, '已收款 4700.00 优惠 20.00'],
  ['sales', { settle_state: 1, settle_money: -500 }, '已退款 -5.00'],
  ['purchase-refund', { settle_state: 1, settle_chargeoff_money: 500 }, '已核销 5.00'],
  ['purchase', { settle_state: 1, settle_chargeoff_money: 500 }, '已付款 0.00'],
])('%s, settled by %j, says "%s"', (kind, fields, text) =>
  expect(
    settledFigures(kind, fields as Orders)
      .flat()
      .join(' '),
  ).toBe(text),
)
