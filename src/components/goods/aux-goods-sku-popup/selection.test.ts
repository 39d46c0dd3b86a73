/*
 * Pins down how prices, starting values and gaps are found for goods with several units and specs.
 * Small builders supply goods with a piece and a crate of 12, so that a case states only the rows
 * that decide it. The price table follows the order in which `findPrices` searches: a row of the
 * unit itself, a row of the combination converted by scale, then the price of the goods.
 */
import { expect, test } from 'vitest'
import type { PreparedGoods } from '@/common/goodsUtils'
import { findPrices, isMissing, startValues } from './selection'

const units = [
  { unit: '个', scale: 1 },
  { unit: '箱', scale: 12 },
]
const specs = [
  { name: '颜色', values: ['红', '蓝'] },
  { name: '尺码', values: ['S', 'M'] },
]
const row = (name: string, unit: string, price: number, scale = 1) => ({
  name,
  skus: name.split('/'),
  unit,
  scale,
  price,
})
const goods = (fields: object) =>
  ({ unit: '个', price: 500, unit_list: units, spec_list: [], ...fields }) as PreparedGoods

/**
 * The crate stands first so that a lookup by combination alone would stop at 6600 and fail the
 * case that wants 600 for a piece.
 */
const crateFirst = goods({ spec_list: specs, sku_datas: [row('红/S', '箱', 6600, 12), row('红/S', '个', 600)] })

// Conversion multiplies by the scale of the wanted unit and divides by that of the row: 600 × 12 /
// 1 = 7200, and 6600 × 1 / 12 = 550. A nameless row of the wanted unit wins over converting, hence
// 5000 and not 7200. A row for 蓝/S says nothing about 红/S, so there the goods' own 500 × 12 = 6000
// counts.
test.each([
  ['a row of its own', crateFirst, '箱', ['红', 'S'], 6600],
  ['the piece, though the crate comes first', crateFirst, '个', ['红', 'S'], 600],
  [
    'worked out from the piece',
    goods({ spec_list: specs, sku_datas: [row('红/S', '个', 600)] }),
    '箱',
    ['红', 'S'],
    7200,
  ],
  [
    'worked out from the crate',
    goods({ spec_list: specs, sku_datas: [row('红/S', '箱', 6600, 12)] }),
    '个',
    ['红', 'S'],
    550,
  ],
  [
    'the row that the crate has for all specs',
    goods({ spec_list: specs, sku_datas: [row('红/S', '个', 600), row('', '箱', 5000, 12)] }),
    '箱',
    ['红', 'S'],
    5000,
  ],
  ['one row for all specs', goods({ spec_list: specs, sku_datas: [row('', '箱', 5000, 12)] }), '箱', ['红', 'S'], 5000],
  ['the price of the goods', goods({ spec_list: specs, sku_datas: [row('蓝/S', '个', 600)] }), '箱', ['红', 'S'], 6000],
  ['no specs at all', goods({ sku_datas: [row('', '个', 500), row('', '箱', 5000, 12)] }), '箱', [], 5000],
])('the price comes from %s', (_, record, unit, values, price) => {
  expect(findPrices(record, unit, values).price).toBe(price)
})

test('starts on the first price row, or on the first value of every spec', () => {
  expect(startValues(goods({ spec_list: specs, sku_datas: [row('蓝/M', '个', 1)] }))).toEqual(['蓝', 'M'])
  expect(startValues(goods({ spec_list: specs }))).toEqual(['红', 'S'])
  // A row without specs of its own cannot name a start, so the first value of each spec is taken.
  expect(startValues(goods({ spec_list: specs, sku_datas: [{ name: '', skus: [], unit: '箱', price: 1 }] }))).toEqual([
    '红',
    'S',
  ])
  expect(startValues(goods({ sku_datas: [row('红', '个', 1)] }))).toEqual([])
})

test('marks the values without a price row beside what is chosen', () => {
  const record = goods({
    spec_list: specs,
    sku_diff_price: true,
    sku_datas: [row('红/S', '个', 1), row('蓝/M', '个', 1)],
  })
  expect(isMissing(record, ['红', 'S'], 1, 'M')).toBe(true)
  expect(isMissing(record, ['红', 'S'], 1, 'S')).toBe(false)
  // With nothing chosen elsewhere, one row that has M in its place is enough.
  expect(isMissing(record, ['', ''], 1, 'M')).toBe(false)
  expect(isMissing({ ...record, sku_diff_price: false }, ['红', 'S'], 1, 'M')).toBe(false)
})
