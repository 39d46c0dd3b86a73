import { expect, test } from 'vitest'
import type { GoodsData } from '../../shared.ts'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

type Units = { unit: string; scale: number }[]
const BOTTLES = (crate: number, name = '箱'): Units => [
  { unit: '瓶', scale: 1 },
  { unit: name, scale: crate },
]
const CRATES: Units = [{ unit: '箱', scale: 1 }]
/** The names of bottle and crate have changed places. */
const SWAPPED: Units = [...CRATES, { unit: '瓶', scale: 12 }]

/** A shop that sells beer to one customer, and may count it in other units from one day to the next. */
async function beerShop(backend: ReturnType<typeof testBackend>, unit_list: Units) {
  const shop = shopOf(await backend.owner())
  const { call } = shop
  await call('system/setting/saveThemeData', { name: 'salesOrdersForm', data: { storagePrice: true } })
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const rows = (units: Units) =>
    units.map((row) => ({ ...row, price: '10', market_price: '', bid_price: '', min_price: '' }))
  const beer = await shop.goods('啤酒', { unit: unit_list[0]!.unit, unit_list, sku_datas: rows(unit_list) })
  const store_id = await shop.store('王老板')
  return {
    ...shop,
    ...{ beer, store_id, warehouse_id },
    async countIn(unit_list: Units) {
      const data: GoodsData = await call('goodsv2/index/getGoods', { goodsId: beer })
      const [{ unit }] = unit_list as [Units[0]]
      const sku_datas = rows(unit_list).map((row) => ({ ...row, price: 1000 * row.scale }))
      await call('goodsv2/index/saveGoods', { goodsId: beer, data: { ...data, unit, unit_list, sku_datas } })
    },
    sell: (unit: string, price: number, more: object = {}): Promise<string> =>
      call('salesv2/orders/saveOrders', { data: form([{ goods: beer, count: 1, price, unit }], { store_id }, more) }),
    async prices() {
      const { sku_datas } = await call('goodsv2/index/getGoods', { goodsId: beer, storeId: store_id })
      return Object.fromEntries(sku_datas.map(({ unit, biz_price }: any) => [unit, biz_price]))
    },
    bookIn: (count: number, unit: string) =>
      call('stockv2/orders/intoOrders', {
        data: form([{ goods: beer, count, price: 5, unit }], { warehouse_id }, { stk_type: 9 }),
      }),
  }
}

test.each([
  ['larger', BOTTLES(24), 20_000],
  ['called otherwise', BOTTLES(12, '件'), 10_000],
])('a deleted order leaves a customer his price for a crate that is %s by now', async (_, units, price) => {
  using backend = testBackend()
  const { call, countIn, sell, prices } = await beerShop(backend, BOTTLES(12))
  await sell('箱', 100)
  await countIn(units)
  const { unit } = units[1]!
  await call('salesv2/orders/deleteOrders', { ordersId: await sell(unit, 1) })
  expect(await prices()).toEqual({ 瓶: undefined, [unit]: price })
})

test.each([
  ['bottles are sold as well', CRATES, BOTTLES(12), { 瓶: undefined, 箱: 24_000 }, 2000],
  ['bottles are no longer sold', BOTTLES(12), CRATES, { 箱: 24_000 }, 24_000],
])('a customer pays for a crate what he did when %s', async (_, before, after, expected, last_price) => {
  using backend = testBackend()
  const { call, countIn, bookIn, sell, prices, beer, warehouse_id } = await beerShop(backend, before)
  await bookIn(1, '箱')
  await sell('箱', 240, { targetWarehouseId: warehouse_id })
  await countIn(after)
  expect(await prices()).toEqual(expected)
  expect(await call('goodsv2/index/getGoods', { goodsId: beer })).toMatchObject({ last_price })
})

test('crates that have left do not leave again as bottles when their order is corrected', async () => {
  using backend = testBackend()
  const { call, countIn, bookIn, beer, goods, store_id, warehouse_id } = await beerShop(backend, CRATES)
  await bookIn(2, '箱')
  const crates = { goods: beer, count: 2, price: 240, unit: '箱' }
  const lines = [crates, { goods: await goods('茶'), count: 1, price: 5 }]
  const ordersId = await call('salesv2/orders/saveOrders', { data: form(lines, { store_id }) })
  await call('salesv2/orders/approvedOrders', { ordersId })
  const source = { stk_type: -1, rel_orders_type: 'sales', rel_orders_id: ordersId }
  await call('stockv2/orders/outOrders', { data: form([crates], { warehouse_id }, source) })
  await countIn(BOTTLES(12))
  for (const price of [240, 252]) {
    const data = form([{ ...crates, price }, lines[1]!], { store_id })
    await call('salesv2/orders/saveOrders', { ordersId, data })
    const { orders_goods } = await call('salesv2/orders/getOrders', { ordersId })
    expect(orders_goods).toMatchObject([{ goods_cnt: 2, stock_cnt: 2 }, { stock_cnt: 0 }])
  }
  // A bottle was never sold for the price of a crate.
  expect(await call('goodsv2/index/getGoods', { goodsId: beer })).toMatchObject({ last_price: 2000 })
})

