/*
 * Runs the saved actions for customers, suppliers, members and groups against a backend that each
 * test makes for itself, so no test sees the rows of another. Requests go through `call` of some
 * person, the owner or a member with certain rights, and the answers are compared by their `code`
 * or by the rows they give. Most checks need the steps in their order: a record is read, changed
 * by somebody else, and then read or saved again. `using` disposes of the backend when the test's
 * block ends.
 */
import { expect, test } from 'vitest'
import { constant } from '../shared.ts'
import { testBackend, type Person } from '../testing.ts'

/**
 * An empty `storeId` adds a customer, and the answer's `data` is then his id; any other id changes
 * that customer. A `name` inside `data` wins over the argument, as it is spread last.
 */
const save = (who: Person, name: string, storeId = '', data = {}) =>
  who.call('storev2/index/saveStore', { storeId, data: { name, ...data } })
/**
 * Gives the page itself, `{ data, total }`, so the rows are one `data` further down.
 */
const stores = async (who: Person, query = {}) => (await who.call('storev2/index/listStore', query)).data
const names = (rows: { name: string }[]) => rows.map(({ name }) => name)

test('customers are found by name, contact and telephone, the newest first and page after page', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  for (let number = 1; number <= 5; number++)
    await save(owner, `超市${number}`, '', { telephone: `1380000000${number}` })
  await save(owner, '100% O_K', '', { contact: '周建国', telephone: '0571 8823-6600' })
  const first = await stores(owner, { pageSize: 4 })
  // The next page starts behind the row whose id is `lastId`, here the fourth of six.
  const rest = await stores(owner, { pageSize: 4, lastId: first.data[3]._id })
  // `total` counts all six though a page holds four. Both pages together must have each customer
  // once, none repeated or skipped at the cut.
  expect([first.total, [...names(first.data), ...names(rest.data)].sort()]).toEqual([
    6,
    ['100% O_K', '超市1', '超市2', '超市3', '超市4', '超市5'],
  ])
  // "%" and "_" are plain letters here: as wildcards "%" would find all six. Case, blanks,
  // hyphens, full-width digits and "+86" make no difference, so "138 0000-0002" finds 13800000002,
  // and "057188236600" the number saved as "0571 8823-6600".
  for (const [keyword, found] of [
    ['建国', ['100% O_K']],
    ['o_k', ['100% O_K']],
    ['%', ['100% O_K']],
    ['13800000002', ['超市2']],
    ['138 0000-0002', ['超市2']],
    ['+8613800000002', ['超市2']],
    ['１３８００００—０００２', ['超市2']],
    ['１３８０００００００２', ['超市2']],
    ['057188236600', ['100% O_K']],
  ] as const) {
    // The keyword stands on both sides so that a failure tells which one it was.
    expect([keyword, names((await stores(owner, { keyword })).data)]).toEqual([keyword, found])
  }
})

test('a member sees and changes his own customers; those of the creator he may change too', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  // Both have the same right, so what differs between them comes from who created a customer.
  const [one, other] = [backend.member(owner, 'store-edit'), backend.member(owner, 'store-edit')]
  await save(owner, '老板的')
  await save(one, '小李的')
  await save(other, '小王的', '', { address: '解放路' })
  expect(names((await stores(one)).data)).toEqual(['小李的'])
  // Either code alone is enough to see all three.
  for (const code of ['query-store-all', 'store-query-all'] as const) {
    expect(names((await stores(backend.member(owner, code))).data)).toHaveLength(3)
  }
  // Looked up as the owner, because a member wouldn't find the customers of others and so would
  // have no id to try.
  const idOf = async (keyword: string) => (await stores(owner, { keyword })).data[0]._id
  expect(await save(one, '抢', await idOf('小王的'))).toMatchObject({ code: 'no-permission' })
  expect(await save(one, '改', await idOf('老板的'))).toMatchObject({ code: 0 })
  expect(await save(backend.member(owner, 'update-store-all'), '小王', await idOf('小王的'))).toMatchObject({ code: 0 })
  // Who changes a customer doesn't become his creator: it is still the member who added him.
  expect((await stores(owner, { keyword: '小王' })).data[0]).toMatchObject({ create_uid: other.account })
})

