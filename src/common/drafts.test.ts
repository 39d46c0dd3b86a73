/*
 * Plays several forms and windows against one shared store to see who is offered which draft. A
 * form writes with `keep`, its hold ends with `close`, and only then can `find` of another form
 * take the draft over under its own name.
 */
import { phone } from '../../tests/phone'
import { expect, test } from 'vitest'
import type { OrdersData } from '@/records/orders'
import { draftCompanies, keepDraftsOf, openDrafts } from './drafts'

/**
 * The one line is needed, since `keep` stores no draft without lines; its name tells the drafts
 * apart.
 */
const draft = (goods_name: string) => ({ ordersId: '', data: { orders_goods: [{ goods_name }] } as OrdersData })
const foundBy = async (drafts: ReturnType<typeof openDrafts<OrdersData>>, origin = '') =>
  (await drafts.find(origin))?.data.orders_goods?.[0]?.goods_name

test('two open forms keep a draft each, and what is left of them is offered one by one', async () => {
  const below = openDrafts<OrdersData>('sales')
  below.keep('', draft('大米'))
  const above = openDrafts<OrdersData>('sales')
  // The form below is still open, so its draft is not up for taking.
  expect(await foundBy(above)).toBeUndefined()
  above.keep('', draft('豆油'))
  above.keep('order-1', draft('面粉'))
  // This removes only the draft of the form below; the one above has the same subject but another
  // writer.
  below.drop('')
  below.close()
  above.close()

  const next = openDrafts<OrdersData>('sales')
  expect(await foundBy(next)).toBe('豆油')
  // Finding has moved the draft to this form's name, so `drop` reaches it and nothing is left to
  // offer.
  next.drop('')
  expect(await foundBy(next)).toBeUndefined()
  expect(await foundBy(next, 'order-1')).toBe('面粉')
  expect(await foundBy(openDrafts<OrdersData>('purchase'))).toBeUndefined()
})

test('a window is offered its own draft before those that others have left, and none over what is typed', async () => {
  const windows = ['first', 'second'].map((tab) => {
    phone.tab = tab
    const drafts = openDrafts<OrdersData>('sales-refund')
    drafts.keep('', draft(tab))
    return drafts
  })
  for (const { close } of windows) close()

  const begun = openDrafts<OrdersData>('sales-refund')
  begun.keep('', draft('面粉'))
  expect(await foundBy(begun)).toBeUndefined()
  // The window is still "second", so its draft wins although "first" was stored earlier. The next
  // form gets "first", because "second" now belongs to a form that is open.
  expect(await foundBy(openDrafts<OrdersData>('sales-refund'))).toBe('second')
  expect(await foundBy(openDrafts<OrdersData>('sales-refund'))).toBe('first')
})

test('a draft from before drafts were named after their forms is still offered', async () => {
  // A bare kind has no writer after "#", so no open form can hold it back.
  phone.stored.set('app-local-orders', JSON.stringify({ purchase: draft('大米') }))
  expect(await foundBy(openDrafts<OrdersData>('purchase'))).toBe('大米')
})

test('what was begun in a company that one has left goes, whichever is open', async () => {
  const begin = (company: string) => openDrafts<OrdersData>('sales', company).keep('', draft(company))
  for (const company of ['a', 'b', 'c']) begin(company)
  keepDraftsOf(['a', 'c'])
  expect(draftCompanies().sort()).toEqual(['a', 'c'])
})
