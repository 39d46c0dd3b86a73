import { beforeAll, expect, test } from 'vitest'
import { RolePresets, type PermissionCode } from '../../src/common/permissions.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

/** What goes wrong between right steps: goods that moved meanwhile, prices that were raised by phone, two phones. */

const backend = testBackend()
let owner: Person
let shop: ReturnType<typeof shopOf>
let warehouse: string
const party = { store_id: '', supplier_id: '' }

beforeAll(async () => {
  owner = await backend.owner()
  shop = shopOf(owner)
  warehouse = (await shop.warehouses())[0]._id
  Object.assign(party, { store_id: await shop.store('老何'), supplier_id: await shop.supplier('粮油站') })
})

type Lines = Parameters<typeof form>[0]
const call = (action: string, data: object) => shop.call(action, data)
const stockOf = (goods: string) =>
  backend.db.one<{ quantity: number; value: number }>('select quantity, value from stock where goods = :goods', {
    goods,
  })
async function stockIn(goods: string, count: number, price: number): Promise<void> {
  const orders_goods = form([{ goods, count, price }], {}).orders_goods
  await call('stockv2/orders/intoOrders', {
    data: { orders_date: Date.now(), stk_type: 9, warehouse_id: warehouse, orders_goods },
  })
}
async function order(side: 'sales' | 'purchase', lines: Lines, more: object = {}): Promise<string> {
  const ordersId = await call(`${side}v2/orders/saveOrders`, { data: form(lines, party, more) })
  await call(`${side}v2/orders/approvedOrders`, { ordersId })
  return ordersId
}
/** The ids of the lines of a document, as its form knows them. */
const idsOf = async (side: 'sales' | 'purchase', ordersId: string): Promise<string[]> =>
  (await call(`${side}v2/orders/getOrders`, { ordersId })).orders_goods.map((line: any) => line.line_id)
const moveAll = (side: 'sales' | 'purchase', ordersId: string, more: object = {}) =>
  call(`${side}v2/orders/applyStockOrders`, { ordersId, warehouseId: warehouse, ...more })

test('goods that come back bring all of their cost, though their order took some back itself', async () => {
  const rice = await shop.goods('大米')
  await stockIn(rice, 20, 40)
  const sold = await order('sales', [
    { goods: rice, count: 10, price: 50 },
    { goods: rice, count: -2, price: 50 },
  ])
  await moveAll('sales', sold)
  const data = form([{ goods: rice, count: 10, price: 50 }], party, {
    rel_orders_id: sold,
    targetWarehouseId: warehouse,
  })
  await call('salesv2/refund/saveOrders', { data })
  expect(stockOf(rice)).toEqual({ quantity: 22_000, value: 880_000 })
})

test('thirds of a box that come back leave no sliver', async () => {
  const beer = await shop.goods('啤酒', {
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 24 },
    ],
  })
  await stockIn(beer, 48, 2)
  const sold = await order('sales', [{ goods: beer, count: 1, price: 48, unit: '箱' }])
  await moveAll('sales', sold)
  for (const count of [0.333, 0.333, 0.334]) {
    const data = form([{ goods: beer, count, price: 48, unit: '箱' }], party, { rel_orders_id: sold })
    await call('salesv2/refund/saveOrders', { data: { ...data, targetWarehouseId: warehouse } })
  }
  expect(stockOf(beer)?.quantity).toBe(48_000)
})

test('goods bought at two prices cost both, in whatever parts they come in', async () => {
  const tea = await shop.goods('茶')
  const lines = [
    { goods: tea, count: 5, price: 6 },
    { goods: tea, count: 5, price: 4 },
  ]
  const bought = await order('purchase', lines)
  const source = { rel_orders_type: 'purchase', rel_orders_id: bought, stk_type: 2, warehouse_id: warehouse }
  const dear = form([{ ...lines[0]!, count: 3 }], {})
  const [first, second] = await idsOf('purchase', bought)
  const orders_goods = dear.orders_goods.map((line) => ({ ...line, line_id: first, orders_price: 600 }))
  // Each row alone would find room; the sixth one would come for one that costs less.
  const twice = { ...dear, ...source, orders_goods: [...orders_goods, ...orders_goods] }
  await expect(call('stockv2/orders/intoOrders', { data: twice })).rejects.toThrow(/合计超出单据.*仅剩5瓶/)
  const both = form([{ ...lines[0]!, count: 2 }, lines[1]!], {})
  for (const [place, line] of both.orders_goods.entries()) Object.assign(line, { line_id: [first, second][place] })
  await call('stockv2/orders/intoOrders', { data: { ...both, ...source } })
  await moveAll('purchase', bought)
  expect(stockOf(tea)).toEqual({ quantity: 10_000, value: 50_000 })
})

test('what came in of one line stays with it when prices are put right, also when its price was hidden', async () => {
  const oil = await shop.goods('菜油')
  const lines = [
    { goods: oil, count: 10, price: 5 },
    { goods: oil, count: 6, price: 8 },
  ]
  const bought = await order('purchase', lines)
  const [, dearer] = await idsOf('purchase', bought)
  const into = (who: Person, count: number, price?: number) => {
    const [line] = form([{ goods: oil, count, price: price ?? 0 }], {}).orders_goods
    const orders_goods = [price ? { ...line, line_id: dearer } : { ...line, goods_price: '', total_money: '' }]
    const source = { rel_orders_type: 'purchase', rel_orders_id: bought, stk_type: 2, warehouse_id: warehouse }
    return who.call('stockv2/orders/intoOrders', { data: { orders_date: Date.now(), ...source, orders_goods } })
  }
  const save = async (first: number, second: number) => {
    const { update_time } = await call('purchasev2/orders/getOrders', { ordersId: bought })
    const data = form(
      [
        { ...lines[0]!, price: first },
        { ...lines[1]!, price: second },
      ],
      party,
      { update_time },
    )
    await call('purchasev2/orders/saveOrders', { ordersId: bought, data })
  }
  const { data: first } = await into(owner, 3, 8)
  await moveAll('purchase', bought)
  await save(7, 8)
  expect(stockOf(oil)).toEqual({ quantity: 16_000, value: 118_000 })
  const undo = async (relOrdersId = '') => {
    const { update_time } = await call('purchasev2/orders/getOrders', { ordersId: bought })
    await call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock', relOrdersId, update_time })
  }
  await undo(first)
  expect(stockOf(oil)).toEqual({ quantity: 13_000, value: 94_000 })
  await undo()
  await into(owner, 3, 8)
  await save(5, 9)
  expect(stockOf(oil)).toEqual({ quantity: 3000, value: 27_000 })
  await save(8, 9)
  expect(stockOf(oil)).toEqual({ quantity: 3000, value: 27_000 })
  const storekeeper = backend.member(owner, 'purchase-orders-intostock')
  expect(await into(storekeeper, 11)).toMatchObject({ code: 0 })
  await moveAll('purchase', bought)
  expect(stockOf(oil)).toEqual({ quantity: 16_000, value: 134_000 })
})

