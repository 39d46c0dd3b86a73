/*
 * Tests the subject tree, which is kept as a flat list of rows: opening a branch, ticking leaves,
 * and reading the picks back. Every test starts from `opened`, whose helpers act on one shared
 * `rows` array, so the order of the calls within a test matters. A branch's `checkStatus` is 1
 * when some of its children are ticked and 2 when all are.
 */
import { expect, test } from 'vitest'
import { pickedRows, tickLeaf, toggleBranch, topRows, type TreeOptions } from './tree'

const tree = [
  {
    id: 'car',
    name: '车辆',
    children: [
      { id: 'fuel', name: '油费' },
      { id: 'repair', name: '维修' },
    ],
  },
  { id: 'rent', name: '房租', children: [] },
]
const options: TreeOptions = { valueKey: 'id', textKey: 'name', childrenKey: 'children', multiple: true, selected: [] }

function opened(more: Partial<TreeOptions> = {}) {
  const given = { ...options, ...more }
  const rows = topRows(tree, given)
  // Looked up afresh on each call, because the rows of children can be found only after their
  // branch was opened.
  const row = (id: string) => rows.find((one) => one.id === id)!
  return {
    rows,
    row,
    toggle: (id: string) => toggleBranch(rows, row(id), given),
    tick: (id: string) => tickLeaf(rows, row(id), given.multiple),
    shown: () => rows.filter(({ isShow }) => isShow).map(({ id }) => id),
    picked: () => pickedRows(rows).map(({ id }) => id),
  }
}

test('a branch opens below itself and closes again; a subject without children is picked itself', () => {
  const { toggle, shown, row } = opened()
  expect([shown(), row('car').childCount, row('rent').isLastLevel]).toEqual([['car', 'rent'], 2, true])
  toggle('car')
  expect(shown()).toEqual(['car', 'fuel', 'repair', 'rent'])
  toggle('car')
  expect(shown()).toEqual(['car', 'rent'])
  // Opening a second time must not show the children twice.
  toggle('car')
  expect(shown()).toEqual(['car', 'fuel', 'repair', 'rent'])
})

test('several: a whole branch stands for its children', () => {
  const { toggle, tick, picked, row } = opened()
  toggle('car')
  tick('fuel')
  expect([picked(), row('car').checkStatus]).toEqual([['fuel'], 1])
  tick('repair')
  expect([picked(), row('car').checkStatus]).toEqual([['car'], 2])
  // Ticking again takes the tick away, so the branch no longer stands for both and `repair` is
  // picked by itself.
  tick('fuel')
  tick('rent')
  expect(picked()).toEqual(['repair', 'rent'])
})

test('one: the last tap counts', () => {
  const { toggle, tick, picked } = opened({ multiple: false })
  toggle('car')
  tick('fuel')
  tick('rent')
  expect(picked()).toEqual(['rent'])
})

test('what is ticked from the start is found once its branch is open, also in whole branches', () => {
  const one = opened({ selected: ['fuel'] })
  // `fuel` has no ticked row yet, so nothing is picked before the branch opens.
  expect(one.picked()).toEqual([])
  one.toggle('car')
  expect([one.picked(), one.row('car').checkStatus]).toEqual([['fuel'], 1])
  const whole = opened({ selected: ['car'] })
  whole.toggle('car')
  expect(whole.picked()).toEqual(['car'])
  whole.tick('fuel')
  expect(whole.picked()).toEqual(['repair'])
})
