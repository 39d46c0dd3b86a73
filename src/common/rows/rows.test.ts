import { phone } from '../../../tests/phone'
import { beforeEach, expect, test } from 'vitest'
import type { TableColumn } from '../tableColumns'
import { ColumnCalcOrder, rowFunctions, type GoodsRow } from './index'
import { rowCalc } from './rowCalc'

const column = (name: string, more: Partial<TableColumn> = {}): TableColumn => ({
  name,
  label: name,
  width: '20',
  ...more,
})
const PACK = column('pack_num', { refField: 'goods_cnt', refFieldFunc: 'comPackGoodsCntFunc' })
const RATE = column('goods_rate', { valueFunc: 'comGoodsRateFunc' })
const TOTAL = column('total_money', { valueFunc: 'comTotalMoneyFunc' })
const TARE = column('frame_weight', { valueFunc: 'sxFrameWeightFunc' })
const NET = column('net_weight', { valueFunc: 'sxNetWeightFunc' })
const script = (name: string, valueArgs: string, valueFunc = 'comExpressionFuncV2') =>
  column(name, { valueFunc, valueArgs })
const square = script('area', '{goods_spec}*{goods_cnt}', 'comTotalSquareFunc')

beforeEach(() => void phone.answer.mockReset())

test.each<[string, GoodsRow, TableColumn[], GoodsRow]>([
  ['a count times a price', { goods_cnt: '3', goods_price: '2.50' }, [TOTAL], { total_money: 7.5 }],
  [
    'a script of comments only',
    { goods_cnt: 3, goods_price: 2 },
    [{ ...TOTAL, valueArgs: '# 无' }],
    { total_money: 0 },
  ],
  ['packs', { pack_unit: '箱', pack_scale: 12, pack_num: 3, goods_cnt: 1 }, [PACK], { goods_cnt: 36 }],
  [
    'pieces that were typed into a line of packs',
    { pack_unit: '托', pack_scale: 12, pack_num: 1, goods_cnt: 50, __counted: 'goods_cnt' },
    [PACK],
    { goods_cnt: 50, pack_num: 4.17 },
  ],
  [
    'the same line, opened again',
    { pack_unit: '托', pack_scale: 12, pack_num: 4.17, goods_cnt: 50 },
    [PACK],
    { goods_cnt: 50 },
  ],
  ['no pack unit', { pack_num: 3, goods_cnt: 1 }, [PACK], { goods_cnt: 1 }],
  [
    'packs of goods that come back, listed behind the total',
    { pack_unit: '箱', pack_scale: 12, pack_num: 3, goods_cnt: -1, goods_price: 2, reverse: true },
    [TOTAL, PACK],
    { goods_cnt: -36, total_money: -72 },
  ],
  ['a price below the list price', { goods_ori_price: 10, goods_price: 8 }, [RATE], { goods_rate: 80 }],
  [
    'a typed discount, listed behind the total',
    { goods_ori_price: '10.00', goods_price: 8, goods_cnt: 2, goods_rate: 85, __triggerField: 'goods_rate' },
    [TOTAL, RATE],
    { goods_price: 8.5, goods_rate: 85, total_money: 17 },
  ],
  [
    'a typed discount on a gift',
    { goods_ori_price: 10, goods_price: 0, gift: true, goods_rate: 85, __triggerField: 'goods_rate' },
    [RATE],
    { goods_price: 0, goods_rate: 0 },
  ],
  [
    'a typed discount without a list price',
    { goods_price: 8, goods_rate: 85, __triggerField: 'goods_rate' },
    [RATE],
    { goods_price: 8, goods_rate: 0 },
  ],
  [
    'a first list price, which the discount waits for',
    { goods_price: 8 },
    [RATE, column('goods_ori_price', { valueFunc: 'comGoodsOriPrice', valueUsing: 'goods_price' })],
    { goods_ori_price: 8, goods_rate: 100 },
  ],
  [
    'a tare above the gross weight',
    { weight: 10, frame_weight: 12, __triggerField: 'frame_weight' },
    [TARE, NET],
    { frame_weight: 10, net_weight: 0 },
  ],
  [
    'a typed net weight',
    { weight: 10.3, net_weight: 10.1, __triggerField: 'net_weight' },
    [NET, TARE],
    { frame_weight: 0.2, net_weight: 10.1 },
  ],
  [
    'a new gross weight',
    { weight: 12, net_weight: 8, frame_weight: 2, __triggerField: 'weight' },
    [TARE, NET],
    { frame_weight: 4, net_weight: 8 },
  ],
  [
    'pieces of cloth',
    { goods_cnt: 9, goods_cnt_items: ['1.5', '', '2'], goods_price: 2 },
    [
      column('bh_size_cnt', { valueFunc: 'bhSizeCntFunc' }),
      column('total_money', { valueFunc: 'bhTotalMoneyFunc' }),
      column('goods_cnt', { valueFunc: 'bhGoodsCntFunc' }),
    ],
    { goods_cnt: 3.5, bh_size_cnt: 3.83, total_money: 7.66 },
  ],
  ['a piece in two measures', { goods_spec: '1.5*2', goods_cnt: 4 }, [square], { goods_spec: 3, area: 12 }],
  [
    'two columns of one name',
    { goods_cnt: 2, goods_price: 2 },
    [TOTAL, script('total_money', '9')],
    { total_money: 4 },
  ],
])('%s', async (_, row, columns, expected) => {
  expect(await rowCalc.getRowData(row, columns)).toBe(row)
  expect(row).toMatchObject(expected)
  expect(phone.answer).not.toHaveBeenCalled()
})

