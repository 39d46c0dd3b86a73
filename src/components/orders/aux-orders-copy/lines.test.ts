import { expect, test } from 'vitest'
import { orderLines } from './lines'

const goods = [
  { goods_name: '大米', goods_spec: '10kg', goods_cnt: 20, goods_unit: '袋', goods_price: 1 },
  { goods_name: '塑料袋', goods_cnt: 3, goods_price: 1 },
]
const base = { _id: 'o', orders_no: 'XSD1', orders_date: 0, orders_total_money: 0, orders_goods: goods }
const rule = '----------------------------'

test.each([
  [
    { store: { name: '惠民', contact: '周建国', telephone: '138' }, remark: '急', orders_remark: '不急' },
    ['XSD1', '惠民', '周建国 138', '备注:急', rule, '#1 大米(10kg) 20袋', '#2 塑料袋 3'],
  ],
  [
    { supplier: { name: '丰收', telephone: '138' }, remark: '', orders_remark: '不急' },
    ['XSD1', '丰收', ' 138', '备注:不急', rule, '#1 大米(10kg) 20袋', '#2 塑料袋 3'],
  ],
  [{ orders_goods: undefined }, ['XSD1', '', rule]],
])('%o', (fields, lines) => expect(orderLines({ ...base, ...fields })).toEqual(lines))