test('goods cost what their purchase says when they come in, whatever it said when the form was opened', async () => {
  const units = (scale: number) => ({
    ...{ trace_type: 2, bn_trace: true },
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale },
    ],
  })
  const wine = await shop.goods('红酒', units(24))
  const lines = [
    { goods: wine, count: 6, price: 100, unit: '箱' },
    { goods: wine, count: 2, price: 50, unit: '箱' },
  ]
  const bought = await order('purchase', lines)
  const goods = await call('goodsv2/index/getGoods', { goodsId: wine })
  await call('goodsv2/index/saveGoods', { goodsId: wine, data: { ...goods, ...units(20) } })
  const ids = await idsOf('purchase', bought)
  const into = (who: Person, place: number, boxes: number, prices: object) => {
    const [line] = form([{ goods: wine, count: boxes * 24, price: 0 }], {}).orders_goods
    const bnlist = [{ bn: 'W', quantity: boxes * 24 }]
    const orders_goods = [{ ...line, total_money: '', bnlist, line_id: ids[place], ...prices }]
    const source = { rel_orders_type: 'purchase', rel_orders_id: bought, stk_type: 2, warehouse_id: warehouse }
    return who.call('stockv2/orders/intoOrders', { data: { orders_date: Date.now(), ...source, orders_goods } })
  }
  // 50.00 for 24 bottles is no price that one can have.
  expect(await into(owner, 1, 1, { goods_price: 208.3, orders_price: 208.3 })).toMatchObject({ code: 0 })
  expect(stockOf(wine)).toEqual({ quantity: 24_000, value: 50_000 })

  const { update_time } = await call('purchasev2/orders/getOrders', { ordersId: bought })
  const data = form([{ ...lines[0]!, price: 110 }, lines[1]!], party, { update_time })
  for (const line of data.orders_goods) Object.assign(line, { unit_scale: 24 })
  await call('purchasev2/orders/saveOrders', { ordersId: bought, data })
  await into(owner, 0, 1, { goods_price: 416.7, orders_price: 416.7 })
  expect(stockOf(wine)).toEqual({ quantity: 48_000, value: 160_000 })
  // Whoever sees no prices counts all boxes in one line.
  await into(backend.member(owner, 'purchase-orders-intostock'), -1, 6, { goods_price: '' })
  expect(stockOf(wine)).toEqual({ quantity: 192_000, value: 760_000 })
  // A box that comes in three parts costs no less and no more.
  await call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock' })
  for (let third = 0; third < 3; third++) await into(owner, 0, 1 / 3, { goods_price: '' })
  expect(stockOf(wine)).toEqual({ quantity: 24_000, value: 110_000 })
  // What was agreed on at the door counts.
  await call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock' })
  await into(owner, 0, 1, { goods_price: 400, orders_price: 458.3 })
  expect(stockOf(wine)).toEqual({ quantity: 24_000, value: 96_000 })
})

test('what is still to come or to be taken back stands on its own line, whatever was put right between', async () => {
  const tea = await shop.goods('红茶', {
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 8 },
    ],
  })
  const progress = async (side: 'sales' | 'purchase', ordersId: string, field: string) =>
    (await call(`${side}v2/orders/getOrders`, { ordersId })).orders_goods.map((line: any) => line[field])
  const correct = async (side: 'sales' | 'purchase', ordersId: string, lines: Lines) => {
    const { update_time } = await call(`${side}v2/orders/getOrders`, { ordersId })
    const data = form(lines, party, { update_time })
    return (await owner.call(`${side}v2/orders/saveOrders`, { ordersId, data })).message
  }
  const into = async (ordersId: string, line: Lines[number], place: number) => {
    const line_id = (await idsOf('purchase', ordersId))[place]
    return call('stockv2/orders/intoOrders', {
      data: {
        ...{ orders_date: Date.now(), stk_type: 2, warehouse_id: warehouse, rel_orders_type: 'purchase' },
        ...{ rel_orders_id: ordersId, orders_goods: [{ ...form([line], {}).orders_goods[0], line_id }] },
      },
    })
  }
  // One price for a bottle, in boxes and alone.
  const lines = [
    { goods: tea, count: 4, price: 160, unit: '箱' },
    { goods: tea, count: 6, price: 20 },
  ]
  const mixed = await order('purchase', lines)
  await into(mixed, { ...lines[0]!, count: 2 }, 0)
  await into(mixed, lines[1]!, 1)
  expect(await progress('purchase', mixed, 'stock_cnt')).toEqual([2, 6])

  const free = [
    { goods: tea, count: 6, price: 60 },
    { goods: tea, count: 1, price: 0 },
  ]
  const bought = await order('purchase', free)
  await into(bought, { ...free[0]!, count: 3 }, 0)
  await correct('purchase', bought, [{ ...free[0]!, price: 66 }, free[1]!])
  await into(bought, free[1]!, 1)
  expect(await progress('purchase', bought, 'stock_cnt')).toEqual([3, 1])

  const sold = await order('sales', [
    { goods: tea, count: 5, price: 60 },
    { goods: tea, count: 7, price: 50 },
  ])
  const takeBack = async (count: number, price: number, place: number) => {
    const data = form([{ goods: tea, count, price }], party, { rel_orders_id: sold })
    Object.assign(data.orders_goods[0]!, { source_line: (await idsOf('sales', sold))[place] })
    await call('salesv2/refund/approvedOrders', { ordersId: await call('salesv2/refund/saveOrders', { data }) })
  }
  await takeBack(2, 50, 1)
  const corrected = [
    { goods: tea, count: 5, price: 65 },
    { goods: tea, count: 7, price: 55 },
  ]
  expect(await correct('sales', sold, corrected)).toBe('“红茶”2瓶（每瓶50.00元）已退货，退货价不变')
  await takeBack(1, 65, 0)
  await moveAll('sales', sold)
  expect(await progress('sales', sold, 'refund_cnt')).toEqual([1, 2])
})

