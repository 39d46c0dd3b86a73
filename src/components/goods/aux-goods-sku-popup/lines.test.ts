import { expect, test } from 'vitest'
import type { GoodsPriceField, PreparedGoods } from '@/common/goodsUtils'
import type { SelectedGoods } from '@/records/selected'
import {
  addGift,
  addLine,
  addPack,
  editLine,
  isUnsure,
  priceKinds,
  selectGoods,
  startLines,
  takeLines,
  totalOf,
} from './lines'

const noodles: PreparedGoods = {
  _id: 'noodles',
  name: '干拌面',
  unit: '袋',
  price: 420,
  bid_price: 300,
  biz_price: 400,
  sku_diff_price: true,
  unit_list: [
    { unit: '袋', scale: 1 },
    { unit: '箱', scale: 24, unit_desc: '(=24袋)' },
  ],
  spec_list: [{ name: '口味', values: ['葱油', '麻酱'] }],
  sku_datas: [{ sku_id: 'oil', name: '葱油', skus: ['葱油'], unit: '袋', scale: 1, price: 450, biz_price: 410 }],
}
const pallet = { name: '整托', pack_unit: '托', unit: '箱', value: 40, desc: '1托=40箱' }
const select = (unit: string, flavour: string, kind: GoodsPriceField = 'price') =>
  selectGoods(noodles, unit, [flavour], kind)

test.each([
  ['袋', '葱油', 'price', { main_price: 450, goods_price: 4.5, sku_id: 'oil', unit_desc: '', scale: 1 }],
  ['箱', '葱油', 'biz_price', { main_price: 9840, sku_id: 'oil', unit_desc: '(=24袋)', scale: 24 }],
  ['袋', '葱油', 'last_price', { main_price: 450 }],
  ['箱', '麻酱', 'price', { main_price: 10080, sku_id: '', sku_name: '麻酱', spec: '麻酱' }],
  ['袋', '葱油', 'bid_price', { main_price: 0, bid_price: 0 }],
] as const)('one %s of %s at its %s', (unit, flavour, kind, expected) => {
  expect(select(unit, flavour, kind)).toMatchObject({ _id: 'noodles', goods_num: 1, ...expected })
})

test('offers the prices that there are; an unpriced combination is asked about once', () => {
  expect(priceKinds(select('袋', '葱油')).map(({ name }) => name)).toEqual(['批发价', '指定价'])
  const sesame = select('箱', '麻酱')
  expect(isUnsure(noodles, select('箱', '葱油'), [])).toBe(false)
  expect(isUnsure(noodles, sesame, [])).toBe(true)
  expect(isUnsure(noodles, sesame, [sesame])).toBe(false)
  expect(isUnsure({ ...noodles, sku_diff_price: false }, sesame, [])).toBe(false)
})

test('equal lines are counted, gifts and packs apart from the others', () => {
  const bag = select('袋', '葱油')
  const crate = select('箱', '葱油')
  let lines = addLine([], bag)
  lines = addLine(lines, { ...bag, goods_price: 4 })
  lines = addGift(addGift(lines, bag), bag)
  lines = addPack(addPack(lines, crate, pallet), crate, pallet)
  lines = addLine(lines, crate)
  expect(
    lines.map(({ unit, gift, pack_num, goods_num, goods_price, total_money }) => [
      unit,
      !!gift,
      pack_num,
      goods_num,
      goods_price,
      total_money,
    ]),
  ).toEqual([
    ['袋', false, undefined, 2, 4, 8],
    ['袋', true, undefined, 2, 0, 0],
    ['箱', false, 2, 80, 108, 8640],
    ['箱', false, undefined, 1, 108, 108],
  ])
  expect(totalOf(lines)).toBe(875_600)
  expect(takeLines(lines).map(({ main_price }) => main_price)).toEqual([400, 0, 10_800, 10_800])
})

const line: SelectedGoods = { goods_num: 4, goods_price: 3, total_money: 12 }
test.each<[string, SelectedGoods, Parameters<typeof editLine>[1], number, SelectedGoods]>([
  ['a subtotal makes the price', line, 'total_money', 10, { goods_price: 2.5, total_money: 10 }],
  [
    'which stays at three decimals',
    { ...line, goods_num: 3 },
    'total_money',
    10,
    { goods_price: 3.333, total_money: 10 },
  ],
  ['of nothing it makes none', { ...line, goods_num: 0 }, 'total_money', 10, { goods_price: 3, total_money: 0 }],
  ['a quantity makes the subtotal', line, 'goods_num', 0.7, { goods_price: 3, total_money: 2.1 }],
  ['so does a price', line, 'goods_price', 1.1, { goods_num: 4, total_money: 4.4 }],
  [
    'packs are whole',
    { ...line, pack_scale: 2.5 },
    'pack_num',
    3.9,
    { pack_num: 3, goods_num: 7.5, total_money: 22.5 },
  ],
  ['and at least one', { ...line, pack_scale: 40 }, 'pack_num', 0, { pack_num: 1, goods_num: 40 }],
])('typing: %s', (_, before, cell, value, expected) => {
  expect(editLine(before, cell, value)).toMatchObject(expected)
})

test('a goods that was picked by its button goes on at its price', () => {
  expect(startLines([{ main_price: 1234.5, goods_num: 2 }])).toMatchObject([
    { goods_price: 12.345, total_money: 24.69 },
  ])
})
