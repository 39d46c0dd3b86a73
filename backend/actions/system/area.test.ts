/*
 * Tests the tree of areas through the actions, as an owner would use it. The first test builds a
 * chain of four levels and tries to delete areas that are still in use; the second checks the
 * order within one level.
 */
import { expect, test } from 'vitest'
import { testBackend } from '../../testing.ts'

test('areas form a tree of any depth; one with areas, customers or members in it stays', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const save = (name: string, parent_id = '', id = '') =>
    owner.call('system/area/saveArea', { id, data: { name, parent_id, state: 1 } })
  const list = async (parentId?: string) => (await owner.call('system/area/listArea', { parentId, all: false })).data
  const remove = (id: string) => owner.call('system/area/deleteArea', { id })
  let parent = ''
  // Each new area goes under the one before, and being alone on its level it is the first in the
  // list. After the loop `parent` is the deepest one.
  for (const name of ['浙江', '杭州', '余杭', '仓前']) {
    await save(name, parent)
    parent = (await list(parent))[0]._id
  }
  const [province] = await list()
  // A parent that doesn't exist is refused.
  expect(await save('空', 'gone')).toMatchObject({ code: 'refused' })
  expect(await save('浙江省', '', province._id)).toMatchObject({ code: 0 })
  expect(await list()).toEqual([{ _id: province._id, name: '浙江省' }])
  // It still has an area below it.
  expect(await remove(province._id)).toMatchObject({ code: 'refused' })

  await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  // Customers and members both keep their areas in the JSON of `data`, so one loop serves for the
  // two tables.
  for (const table of ['store', 'member']) {
    const assign = (ids: string[]) =>
      backend.db.run(`update ${table} set data = json_set(data, '$.area_ids', json(:ids)) where company = :company`, {
        company: owner.company,
        ids: JSON.stringify(ids),
      })
    assign([parent])
    // The table's name is compared along with the code, so that a failure tells which of the two
    // it was.
    expect([table, (await remove(parent)).code]).toEqual([table, 'refused'])
    assign([])
  }
  // Works now because the lists were emptied again and nothing lies below this area.
  expect(await remove(parent)).toMatchObject({ code: 0 })
})

test('a level keeps the order of the user', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const list = async () => (await owner.call('system/area/listArea')).data
  for (const name of ['东', '南', '西']) await owner.call('system/area/saveArea', { data: { name } })
  const [east, , west] = await list()
  // An unknown id is passed over, and the area that isn't named comes after those that are.
  await owner.call('system/area/sortArea', { sortIds: ['gone', west._id, east._id] })
  expect((await list()).map(({ name }: any) => name)).toEqual(['西', '东', '南'])
})