test('a price that a supplier has raised counts for what still lies there, and goes with its receipt', async () => {
  const oil = await shop.goods('豆油')
  const bought = await order('purchase', [{ goods: oil, count: 10, price: 40 }])
  await moveAll('purchase', bought)
  await moveAll('sales', await order('sales', [{ goods: oil, count: 4, price: 60 }]))
  const save = (count: number, price: number) =>
    owner.call('purchasev2/orders/saveOrders', {
      ordersId: bought,
      data: form([{ goods: oil, count, price }], party),
    })
  expect(await save(9, 45)).toMatchObject({ message: expect.stringContaining('只能修改价格') })
  expect(await save(10, 45)).toMatchObject({ code: 0, message: '已重算成本和利润' })
  expect(stockOf(oil)).toEqual({ quantity: 6000, value: 270_000 })
  expect(await call('purchasev2/orders/getOrders', { ordersId: bought })).toMatchObject({
    state: 2,
    orders_total_money: 45_000,
  })
  // Saved once more it is the same price, and nothing gets dearer.
  await save(10, 45)
  expect(stockOf(oil)?.value).toBe(270_000)

  await stockIn(oil, 4, 45)
  await call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock' })
  expect(stockOf(oil)).toEqual({ quantity: 0, value: 0 })
})

test('a corrected price counts for what is left of several receipts, also where dearer goods were mixed in', async () => {
  const cloth = await shop.goods('棉布')
  const bought = await order('purchase', [{ goods: cloth, count: 10, price: 600 }])
  const receive = (count: number) =>
    call('stockv2/orders/intoOrders', {
      data: {
        ...{ orders_date: Date.now(), stk_type: 2, warehouse_id: warehouse },
        ...{ rel_orders_type: 'purchase', rel_orders_id: bought },
        orders_goods: form([{ goods: cloth, count, price: 600 }], {}).orders_goods,
      },
    })
  await stockIn(cloth, 10, 60)
  await receive(4)
  await receive(6)
  await moveAll('sales', await order('sales', [{ goods: cloth, count: 12, price: 90 }]))
  const data = form([{ goods: cloth, count: 10, price: 60 }], party)
  await call('purchasev2/orders/saveOrders', { ordersId: bought, data })
  expect(stockOf(cloth)).toEqual({ quantity: 8000, value: 480_000 })
  // What corrected the price is no delivery, and goes with its own.
  expect((await call('purchasev2/orders/getOrders', { ordersId: bought })).stock_orders).toHaveLength(2)
  await stockIn(cloth, 2, 60)
  await call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock' })
  expect(stockOf(cloth)).toEqual({ quantity: 0, value: 0 })
})

test('what was agreed on at the door stays what a delivery costs, whatever the purchase says later', async () => {
  const juice = await shop.goods('果汁')
  const bought = await order('purchase', [
    { goods: juice, count: 10, price: 61.8 },
    { goods: juice, count: 4, price: 50 },
  ])
  const ids = await idsOf('purchase', bought)
  const receive = async (place: number, price: number, orders_price: number) => {
    const [line] = form([{ goods: juice, count: 4, price }], {}).orders_goods
    const { message } = await owner.call('stockv2/orders/intoOrders', {
      data: {
        ...{ orders_date: Date.now(), stk_type: 2, warehouse_id: warehouse },
        ...{ rel_orders_type: 'purchase', rel_orders_id: bought },
        orders_goods: [{ ...line, line_id: ids[place], orders_price }],
      },
    })
    return message ?? ''
  }
  const correct = (price: number) => {
    const lines = [
      { goods: juice, count: 10, price },
      { goods: juice, count: 4, price: 50 },
    ]
    return call('purchasev2/orders/saveOrders', { ordersId: bought, data: form(lines, party) })
  }
  expect(await receive(0, 61.8, 6180)).toBe('')
  expect(await receive(1, 66, 5000)).toContain('应付款仍按进货单')
  const moved = async () =>
    (await call('purchasev2/orders/getOrders', { ordersId: bought })).orders_goods.map((line: any) => line.stock_cnt)
  expect(await moved()).toEqual([4, 4])
  // A slip on the way to the right price leaves nothing behind.
  for (const price of [6.6, 66]) await correct(price)
  expect(stockOf(juice)).toEqual({ quantity: 8000, value: 528_000 })
  // All of the second line has come: one more would take a dearer one's place.
  for (const price of [50, 0]) expect(await receive(1, price, 5000)).toContain('超出单据')
  // By now the purchase says the same.
  expect(await receive(0, 66, 6180)).toBe('')
  await correct(60)
  expect(await moved()).toEqual([8, 4])
  expect(stockOf(juice)).toEqual({ quantity: 12_000, value: 744_000 })
})

test('one of several deliveries goes back as if it had never come, corrected price and all', async () => {
  const thread = await shop.goods('棉线')
  const bought = await order('purchase', [{ goods: thread, count: 8, price: 50 }])
  const receive = () =>
    call('stockv2/orders/intoOrders', {
      data: {
        ...{ orders_date: Date.now(), stk_type: 2, warehouse_id: warehouse },
        ...{ rel_orders_type: 'purchase', rel_orders_id: bought },
        orders_goods: form([{ goods: thread, count: 4, price: 50 }], {}).orders_goods,
      },
    })
  await receive()
  await receive()
  await stockIn(thread, 4, 30)
  await moveAll('sales', await order('sales', [{ goods: thread, count: 3, price: 90 }]))
  const data = form([{ goods: thread, count: 8, price: 60 }], party)
  expect(await owner.call('purchasev2/orders/saveOrders', { ordersId: bought, data })).toMatchObject({
    message: '已重算成本和利润',
  })
  expect(stockOf(thread)).toEqual({ quantity: 9000, value: 450_000 })
  const { stock_orders } = await call('purchasev2/orders/getOrders', { ordersId: bought })
  const relOrdersId = stock_orders[0].orders_id
  await call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock', relOrdersId })
  expect(stockOf(thread)).toEqual({ quantity: 5000, value: 225_000 })
})