const using = (name: string, valueUsing: string) => column(name, { valueFunc: 'comExpressionFuncV2', valueUsing })

test.each<[string, GoodsRow, TableColumn[]]>([
  ['存在数据错误，请检查', { goods_cnt: 'x', goods_price: 2 }, [TOTAL]],
  // It would be shown, and stored as nothing.
  ['存在数据错误，请检查', { a: 1, b: '0' }, [script('ratio', '{a}/{b}')]],
  ['存在数据错误，请检查', { a: '0' }, [{ ...TOTAL, valueArgs: '{a}/{a}' }]],
  ['存在数据错误，请检查', { goods_ori_price: 9, goods_rate: 'x', __triggerField: 'goods_rate' }, [RATE]],
  ['字段[a]的计算字段中引用了不存在的字段：[weight]', { goods_cnt: 1 }, [using('a', 'goods_cnt, weight')]],
  ['字段计算存在循环依赖：[A] → [B] → [C] → [A]', {}, [using('A', 'B'), using('B', 'A'), using('C', 'A')]],
  [
    '字段[area]，计算错误：{goods_spec}*{goods_cnt}（无法识别的字符 "红"(位置0) [表达式: 红色]）',
    { goods_spec: '红色', goods_cnt: 4 },
    [square],
  ],
])('fails with %s', async (message, row, columns) => {
  const before = { ...row }
  await expect(rowCalc.getRowData(row, columns)).rejects.toThrow(new Error(message))
  expect(row).toEqual(before)
})

test('columns keep the order of the list, except that each waits for those it reads', () => {
  const columns = [using('a', 'd'), using('b', ''), using('c', ''), using('d', 'b,c'), using('b', 'a')]
  const { order, cycle, missing } = ColumnCalcOrder.buildExecOrder(columns, rowFunctions.getFunc, {})
  expect([order.map(({ name }) => name), cycle, missing]).toEqual([['b', 'c', 'd', 'a'], undefined, []])
})

const REMOTE = column('points', { valueFunc: 'newerFunc' })

test('what the phone cannot compute is asked for once, after the rest', async () => {
  phone.answer.mockResolvedValue({
    code: 0,
    data: [
      { name: 'points', value: 7 },
      { name: 'goods_cnt', value: 5 },
    ],
  })
  const row = { goods_cnt: -3, goods_price: 2, reverse: true }
  const others = [REMOTE, column('level', { valueFunc: 'otherFunc' })]
  await rowCalc.getRowData(row, [...others, TOTAL])
  expect(row).toMatchObject({ total_money: -6, points: 7, goods_cnt: -5 })
  expect(phone.answer).toHaveBeenCalledTimes(1)
  const [name, envelope] = phone.answer.mock.calls[0]!
  expect([name, envelope]).toMatchObject([
    'tessel-common',
    { action: 'dynamic/getRowDatas', data: { columns: others } },
  ])
})

test('a failure of the backend is told in its words, a lost connection in ours', async () => {
  phone.answer.mockResolvedValueOnce({ code: 'refused', message: '不行' })
  await expect(rowCalc.getRowData({}, [REMOTE])).rejects.toThrow('不行')
  phone.answer.mockRejectedValueOnce({ message: 'request:fail 网络连接失败' })
  await expect(rowCalc.getRowData({}, [REMOTE])).rejects.toThrow('当前网络异常')
})

test('a late answer or failure never touches a row that has been calculated anew', async () => {
  const late: { answer(value: object): void; fail(error: object): void }[] = []
  phone.answer.mockImplementation(() => new Promise((answer, fail) => late.push({ answer, fail })))
  const row: GoodsRow = {}
  const runs = []
  for (let count = 0; count < 3; count++) {
    runs.push(rowCalc.getRowData(row, [REMOTE]))
    await expect.poll(() => late.length).toBe(count + 1)
  }
  late[2]!.answer({ code: 0, data: [{ name: 'points', value: 'new' }] })
  late[1]!.fail({ message: 'request:fail' })
  late[0]!.answer({ code: 0, data: [{ name: 'points', value: 'old' }] })
  await Promise.all(runs)
  expect(row).toEqual({ points: 'new' })
})

test('a new row takes its cells from the goods and leaves those that are filled by hand empty', async () => {
  const columns = [
    column('goods_name', { cancelFill: true }),
    column('price', { valueType: 'amount' }),
    column('bid_price', { valueType: 'money' }),
    column('weight', { valueType: 'number' }),
    column('volume', { valueType: 'number' }),
    column('gift', { inputType: 'boolean' }),
    { ...PACK, needFields: ['pack_scale', 'pack_unit'] },
  ]
  const row = await rowCalc.initRowData({ goods_name: '螺丝', price: 1234.5, weight: '', pack_scale: 12 }, columns)
  const cells = { price: '12.345', bid_price: '0.00', weight: 0, volume: '', gift: false }
  const expected = { ...cells, goods_name: '螺丝', pack_scale: 12, pack_unit: '', pack_num: '' }
  expect(row).toEqual(expected)
  expect(await rowCalc.formatData(row, columns)).toEqual({ ...expected, goods_name: '' })
})
