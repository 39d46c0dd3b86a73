import { expect, test, vi } from 'vitest'
import { selectGoods } from '@/components/goods/aux-goods-sku-popup/lines'
import { atItsPrice, isLineOf, joinAlike, restOf } from './restOf'

const unit_list = [
  { unit: '袋', scale: 1 },
  { unit: '箱', scale: 24 },
]
vi.mock('@/api/goodsv2', () => ({ getGoods: () => Promise.resolve({ data: { unit_list } }) }))

test('goods that come in in parts cost what was paid for them, also where a column of the company makes the total', async () => {
  const cloth = { goods_name: '棉布', goods_unit: '米', goods_cnt: 10, goods_price: 500, total_money: 5468 }
  expect(await restOf({ ...cloth, stock_cnt: 4 }, 'supplier')).toMatchObject([{ goods_cnt: 6, goods_price: 546.8 }])
})

test.each([
  [24, { goods_cnt: 2, goods_unit: '箱', goods_price: 1000, scale: 24 }],
  [12, { goods_cnt: 24, goods_unit: '袋', goods_price: 83.3, total_money: 2000, __max_goods_cnt: 24 }],
])('two boxes of %d are picked as %o now that a box holds 24', async (unit_scale, row) => {
  const line = {
    goods_id: 'g',
    goods_name: '水饺',
    goods_unit: '箱',
    goods_cnt: 2,
    goods_price: 1000,
    total_money: 2000,
  }
  expect(await restOf({ ...line, trace_type: 2, unit_scale }, 'supplier')).toMatchObject([row])
})

test('whoever sees no prices counts the same goods once, also when they were bought at two; gifts say what they are', () => {
  const row = { goods_id: 'g', goods_unit: '箱', goods_price: '', remark: '' }
  const rows = [
    { ...row, goods_cnt: 6, __max_goods_cnt: 6, line_id: 'a' },
    { ...row, goods_cnt: 1, __max_goods_cnt: 1, line_id: 'b', remark: '赠品' },
    { ...row, goods_cnt: 2, __max_goods_cnt: 2, line_id: 'c' },
  ]
  expect(joinAlike(rows)).toMatchObject([{ goods_cnt: 8, __max_goods_cnt: 8 }, rows[1]])
})

test('goods that were picked are those of their document, whatever their spec says by now; combinations keep apart', () => {
  const line = {
    goods_id: 'g',
    goods_name: '可乐',
    goods_unit: '箱',
    goods_cnt: 10,
    goods_price: 5000,
    total_money: 50_000,
  }
  const pick = (spec: string, skus: string[]) => selectGoods({ _id: 'g', spec, unit_list }, '箱', skus, 'bid_price')
  const ordered = { ...line, goods_spec: '2L×24' }
  expect(isLineOf(ordered, pick('2L（24瓶）', []))).toBe(true)
  expect(atItsPrice(pick('2L（24瓶）', []), [ordered], 'supplier')).toMatchObject({
    goods_spec: '2L×24',
    goods_price: 50,
  })
  expect(isLineOf({ ...line, goods_spec: '红/S' }, pick('', ['红', 'S']))).toBe(true)
  expect(isLineOf({ ...line, goods_spec: '红/S' }, pick('', ['红', 'M']))).toBe(false)
})

test.each([
  [{ total_money: 2000 }, {}, { unit_scale: 12, goods_price: 10 }],
  // The storekeeper sees no prices.
  [{}, {}, { unit_scale: 12 }],
  // Traced goods are picked from the boxes of today.
  [{ total_money: 2000 }, { trace_type: 2 }, { unit_scale: 24, goods_price: 20 }],
])('a box that held 12 when it was ordered with %o, picked with %o: %o', (money, more, row) => {
  const line = { goods_id: 'g', goods_name: '水饺', goods_unit: '箱', goods_cnt: 2, goods_price: 1000, unit_scale: 12 }
  const picked = selectGoods({ _id: 'g', unit_list, ...more }, '箱', [], 'bid_price')
  expect(atItsPrice(picked, [{ ...line, ...money }], 'supplier')).toMatchObject(row)
})
