/*
 * Pins down how a goods is made ready for a picker: its units and price rows are filled in, its
 * prices worked out for a customer and a unit, and its stock put into words. Pricing writes into
 * the goods it is given, so the tests inspect that object after the call. Stock texts then depend
 * on the unit which pricing remembered there.
 */
import { describe, expect, test, vi } from 'vitest'
import {
  formatStockNumText,
  getGoodsStockNum,
  getGoodsStockNumText,
  normalizeGoodsSkus,
  prepareGoodsPrices,
  splitStockNumByUnits,
  type PreparedGoods,
  type PriceOptions,
} from './prepare'

const piece = { unit: '个', scale: 1 }
const crate = { unit: '箱', scale: 12 }
const noPrices = { price: 1, market_price: 0, bid_price: 0, min_price: 0 } as const

// toMatchObject compares the named fields alone, so the prices that the rows bring along need no
// mention here.
test.each<[string, PreparedGoods, PreparedGoods]>([
  [
    'an older record takes units and rows from its unit prices',
    {
      unit: '个',
      unit_prices: [
        { ...piece, ...noPrices },
        { ...crate, ...noPrices },
      ],
    },
    { unit_list: [piece, crate], sku_datas: [piece, crate], multi_sku: true },
  ],
  [
    'with specs it has its base unit only',
    { unit: '个', unit_prices: [{ ...crate, ...noPrices }], spec_list: [{ name: '颜色', values: ['红'] }] },
    { unit_list: [piece], multi_sku: true },
  ],
  ['a plain goods needs no choice', { unit: '个', unit_list: [piece] }, { unit_list: [piece], multi_sku: false }],
])('%s', (_, goods, expected) => expect(normalizeGoodsSkus(goods)).toMatchObject(expected))

describe('the price for a customer', () => {
  // With the default price name a customer's own price comes first, then the discounted one: 1000
  // at 9.5 tenths is 950, but 800 wins over it. Naming bid_price passes over both. A row without
  // biz_price gets 800 × 12 = 9600, while a row's own 0 stays.
  test.each<[PreparedGoods, PriceOptions, PreparedGoods]>([
    [{ price: 1000 }, {}, { main_price: 1000 }],
    [{ price: 1000 }, { discountRate: 9.5 }, { grade_price: 950, main_price: 950 }],
    [{ price: 1000, biz_price: 800 }, { discountRate: 9.5 }, { main_price: 800 }],
    [{ price: 1000, biz_price: 800, bid_price: 600 }, { mainPriceName: 'bid_price' }, { main_price: 600 }],
    [{ price: '', last_price: 500 }, { discountRate: 9.5 }, { main_price: 0 }],
    [{ price: 1, sku_datas: [{ price: 1234 }] }, { discountRate: 9.5 }, { sku_datas: [{ grade_price: 1172.3 }] }],
    [
      { biz_price: 800, last_price: 700, sku_datas: [{ scale: 12 }, { biz_price: 0, last_price: 5 }] },
      { storeId: 'meier' },
      {
        sku_datas: [
          { biz_price: 9600, last_price: 8400 },
          { biz_price: 0, last_price: 5 },
        ],
      },
    ],
  ])('%j with %j', (goods, options, expected) => {
    prepareGoodsPrices(goods, options)
    expect(goods).toMatchObject(expected)
  })

  test('a discount is taken of what the unit costs', () => {
    const goods: PreparedGoods = { unit: '个', unit_list: [piece, { unit: '托', scale: 600 }], price: 777 }
    prepareGoodsPrices(goods, { mainUnit: '托', discountRate: 8.8 })
    // 777 × 0.88 is 683.76, times 600 is 410256. Rounding to 683.8 first would give 410280.
    expect(goods.main_price).toBe(410_256)
  })

  // Without a price row for the crate every price is multiplied by 12, so 900 becomes 10800 and an
  // absent min_price becomes 0. A unit found in neither list leaves the goods as it was.
  test.each<[string, PreparedGoods, PreparedGoods]>([
    [
      '箱',
      { sku_datas: [{ ...crate, price: 9000 }] },
      { unit: '箱', scale: 12, price: 9000, market_price: 900, main_price: 9000 },
    ],
    ['箱', {}, { unit: '箱', scale: 12, price: 9600, market_price: 10800, min_price: 0, main_price: 9600 }],
    ['盒', {}, { unit: '个', price: 800, main_price: 800 }],
    ['个', {}, { unit: '个', price: 800, main_price: 800 }],
  ])('switched to %s', (mainUnit, fields, expected) => {
    const goods: PreparedGoods = { unit: '个', unit_list: [piece, crate], price: 800, market_price: 900, ...fields }
    prepareGoodsPrices(goods, { mainUnit })
    // ori_price_data is written before the wanted unit is looked up, so it is there even when
    // nothing is switched.
    expect(goods).toMatchObject({ ...expected, ori_price_data: { unit: '个', scale: 1, price: 800 } })
  })
})

