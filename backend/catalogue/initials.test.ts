import { expect, test } from 'vitest'
import { testBackend } from '../testing.ts'
import { addInitials, initialsOf } from './initials.ts'

test.each([
  ['东北大米 5kg', 'dbdm5kg'],
  ['重庆火锅底料', 'cqhgdl'],
  ['A4 纸（白）', 'a4zb'],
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
