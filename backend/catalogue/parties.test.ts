import { expect, test } from 'vitest'
import { constant } from '../shared.ts'
import { testBackend, type Person } from '../testing.ts'

const save = (who: Person, name: string, storeId = '', data = {}) =>
  who.call('storev2/index/saveStore', { storeId, data: { name, ...data } })
const stores = async (who: Person, query = {}) => (await who.call('storev2/index/listStore', query)).data
const names = (rows: { name: string }[]) => rows.map(({ name }) => name)

test('customers are found by name, contact and telephone, the newest first and page after page', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  for (let number = 1; number <= 5; number++)
    await save(owner, `超市${number}`, '', { telephone: `1380000000${number}` })
  await save(owner, '100% O_K', '', { contact: '周建国' })
  const first = await stores(owner, { pageSize: 4 })
  const rest = await stores(owner, { pageSize: 4, lastId: first.data[3]._id })
  expect([first.total, [...names(first.data), ...names(rest.data)].sort()]).toEqual([
    6,
    ['100% O_K', '超市1', '超市2', '超市3', '超市4', '超市5'],
  ])
  for (const [keyword, found] of [
    ['建国', ['100% O_K']],
    ['o_k', ['100% O_K']],
    ['%', ['100% O_K']],
    ['13800000002', ['超市2']],
  ] as const) {
    expect([keyword, names((await stores(owner, { keyword })).data)]).toEqual([keyword, found])
  }
})

test('a member sees and changes his own customers; those of the creator he may change too', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const [one, other] = [backend.member(owner, 'store-edit'), backend.member(owner, 'store-edit')]
  await save(owner, '老板的')
  await save(one, '小李的')
  await save(other, '小王的', '', { address: '解放路' })
  expect(names((await stores(one)).data)).toEqual(['小李的'])
  expect(names((await stores(backend.member(owner, 'query-store-all'))).data)).toHaveLength(3)
  const idOf = async (keyword: string) => (await stores(owner, { keyword })).data[0]._id
  expect(await save(one, '抢', await idOf('小王的'))).toMatchObject({ code: 'no-permission' })
  expect(await save(one, '改', await idOf('老板的'))).toMatchObject({ code: 0 })
  expect(await save(backend.member(owner, 'update-store-all'), '小王', await idOf('小王的'))).toMatchObject({ code: 0 })
  expect((await stores(owner, { keyword: '小王' })).data[0]).toMatchObject({ create_uid: other.account })
})

test('each company has a walk-in customer, who is in no list and cannot be changed', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const storeId = constant.WALK_IN_STORE_ID
  expect((await owner.call('storev2/index/getStore', { storeId })).data).toMatchObject({ _id: storeId, name: '散客' })
  expect(await stores(owner)).toEqual({ data: [], total: 0 })
  expect(await save(owner, '改名', storeId)).toMatchObject({ code: 'refused' })
})

test('suppliers keep what was saved; a foreign one cannot be read or changed', async () => {
  using backend = testBackend()
  const [owner, stranger] = [await backend.owner(), await backend.owner()]
  const data = { name: '丰收粮油厂', contact: '刘厂长', telephone: '0571-88', address: '临平' }
  await owner.call('supplierv2/index/saveSupplier', { supplierId: '', data: { ...data, _id: 'x', company: 'y' } })
  const [supplier] = (await owner.call('supplierv2/index/listSupplier', { keyword: '0571' })).data.data
  const supplierId = supplier._id
  await owner.call('supplierv2/index/saveSupplier', { supplierId, data: { ...supplier, contact: '' } })
  expect((await owner.call('supplierv2/index/getSupplier', { supplierId })).data).toEqual({ ...supplier, contact: '' })
  expect(await stranger.call('supplierv2/index/getSupplier', { supplierId })).toMatchObject({ code: 'refused' })
  expect(await stranger.call('supplierv2/index/saveSupplier', { supplierId, data })).toMatchObject({ code: 'refused' })
})

test('the short list of members leaves out the creator unless he is asked for', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const member = backend.member(owner)
  const list = async (query: object) => names((await member.call('organization/member/list', query)).data.data)
  expect(await list({ simple: true })).toEqual(['店员'])
  expect((await list({ simple: true, hasCreator: true })).sort()).toEqual(['店员', '老板'])
  expect(await list({ keyword: '老' })).toEqual(['老板'])
})