test('goods that were taken to another warehouse get the corrected price, too', async () => {
  const nuts = await shop.goods('开心果')
  await call('stockv2/warehouse/save', { data: { name: '冷库' } })
  const cold = (await shop.warehouses()).find(({ name }: { name: string }) => name === '冷库')._id
  const bought = await order('purchase', [{ goods: nuts, count: 10, price: 4 }])
  await moveAll('purchase', bought)
  const { orders_goods } = form([{ goods: nuts, count: 6, price: 4 }], {})
  const data = { orders_date: Date.now(), out_warehouse_id: warehouse, into_warehouse_id: cold, orders_goods }
  const ordersId = await call('stockv2/transfer/saveOrders', { data })
  await call('stockv2/transfer/approvedOrders', { ordersId })
  await call('stockv2/transfer/processOrders', { ordersId })
  for (const [warehouse_id, count] of [
    [warehouse, 1],
    [cold, 2],
  ]) {
    const { orders_goods } = form([{ goods: nuts, count: Number(count), price: 4 }], {})
    const data = { orders_date: Date.now(), stk_type: -9, warehouse_id, orders_goods }
    await call('stockv2/orders/outOrders', { data })
  }
  const raised = { ordersId: bought, data: form([{ goods: nuts, count: 10, price: 6 }], party) }
  expect(await owner.call('purchasev2/orders/saveOrders', raised)).toMatchObject({
    message: '',
  })
  const values = backend.db.all<{ value: number }>('select value from stock where goods = :nuts order by value', {
    nuts,
  })
  expect(values).toEqual([{ value: 18_000 }, { value: 24_000 }])
})

test('goods that customers have brought back get the corrected price, too', async () => {
  const cases = [
    { bought: [120], sold: 60, back: 24, raised: [11], message: '已重算成本和利润', value: 924_000 },
    { bought: [60, 60], sold: 90, back: 90, raised: [11, 13], message: '已重算成本和利润', value: 1_440_000 },
  ]
  for (const [index, { bought, sold, back, raised, message, value }] of cases.entries()) {
    const goods = await shop.goods(`核桃${index}`)
    const purchases: string[] = []
    for (const count of bought) {
      purchases.push(await order('purchase', [{ goods, count, price: 10 }]))
      await moveAll('purchase', purchases.at(-1)!)
    }
    const rel_orders_id = await order('sales', [{ goods, count: sold, price: 20 }])
    await moveAll('sales', rel_orders_id)
    const returned = form([{ goods, count: back, price: 20 }], party, { rel_orders_id })
    await call('salesv2/refund/saveOrders', { data: { ...returned, targetWarehouseId: warehouse } })
    for (const [place, price] of raised.entries()) {
      const data = form([{ goods, count: bought[place]!, price }], party)
      const reply = await owner.call('purchasev2/orders/saveOrders', { ordersId: purchases[place], data })
      expect(reply).toMatchObject({ code: 0, message })
    }
    expect(stockOf(goods)).toEqual({ quantity: (120 - sold + back) * 1000, value })
  }
})

test('a price that was raised leaves what went back to the supplier at its own, and says so', async () => {
  const goods = await shop.goods('杏仁')
  const lines = (count: number, price: number) => [{ goods, count, price, unit: '箱' }]
  const ordersId = await order('purchase', lines(10, 60))
  await moveAll('purchase', ordersId)
  const back = form(lines(2, 60), party, { rel_orders_id: ordersId, targetWarehouseId: warehouse })
  await call('purchasev2/refund/saveOrders', { data: back })
  const raised = await owner.call('purchasev2/orders/saveOrders', { ordersId, data: form(lines(10, 66), party) })
  expect(raised.message).toBe('“杏仁”2箱（每箱60.00元）已退货，退货价不变')
})

test('an order that waited knows its goods by the names of then', async () => {
  const tea = await shop.goods('芝麻', { unit_list: [{ unit: '瓶', scale: 1 }], sku_datas: [] })
  const goods = await call('goodsv2/index/getGoods', { goodsId: tea })
  const renamed = { ...goods, unit: '罐', unit_list: [{ unit: '罐', scale: 1 }] }
  renamed.sku_datas = renamed.sku_datas.map((row: object) => ({ ...row, unit: '罐' }))
  await call('goodsv2/index/saveGoods', { goodsId: tea, data: renamed })
  const held = form([{ goods: tea, count: 3, price: 5 }], party)
  const ordersId = await call('salesv2/orders/saveOrders', { data: held })
  expect((await call('salesv2/orders/getOrders', { ordersId })).orders_goods).toMatchObject([{ goods_unit: '罐' }])
  await call('salesv2/orders/approvedOrders', { ordersId })
})

test('a box that holds less by now is not sold at the price of the old one, nor counted like it', async () => {
  const units = (scale: number) => ({
    unit: '瓶',
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale },
    ],
  })
  const beer = await shop.goods('清爽啤酒', units(24))
  const { orders_goods, ...head } = form([{ goods: beer, count: 2, price: 57.6, unit: '箱' }], party)
  const data = (sizes: number[]) => ({
    ...head,
    orders_goods: sizes.map((unit_scale) => ({ ...orders_goods[0], unit_scale })),
    orders_total_money: sizes.length * head.orders_total_money,
  })
  const ordersId = await call('salesv2/orders/saveOrders', { data: data([24]) })
  await stockIn(beer, 100, 2)
  await call('salesv2/orders/approvedOrders', { ordersId })
  const sent = { ...orders_goods[0], goods_cnt: 1 }
  const movement = { orders_date: Date.now(), stk_type: -1, warehouse_id: warehouse }
  await call('stockv2/orders/outOrders', {
    data: { ...movement, rel_orders_type: 'sales', rel_orders_id: ordersId, orders_goods: [sent] },
  })
  const goods = await call('goodsv2/index/getGoods', { goodsId: beer })
  await call('goodsv2/index/saveGoods', { goodsId: beer, data: { ...goods, ...units(20) } })
  expect(await owner.call('salesv2/orders/saveOrders', { data: data([24]) })).toMatchObject({
    code: 'boxes-changed',
    data: { units: [{ goods_id: beer, goods_unit: '箱', today_scale: 20 }] },
  })
  // Beside the box of then the order takes one of today.
  await call('salesv2/orders/saveOrders', { ordersId, data: data([24, 20]) })
  await call('stockv2/orders/outOrders', {
    data: {
      ...{ ...movement, rel_orders_type: 'sales', rel_orders_id: ordersId },
      orders_goods: [{ ...sent, unit_scale: 20 }],
    },
  })
  const { orders_goods: now } = await call('salesv2/orders/getOrders', { ordersId })
  expect(now.map(({ stock_cnt }: any) => stock_cnt)).toEqual([1, 1])
  await moveAll('sales', ordersId)
  expect(stockOf(beer)?.quantity).toBe(100_000 - 2 * 24_000 - 2 * 20_000)
})

