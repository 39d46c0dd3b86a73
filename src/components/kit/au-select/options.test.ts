/*
 * Follows a three-level tree through the helpers that turn wheel positions into lists and values
 * into positions. Branches of unequal depth show that the number of wheels stays the same while
 * some are empty.
 */
import { expect, test } from 'vitest'
import { cascade, countWheels, findPath, moved } from './options'

const tree = [
  {
    value: 1,
    label: '粮油',
    children: [
      { value: 11, label: '大米', children: [{ value: 111, label: '东北' }] },
      { value: 12, label: '面粉' },
    ],
  },
  { value: 2, label: '酒水', children: [{ value: 21, label: '白酒' }] },
  { value: 3, label: '其他' },
]
const labels = (positions: number[]) =>
  cascade(tree, 'children', positions).map((wheel) => wheel.map(({ label }) => label))

test('wheels below the moved one start again with the children of the new choice', () => {
  expect(countWheels(tree, 'children')).toBe(3)
  // Wheel 0 is the last that changed, so the 1 behind it falls back to 0.
  expect(moved([0, 1, 0], [1, 1, 0])).toEqual([1, 0, 0])
  expect(labels([1, 0, 0])).toEqual([['粮油', '酒水', '其他'], ['白酒'], []])
  expect(labels([2, 0, 0])).toEqual([['粮油', '酒水', '其他'], [], []])
  expect(moved([0, 0, 0], [0, 0, 0])).toEqual([0, 0, 0])
})

test('a path is looked up level by level, as far as it is found', () => {
  expect(findPath(tree, 'value', [1, '12'])).toEqual([0, 1])
  // The search ends at 99, so the 1 after it is not looked up.
  expect(findPath(tree, 'value', [2, 99, 1])).toEqual([1])
})
