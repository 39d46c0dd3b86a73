/*
 * Checks menusOf against the real catalogue, so a change to the permissions shows up here as well
 * as one to the code.
 */
import { expect, test } from 'vitest'
import { ModuleGroups } from '@/common/permissions'
import { menusOf } from './menus'

const tab = (name: string) => menusOf(ModuleGroups.find((group) => group.name === name)!)

test('the tabs offer every code of the catalogue that a menu holds, each once', () => {
  const boxes = ModuleGroups.map((group) => menusOf(group).flatMap((menu) => menu.boxes))
  // One number per group, in the order of ModuleGroups; a permission added to a menu changes its
  // group's number.
  expect(boxes.map((tab) => tab.length)).toEqual([33, 16, 23, 23, 19, 44, 2])
  const codes = boxes.flat().map(({ name }) => name)
  // The set would be smaller if two menus held the same code.
  expect(new Set(codes).size).toBe(codes.length)
})

test('rows stand in the order of the menus', () => {
  expect(tab('财务').map(({ name }) => name)).toEqual([
    '财务模块',
    '收款单',
    '付款单',
    '核销单',
    '日常收支',
    '账户转账',
    '账户管理',
    '欠款管理',
    '收付统计',
  ])
})
