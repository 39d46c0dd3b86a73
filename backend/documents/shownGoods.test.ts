import { beforeAll, expect, test } from 'vitest'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'

const backend = testBackend()
let shop: ReturnType<typeof shopOf>
let line: object
let warehouse: string
const common = { orders_date: Date.now() }

beforeAll(async () => {
  shop = shopOf(await backend.owner())
  const goods = await shop.goods('大米')
  line = form([{ goods, count: 1, price: 10 }], {}).orders_goods[0]!
  warehouse = (await shop.warehouses())[0]._id
  const { company } = backend.db.one<{ company: string }>('select company from warehouse')!
  backend.db.run(`insert into warehouse (company, id, name, create_time) values (:company, 'second', '二号仓', 1)`, {
    company,
  })
  const party = { store_id: await shop.store('老何'), supplier_id: await shop.supplier('粮油站') }
  Object.assign(common, { ...party, orders_total_money: 1000, warehouse_id: warehouse, stk_type: 9 })
  Object.assign(common, { out_warehouse_id: warehouse, into_warehouse_id: 'second' })
})

test.each([
  ['salesv2/orders/saveOrders', 'salesv2/orders/listOrders'],
  ['salesv2/refund/saveOrders', 'salesv2/refund/listOrders'],
  ['purchasev2/orders/saveOrders', 'purchasev2/orders/listOrders'],
  ['stockv2/orders/intoOrders', 'stockv2/orders/listOrders'],
  ['stockv2/transfer/saveOrders', 'stockv2/transfer/listOrders'],
  ['stockv2/invetak/saveOrders', 'stockv2/invetak/listOrders'],
  ['salesv2/pending/saveOrders', 'salesv2/pending/listOrders'],
])('%s keeps pictures of this server alone, and numbers that are texts', async (save, list) => {
  const send = (goods_img: string, goods_no: unknown) => {
    const document = { ...common, orders_goods: [{ ...line, goods_img, goods_no }] }
    return shop.call(save, { data: save.includes('pending') ? { ordersType: 'sales', data: document } : document })
  }
  const stored = async () => {
    const tables = ['trade_line', 'stock_move', 'transfer_line', 'stocktaking', 'pending']
    return JSON.stringify([await shop.call(list), tables.map((table) => backend.db.all(`select * from ${table}`))])
  }
  const isCount = save.includes('invetak')
  await shop.call('stockv2/warehouse/updateLock', { id: warehouse, locked: isCount })
  await expect(send('', { a: 1 })).rejects.toThrow('数据有误')
  await send('http://elsewhere.example/x.png', 'SP-01')
  expect(await stored()).not.toContain('elsewhere')
  await send(`http://localhost:8260/file/${encodeURIComponent(save)}.png`, 7)
  expect(await stored()).toContain(`/file/${encodeURIComponent(save)}.png`)
})