// Halves round away from zero: 1 / 8 = 0.125 gives 0.13, and -0.125 gives -0.13.
test.each([
  [10, 12, 0.83],
  [1, 8, 0.13],
  [-1, 8, -0.13],
  [30, 12, 2.5],
])('%d pieces are %d-fold %d', (ori_stock_num, scale, count) => {
  expect(getGoodsStockNum({ ori_stock_num, unit_list: [piece, { unit: '箱', scale }] }, '箱')).toBe(count)
})

test('without a unit asked for, stock is told in the unit before the switch', () => {
  const goods: PreparedGoods = { unit: '个', unit_list: [piece, crate], price: 1, ori_stock_num: 30 }
  prepareGoodsPrices(goods, { mainUnit: '箱' })
  // goods.unit is 箱 by now, but the remembered 个 takes precedence over it.
  expect([getGoodsStockNum(goods), getGoodsStockNumText(goods), getGoodsStockNumText(goods, '箱')]).toEqual([
    30,
    '30个',
    '2箱6个',
  ])
})

test('what no unit can hold is dropped', () => {
  const units = [
    { unit: '盒', scale: 5 },
    { unit: '箱', scale: 12 },
  ]
  // Sorted by size, 12 goes into 7 no times and 5 once; the remaining 2 fit nowhere.
  expect(splitStockNumByUnits(7, units).map(({ value }) => value)).toEqual([0, 1])
  expect(splitStockNumByUnits(-30, [piece, crate]).map(({ value }) => value)).toEqual([-2, -6])
})

// A unit of scale 1 is not split, so 12.5 keeps its fraction. In crates the sign stands before the
// first figure only, and parts that are 0 are left out.
test.each([
  [30, '箱', '2箱6个'],
  [30, '个', '30个'],
  [24, '箱', '2箱'],
  [-30, '箱', '-2箱6个'],
  [0, '箱', '0箱'],
  [12.5, '个', '12.5个'],
  [0.5, '箱', ''],
  [5, '', '5'],
])('%d pieces in %s read %s', (count, unit, text) => expect(formatStockNumText(count, [piece, crate], unit)).toBe(text))

test('an unknown unit is logged, and the plain quantity shown', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue()
  const info = vi.spyOn(console, 'log').mockReturnValue()
  expect(formatStockNumText(30, [piece, crate], '盒')).toBe('30盒')
  // Here the goods' own first unit is the fallback, whereas the text above keeps the unit asked
  // for.
  expect(getGoodsStockNum({ name: '皮球', unit: '个', ori_stock_num: 3 }, '盒')).toBe('3个')
  expect(error.mock.lastCall?.at(-1)).toEqual(new Error('单位不存在,：盒'))
  expect(info.mock.lastCall?.at(-1)).toEqual(new Error('商品[皮球]不存在单位, ：盒'))
})