test('each company has a walk-in customer, who is in no list and cannot be changed', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const storeId = constant.WALK_IN_STORE_ID
  expect((await owner.call('storev2/index/getStore', { storeId })).data).toMatchObject({ _id: storeId, name: '散客' })
  // `total` must leave him out too, or a list without rows would claim one.
  expect(await stores(owner)).toEqual({ data: [], total: 0 })
  expect(await save(owner, '改名', storeId)).toMatchObject({ code: 'refused' })
})

test('suppliers keep what was saved; a foreign one cannot be read or changed', async () => {
  using backend = testBackend()
  const [owner, stranger] = [await backend.owner(), await backend.owner()]
  const data = { name: '丰收粮油厂', contact: '刘厂长', telephone: '0571-88', address: '临平' }
  // The `_id` and `company` sent along must not decide where the supplier goes: the owner still
  // finds him in his own list below.
  await owner.call('supplierv2/index/saveSupplier', { supplierId: '', data: { ...data, _id: 'x', company: 'y' } })
  const [supplier] = (await owner.call('supplierv2/index/listSupplier', { keyword: '0571' })).data.data
  const supplierId = supplier._id
  // The whole record goes back with one field emptied. An empty text is a value to save, not a
  // field to skip.
  await owner.call('supplierv2/index/saveSupplier', { supplierId, data: { ...supplier, contact: '' } })
  expect((await owner.call('supplierv2/index/getSupplier', { supplierId })).data).toEqual({
    ...supplier,
    contact: '',
    update_time: expect.any(Number),
  })
  // Gives the number of suppliers, not their names, and hides the helper of the same name within
  // this test.
  const names = async (query: object) => (await owner.call('supplierv2/index/listSupplier', query)).data.data.length
  expect([await names({}), await names({ isOn: true })]).toEqual([1, 1])
  // State 0 takes him out of the `isOn` list, while the full list keeps him.
  await owner.call('supplierv2/index/saveSupplier', { supplierId, data: { name: '丰收粮油厂', state: 0 } })
  expect([await names({}), await names({ isOn: true })]).toEqual([1, 0])
  expect(await stranger.call('supplierv2/index/getSupplier', { supplierId })).toMatchObject({ code: 'refused' })
  expect(await stranger.call('supplierv2/index/saveSupplier', { supplierId, data })).toMatchObject({ code: 'refused' })
})

test('whoever only picks a supplier reads neither his bank account nor what is noted of him', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const secret = { remark: '返点5%', bank_account: '6222' }
  const data = { name: '丰收粮油厂', telephone: '0571-88', ...secret }
  const { data: supplierId } = await owner.call('supplierv2/index/saveSupplier', { supplierId: '', data })
  // Without the right to purchase both fields come as empty texts, they are not left out.
  for (const [right, known] of [
    ['sales-orders-create', { remark: '', bank_account: '' }],
    ['purchase-orders-create', secret],
  ] as const) {
    const { call } = backend.member(owner, right)
    const [listed] = (await call('supplierv2/index/listSupplier')).data.data
    // `known` is spread last and so replaces the secret values in `data`.
    expect(listed).toMatchObject({ ...data, ...known })
    // Reading one supplier by his id must hide as much as the list does.
    expect((await call('supplierv2/index/getSupplier', { supplierId })).data).toEqual(listed)
  }
})

