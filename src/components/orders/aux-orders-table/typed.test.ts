import { expect, test } from 'vitest'
import { emptyRow, tick, trigger } from './rules'
import { noteTyped, takeGoods } from './typed'

const GOODS = { goods_id: 'rice', goods_name: '糯米', goods_cnt: 1, goods_price: 8.2, goods_rate: 100, remark: '' }

test.each([
  ['nothing', {}, GOODS],
  ['a price of 0', { goods_price: '0' }, { goods_price: '0', goods_cnt: 1 }],
  ['a deleted price', { goods_price: '' }, { goods_price: 8.2 }],
  ['a remark', { remark: '送后门' }, { remark: '送后门', goods_price: 8.2 }],
  ['a unit', { goods_unit: '箱' }, { goods_unit: '袋' }],
  // Without a list price it had been worked out as 0.
  ['a discount', { goods_rate: '90' }, { goods_rate: '90', __triggerField: 'goods_rate' }],
])('goods for which %s was typed', (_, typed, expected) => {
  const row = { ...emptyRow(), goods_name: 'nm' }
  noteTyped(row, 'goods_name')
  for (const [name, value] of Object.entries(typed)) {
    Object.assign(row, { [name]: value })
    noteTyped(row, name)
    trigger(row, name)
  }
  if ('goods_rate' in typed) Object.assign(row, { goods_rate: 0 })
  takeGoods(row, { ...GOODS, goods_unit: '袋' }, true)
  expect(row).toMatchObject(expected)
})

test('a price that was typed for a mistyped code is that of the right one', () => {
  const row = { ...emptyRow(), goods_no: 'smt5', goods_price: '4.8' }
  noteTyped(row, 'goods_price')
  noteTyped(Object.assign(row, { goods_no: 'smm5' }), 'goods_no')
  takeGoods(row, GOODS, true)
  expect(row).toMatchObject({ goods_name: '糯米', goods_price: '4.8' })
})

test('a price from a supplier’s paper stays when his goods are put right', () => {
  const row = { ...emptyRow(), goods_id: 'corn', goods_name: '糯米', goods_price: '48', __typed: ['goods_price'] }
  noteTyped(row, 'goods_name', true)
  takeGoods(row, GOODS, true)
  expect(row).toMatchObject({ goods_id: 'rice', goods_price: '48' })
})

test('what was typed before a name was cleared was meant for other goods; a tick after it makes a gift of them', () => {
  const row = { ...emptyRow(), goods_price: 4.8 }
  noteTyped(row, 'goods_price')
  noteTyped(row, 'goods_name')
  tick(row, 'gift', true)
  noteTyped(row, 'gift')
  takeGoods(row, GOODS, true)
  expect(row).toMatchObject({ gift: true, goods_price: 0 })
  tick(row, 'gift', false)
  expect(row).toMatchObject({ goods_price: 8.2 })
})

test('the question for the unit showed what was typed: its answer counts', () => {
  const row = { ...emptyRow(), goods_cnt: '4', goods_price: '7', __typed: ['goods_cnt', 'goods_price'] }
  takeGoods(row, { ...GOODS, __is_asked: true }, true)
  expect(row).toMatchObject({ goods_cnt: 1, goods_price: 8.2 })
})