test('what a supplier gives away uses up no more of the order than its own free lines, and goes back with its receipt', async () => {
  const paid = (count: number) => ({ count, price: 30 })
  const free = (count: number) => ({ count, price: 0 })
  const cases = [
    { ordered: [paid(10)], receipts: [[paid(6), free(1)], [paid(4)]] },
    { ordered: [paid(10)], receipts: [[free(1)], [paid(10), free(2)]] },
    { ordered: [paid(10), free(1)], receipts: [[paid(6), free(1)], [paid(2), free(1)], [free(1)], [paid(2)]] },
    { ordered: [paid(10), free(2)], receipts: [[paid(4)], [paid(6), free(3)]] },
  ]
  for (const [index, { ordered, receipts }] of cases.entries()) {
    const goods = await shop.goods(`肥皂${index}`, index % 2 ? { trace_type: 2, bn_trace: true } : {})
    const bought = await order(
      'purchase',
      ordered.map((line) => ({ goods, ...line })),
    )
    const receive = (lines: Omit<Lines[number], 'goods'>[]) => {
      const { orders_goods } = form(
        lines.map((line) => ({ goods, ...line })),
        {},
      )
      return call('stockv2/orders/intoOrders', {
        data: {
          ...{ orders_date: Date.now(), stk_type: 2, warehouse_id: warehouse },
          ...{ rel_orders_type: 'purchase', rel_orders_id: bought },
          orders_goods: orders_goods.map((line) => ({ ...line, bnlist: [{ bn: 'A', quantity: line.goods_cnt }] })),
        },
      })
    }
    for (const lines of receipts.slice(0, -1)) await receive(lines)
    const read = () => call('purchasev2/orders/getOrders', { ordersId: bought })
    const stand = async () => ({ ...stockOf(goods), state: (await read()).stock_state })
    const before = await stand()
    const last = await receive(receipts.at(-1)!)
    const quantity = receipts.flat().reduce((all, { count }) => all + count * 1000, 0)
    expect(await stand()).toEqual({ quantity, value: 300_000, state: 9 })
    const takeBack = async (relOrdersId: string) => {
      const { update_time } = await read()
      await call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock', relOrdersId, update_time })
    }
    await takeBack(last)
    expect(await stand()).toEqual(before)
    if (!before.state) continue
    await takeBack('')
    expect(await stand()).toEqual({ quantity: 0, value: 0, state: 0 })
  }
})

test('free goods that came beside those of the order use up nothing that was paid for, whoever books them', async () => {
  const keeper = shopOf(backend.member(owner, 'purchase-orders-intostock'))
  const soap = await shop.goods('香皂')
  const free = { goods: soap, count: 1, price: 0 }
  const bought = await order('purchase', [{ goods: soap, count: 10, price: 60 }, free])
  /** He sees no prices: what he leaves as it is comes at that of its line, and a 0 is what he has typed. */
  const ids = await idsOf('purchase', bought)
  type Row = { count: number; goods_price: number | ''; line_id?: string; orders_price?: number }
  const receive = (lines: Row[], who = keeper) =>
    who.call('stockv2/orders/intoOrders', {
      data: {
        ...{ orders_date: Date.now(), stk_type: 2, warehouse_id: warehouse },
        ...{ rel_orders_type: 'purchase', rel_orders_id: bought },
        orders_goods: lines.map(({ count, ...line }) => ({
          ...form([{ ...free, count }], {}).orders_goods[0],
          ...line,
        })),
      },
    })
  const ordered = (place: number, count: number) => ({ count, goods_price: '' as const, line_id: ids[place] })
  // One more than was ordered doesn't take the place of the free one, whose price its owner sees.
  const priced = (place: number, count: number, price: number) => ({
    ...{ count, line_id: ids[place], goods_price: price * 100, orders_price: price * 100 },
  })
  for (const [rows, who] of [
    [[ordered(0, 10), ordered(1, 1), ordered(0, 1)], keeper],
    [[priced(0, 10, 60), priced(1, 1, 0), priced(0, 1, 60)], shop],
    [[{ ...priced(0, 10, 60), goods_price: 5800 }, priced(1, 1, 0), priced(0, 1, 60)], shop],
    [[priced(0, 10, 60), priced(1, 1, 0), { ...priced(0, 1, 60), goods_price: 7500 }], shop],
  ] as const) {
    await expect(receive([...rows], who)).rejects.toThrow('超出')
  }
  await expect(receive([{ ...priced(0, 10, 60), goods_price: -700 }], shop)).rejects.toThrow('不能小于零')
  await receive([ordered(0, 5), ordered(1, 1), { count: 1, goods_price: 0 }])
  // The free one has come since this form was opened.
  await expect(receive([priced(0, 4, 60), priced(1, 1, 0)], shop)).rejects.toThrow('“香皂”（赠品）超出')
  await receive([ordered(0, 4)])
  // One more than was ordered is no gift that somebody has typed.
  await expect(receive([ordered(0, 1), ordered(0, 1)])).rejects.toThrow('超出')
  await receive([ordered(0, 1)])
  expect(stockOf(soap)).toEqual({ quantity: 12_000, value: 600_000 })

  // Where all that was ordered has come for nothing, nothing waits any more.
  const paste = await shop.goods('牙膏')
  const given = await order('purchase', [
    { goods: paste, count: 10, price: 60 },
    { ...free, goods: paste },
  ])
  const own = await idsOf('purchase', given)
  await call('stockv2/orders/intoOrders', {
    data: {
      ...{ orders_date: Date.now(), stk_type: 2, warehouse_id: warehouse },
      ...{ rel_orders_type: 'purchase', rel_orders_id: given },
      orders_goods: [10, 1].map((count, place) => ({
        ...form([{ goods: paste, count, price: 0 }], {}).orders_goods[0],
        ...{ line_id: own[place], orders_price: place ? 0 : 6000 },
      })),
    },
  })
  expect(stockOf(paste)).toEqual({ quantity: 11_000, value: 0 })
  expect((await call('purchasev2/orders/getOrders', { ordersId: given })).stock_state).toBe(9)
})

