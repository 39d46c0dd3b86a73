import { expect, test, vi } from 'vitest'
import { form, shopOf } from '../../shopTesting.ts'
import { testBackend } from '../../testing.ts'

test("a reset that breaks off leaves everything; a whole one the owner's way in", async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const data = form([{ goods: await shop.goods('水'), count: 1, price: 5 }], { store_id: await shop.store('王') })
  await call('salesv2/orders/saveOrders', { data })
  const clerk = backend.member(owner, 'sales-orders-create')
  const state = () =>
    ['trade', 'trade_line', 'goods', 'store', 'member', 'role', 'unit', 'subject'].map((table) =>
      backend.db.all(`select * from ${table}`),
    )
  const before = state()
  const clears = ['sales', 'goods', 'store', 'member', 'config']
  // Members go last of all.
  backend.db.script(`create trigger broken before delete on member begin select raise(abort, 'disk full'); end`)
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  await expect(call('system/reset/clearData', { clears })).rejects.toThrow('操作失败，请稍后再试')
  told.mockRestore()
  expect(state()).toEqual(before)

  backend.db.script('drop trigger broken')
  await call('system/reset/clearData', { clears })
  const [trade, lines, goods, stores, members, roles, units, subjects] = state()
  expect([trade, lines, goods, roles, units!.length]).toEqual([[], [], [], [], 11])
  expect(stores).toMatchObject([{ id: 'walkin' }])
  expect(members).toMatchObject([{ role: 'creator', account: owner.account }])
  expect(subjects).toEqual(before.at(-1))
  expect((await clerk.call('stockv2/warehouse/list')).message).toContain('请切换商户')
})

test('customers whose salesman goes with the staff can still be handed over', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call } = shopOf(owner)
  const clerk = backend.member(owner, 'store-edit', 'store-query')
  await shopOf(clerk).store('王')
  await call('system/reset/clearData', { clears: ['member'] })
  const [left, boss] = await call('storev2/index/listMembers', { showCount: true })
  expect([left, boss]).toMatchObject([{ name: '店员', rel_count: 1 }, { rel_count: 0 }])
  await call('storev2/index/transferStore', { type: 'mb2mb', source: { id: left._id }, target: { id: boss._id } })
  expect(await call('storev2/index/listMembers', { showCount: true })).toEqual([{ ...boss, rel_count: 1 }])
})
