/*
 * Checks the cart's arithmetic and how its lines are renewed from the trader's current goods.
 * Small builders make lines and goods with defaults, and each test overrides only the fields it is
 * about. Prices are in cents, while the sentences show yuan.
 */
import { expect, test } from 'vitest'
import type { CartLine, ShopGoods } from '@/records/shop'
import { added, counted, emptyCart, withoutOrdered, withTotals } from './cart'
import { renewed, sentencesOf, withLatest } from './renewal'

/**
 * The count goes through counted, which also sets total_money, so lines built here compare equal
 * to those the cart makes.
 */
const line = (goods_id: string, more: Partial<CartLine> = {}) =>
  counted(
    { goods_id, goods_unit: '瓶', goods_sku_id: '', goods_spec: '', goods_price: 100, ...more } as CartLine,
    more.goods_cnt ?? 1,
  )

test('the same goods, unit and spec are one line; all else is another', () => {
  const lines = [
    line('a'),
    line('a', { goods_cnt: 0.2 }),
    line('a', { goods_unit: '箱', goods_price: 1000 }),
    line('b', { goods_spec: '红/L' }),
    line('b', { goods_spec: '蓝/M' }),
  ]
  // The first two merge into 1.2 bottles. The amount is 120 + 1000 + 100 + 100 = 1320, while
  // totalCount is the 4 lines and not the 4.2 pieces.
  const cart = lines.reduce(added, emptyCart())
  expect(cart.goodsList.map(({ goods_cnt }) => goods_cnt)).toEqual([1.2, 1, 1, 1])
  expect(cart).toMatchObject({ goodsIds: ['a', 'b'], totalCount: 4, totalAmount: 1320 })
  // Without its first line 'a' is still in the cart as a box, so its id has to stay.
  expect(withTotals(cart.goodsList.slice(1)).goodsIds).toEqual(['a', 'b'])
})

test('fractions cost what they say', () => {
  const lines = [line('a', { goods_price: 250, goods_cnt: 1.5 }), line('b', { goods_cnt: 2 })]
  // 250 × 1.5 + 100 × 2 = 575.
  expect(withTotals(lines).totalAmount).toBe(575)
})

test('what came into the cart after an order was sent is left in it', () => {
  const [water, soap] = [line('a', { goods_cnt: 1.3 }), line('b')]
  // 1.3 less 1.2 must be exactly 0.1, which plain floating point misses. Soap was not ordered and
  // stays whole.
  expect(withoutOrdered([water, soap], [line('a', { goods_cnt: 1.2 })])).toEqual([line('a', { goods_cnt: 0.1 }), soap])
  expect(withoutOrdered([water, soap], [water, soap])).toEqual([])
})

const goods = (goods_id: string, fields: Partial<ShopGoods> = {}) =>
  ({
    goods_id,
    name: goods_id,
    unit: '瓶',
    unit_list: [{ unit: '瓶', unit_desc: '', scale: 1 }],
    spec: '',
    spec_list: [],
    sku_datas: [],
    price: 100,
    ...fields,
  }) as unknown as ShopGoods
/**
 * The name equals the id, so the expected sentences can be read against the lines.
 */
const named = (name: string, more: Partial<CartLine> = {}) => line(name, { goods_name: name, ...more })

test('lines follow what the trader has changed, and say so', () => {
  const lines = [named('a'), named('b', { goods_cnt: 2 }), named('c'), named('c', { goods_unit: '箱' }), named('d')]
  const now = [goods('a'), goods('b', { price: 90 }), goods('c')]
  // Without a list of asked ids, 'd' missing from the goods proves nothing, and its line is kept.
  // The box of 'c' goes, because its goods now come in bottles only.
  const all = renewed(lines, now)
  expect(all.lines).toMatchObject([lines[0], { goods_price: 90, total_money: 180 }, lines[2], lines[4]])
  expect(sentencesOf(all.news)).toEqual(['“c”的单位或规格已变更，请重新选择', '“b”现价0.90元/瓶'])
  // Now 'd' was asked for and did not come back, which counts as taken off sale.
  const some = renewed([lines[0]!, lines[4]!], now, ['a', 'd'])
  expect(some.lines).toMatchObject([lines[0]])
  expect(sentencesOf(some.news)).toEqual(['“d”已下架，已移除'])
  // With sku_datas_hasNext set, the price of 1 against 100 brings no news.
  const partial = goods('a', { price: 1, sku_datas_hasNext: true })
  expect(renewed([lines[0]!], [partial]).news).toEqual([])
})

test.each([
  [24, 5500, []],
  [12, 5500, ['“a”每箱现为12瓶']],
  [24, 5000, ['“a”现价50.00元/箱']],
  [12, 5000, ['“a”每箱现为12瓶，现价50.00元/箱']],
])('a box of 24 for 55.00 that holds %d for %d cents now', (scale, price, sentences) => {
  // The box line remembers scale and price from when it was added; both are compared, and two
  // changes share one sentence.
  const box = named('a', { goods_unit: '箱', unit_scale: 24, goods_price: 5500 })
  const unit_list = [{ unit: '箱', unit_desc: '', scale }]
  // The price of the box comes from this entry, not from the 100 that goods gives the bottle.
  const sku_datas = [{ sku_id: '', name: '', skus: [], unit: '箱', price, market_price: 0 }]
  const { lines, news } = renewed([box], [goods('a', { unit_list, sku_datas })])
  expect(lines).toMatchObject([{ unit_scale: scale, goods_price: price }])
  expect(sentencesOf(news)).toEqual(sentences)
})

test('of each goods only the latest news is told, and many with the same fate share a sentence', () => {
  const priced = (goods_id: string, price: number) => renewed([named(goods_id)], [goods(goods_id, { price })]).news
  // The later price replaces the earlier one for the same goods, leaving 0.80 alone. Adding 'b'
  // makes two with the same fate, so they are counted instead of listed.
  const first = withLatest(priced('a', 90), priced('a', 80))
  expect(sentencesOf(first)).toEqual(['“a”现价0.80元/瓶'])
  expect(sentencesOf(withLatest(first, priced('b', 70)))).toEqual(['“a”等2种商品价格有变动，已更新'])
})