test.each([
  ['客户', 'storev2/index', 'Store', 'storeId'],
  ['供应商', 'supplierv2/index', 'Supplier', 'supplierId'],
])('of two phones that edit one %s the later one is told', async (what, actions, record, key) => {
  using backend = testBackend()
  const owner = await backend.owner()
  const save = (data: object, id = '') => owner.call(`${actions}/save${record}`, { [key]: id, data })
  const read = async (id: string) => (await owner.call(`${actions}/get${record}`, { [key]: id })).data
  const { data: id } = await save({ name: '老街口' })
  // Both copies are read before either is saved, so the second is out of date once the first is
  // in.
  const [one, other] = [await read(id), await read(id)]
  expect(await save({ ...one, contact: '吴秀英' }, id)).toMatchObject({ code: 0 })
  expect(await save({ ...other, telephone: '139' }, id)).toMatchObject({
    code: 'refused',
    message: `${what}已被他人修改，请重新打开`,
  })
  // The same change passes on a fresh copy, and the contact from the first phone survives it.
  expect(await save({ ...(await read(id)), telephone: '139' }, id)).toMatchObject({ code: 0 })
  expect(await read(id)).toMatchObject({ contact: '吴秀英', telephone: '139' })
})

test('a tag and a new owner that a customer got meanwhile are not taken back by an open form', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  // Adds the "店员" to whom the customer is handed over below.
  backend.member(owner)
  const { data: storeId } = await save(owner, '老街口')
  const read = async () => (await owner.call('storev2/index/getStore', { storeId })).data
  await owner.call('system/tags/saveTags', { data: { name: '早上送货', type: 'store' } })
  const [tag] = (await owner.call('storev2/index/listTags', { showCount: true, filters: {} })).data
  const members = (await owner.call('organization/member/list', { hasCreator: true })).data.data
  const [source, target] = ['老板', '店员'].map((name) => ({ id: members.find((one: any) => one.name === name)._id }))
  for (const change of [
    () => owner.call('storev2/index/setStoreTags', { tagIds: [tag._id], storeIds: [storeId] }),
    () => owner.call('storev2/index/transferStore', { type: 'mb2mb', source, target }),
  ]) {
    // Read anew for each change, so that a refusal comes from this change and not from the one
    // before.
    const open = await read()
    expect(await change()).toMatchObject({ code: 0 })
    expect(await save(owner, '老街口', storeId, open)).toMatchObject({ code: 'refused' })
  }
  expect(await read()).toMatchObject({ tags: ['早上送货'], create_uname: '店员' })
})

test('the short list of members leaves out the creator unless he is asked for', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const member = backend.member(owner)
  const list = async (query: object) => names((await member.call('organization/member/list', query)).data.data)
  expect(await list({ simple: true })).toEqual(['店员'])
  expect((await list({ simple: true, hasCreator: true })).sort()).toEqual(['店员', '老板'])
  // A search finds the creator even without `hasCreator`; leaving him out belongs to the short
  // list.
  expect(await list({ keyword: '老' })).toEqual(['老板'])
})

