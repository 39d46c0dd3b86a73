import { expect, test } from 'vitest'
import { restOf } from './restOf'

test('goods that come in in parts cost what was paid for them, also where a column of the company makes the total', async () => {
  const cloth = { goods_name: '棉布', goods_unit: '米', goods_cnt: 10, goods_price: 500, total_money: 5468 }
  expect(await restOf({ ...cloth, stock_cnt: 4 })).toMatchObject([{ goods_cnt: 6, goods_price: 546.8 }])
})
