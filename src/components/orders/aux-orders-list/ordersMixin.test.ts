/*
 * Taps the card buttons of a sales list and checks which rows stay and which requests go out. A
 * helper builds the mixin over a reactive list and records what is handed to the action sheet and
 * the share panel, so a test can run an entry from the last recorded call. Replies come from the
 * mocked phone, and time moves only when a test advances it.
 */
import { ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { phone } from '../../../../tests/phone'
import { routes } from '@/common/routes'
import type { Orders } from '@/records/orders'
import type { ActionSheetOptions } from '../../kit/au-action-sheet/au-action-sheet.vue'
import type { ShareOptions } from '../../kit/aux-share/aux-share.vue'
import type { OrdersListTable } from './list'
import { ordersMixin } from './ordersMixin'

const table: OrdersListTable = {
  kind: 'sales',
  settings: 'salesOrdersList',
  tabs: [],
  empty: '',
  form: routes.sales.ordersCreate,
  detail: routes.sales.ordersDetail,
  approved: '已审核通过',
  completed: '操作完成',
  settle: { text: '收 款', word: '收款' },
  askDelete: '',
}
const orders = (_id: string, fields: Partial<Orders> = {}): Orders => ({
  _id,
  orders_no: _id,
  orders_date: 0,
  orders_total_money: 100,
  state: 0,
  ...fields,
})

function list(...rows: Orders[]) {
  const dataList = ref(rows)
  const sheet = vi.fn<(options: ActionSheetOptions) => void>()
  const share = vi.fn<(options: ShareOptions) => void>()
  const nothing = () => {}
  const page = {
    refresh: nothing,
    hasStates: () => false,
    // Chooses at once, so the stock request leaves within the same tap.
    warehouse: (chosen: (warehouse: { value: string }) => unknown) => void chosen({ value: 'w' }),
    share,
    copyText: nothing,
    supplement: nothing,
  }
  const mixin = ordersMixin(table, { ...page, dataList, sheet })
  // Throws if the card does not offer that button, so a tap also needs the rules to allow it.
  const tap = (text: string, row: Orders) =>
    mixin
      .buttonsOf(row)
      .find((button) => button.text === text)!
      .run(row)
  return { ...mixin, dataList, sheet, share, tap }
}

beforeEach(() => {
  vi.useFakeTimers()
  // Drops earlier calls as well as replies; the last test counts them.
  phone.answer.mockReset()
})

test('a document that is read again finds its card, or none when it has gone', async () => {
  const { dataList, tap } = list(orders('a'), orders('b'), orders('c'))
  phone.answer.mockImplementation(async (_, { action, data }) =>
    action.endsWith('getOrders') ? { data: orders(data.ordersId, { state: 1 }) } : {},
  )
  void tap('审核', dataList.value[1]!)
  void tap('审核', dataList.value[2]!)
  await vi.advanceTimersByTimeAsync(300)
  // 300 of the 500 ms before the second reading have passed: b moves from place 1 to 0, and c has
  // no place left for its answer.
  dataList.value = dataList.value.slice(1, 2)
  await vi.advanceTimersByTimeAsync(300)
  expect(dataList.value.map(({ _id, state }) => [_id, state])).toEqual([['b', 1]])
})

type List = ReturnType<typeof list>
test.each<[string, (shown: List, row: Orders) => unknown]>([
  [
    '编 辑',
    ({ moreOrders, sheet }, row) => {
      moreOrders(row)
      return sheet.mock.lastCall![0].actionList!.find(({ text }) => text === '编 辑')!.run!()
    },
  ],
  ['打印', ({ tap }, row) => tap('打印', row)],
  [
    '单据生图',
    ({ tap, share }, row) => {
      void tap('分享', row)
      return share.mock.lastCall![0].menus.find(({ text }) => text === '单据生图')!.handle!()
    },
  ],
])('a card goes when its document turns out to be gone after %s', async (_, open) => {
  const shown = list(orders('a'), orders('b'))
  const { dataList, readOpened } = shown
  // Opening notes the document's id, by which readOpened finds the row again; the document-gone
  // reply then takes it off.
  void open(shown, dataList.value[0]!)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  phone.answer.mockResolvedValue({ code: 'document-gone', message: '该销售单不存在或已删除' })
  readOpened()
  await vi.advanceTimersByTimeAsync(0)
  expect(dataList.value.map(({ _id }) => _id)).toEqual(['b'])
})

test('goods move through the warehouse that was chosen while their document was read again', async () => {
  const row = orders('a', { state: 1 })
  const { dataList, sheet, tap, toOrderDetail, readOpened } = list(row)
  phone.answer.mockImplementation(async (_, { action }) =>
    action.endsWith('getOrders') ? { data: orders('a', { state: 1 }) } : {},
  )
  void toOrderDetail(row)
  void tap('出库', row)
  // The phone was put away for a moment.
  readOpened()
  await vi.advanceTimersByTimeAsync(0)
  // The reading put a new object in the list, while the open sheet still holds the old row. Unless
  // that row's dataLoading is cleared too, the step would return without a request.
  expect(dataList.value[0]).not.toBe(row)
  void sheet.mock.lastCall![0].actionList![0]!.run!()
  expect(phone.answer.mock.lastCall![1].action).toContain('applyStockOrders')
})

test('a card takes no second tap until its document has been read again, and all taps after a refusal', async () => {
  const { dataList, tap } = list(orders('a'))
  vi.spyOn(console, 'error').mockImplementation(() => {})
  phone.answer.mockResolvedValue({ code: 'refused', message: '状态已变更' })
  const [row] = dataList.value
  // The first tap sets dataLoading before it waits, so the second returns at once.
  await Promise.all([tap('审核', row!), tap('审核', row!)])
  // Once for the step, and once to see what the document allows by now.
  expect(phone.answer).toHaveBeenCalledTimes(2)
  // The reading is refused as well, but not as document-gone: the card stays and is released.
  expect(row!.dataLoading).toBe(false)
  await tap('审核', row!)
  expect(phone.answer).toHaveBeenCalledTimes(4)
})
