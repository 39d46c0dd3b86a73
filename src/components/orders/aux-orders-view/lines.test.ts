import { expect, test } from 'vitest'
import { tableColumnPresets } from '@/common/tableColumns'
import type { GoodsRow } from '@/records/selected'
import { cellText, lineDetails, lineMark } from './lines'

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