test('an order of which a crate has come back keeps its crates when it is corrected', async () => {
  using backend = testBackend()
  const { call, countIn, beer, store_id } = await beerShop(backend, BOTTLES(12))
  const [gift, crate] = [0, 120].map((price) => ({ goods: beer, count: 1, price, unit: '箱' }))
  const data = form([gift!, crate!], { store_id })
  const ordersId = await call('salesv2/orders/saveOrders', { data })
  await call('salesv2/orders/approvedOrders', { ordersId })
  const back = form([crate!], { store_id }, { rel_orders_id: ordersId })
  await call('salesv2/refund/approvedOrders', { ordersId: await call('salesv2/refund/saveOrders', { data: back }) })
  await countIn(BOTTLES(24))
  await call('salesv2/orders/saveOrders', { ordersId, data })
  const { orders_goods } = await call('salesv2/orders/getOrders', { ordersId })
  expect(orders_goods).toMatchObject([
    { unit_scale: 12, refund_cnt: 0 },
    { unit_scale: 12, refund_cnt: 1 },
  ])
})

test('a transfer moves the crates that it was made for, and no other base unit while it waits', async () => {
  using backend = testBackend()
  const { call, countIn, bookIn, beer, warehouses, warehouse_id } = await beerShop(backend, BOTTLES(12))
  await call('stockv2/warehouse/save', { data: { name: '二号仓' } })
  const into_warehouse_id = (await warehouses()).find(({ _id }: any) => _id !== warehouse_id)._id
  const way = { out_warehouse_id: warehouse_id, into_warehouse_id }
  const data = form([{ goods: beer, count: 2, price: 60, unit: '箱' }], way)
  const ordersId = await call('stockv2/transfer/saveOrders', { data })
  await expect(countIn(CRATES)).rejects.toThrow('单据未出入库')
  await bookIn(100, '瓶')
  await countIn(BOTTLES(24))
  await call('stockv2/transfer/approvedOrders', { ordersId })
  await call('stockv2/transfer/processOrders', { ordersId })
  const there = { goodsId: beer, warehouseId: into_warehouse_id }
  expect(await call('stockv2/goods/getGoodsSkuStockData', there)).toMatchObject([{ remain_count: 24 }])
  const [moved] = (await call('stockv2/orders/listOrders', {})).data
  expect(moved.orders_goods).toMatchObject([{ goods_unit: '箱', unit_size: '12瓶' }])
  await expect(countIn(SWAPPED)).rejects.toThrow('仍有库存')
})

test.each([
  ['counted in', CRATES],
  ['what bottles are called', SWAPPED],
])('a crate does not come back as twelve once crates are %s', async (_, units) => {
  using backend = testBackend()
  const { call, countIn, bookIn, sell, beer, store_id, warehouse_id } = await beerShop(backend, BOTTLES(12))
  await bookIn(1, '箱')
  const rel_orders_id = await sell('箱', 120, { targetWarehouseId: warehouse_id })
  await countIn(units)
  const data = form([{ goods: beer, count: 1, price: 120, unit: '箱' }], { store_id }, { rel_orders_id })
  await expect(call('salesv2/refund/saveOrders', { data })).rejects.toThrow('基本单位已修改')
})

test('goods that are counted in crates from now on cost as much as the bottles did, also when their price is put right', async () => {
  using backend = testBackend()
  const { call, countIn, beer, warehouse_id, supplier, sell } = await beerShop(backend, BOTTLES(12))
  const party = { supplier_id: await supplier('啤酒厂') }
  const direct = { targetWarehouseId: warehouse_id }
  const data = form([{ goods: beer, count: 12, price: 5 }], party, direct)
  const ordersId = await call('purchasev2/orders/saveOrders', { data })
  await sell('箱', 100, direct)
  await countIn(CRATES)
  const cost = async () => {
    const [row] = await call('stockv2/goods/getGoodsSkuStockData', {
      goodsId: beer,
      warehouseId: warehouse_id,
      allSku: true,
    })
    return row.cost_price
  }
  expect(await cost()).toBe(6000)
  const { orders_goods, update_time } = await call('purchasev2/orders/getOrders', { ordersId })
  const right = form([{ goods: beer, count: 12, price: 6 }], party, { update_time })
  Object.assign(right.orders_goods[0]!, { line_id: orders_goods[0].line_id })
  await call('purchasev2/orders/saveOrders', { ordersId, data: right })
  expect(await cost()).toBe(7200)
})