test('a whole document moves as it was seen, and a count that is older than the stock is refused', async () => {
  const salt = await shop.goods('食盐')
  await stockIn(salt, 20, 1)
  const sold = await order('sales', [{ goods: salt, count: 6, price: 2 }])
  const seen = await call('salesv2/orders/getOrders', { ordersId: sold })
  await call('salesv2/orders/saveOrders', {
    ordersId: sold,
    data: form([{ goods: salt, count: 5, price: 2 }], party),
  })
  await expect(moveAll('sales', sold, { update_time: seen.update_time })).rejects.toThrow('已被他人修改')
  const { update_time } = await call('salesv2/orders/getOrders', { ordersId: sold })
  await moveAll('sales', sold, { update_time })

  await call('stockv2/warehouse/updateLock', { id: warehouse, locked: true })
  const count = (book?: number) =>
    owner.call('stockv2/invetak/saveOrders', {
      data: {
        orders_date: Date.now(),
        warehouse_id: warehouse,
        orders_goods: form([{ goods: salt, count: 20, price: 1 }], {}).orders_goods.map((line) => ({ ...line, book })),
      },
    })
  expect(await count(20)).toMatchObject({ code: 'stock-changed', message: expect.stringContaining('“食盐”') })
  expect(await count(15)).toMatchObject({ code: 0 })
  await call('stockv2/warehouse/updateLock', { id: warehouse, locked: false })
  expect(stockOf(salt)?.quantity).toBe(20_000)
})

test('a count finds what the box costs, and misses what the books lose', async () => {
  const price = (unit: string, scale: number, bid_price: string) => ({
    ...{ unit, scale, name: '', skus: [], price: '50', market_price: '', min_price: '' },
    bid_price,
  })
  const cola = await shop.goods('可乐', {
    price: '2.5',
    bid_price: '1.667',
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 24 },
    ],
    sku_datas: [price('瓶', 1, '1.667'), price('箱', 24, '40')],
  })
  const take = async (count: number) => {
    await call('stockv2/warehouse/updateLock', { id: warehouse, locked: true })
    const { orders_goods } = form([{ goods: cola, count, price: 1.667 }], {})
    await call('stockv2/invetak/saveOrders', {
      data: { orders_date: Date.now(), warehouse_id: warehouse, orders_goods },
    })
    await call('stockv2/warehouse/updateLock', { id: warehouse, locked: false })
    return (await call('stockv2/invetak/listOrders', {})).data[0]
  }
  expect(await take(24)).toMatchObject({ overage_money: 4000 })
  expect(stockOf(cola)?.value).toBe(40_000)
  // With dearer ones beside them a bottle costs 1.833 by now.
  await stockIn(cola, 24, 2)
  expect(await take(47)).toMatchObject({ shortage_money: 183.3 })
  expect(stockOf(cola)?.value).toBe(88_000 - 1833)
})

test('what stands in the way of an undone receipt is named; all steps go back at once with the right of each', async () => {
  const tea = await shop.goods('茶叶')
  const bought = await order('purchase', [{ goods: tea, count: 5, price: 20 }])
  await moveAll('purchase', bought)
  const sold = await order('sales', [{ goods: tea, count: 5, price: 30 }])
  await moveAll('sales', sold)
  const undone = await owner.call('purchasev2/orders/cancelOrders', { ordersId: bought, type: 'stock' })
  const { stock_orders } = await call('salesv2/orders/getOrders', { ordersId: sold })
  expect(undone).toMatchObject({ code: 'moved-on', data: { orders: stock_orders } })
  expect(undone.message).toContain(stock_orders[0].orders_no)

  const { update_time } = await call('salesv2/orders/getOrders', { ordersId: sold })
  await call('salesv2/orders/deliverOrders', { ordersId: sold })
  // Whoever still sees it unsent neither voids nor undoes it.
  for (const [action, more] of Object.entries({ deleteOrders: {}, cancelOrders: { type: 'stock' } })) {
    const late = await owner.call(`salesv2/orders/${action}`, { ordersId: sold, update_time, ...more })
    expect(late).toMatchObject({ message: expect.stringContaining('已被他人修改') })
  }
  await call('salesv2/orders/completeOrders', { ordersId: sold })
  const clerk = backend.member(owner, 'sales-orders-cancel')
  const all = { ordersId: sold, type: 'all' }
  expect(await clerk.call('salesv2/orders/cancelOrders', all)).toMatchObject({ code: 'no-permission' })
  await call('salesv2/orders/cancelOrders', all)
  expect(await call('salesv2/orders/getOrders', { ordersId: sold })).toMatchObject({ state: 1, has_booked: false })
  expect(stockOf(tea)?.quantity).toBe(5000)
})

test('a stock order that is voided on its own page takes the completion along, and names what has left since', async () => {
  const tea = await shop.goods('花茶')
  await stockIn(tea, 10, 6)
  const bought = await order('purchase', [{ goods: tea, count: 5, price: 20 }])
  const sold = await order('sales', [{ goods: tea, count: 3, price: 30 }])
  for (const [side, ordersId] of [
    ['purchase', bought],
    ['sales', sold],
  ] as const) {
    await moveAll(side, ordersId)
    if (side === 'sales') await call('salesv2/orders/deliverOrders', { ordersId })
    await call(`${side}v2/orders/completeOrders`, { ordersId })
  }
  const read = (side: string, ordersId: string) => call(`${side}v2/orders/getOrders`, { ordersId })
  const receipt = { ordersId: (await read('purchase', bought)).stock_orders_ids[0] }
  expect(await call('stockv2/orders/listMovedOn', receipt)).toEqual([])
  expect(await read('purchase', bought)).toMatchObject({ state: 9 })
  await call('stockv2/orders/deleteOrders', receipt)
  await call('stockv2/orders/deleteOrders', { ordersId: (await read('sales', sold)).stock_orders_ids[0] })
  expect(await read('purchase', bought)).toMatchObject({ state: 1, stock_state: 0 })
  // Nothing is on its way any more: the storekeeper finds it among what is to leave.
  expect(await read('sales', sold)).toMatchObject({ state: 1, stock_state: 0 })
})

test('an order of hand-typed lines alone can be corrected once it is approved', async () => {
  const typed = { goods_id: '', goods_name: '安装费', goods_cnt: 1, goods_price: 5000, total_money: 5000 }
  const data = { ...form([], party), orders_goods: [typed], orders_total_money: 5000 }
  const ordersId = await call('salesv2/orders/saveOrders', { data })
  await call('salesv2/orders/approvedOrders', { ordersId })
  expect(await call('salesv2/orders/getOrders', { ordersId })).toMatchObject({ state: 2, has_moved: false })
  await call('salesv2/orders/saveOrders', { ordersId, data: { ...data, remark: '三楼' } })
  expect(await call('salesv2/orders/getOrders', { ordersId })).toMatchObject({ remark: '三楼' })
})

