/*
 * Walks held documents through their life by way of the backend's own actions: saving, listing,
 * replacing, deleting and expiring. The first test carries the id of one held document from step
 * to step, so its steps depend on their order. The second holds the same goods line in a new order
 * and in the change of an existing one, renames the unit, and compares what the list says of both.
 */
import { expect, test } from 'vitest'
import { shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

/**
 * own_column stands for a field of the phone's own; the list has to give it back along with the
 * known ones.
 */
const held = (remark: string, ordersType = 'sales') => ({
  ordersType,
  remark,
  data: { orders_goods: [{ goods_name: '大米', own_column: 3 }], orders_total_money: 1234.5 },
})

test('held documents are their maker’s, ten at most, and last a week', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const clerk = backend.member(owner, 'sales-orders-create')
  const other = backend.member(owner, 'sales-refund-create')
  const save = async (remark: string, ordersId = '', kind = 'sales') =>
    (await clerk.call('salesv2/pending/saveOrders', { ordersId, data: held(remark, kind) })).data
  // The default asks with orderType and the refund query further down with ordersType, as the
  // action takes either name.
  const list = async (who = clerk, query: object = { orderType: 'sales' }) =>
    (await who.call('salesv2/pending/listOrders', query)).data as Record<string, any>[]

  const first = await save('王老板')
  expect(await list()).toEqual([{ _id: first, create_date: expect.any(Number), ...held('王老板') }])
  // Saving under a known id replaces the document and answers with the same id, so the list still
  // has one entry.
  expect(await save('李老板', first)).toBe(first)
  expect(await list()).toMatchObject([{ _id: first, remark: '李老板' }])
  expect(await list(other)).toEqual([])
  expect(await list(owner)).toHaveLength(1)

  await save('退货', '', 'sales-refund')
  expect(await list(clerk, { ordersType: 'sales-refund' })).toMatchObject([{ remark: '退货' }])

  // A delete by somebody who is neither maker nor administrator matches no row. It is not refused,
  // but the document stays.
  await other.call('salesv2/pending/deleteOrders', { ordersId: first })
  expect(await list()).toHaveLength(1)
  expect(await clerk.call('salesv2/pending/deleteOrders', { ordersId: first })).toMatchObject({ code: 0 })
  // The second delete finds nothing and still answers with code 0.
  expect(await clerk.call('salesv2/pending/deleteOrders', { ordersId: first })).toMatchObject({ code: 0 })

  // The id is free again by now: the first save inserts under it, the second updates that row
  // instead of holding it twice.
  for (const remark of ['又来了', '答复丢失']) expect(await save(remark, first)).toBe(first)
  expect(await list()).toMatchObject([{ remark: '答复丢失' }])
  // The id is taken by the clerk, whose row the other member can't update, so his document gets a
  // new id.
  const theirs = await other.call('salesv2/pending/saveOrders', { ordersId: first, data: held('别人的') })
  expect(theirs.data).not.toBe(first)
  expect(await list()).toMatchObject([{ remark: '答复丢失' }])

  // Taken up on two phones, what one has held anew stays beside what the other does.
  const [{ create_date: heldAt }] = (await list()) as [Record<string, any>]
  // This save moves create_time on by at least one millisecond, which makes heldAt out of date for
  // the second phone.
  await save('第一部手机', first)
  const second = { ordersId: first, heldAt, data: held('第二部手机') }
  expect((await clerk.call('salesv2/pending/saveOrders', second)).data).not.toBe(first)
  // The outdated heldAt matches no row here, so the first phone's document survives the delete.
  await clerk.call('salesv2/pending/deleteOrders', { ordersId: first, heldAt })
  expect((await list()).map(({ remark }) => remark).sort()).toEqual(['第一部手机', '第二部手机'])

  // Two sales documents are there already, which makes twelve with these ten; the list stops at
  // ten.
  for (let count = 0; count < 10; count++) await save(`第${count}单`)
  expect(await list()).toHaveLength(10)
  // A document is listed while it is younger than seven days, so moving all rows back by exactly
  // that much empties the list.
  backend.db.run('update pending set create_time = create_time - 7 * 86400000')
  expect(await list()).toEqual([])
})

test('a held order calls units as they are called by now; the change of an order keeps the names that stand there', async () => {
  using backend = testBackend()
  const shop = shopOf(await backend.owner())
  const goods_id = await shop.goods('矿泉水')
  const orders_goods = [{ goods_id, goods_name: '矿泉水', goods_unit: '箱', goods_cnt: 1 }]
  // An empty _id marks a new order, 'order' the change of one that exists. The remark repeats it,
  // to tell the two apart in the result.
  for (const _id of ['', 'order']) {
    await shop.call('salesv2/pending/saveOrders', {
      data: { ordersType: 'sales', remark: _id, data: { _id, orders_goods } },
    })
  }
  const goods = await shop.call('goodsv2/index/getGoods', { goodsId: goods_id })
  // Renames 箱 to 件 and leaves other units alone. Unit list and spec rows both carry the name, so
  // both go through it.
  const called = ({ unit, ...row }: { unit: string }) => ({ ...row, unit: unit === '箱' ? '件' : unit })
  const data = { ...goods, unit_list: goods.unit_list.map(called), sku_datas: goods.sku_datas.map(called) }
  await shop.call('goodsv2/index/saveGoods', { goodsId: goods_id, data })
  const list: { remark: string; data: typeof data }[] = await shop.call('salesv2/pending/listOrders')
  const units = list.map(({ remark, data }) => [remark, data.orders_goods[0].goods_unit])
  expect(Object.fromEntries(units)).toEqual({ '': '件', order: '箱' })
})
