import { expect, test } from 'vitest'
import { phone } from '../../../../tests/phone'
import { proposePrices } from './prices'

const unit_list = [
  { unit: '瓶', scale: 1 },
  { unit: '箱', scale: 20 },
]
const sku_datas = [
  { unit: '瓶', scale: 1, name: '', skus: [], price: 200 },
  { unit: '箱', scale: 20, name: '', skus: [], price: 4000 },
]

test('today’s price of a box that held more is that of today’s box: nobody converts it again', async () => {
  phone.answer.mockResolvedValue({ data: { _id: 'a', name: '水', unit: '瓶', price: 200, unit_list, sku_datas } })
  const line = { goods_id: 'a', goods_unit: '箱', unit_scale: 24, goods_cnt: 1, goods_price: 48 }
  const pricing = await proposePrices([line], { mode: 'sales', storeId: 'b', discountRate: 0 })
  // Renamed meanwhile, the box has no price under its old name, which is none of 0.
  expect(pricing({ ...line, goods_unit: '件' })).toMatchObject({ goods_price: 48, unit_scale: 24 })
  expect(pricing(line)).toMatchObject({ goods_price: 40, unit_scale: 20 })
})
