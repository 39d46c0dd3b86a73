/*
 * Checks the small lists goods are built from, namely brands, units and categories, through the
 * same calls the phone makes. Each test opens its own backend, which using disposes of when the
 * test ends, so the tests share no rows.
 */
import { expect, test } from 'vitest'
import { testBackend } from '../../testing.ts'

test('brands keep the order of the user; unknown ids are skipped and new ones come last', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const other = await backend.owner()
  const save = (name: string, id = '', who = owner) => who.call('goodsv2/brand/saveBrand', { data: { name }, id })
  const list = async (keyword = '') => (await owner.call('goodsv2/brand/listBrand', { keyword })).data
  for (const name of ['海天', "O'Neil %", '中粮']) await save(name)
  // Three brands are saved, but only the third and first are sorted; the second keeps its place
  // behind them.
  const [first, second, third] = await list()
  await owner.call('goodsv2/brand/sortBrand', { sortIds: [third._id, 'gone', first._id] })
  await save('新的')
  expect((await list()).map(({ name }: any) => name)).toEqual(['中粮', '海天', "O'Neil %", '新的'])
  // Letter case is ignored, while the quote and the percent sign are plain characters of the
  // search.
  expect((await list("o'neil %")).map(({ _id }: any) => _id)).toEqual([second._id])
  // A brand of another company cannot be renamed through its id.
  expect(await save('抢', first._id, other)).toMatchObject({ code: 'refused' })
  expect(await save('  ')).toMatchObject({ code: 'refused', message: '请填写品牌名称' })
  expect(await save('海天')).toMatchObject({ code: 'refused', message: '该品牌已存在' })
  // A brand does not collide with itself when it is saved again under its own name.
  expect(await save('海天', first._id)).toMatchObject({ code: 0 })
  // The foreign company's delete leaves the brand in place, as the next line shows.
  await other.call('goodsv2/brand/deleteBrand', { id: first._id })
  expect(await list('海天')).toHaveLength(1)
})

test('a new company starts with the eleven units', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { data } = await owner.call('goodsv2/units/listUnit')
  // The names are one character each, so the joined string checks number and order at once.
  expect(data.map(({ name }: any) => name).join('')).toBe('箱个听包件只条桶瓶块套')
})

test('categories have two levels of at most 50, and a parent stays while it has children', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const save = (name: string, pid = '') => owner.call('goodsv2/category/saveCategory', { data: { name, pid }, id: '' })
  const list = async (query: object) => (await owner.call('goodsv2/category/listCategory', query)).data
  for (let index = 0; index < 50; index++) await save(`类${index}`)
  // The fifty-first category at the top is refused.
  expect(await save('多')).toMatchObject({ code: 'refused' })
  const [top] = await list({ parentId: '' })
  await save('子类', top._id)
  const [child] = await list({ parentId: top._id })
  expect(await save('孙类', child._id)).toMatchObject({ code: 'refused' })
  expect(await save('子类', top._id)).toMatchObject({ code: 'refused', message: '该分类已存在' })
  expect(await owner.call('goodsv2/category/deleteCategory', { id: top._id })).toMatchObject({ code: 'refused' })
  // The keyword matches only the child, yet the tree keeps its parent so that the child has a
  // place to hang.
  expect(await list({ tree: true, all: true, keyword: '子' })).toEqual([{ ...top, children: [child] }])
  // Fifty at the top and one child, so the refused attempts left nothing behind.
  expect(await list({ all: true })).toHaveLength(51)
})
