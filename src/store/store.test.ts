/*
 * Checks which cached data survives a login, a company switch and a logout, by driving the store
 * through its string-named actions and mutations. phone.answer replies in place of the backend and
 * phone.stored holds what the app has stored, so a test sets its answers, dispatches, then looks
 * at the store or the storage. All tests share one store, which is why each starts after a logout.
 */
import { phone } from '../../tests/phone'
import { beforeEach, expect, test, vi } from 'vitest'
import { appStore } from './index'

type Answers = Record<string, (data: any) => unknown>

/** Answers calls by the last word of their action. */
function answers(by: Answers) {
  // The last part of the action picks the answer, whatever stands before it. Without an entry the
  // call still succeeds, but carries no data. A promise is awaited, so a test can hold a reply
  // back.
  phone.answer.mockImplementation(async (_, { action, data }) => {
    const answer = by[action.split('/').at(-1)]
    return answer ? { code: 0, data: await answer(data) } : { code: 0 }
  })
}

const company = (_id: string) => ({ _id, name: _id, create_uid: 'u', role_ids: [], permissions: [] })

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  answers({})
  await appStore.dispatch('user/logout')
  phone.stored.clear()
})

const login = (user: string, companyId?: string) => {
  answers({
    // Without companyId the reply has no companyInfo at all, which loadLoginUserInfo reads as an
    // empty company.
    getUserLoginInfo: () => ({ userInfo: { _id: user }, ...(companyId && { companyInfo: company(companyId) }) }),
  })
  return appStore.dispatch('user/loadLoginUserInfo')
}

test('another account takes over neither company nor drafts of the one before', async () => {
  await login('one', 'A')
  // The nickname would survive a merge; only replacing the record leaves { _id: 'two' }.
  appStore.commit('user/setUserInfo', { data: { nickname: '甲' } })
  phone.stored.set('app-local-orders', '{"sales":1}')
  await login('two')
  expect(appStore.userInfo).toEqual({ _id: 'two' })
  expect([appStore.companyId, appStore.companyInfo]).toEqual(['', {}])
  expect(phone.stored.has('app-local-orders')).toBe(false)
})

test('a login that cannot load the account ends the session', async () => {
  await login('one', 'A')
  phone.answer.mockResolvedValue({ code: 'failed', message: '操作失败' })
  expect(await appStore.dispatch('user/loadLoginUserInfo')).toBe(false)
  expect([appStore.hasLogin, appStore.companyId]).toEqual([false, ''])
})

test('drafts outlive a change of the company, but not the end of the session', async () => {
  await login('one', 'A')
  phone.stored.set('app-local-orders', '{"sales":1}')
  phone.answer.mockResolvedValue({ code: 'refused', message: '不行' })
  await expect(appStore.dispatch('user/switchCompany', 'B')).rejects.toMatchObject({ code: 'refused' })
  expect(phone.stored.has('app-local-orders')).toBe(true)
  answers({ getUserCompany: ({ companyId }) => company(companyId) })
  // The id differs, so clearAll runs here, yet the drafts stay: switchCompany does not call
  // clearDrafts, as logout does.
  await appStore.dispatch('user/switchCompany', 'B')
  expect([appStore.companyId, phone.stored.has('app-local-orders')]).toEqual(['B', true])
  await appStore.dispatch('user/logout')
  expect(phone.stored.has('app-local-orders')).toBe(false)
})

test('an answer that was asked for in another company is dropped', async () => {
  await login('one', 'A')
  let late = (_: unknown) => {}
  answers({ listCategory: () => new Promise((resolve) => (late = resolve)), getUserCompany: () => company('B') })
  // Not awaited: the request must be open, with late holding its resolver, while the company
  // changes from A to B.
  const loading = appStore.dispatch('comData/loadGoodsCategoryAll')
  await appStore.dispatch('user/switchCompany', 'B')
  late([{ _id: '1', name: 'from A', pid: '' }])
  await loading
  expect(appStore.comData.categoryList).toEqual([])
})

test("the phone's own printers outlive a switch, the company's do not", async () => {
  await login('one', 'A')
  appStore.commit('printSet/setPrinterList', [
    { printerId: 'bt', type: 'bluetooth' },
    { printerId: 'old', _id: 'old', type: 'cloud' },
  ])
  answers({ getUserCompany: () => company('B'), listPrinter: () => [{ _id: 'new' }] })
  await appStore.dispatch('user/switchCompany', 'B')
  // Even the bluetooth printer is gone at first; loadPrinters brings it back beside the new one,
  // whose printerId and type are filled in from an answer with just an _id.
  expect(appStore.printSet.printerList).toEqual([])
  await appStore.dispatch('printSet/loadPrinters')
  expect(appStore.printSet.printerList.map(({ printerId, type }) => [printerId, type])).toEqual([
    ['bt', 'bluetooth'],
    ['new', 'cloud'],
  ])
})

test('a printer nearby that is added twice is still one', () => {
  appStore.commit('printSet/setPrinterList', [])
  const add = (printerId: string, deviceId: string) =>
    appStore.dispatch('printSet/addPrinter', { printerId, deviceId, name: 'GP-58', type: 'bluetooth' })
  add('first', 'A')
  add('second', 'B')
  // Same deviceId as the first: that decides, not the printerId, so the list stays at two. The
  // shared name does not make them one either.
  add('third', 'A')
  expect(appStore.printSet.printerList.map(({ printerId }) => printerId)).toEqual(['first', 'second'])
})

test('page settings are fetched once in their lifetime, saved without their stamp and forgotten with the company', async () => {
  await login('one', 'A')
  const saved = vi.fn()
  // Forgets the calls made by the login, so the count below is of theme requests alone.
  phone.answer.mockClear()
  answers({ getThemeData: () => ({ data: { showStock: true } }), saveThemeData: saved })
  await appStore.dispatch('theme/loadThemeData', { themeName: 'salesOrdersForm' })
  await appStore.dispatch('theme/loadThemeData', { themeName: 'salesOrdersForm' })
  expect(phone.answer).toHaveBeenCalledTimes(1)
  expect(appStore.theme.salesOrdersForm).toMatchObject({ showStock: true, smartSearch: true })
  await appStore.dispatch('theme/updateThemeData', { themeName: 'salesOrdersPrint', data: { title: '单' } })
  // showBizInfo was not in the change: the merged record is sent, not just the title.
  expect(saved).toHaveBeenCalledExactlyOnceWith({
    name: 'salesOrdersPrint',
    data: expect.objectContaining({ title: '单', showBizInfo: true }),
  })
  appStore.dispatch('theme/clear')
  expect(appStore.theme.salesOrdersForm).toMatchObject({ showStock: false })
  expect(appStore.theme.salesOrdersPrint).toMatchObject({ title: '' })
})
