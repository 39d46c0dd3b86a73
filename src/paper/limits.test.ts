/*
 * Holds templates to what fits on paper. The first test lays out extreme measures for four values
 * of cmdType and looks at how much comes out; the second expects ordinary values to pass
 * unchanged, and the third tries isTooLong on either side of its 20,000 lines.
 */
import { expect, test } from 'vitest'
import type { PrintData, PrintElement, PrintPanel } from '@/records/print'
import { isTooLong } from './limits'
import { PrinterTemplate } from './template'

const data: PrintData = {
  ordersType: 'sales',
  ordersDetail: { orders_no: 'XSD1', orders_goods: [{ goods_name: '可乐', goods_cnt: 1 }] as any },
  ...{ company: {}, bizInfo: {}, themeSet: {}, printSet: {} },
}
const HUGE = 300_000_000
const table = (...columns: PrintElement['columns'] & {}): PrintElement => ({
  type: 'table',
  field: 'ordersDetail.orders_goods',
  columns,
})

// By the ranges in limits.ts, a line of 300,000,000 characters becomes one of 200, a y2 of that
// size 5000, "99999999%" becomes "100%" and a lineWidth of 0 becomes 1. The two flex values add up
// to almost nothing as written; the negative one is raised to 0.
test.each<[string, Partial<PrintPanel> | Record<string, unknown>, PrintElement?]>([
  ['esc', { maxCharLine: HUGE }],
  ['esc', { maxCharLine: String(HUGE) }],
  ['esc', {}, { type: 'hline', width: 1e-7 }],
  ['esc', {}, table({ name: 'goods_name', width: HUGE }, { name: 'goods_cnt' })],
  ['esc', {}, table({ name: 'goods_name', flex: 1 }, { name: 'goods_cnt', flex: -0.9999999 })],
  ['xh-tk', { autoFeedRow: HUGE }],
  ['cpcl', { maxCharLine: Infinity }],
  ['tspl', {}, { type: 'line', x: 0, y: 0, x2: 9, y2: HUGE }],
  ['tspl', {}, { type: 'line', x: 0, y: 0, x2: 9, height: '99999999%' }],
  ['tspl', {}, { type: 'line', x: 0, y: 0, x2: 9, y2: 900, lineWidth: 0 }],
])('%s with %o and %o ends like any other paper', async (cmdType, panel, element = { type: 'hline' }) => {
  const [page] = await new PrinterTemplate({ template: { cmdType, ...panel, elements: [element] } }).getData(data)
  expect(JSON.stringify(page).length).toBeLessThan(500_000)
})

test('texts of a template are no measures, and shares of paper and columns stay', () => {
  const element = { type: 'text', text: '13800138000', data: [{ width: 13_800_138_000 }], width: '50%', height: '20' }
  const panel = { cmdType: 'esc', elements: [element, table({ name: 'a', flex: 0.5 })] }
  expect(new PrinterTemplate({ template: panel }).panels).toEqual([panel])
})

test('a template with many tables prints no book', () => {
  const lines = (count: number) => [{ ordersDetail: { orders_goods: Array(count).fill({}) } }]
  const template = (tables: number) => ({ elements: Array(tables).fill(table({ name: 'a' })) })
  // One table costs 5,001 lines, and the lists and objects around and in it 4 more: 5,005. A
  // hundred tables come to 500,302.
  expect(isTooLong(template(1), lines(5000))).toBe(false)
  expect(isTooLong(template(100), lines(5000))).toBe(true)
  expect(isTooLong(template(1), lines(500_000))).toBe(true)
  expect(isTooLong(template(100), [{ remark: 'x'.repeat(1_000_000) }])).toBe(true)
})
