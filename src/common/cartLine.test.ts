/*
 * The table checks which price is found for a unit and a combination of specs, the last test that
 * money with fractions stays exact.
 */
import { expect, test } from 'vitest'
import type { ShopGoods } from '@/records/shop'
import { shopPrice } from './cartLine'
import { productOf, sumOf } from './shopPrices'

const units = [
  { unit: '个', unit_desc: '', scale: 1 },
  { unit: '箱', unit_desc: '(=12个)', scale: 12 },
]
const specs = [
  { name: '颜色', values: ['红', '蓝'] },
  { name: '尺码', values: ['S', 'M'] },
]
/**
 * `name` is compared as a whole with the chosen combination, so its values must stand in the order
 * of the specs.
 */
const row = (name: string, unit: string, price: number) => ({
  sku_id: `${name} ${unit}`,
  name,
  skus: name.split('/'),
  unit,
  price,
  market_price: 0,
})
const goods = (fields: Partial<ShopGoods>) =>
  ({ unit: '个', price: 500, unit_list: units, spec_list: [], sku_datas: [], ...fields }) as unknown as ShopGoods

// Without specs the base unit costs the goods' own 500, and the row with 400 is not looked at. A
// crate without a row costs 12 × 500 = 6000, one of "红/S" 12 × 600.5 = 7206. Two rows for the same
// unit leave the price open.
test.each<[string, Partial<ShopGoods>, string, string, number | undefined]>([
  ['a piece', { sku_datas: [row('', '个', 400)] }, '个', '', 500],
  ['a crate with a price of its own', { sku_datas: [row('', '箱', 5500)] }, '箱', '', 5500],
  ['a crate without one', {}, '箱', '', 6000],
  ['a crate with two', { sku_datas: [row('', '箱', 5500), row('', '箱', 1)] }, '箱', '', undefined],
  ['a combination', { spec_list: specs, sku_datas: [row('红/S', '个', 600)] }, '个', '红/S', 600],
  ['a crate of it', { spec_list: specs, sku_datas: [row('红/S', '个', 600.5)] }, '箱', '红/S', 7206],
  ['one that is not there', { spec_list: specs, sku_datas: [row('红/S', '个', 600)] }, '个', '蓝/M', undefined],
  ['pieces of what only crates have', { spec_list: specs, sku_datas: [row('红/S', '箱', 9)] }, '个', '红/S', undefined],
  ['specs that are still open', { spec_list: specs, sku_datas: [row('红/S', '个', 600)] }, '个', '红/', undefined],
])('what %s costs', (_, fields, unit, combination, price) => {
  expect(shopPrice(goods(fields), unit, combination)?.price).toBe(price)
})

test('fractions add up to the last digit', () => {
  expect(productOf(333.3, 3)).toBe(999.9)
  // The last line is 250 × 1.5 = 375. Plain floating point makes 0.1 + 0.2 into
  // 0.30000000000000004, and `toBe` forgives no such remainder.
  expect(sumOf([{ total_money: 0.1 }, { total_money: 0.2 }, { total_money: productOf(250, 1.5) }])).toBe(375.3)
})
