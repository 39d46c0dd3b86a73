import { expect, test } from 'vitest'
import type { Goods } from '@/records/goods'
import type { SelectedGoods } from '@/records/selected'
import { cardOf, counted, oneMore, otherUnit, prepareGoods, startOf, tapped, wantedIn, withStock } from './picks'

const soap = {
  _id: 'soap',
  name: '肥皂',
  unit: '块',
  price: 1000,
  bid_price: 600,
  spec: '200g',
  stock_num: 30,
} as Goods
const beer = {
  ...soap,
  _id: 'beer',
  unit: '瓶',
  sales_unit: '箱',
  unit_list: [
    { unit: '瓶', scale: 1 },
    { unit: '箱', scale: 12 },
  ],
  sku_datas: [
    { unit: '瓶', scale: 1, name: '', price: 1000, code: 'bottle' },
    { unit: '箱', scale: 12, name: '', price: 11_000, code: 'crate', skus: [] as string[] },
  ],
} as Goods

test.each<[string, Goods, Parameters<typeof prepareGoods>[1], object]>([
  [
    'in its sales unit',
    beer,
    { mode: 'sales' },
    { unit: '箱', main_price: 11_000, stock_num: 2.5, stock_num_text: '2箱6瓶' },
  ],
  ['at a discount', soap, { mode: 'sales', discountRate: 9 }, { main_price: 900, price: 1000, stock_num_text: '30块' }],
  ['at the price agreed', { ...soap, biz_price: 800 }, { mode: 'sales', discountRate: 9 }, { main_price: 800 }],
  ['to be bought', beer, { mode: 'purchase' }, { unit: '瓶', main_price: 600 }],
  [
    'to be bought by the crate, which has no purchase price of its own',
    {
      ...beer,
      purchase_unit: '箱',
      sku_datas: beer.sku_datas.map((row) => ({ ...row, bid_price: row.scale > 1 ? '' : 600 })),
    },
    { mode: 'purchase' },
    { unit: '箱', main_price: 7200 },
  ],
  ['as a whole', beer, { mode: 'sales', onlySelectBase: true }, { unit: '瓶', main_price: 1000, stock_num: 30 }],
  [
    'scanned by the crate',
    { ...beer, unit: '箱' },
    { mode: 'purchase' },
    { unit: '瓶', main_price: 600, stock_num: 30 },
  ],
])('a goods is shown %s', (_, record, view, expected) => expect(prepareGoods(record, view)).toMatchObject(expected))

test('a scanned code chooses its unit, any other the one shown', () => {
  const goods = prepareGoods(beer, { mode: 'sales' })
  expect([startOf(goods, 'bottle').unit, startOf(goods, 'crate').unit, startOf(goods, 'own').unit]).toEqual([
    '瓶',
    '箱',
    '箱',
  ])
})

test.each([
  [{ goods_unit: '斤' }, '斤'],
  [{ goods_unit: '箱', unit_scale: 12 }, '箱'],
  [{ __article: { goods_unit: '箱', unit_scale: 12 } }, '箱'],
  // A piece of one goods is a piece of the next.
  [{ goods_unit: '瓶', unit_scale: 1 }, ''],
  [{ goods_unit: '块' }, ''],
  [{}, ''],
])('soap that comes in pieces, for a line with %j', (line, unit) =>
  expect(otherUnit(prepareGoods(soap, { mode: 'sales' }), line)).toBe(unit),
)

test.each([
  [{ goods_unit: 'kg', goods_cnt: 2.5 }, '斤', 5],
  [{ goods_unit: '公斤', goods_cnt: '' }, '斤', 2],
  [{ goods_unit: '斤', goods_cnt: 3 }, '斤', 3],
  [{ goods_unit: '袋', goods_cnt: 3 }, '筐', 3],
  [{ goods_unit: '托', goods_cnt: 2 }, '筐', 80],
])('pears in 筐 and 斤, wanted by a line with %j, are in %s %d', (line, unit, count) => {
  const unit_list = ['筐', '斤'].map((unit, place) => ({ unit, scale: place + 1 }))
  const pack_list = [{ name: '整托', pack_unit: '托', unit: '筐', value: 40 }]
  const pears = prepareGoods({ ...soap, unit: '筐', unit_list, pack_list } as unknown as Goods, { mode: 'sales' })
  expect([startOf(pears, '', line).unit, wantedIn(pears, line).count]).toEqual([unit, count])
})

const plain = prepareGoods(soap, { mode: 'sales' })
const choice = prepareGoods(beer, { mode: 'sales' })
const gift: SelectedGoods = { _id: 'soap', goods_num: 2, goods_price: 0, gift: true }
const pack: SelectedGoods = {
  _id: 'soap',
  goods_num: 40,
  goods_price: 10,
  pack_name: '整托',
  pack_num: 1,
  pack_scale: 40,
}
const cheap: SelectedGoods = { _id: 'soap', goods_num: 3, goods_price: 8, main_price: 800 }
const counts = (lines?: SelectedGoods[]) => lines?.map(({ goods_num }) => goods_num)

test.each([
  ['the button of a plain goods', tapped(plain, [], 'btn'), [1]],
  ['its card', tapped(plain, [], 'box'), undefined],
  ['the button of a goods with choices', tapped(choice, [], 'btn'), undefined],
  ['whole goods', tapped(choice, [], 'box', true), [1]],
  ['whole goods once more', tapped(choice, [cheap], 'btn', true), []],
  ['the button beside a gift', tapped(plain, [gift], 'btn'), [2, 1]],
])('a tap on %s', (_, lines, expected) => expect(counts(lines)).toEqual(expected))

test('one more keeps the price that was typed, gifts and packs', () => {
  expect(oneMore(plain, [gift, cheap, pack])).toEqual([gift, { ...cheap, goods_num: 4, total_money: 32 }, pack])
  expect(oneMore(plain)).toMatchObject([{ _id: 'soap', goods_num: 1, goods_price: 10, main_price: 1000 }])
})

test.each([
  [[cheap], 2.5, [2.5]],
  [[cheap], 0, []],
  [[pack], 41, [40]],
])('counting %j to %d', (lines, count, expected) => expect(counts(counted(lines, count))).toEqual(expected))

test('a picked goods shows what was chosen of it, its stock in that unit', () => {
  const line = withStock(choice, { unit: '瓶', spec: '', main_price: 950 })
  expect(cardOf(choice, [line])).toMatchObject({ unit: '瓶', main_price: 950, stock_num: 30, stock_num_text: '30瓶' })
  expect(cardOf(choice, [])).toBe(choice)
})