test('a held order that was saved twice keeps what a colleague has made of it', async () => {
  const sugar = await shop.goods('白糖')
  const new_id = '0123456789abcdef0123456789abcdef'
  const data = (price: number, more = {}) => ({
    data: form([{ goods: sugar, count: 1, price }], party, { new_id, entry_id: 'here', ...more }),
  })
  const ordersId = await call('salesv2/orders/saveOrders', data(8))
  // On another phone with the same login it was taken up, too: what stands in the order is unknown there.
  const other = await owner.call('salesv2/orders/saveOrders', data(9, { entry_id: 'there' }))
  expect(other).toMatchObject({ code: 'saved-already', data: { id: ordersId } })
  expect(other.data).not.toHaveProperty('update_time')
  const again = await owner.call('salesv2/orders/saveOrders', data(9))
  expect(again).toMatchObject({ code: 'saved-already', data: { id: ordersId, update_time: expect.any(Number) } })
  await call('salesv2/orders/approvedOrders', { ordersId })
  expect((await owner.call('salesv2/orders/saveOrders', data(9))).data).toEqual({ id: ordersId })
  const late = { ordersId, ...data(9, { update_time: again.data.update_time }) }
  expect(await owner.call('salesv2/orders/saveOrders', late)).toMatchObject({
    message: expect.stringContaining('已被'),
  })
})

test('a receipt over an order that has changed is refused with what is open now', async () => {
  const flour = await shop.goods('面粉')
  const ordersId = await order('sales', [{ goods: flour, count: 1, price: 100 }])
  const receipt = (money: number, seen: number) =>
    owner.call('finance/receipt/createOrders', {
      data: {
        ...{ orders_no: 'SKD20270102120000', orders_date: Date.now(), settle_type: 10, biz_type: 1 },
        ...{ biz_id: party.store_id, actual_money: money, account_id: '10' },
        orders_list: [{ orders_id: ordersId, unsettle_money: seen }],
      },
    })
  expect(await receipt(5000, 8000)).toMatchObject({
    code: 'open-changed',
    message: expect.stringContaining('100.00'),
  })
  const paid = await receipt(5000, 10_000)
  // Approved by a colleague meanwhile it is no longer what was to be voided.
  await call('finance/receipt/approvedOrders', { ordersId: paid.data })
  const late = await owner.call('finance/receipt/deleteOrders', { ordersId: paid.data, state: 0 })
  expect(late).toMatchObject({ message: expect.stringContaining('状态已变更') })
})

test('an advance pays as much as was agreed to, whatever is owed by then', async () => {
  const store_id = await shop.store('老街茶馆')
  const data = form([{ goods: '', count: 1, price: 100 }], { store_id })
  await call('salesv2/orders/approvedOrders', { ordersId: await call('salesv2/orders/saveOrders', { data }) })
  const ordersId = await call('finance/receipt/createOrders', {
    data: {
      ...{ orders_no: 'SKD20270102120000', orders_date: Date.now(), settle_type: 30, biz_type: 1 },
      ...{ biz_id: store_id, actual_money: 5000, account_id: '10' },
    },
  })
  await call('finance/receipt/approvedOrders', { ordersId })
  const used = async () => (await call('finance/receipt/getOrders', { ordersId })).chargeoff_money
  await call('finance/receipt/chargeOffOrders', { ordersId, money: 3000 })
  expect(await used()).toBe(3000)
  await call('finance/receipt/chargeOffOrders', { ordersId })
  expect(await used()).toBe(5000)
})

test('who collects, pays or watches debts sees all that is between the company and one party', async () => {
  const store_id = await shop.store('惠民超市')
  const supplier_id = await shop.supplier('丰收饮料厂')
  const data = form([{ goods: '', count: 1, price: 30 }], { store_id, supplier_id })
  for (const kind of ['salesv2/orders', 'salesv2/refund', 'purchasev2/orders', 'purchasev2/refund']) {
    const ordersId = await call(`${kind}/saveOrders`, { data })
    await call(`${kind}/approvedOrders`, { ordersId })
  }
  const advance = { orders_date: Date.now(), actual_money: 5000, account_id: '10' }
  await call('finance/receipt/createOrders', {
    data: { ...advance, orders_no: 'SKD20270102120000', settle_type: 30, biz_type: 1, biz_id: store_id },
  })
  await call('finance/payment/createOrders', {
    data: { ...advance, orders_no: 'FKD20270102120000', settle_type: 40, biz_type: 2, biz_id: supplier_id },
  })
  const seenBy = async (codes: PermissionCode[], lists: string[], bizId = '') => {
    const member = shopOf(backend.member(owner, ...codes))
    const found = lists.map((list) => member.call(`${list}/listOrders`, { bizId, viewMode: 'settle' }))
    return (await Promise.all(found)).map(({ total }) => total)
  }
  const ofStore = ['salesv2/orders', 'salesv2/refund', 'finance/receipt']
  const ofSupplier = ['purchasev2/orders', 'purchasev2/refund', 'finance/payment']
  for (const code of ['receipt-orders-create', 'payment-orders-create'] as const) {
    expect(await seenBy([code, 'query-store-all'], ofStore, store_id)).toEqual([1, 1, 1])
    expect(await seenBy([code], ofStore, store_id)).toEqual([0, 0, 0])
    // What suppliers are paid is no affair of who collects from customers.
    const paid = code === 'payment-orders-create' ? 1 : 0
    expect(await seenBy([code], ofSupplier, supplier_id)).toEqual([1, 1, paid])
  }
  // A month of the settlement figures takes off what came back, and lists it.
  const ofBoth = [...ofStore, 'finance/payment']
  expect(await seenBy(['settle-store-stats', 'query-store-all'], ofBoth, store_id)).toEqual([1, 1, 1, 0])
  expect(await seenBy(['settle-store-stats'], ofBoth, store_id)).toEqual([0, 0, 0, 0])
  expect(await seenBy(['settle-supplier-stats'], [...ofSupplier, 'finance/receipt'], supplier_id)).toEqual([1, 1, 1, 0])
  const { codes } = RolePresets.purchase
  expect(await seenBy(codes, ['purchasev2/orders', 'finance/payment'], supplier_id)).toEqual([1, 1])
  // The report counts the payment of each party, and leads to them.
  const report: PermissionCode[] = ['payment-orders-query', 'payment-orders-stats']
  const { total } = await call('finance/payment/listOrders', {})
  expect(await seenBy(report, ['finance/payment'])).toEqual([total])
  const { data: told } = await backend
    .member(owner, 'receipt-orders-stats')
    .call('finance/report/getRecPayStatsData', { startDay: 1, endDay: Date.now() })
  expect(Object.keys(told)).toEqual(['receipt_amount', 'receipt_count', 'receipt_datas'])
  // Who only reads payments sees his own.
  expect(await seenBy(['payment-orders-query'], ['finance/payment'], supplier_id)).toEqual([0])
})

