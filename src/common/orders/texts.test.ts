import { expect, test } from 'vitest'
import { tableColumnPresets } from '@/common/tableColumns'
import type { Orders, TradeKind } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { cellText, formatStateText, lineDetails, lineMark, settledFigures } from './texts'

const line: GoodsRow = {
  goods_name: '大米',
  goods_no: 'A1',
  goods_unit: '袋',
  goods_cnt: 20,
  goods_price: '52.80',
  total_money: '1056.00',
  refund_cnt: 0,
  weight: 5,
  secret: 1,
}
const columns = tableColumnPresets.SYSTEM_FIELDS
const items = ['goods_no', 'goods_spec', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark', 'weight']
const told = (fields: Partial<GoodsRow> = {}, shown = items) =>
  lineDetails({ ...line, ...fields }, shown, columns).map((row) => row.join('：'))

test('a line tells the fields that are shown, under the names that the company gave them', () => {
  expect(told()).toEqual(['编号：A1', '单价：52.80 / 袋', '数量：x20', '小计：1056.00', '重量：5'])
  expect(told({ refund_cnt: 2, remark: '散装' }, ['remark'])).toEqual(['退货：退货 -2', '备注：散装'])
  expect(told({ own: true, none: false }, ['own', 'none'])).toEqual(['：是'])
})

test.each([
  [{ biz_type: 'return' as const, gift: true }, '退货'],
  [{ biz_type: 'exchange' as const }, '换货'],
  [{ gift: true }, '赠品'],
  [{}, ''],
])('a line with %j is marked "%s"', (fields, mark) => expect(lineMark({ ...line, ...fields })).toBe(mark))

test('a tick reads as a word, never as true', () => {
  const gift = columns.find(({ name }) => name === 'gift')!
  expect([true, false, undefined].map((on) => cellText({ ...line, gift: on }, gift))).toEqual(['是', '', ''])
  expect(cellText({ ...line, weight: 0 }, { name: 'weight', label: '重量', width: '20' })).toBe('0')
})

test.each<[TradeKind, number | undefined, string]>([
  ['sales', undefined, '待审核'],
  ['sales', 3, '待签收'],
  ['sales', -1, '已废弃'],
  ['purchase', 2, '已入库'],
  ['purchase-refund', 1, '待出库'],
  ['sales', 7, ''],
])('%s in state %s reads "%s"', (kind, state, text) => expect(formatStateText(kind, state)).toBe(text))

test.each<[TradeKind, Partial<Orders>, string]>([
  ['sales', { settle_state: 0, settle_money: 100 }, ''],
  ['sales', { settle_state: 9, settle_money: 470_000, settle_discount_money: 2000 }, '已收款 4700.00 优惠 20.00'],
  ['sales', { settle_state: 1, settle_money: -500 }, '已退款 -5.00'],
  ['purchase-refund', { settle_state: 1, settle_chargeoff_money: 500 }, '已核销 5.00'],
  ['purchase', { settle_state: 1, settle_chargeoff_money: 500 }, '已付款 0.00 已核销 5.00'],
])('%s, settled by %j, says "%s"', (kind, fields, text) =>
  expect(
    settledFigures(kind, fields as Orders)
      .flat()
      .join(' '),
  ).toBe(text),
)
