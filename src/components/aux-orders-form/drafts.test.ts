/*
 * Opens several forms over one stored record of drafts and compares the goods names that each of
 * them finds there after keeping, dropping and closing.
 */
import '../../../tests/phone'
import { expect, test } from 'vitest'
import type { OrdersData } from '@/records/orders'
import { openDrafts } from './drafts'

/**
 * One line of goods is the least that keep writes; without any it leaves the storage alone.
 */
const draft = (goods_name: string) => ({ ordersId: '', data: { orders_goods: [{ goods_name }] } as OrdersData })
const nameIn = (drafts: ReturnType<typeof openDrafts>, origin = '') =>
  drafts.find(origin)?.data.orders_goods?.[0]?.goods_name

test('two new documents over each other keep a draft each, and what is left of them is offered one by one', () => {
  const below = openDrafts('sales')
  below.keep('', draft('大米'))
  const above = openDrafts('sales')
  expect(nameIn(above)).toBeUndefined()
  // Same kind and same empty origin as below, but the name ends in this form's own guid, so 大米 is
  // not overwritten.
  above.keep('', draft('豆油'))
  above.keep('order-1', draft('面粉'))
  expect([nameIn(below), nameIn(above, 'order-1')]).toEqual(['大米', '面粉'])
  below.drop('')
  // Drafts of a form that is still held are passed over, so both close before the next one opens.
  below.close()
  above.close()

  const next = openDrafts('sales')
  expect(nameIn(next)).toBe('豆油')
  next.drop('')
  expect(nameIn(next)).toBeUndefined()
  expect(nameIn(next, 'order-1')).toBe('面粉')
  expect(nameIn(openDrafts('purchase'))).toBeUndefined()
})

test('a document that is saved leaves the draft that another window has written since', () => {
  const drafts = openDrafts('sales-refund')
  const data = { new_id: 'theirs', orders_goods: [{ goods_name: '大米' }] } as OrdersData
  drafts.keep('', { ordersId: '', data })
  drafts.drop('', 'ours')
  expect(nameIn(drafts)).toBe('大米')
  drafts.drop('', 'theirs')
  expect(nameIn(drafts)).toBeUndefined()
})