test('whoever has taken a customer over sees what colleagues sold him, and may correct it', async () => {
  const seller = backend.member(owner, 'sales-orders-query', 'sales-orders-create')
  const ordersId = await call('salesv2/orders/saveOrders', {
    data: form([{ goods: await shop.goods('酱油'), count: 1, price: 5 }], party),
  })
  const seen = async () =>
    (await seller.call('salesv2/orders/listOrders', { state: [0] })).data.data.map(({ _id }: any) => _id)
  expect(await seen()).toEqual([])
  backend.db.run(`update store set owner = (select id from member where account = :account) where id = :store`, {
    account: seller.account,
    store: party.store_id,
  })
  expect(await seen()).toEqual([ordersId])
  expect(await seller.call('salesv2/orders/deleteOrders', { ordersId })).toMatchObject({ code: 0 })
})

test('what is owed from the year before stands on the home page of the customer and under the purchase', async () => {
  const oil = await shop.goods('菜油')
  const customer = await shop.store('隔年客户')
  const supplier = await shop.supplier('隔年油厂')
  const lastYear = Date.UTC(2026, 5, 1)
  const old = { orders_date: lastYear }
  const parties = { store_id: customer, supplier_id: supplier }
  for (const [side, price] of [
    ['sales', 76],
    ['purchase', 50],
  ] as const) {
    const data = form([{ goods: oil, count: 1, price }], parties, old)
    const ordersId = await call(`${side}v2/orders/saveOrders`, { data })
    await call(`${side}v2/orders/approvedOrders`, { ordersId })
  }
  const year = { startDay: Date.UTC(2027, 0, 1), endDay: Date.UTC(2027, 11, 31) }
  expect((await call('storev2/report/getHomeStatsData', { storeId: customer, ...year })).stats).toMatchObject({
    net_should_amount: 0,
    net_unsettle_amount: 7600,
  })
  const newest = await call('purchasev2/orders/saveOrders', {
    data: form([{ goods: oil, count: 1, price: 1 }], parties, { orders_date: year.startDay }),
  })
  expect(await call('purchasev2/orders/getOrders', { ordersId: newest })).toMatchObject({ total_unsettle_money: 5000 })
})

test('before somebody leaves, his customers and open documents are counted, and those apart that go to nobody', async () => {
  const clerk = backend.member(
    owner,
    'store-edit',
    'store-query',
    'sales-orders-create',
    'purchase-orders-create',
    'receipt-orders-create',
  )
  const his = shopOf(clerk)
  const soap = await shop.goods('肥皂')
  const store_id = await his.store('陈记')
  for (const sold_to of [store_id, 'walkin']) {
    await his.call('salesv2/orders/saveOrders', {
      data: form([{ goods: soap, count: 1, price: 1 }], { store_id: sold_to }),
    })
  }
  const { id } = backend.db.one<{ id: string }>('select id from member where account = :account', {
    account: clerk.account,
  })!
  const leaves = () => call('organization/member/leaves', { id })
  expect(await leaves()).toEqual({ stores: 1, orders: 1, others: 1, money: 0 })
  const take = (biz_id: string) =>
    his.call('finance/receipt/createOrders', {
      data: {
        orders_no: 'SKD20270101000001',
        orders_date: Date.now(),
        settle_type: 30,
        biz_type: 1,
        biz_id,
        account_id: '10',
        actual_money: 100,
      },
    })
  // Colleagues look after the other one.
  const approved = await take(party.store_id)
  for (const biz_id of [store_id, party.store_id, party.store_id]) await take(biz_id)
  await call('finance/receipt/approvedOrders', { ordersId: approved })
  expect(await leaves()).toEqual({ stores: 1, orders: 2, others: 1, money: 2 })
  // Nor does he write down what he could not read again.
  const visit = { store_id: party.store_id, log_date: Date.now(), content: '没人' }
  await expect(his.call('storev2/bizLog/saveBizLogByVisit', { data: visit })).rejects.toThrow('没有查看该客户的权限')
})

test('a visit in person is entered where its customer is, once the company wants that', async () => {
  const location = { longitude: 120, latitude: 30, name: '', address: '' }
  const store_id = await call('storev2/index/saveStore', { data: { name: '河坊街店', location } })
  const visit = (metres: number, more: object = {}, logId = '') => {
    const here = { longitude: 120, latitude: 30 + metres / 111_000 }
    const data = { store_id, log_date: Date.now(), content: '送样品', location: here, ...more }
    return call('storev2/bizLog/saveBizLogByVisit', { data, logId })
  }
  await visit(160_000)
  const data = { enableDistance: true, distanceVal: 100 }
  await call('system/setting/saveThemeData', { name: 'visitForm', data })
  await expect(visit(160_000)).rejects.toThrow('超出打卡范围')
  await expect(visit(110)).rejects.toThrow('超出打卡范围')
  await visit(90)
  await visit(160_000, { vistype: 2 })
  await visit(0, { location: '' })

  // Customers move. A visit was where they were then, also when its words are put right afterwards.
  const moved = { name: '河坊街店', location: { ...location, latitude: 31 } }
  await call('storev2/index/saveStore', { storeId: store_id, data: moved })
  const visits = async () => (await call('storev2/bizLog/listBizLog', { storeId: store_id })).data
  const { _id } = (await visits()).find(
    (entry: Record<string, any>) => entry.location && entry.location.latitude < 30.1,
  )
  const places = async () => (await visits()).map((entry: Record<string, any>) => entry.store_location.latitude).sort()
  await visit(90, { content: '送样品两份' }, _id)
  expect(await places()).toEqual([30, 30, 30, 30])
  await visit(110_900, {}, _id)
  expect(await places()).toEqual([30, 30, 30, 31])
})