test('customers are counted in their groups as the list shows them; an empty choice never empties a group', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const clerk = backend.member(owner, 'store-query', 'store-edit')
  const idOf = async (who: Person, name: string) => (await save(who, name)).data as string
  const [mine, other] = [await idOf(owner, '老板的'), await idOf(clerk, '店员的')]
  for (const name of ['商超', '餐饮'])
    await owner.call('system/category/saveCategory', { data: { name, type: 'store' } })
  // Whatever order they come in.
  const byName = <Row extends { name: string }>(rows: Row[]) =>
    rows.sort((one, other) => (one.name < other.name ? -1 : 1))
  // Pairs of group and number of customers, sorted by name so that they can be compared.
  const counts = async (who: Person, filters = {}) => {
    const { data } = await who.call('storev2/index/listCates', { showCount: true, filters })
    return byName<any>(data).map((row) => [row.name, row.rel_count])
  }
  const [market, food] = byName<any>((await owner.call('system/category/listCategory', { type: 'store' })).data)
  const fill = (group: { _id: string }, storeIds: string[], who = owner) =>
    who.call('storev2/index/setStoreCates', { cateIds: [group._id], storeIds })
  await fill(market, [mine, other])
  expect(await counts(owner)).toEqual([
    ['商超', 2],
    ['餐饮', 0],
  ])
  // Of the two in "商超" the clerk sees his own, so he counts 1. "餐饮" would have 0 for him and is
  // dropped by "filterzero".
  expect(await counts(clerk, { groupFilter: 'filterzero' })).toEqual([['商超', 1]])
  expect(await counts(owner, { keyword: '老板' })).toEqual([
    ['商超', 1],
    ['餐饮', 0],
  ])

  // A customer has one category; one that the member does not see stays where he is.
  await fill(food, [other])
  // The clerk doesn't see the owner's customer and can't move him. The counts below show the one
  // move by the owner: "店员的" went from "商超" to "餐饮".
  expect(await fill(food, [mine], clerk)).toMatchObject({ code: 'refused' })
  expect(await counts(owner)).toEqual([
    ['商超', 1],
    ['餐饮', 1],
  ])
  expect((await stores(owner, { cateId: food._id })).data).toMatchObject([{ name: '店员的', cates_names: ['餐饮'] }])
  await owner.call('system/category/deleteCategory', { id: food._id })
  // Deleting a group also takes its id from its customers.
  expect((await owner.call('storev2/index/getStore', { storeId: other })).data.cate_ids).toEqual([])

  // Nor does he lose his group when the member clears it.
  await fill(market, [other])
  // Named customers are added to those already in the group, so "老板的" is still in it from the
  // first fill. An empty list takes out those whom the caller sees, here "店员的".
  await fill(market, [], clerk)
  expect((await stores(owner, { cateId: market._id })).data).toMatchObject([{ name: '老板的' }])
  await fill(market, [])
  expect(await counts(owner)).toEqual([['商超', 0]])
})

test('the list follows pins, distance and the last visit, page after page', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const ids: Record<string, string> = {}
  for (const [name, longitude] of [
    ['近', 120.01],
    ['远', 120.09],
    ['中', 120.04],
    ['无', 0],
  ] as const) {
    // Longitude 0 stands for no place: `location` becomes 0 and is then saved as an empty text.
    const location = longitude && { longitude, latitude: 30, name: '', address: '' }
    ids[name] = (await save(owner, name, '', { location: location || '' })).data
  }
  // Pages of one row test `lastId` at every step. The names have one letter each, so the joined
  // text shows the order.
  const all = async (query: object) => {
    const found: string[] = []
    for (let lastId = ''; ;) {
      const { data } = await stores(owner, { ...query, pageSize: 1, lastId })
      if (!data.length) return found.join('')
      found.push(data[0].name)
      lastId = data[0]._id
    }
  }
  await owner.call('storev2/index/setStoreTop', { storeId: ids['近'], isTop: true })
  expect((await all({}))[0]).toBe('近')
  expect(await all({ location: [120, 30] })).toBe('近中远无')
  // At latitude 30 a hundredth of a degree of longitude is about 960 m: "近" is 1 km away, "中" 3.9
  // km and "远" 8.7 km. The pin doesn't bring "近" back into the range.
  expect(await all({ location: [120, 30], distance: [2000, 5000] })).toBe('中')

  const visit = (name: string, days: number) =>
    owner.call('storev2/bizLog/saveBizLogByVisit', {
      data: { store_id: ids[name], log_date: Date.now() - days * 86_400_000, content: '送样品' },
    })
  await visit('远', 40)
  await visit('中', 3)
  await visit('无', 9)
  // Behind the pinned "近", which has no visit, the longest unvisited come first: 40, 9 and 3 days.
  expect(await all({ warning: true })).toBe('近远无中')
  // Keeps who had no visit within 7 days, also who never had one; "中" with 3 days drops out.
  expect([...(await all({ filters: { visitFilter: 7 } }))].sort()).toEqual([...'近远无'].sort())

  const log = async () => (await owner.call('storev2/bizLog/listBizLog', { storeId: ids['远'] })).data.data
  const [{ _id: logId }] = await log()
  await owner.call('storev2/bizLog/deleteBizLog', { logId })
  expect(await log()).toEqual([])
  // With its log gone "远" counts as never visited, like "近", so either may come first.
  expect((await all({ warning: true })).slice(0, 2).split('').sort()).toEqual(['近', '远'].sort())
})
