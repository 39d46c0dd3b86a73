import { expect, test } from 'vitest'
import { shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'
import { addInitials, addPoints, initialsOf } from './initials.ts'

test.each([
  ['东北大米 5kg', 'dbdm5kg'],
  ['重庆火锅底料', 'cqhgdl'],
  ['A4 纸（白）', 'a4zb'],
  ['高筋小麦粉 2.5kg.', 'gjxmf2.5kg'],
  ['', ''],
])('%s is typed %s', (name, initials) => expect(initialsOf(name)).toBe(initials))

test('customers stored before names had initials are found by them, once they have been added', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  await owner.call('storev2/index/saveStore', { data: { name: '福满家超市' }, id: '' })
  backend.db.run(`update store set find = name`)
  const find = async () => {
    const { data } = await owner.call('storev2/index/listStore', { keyword: 'FMJ' })
    return (data.data ?? data).map(({ name }: { name: string }) => name)
  }
  expect(await find()).toEqual([])
  addInitials(backend.db)
  expect(await find()).toEqual(['福满家超市'])
})

test('goods stored before sizes had their point are found by it', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  for (const name of ['面粉 2.5kg', '面粉 25kg']) await shopOf(owner).goods(name)
  backend.db.run(`update goods set find = replace(find, 'mf2.5', 'mf25')`)
  const find = async (keyword: string) =>
    (await owner.call('goodsv2/index/listGoods', { keyword })).data.data.map(({ name }: { name: string }) => name)
  expect(await find('mf25')).toHaveLength(2)
  addPoints(backend.db)
  expect(await find('mf25')).toEqual(['面粉 25kg'])
  expect(await find('mf2.5')).toEqual(['面粉 2.5kg'])
})
