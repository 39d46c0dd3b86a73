import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { Batch, BatchPick } from '@/records/stockForms'
import { batchRow, daysLeft, expiryOf, isExpired, leftOf, newBatch, pickedBatches, spread } from './batches'
import { numbersInRow, serialsFault, withSerials } from './serials'
import { fits, inPieces, splitLine, splitOf, wantedOf, waysOf } from './traced'

const picks = (...numbers: string[]) => numbers.map((sn) => ({ sn, remark: '' }))
const UNITS = [
  { unit: '个', scale: 1 },
  { unit: '箱', scale: 12 },
]

test('a number that is there already, or twice in one text, is added once', () =>
  expect(withSerials(picks('SN1'), 'SN1,SN2,,sn2,SN3'.split(','))).toEqual(picks('SN1', 'SN2', 'SN3')))

test.each<[string, string, number, string[]]>([
  ['A', '8', 3, ['A8', 'A9', 'A10']],
  ['', '0009', 2, ['0009', '0010']],
  ['', '99999999999999999998', 3, ['99999999999999999998', '99999999999999999999', '100000000000000000000']],
  ['', 'A8', 2, []],
  ['', '', 2, []],
  ['', '8', 0, []],
  ['', '8', -1, []],
  ['', '8', 1e9, []],
])('from %s%s on, %d numbers', (prefix, start, count, numbers) =>
  expect(numbersInRow(prefix, start, count)).toEqual(numbers),
)

test.each<[string[], number | undefined, number | undefined, string]>([
  [[], undefined, undefined, '请添加序列号'],
  [['SN1', ''], undefined, undefined, '序列号不能为空'],
  [['SN1', ' SN1'], undefined, undefined, '序列号重复：SN1'],
  [['1', '2', '3'], 2, undefined, '最多允许添加2个序列号'],
  [['1', '2', '3'], 12, 2, '序列号个数需为2的倍数'],
  [['1', '2', '3'], undefined, undefined, ''],
])('%j with at most %s by %s: %s', (numbers, most, step, fault) =>
  expect(serialsFault(picks(...numbers), most, step)).toBe(fault),
)

const row = (most: number): BatchPick => ({ bn: `B${most}`, quantity: 0, __max_quantity: most })
test.each<[number, number[], number[]]>([
  [8, [5, 2, 10], [5, 2, 1]],
  [5, [0, 3], [0, 3]],
])('%d are spread over batches of %j', (wanted, held, taken) =>
  expect(spread(held.map(row), wanted).map(({ quantity }) => quantity)).toEqual(taken),
)

test('a line in boxes takes whole boxes from a batch, and nothing in a unit that the goods no longer has', () => {
  const batch = { _id: 'b', bn: 'B1', quantity: 30, goods: { unit_list: UNITS } } as Batch
  expect(batchRow(batch, '箱')).toMatchObject({ bn_id: 'b', __max_quantity: 2, __max_quantity_text: '2箱6个' })
  expect(batchRow(batch, '桶').__max_quantity).toBe(0)
})

test('a line does not take from a batch what another line of the form has taken', () => {
  const expire_date = Date.parse('2027-12-31T23:59:59.999+08:00')
  const batch = { bn: 'B1', expire_date, quantity: 39, goods: { unit_list: UNITS } } as Batch
  const pick = { bn: 'B1', expire_date, quantity: 3, unit: '箱' }
  expect(leftOf(batch, [pick, { ...pick, bn: 'B2' }, { ...pick, expire_date: 0 }]).quantity).toBe(3)
  expect(leftOf(batch, [pick, pick]).quantity).toBe(0)
  expect(leftOf(batch).quantity).toBe(39)
})

test('batches come to a quantity within what the document leaves', () => {
  const rows = [
    { bn: 'B1', quantity: 8 },
    { bn: '', quantity: 0 },
    { bn: 'B2', quantity: 1 },
  ]
  const line = { goods_unit: '箱' }
  expect(pickedBatches(rows, line)).toMatchObject({ quantity: 9, list: [{ bn: 'B1' }, { bn: 'B2', unit: '箱' }] })
  expect(() => pickedBatches(rows, { ...line, __max_goods_cnt: 8 })).toThrow('总数量不能超过8 箱')
  expect(() => pickedBatches([{ bn: 'B1', quantity: 0 }], line)).toThrow('批次总数量必须大于0')
  expect(() => pickedBatches([{ bn: ' ', quantity: 1 }], line)).toThrow('#1：批次号不能为空')
  const half = [{ bn: 'B1', quantity: 2.5, __max_quantity: 2 }]
  expect(() => pickedBatches(half, line)).toThrow('#1：批次数量“2.5”请改为整数')
  expect(() => pickedBatches(half, { ...line, __places: 3 })).toThrow('#1：批次数量不能超过2箱')
})

test('a batch is good for all of its last day', () => {
  const day = (ahead: number) => ({ bn: '', quantity: 1, expire_date: dayjs().add(ahead, 'day').format('YYYY-MM-DD') })
  expect([daysLeft(newBatch()), daysLeft(day(1)), daysLeft(day(0)), daysLeft(day(-1))]).toEqual([365, 1, 0, 0])
  expect([isExpired(day(0)), isExpired(day(-1))]).toEqual([false, true])
  const expiry = expiryOf({ bn: '', quantity: 1, prod_date: '2024-01-01', period_num: 30 })
  expect(dayjs(expiry).format('YYYY-MM-DD')).toBe('2024-01-31')
})

test('goods with serial numbers are counted in pieces', () => {
  const line = { goods_cnt: 2, goods_price: 120, goods_unit: '箱', trace_type: 1 }
  expect(inPieces(line, { unit: '箱', unit_list: UNITS })).toMatchObject({
    goods_cnt: 24,
    goods_price: 10,
    goods_unit: '个',
  })
})

test.each<[number, string, number, string, number]>([
  [2, '箱', 12, '箱', 2],
  [1.5, '箱', 12, '个', 18],
  [0.083, '箱', 12, '个', 1],
  [0.917, '箱', 12, '个', 11],
  [0.1, '箱', 12, '个', 1.2],
  [1.5, '公斤', 1, '公斤', 1.5],
])('%f%s of %d is picked in %s', (count, unit, scale, shown, wanted) => {
  const units = [{ unit: scale === 1 ? unit : '个', scale: 1 }, ...(scale === 1 ? [] : [{ unit, scale }])]
  const line = { __max_goods_cnt: count, goods_unit: unit, ...splitOf(units, unit) }
  const way = waysOf(line).find(fits)!
  expect([way.goods_unit, wantedOf(way)]).toEqual([shown, wanted])
})

test.each([
  [4, 1],
  [12, 1],
  [12.5, 1],
  [1500, 3],
])('of a box of %f, %d pieces can be moved alone', (scale, step) =>
  expect(splitLine({ goods_cnt: 1, scale, __piece: '个' }).__step).toBe(step),
)
