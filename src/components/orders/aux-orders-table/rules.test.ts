import { expect, test } from 'vitest'
import { enter, keepTotal, lineTotal, settleNumber, tick, trigger } from './rules'

test.each([
  [{ remark: '漏水' }, '33.40'],
  [{ goods_cnt: '0.333', goods_price: '100' }, '33.40'],
  [{ goods_cnt: 0.25 }, '25.00'],
  [{ goods_price: 50 }, '16.65'],
])('the last third of a box with %o comes to %s', (typed, total) =>
  expect(lineTotal({ ...keepTotal({ goods_cnt: 0.333, goods_price: 100, total_money: 33.4 }), ...typed })).toBe(total),
)

test.each([
  ['大米5斤', 'rice'],
  ['东北大米', 'rice'],
  ['大', 'rice'],
  ['', ''],
  ['豆', ''],
])('a line of 大米 that is now called “%s” sends article “%s”', (name, goods_id) => {
  const row = { goods_id: 'rice', goods_name: '大米', goods_ori_price: 52.8 }
  enter(row, 'goods_name', name)
  expect(row).toMatchObject({ goods_id, goods_name: name, goods_ori_price: goods_id && 52.8 })
})

test('the name of a picked article that is deleted and typed again is that article', () => {
  const row = { goods_id: 'rice', goods_name: '大米', trace_type: 2 }
  for (const typed of ['', '大', '大米']) enter(row, 'goods_name', typed)
  expect(row).toMatchObject({ goods_id: 'rice', trace_type: 2 })
})

test('a saved gift that is none after all costs its list price', () => {
  const row = { gift: true, goods_price: 0, goods_ori_price: 52.8 }
  tick(row, 'gift', false)
  expect(row.goods_price).toBe(52.8)
})

test.each([
  [true, 'goods_cnt', 'goods_rate'],
  [true, 'goods_price', 'goods_price'],
  [false, 'goods_cnt', 'goods_cnt'],
])('a discount that still waits (%s) and then %s: the line is worked out from %s', (__loading, typed, from) => {
  const row = { __loading, __triggerField: 'goods_rate', goods_cnt: 3, goods_price: 20, goods_id: 'rice' }
  trigger(row, typed)
  expect(row.__triggerField).toBe(from)
})

test.each([
  ['3', -3],
  ['-2', -2],
  ['5', -4],
  ['0', -1],
  ['', -4],
])('of 4 that come back “%s” are %d', (goods_cnt, count) => {
  const row = { reverse: true, goods_cnt, __max_goods_cnt: 4, __min_goods_cnt: 1 }
  settleNumber(row, { name: 'goods_cnt', label: '数量', width: '20' }, -4)
  expect(row.goods_cnt).toBe(count)
})
