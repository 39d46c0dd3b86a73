/*
 * These tests drive the list loader through its whole life: paging, refreshing, overlapping
 * requests, reading again and failing. Each test builds its own list through `list()` and feeds it
 * replies from a mocked `fetch`, then looks at the parameters that were sent and at the rows that
 * are shown. Where requests overlap, the order of the calls and awaits is the point of the test.
 */
import { createApp } from 'vue'
import { expect, test, vi } from 'vitest'
import { pageKey } from '@/host/pages/hooks'
import { pageMixin } from './pageMixin'

/**
 * Ids and times count up together: `rows(15)` ends with time 14 and "r14", which is the place the
 * next page starts after.
 */
const rows = (count: number, first = 0) =>
  Array.from({ length: count }, (_, index) => ({ _id: `r${first + index}`, create_time: first + index }))

/**
 * The mixin injects its page, which works without a mounted component only inside
 * `runWithContext`. `look` is handed out so that a test can set and read the pulling mark.
 */
function list() {
  const look = { pulling: false }
  const app = createApp({}).provide(pageKey, { look } as any)
  return { look, ...app.runWithContext(() => pageMixin()) }
}

test('goes on after the last row until a short page has come; a refresh starts again', async () => {
  const { pageRequest, dataList, loadMoreType, reqPage } = list()
  // Both reply shapes are covered: rows and total nested in `data`, and rows as `data` itself with
  // `totalCount` beside them.
  const fetch = vi
    .fn()
    .mockResolvedValueOnce({ data: { data: rows(15), total: 16 } })
    .mockResolvedValueOnce({ data: rows(1, 15), totalCount: 16 })
    .mockResolvedValueOnce({ data: [], totalCount: 0 })
  await pageRequest(fetch, { cid: 'x' }, 'refresh')
  expect(loadMoreType.value).toBe('more')
  await pageRequest(fetch, { cid: 'x' })
  expect(fetch.mock.calls[1]![0]).toMatchObject({ cid: 'x', pageNo: 2, lastTime: 14, lastId: 'r14', totalCount: 16 })
  expect([dataList.value.length, loadMoreType.value]).toEqual([16, 'nomore'])
  await pageRequest(fetch)
  // The single row of the second page was fewer than 15, so the list stands at "nomore" and a
  // further append returns before it fetches.
  expect(fetch).toHaveBeenCalledTimes(2)
  await pageRequest(fetch, {}, 'refresh')
  expect([dataList.value.length, reqPage.totalCount]).toEqual([0, 0])
})

test('a full page of the size that was asked for means more', async () => {
  const { pageRequest, loadMoreType } = list()
  // 16 rows exceed the default page of 15 but not the 20 asked for, and the size that was sent
  // decides.
  await pageRequest(vi.fn().mockResolvedValue({ data: rows(16) }), { pageSize: 20 }, 'refresh')
  expect(loadMoreType.value).toBe('nomore')
})

test('a refresh with another filter takes the place of the running one; the same is dropped; the mark always ends', async () => {
  const { pageRequest, dataList, look } = list()
  let answer = (_: unknown) => {}
  const fetch = vi
    .fn()
    .mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
    .mockResolvedValue({ data: rows(2, 100) })
  const first = pageRequest(fetch, { tab: 1 }, 'refresh')
  look.pulling = true
  void pageRequest(fetch, { tab: 1 }, 'refresh')
  // This holds without an await, because a dropped request ends the pull before its first
  // asynchronous step.
  expect(look.pulling).toBe(false)
  // It does not wait for the answer that nobody wants any more.
  await pageRequest(fetch, { tab: 2 }, 'refresh')
  // The first request is no longer the running one, so its three late rows are thrown away.
  answer({ data: rows(3) })
  await first
  expect(fetch.mock.calls.map(([{ tab }]) => tab)).toEqual([1, 2])
  expect(dataList.value.map(({ _id }) => _id)).toEqual(['r100', 'r101'])
})

test('the next rows belong to those shown, whatever has been typed since', async () => {
  const { pageRequest, dataList } = list()
  const fetch = vi.fn().mockResolvedValue({ data: rows(15) })
  await pageRequest(fetch, { keyword: '' }, 'refresh')
  // An append takes over the parameters of the last refresh, so the new keyword is not sent.
  const more = pageRequest(fetch, { keyword: '大米' })
  expect(fetch.mock.calls[1]![0]).toMatchObject({ keyword: '', pageNo: 2 })
  const found = pageRequest(fetch, { keyword: '大米' }, 'refresh')
  expect(dataList.value).toEqual([])
  await Promise.all([more, found])
  expect(fetch.mock.calls[2]![0]).toMatchObject({ keyword: '大米', pageNo: 1 })
})

test('"今日" is the day on which the list is read from its start, and further rows keep it', async () => {
  // Only `Date` is faked; promises and timers go on as usual. Month 11 is December, one minute
  // before the new year.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23, 59) })
  const { pageRequest } = list()
  const fetch = vi.fn().mockResolvedValue({ data: rows(15) })
  await pageRequest(fetch, { period: 'today', startDay: 1 }, 'refresh')
  vi.setSystemTime(new Date(2027, 0, 1, 0, 1))
  // Now it is 1 January, yet the append still sends 31 December, kept from the refresh. The
  // `startDay` of 1 is overwritten each time by the named period.
  await pageRequest(fetch, { period: 'today', startDay: 1 })
  await pageRequest(fetch, { period: 'today', startDay: 1 }, 'refresh')
  vi.useRealTimers()
  const days = [new Date(2026, 11, 31), new Date(2026, 11, 31), new Date(2027, 0, 1)].map(Number)
  expect(fetch.mock.calls.map(([{ startDay }]) => startDay)).toEqual(days)
})

test('rows are read again where they stand, also when more were on their way', async () => {
  const { pageRequest, reread, dataList, loadMoreType } = list()
  const all = rows(20)
  let late: (() => void) | undefined
  const fetch = vi.fn(async ({ lastTime, pageSize }) => {
    // The append after row 14 hangs here until `late` is called, which lets the test change the
    // data in between.
    if (lastTime === 14) await new Promise<void>((go) => (late = go))
    const from = all.findIndex(({ create_time }) => create_time > lastTime)
    return { code: 0, message: '', data: all.slice(from, from + pageSize), totalCount: all.length }
  })
  await pageRequest(fetch, {}, 'refresh')
  const more = pageRequest(fetch)
  all.splice(3, 1)
  // While the append runs, this only marks the list as stale; the append starts the real reading
  // when it ends. That one asks for 20 rows, as many as are shown, and gets the 19 that are left,
  // hence "nomore".
  void reread()
  late!()
  await more
  // `more` does not wait for the reading it sets off, so the rows have to be polled.
  await vi.waitFor(() => expect(dataList.value).toEqual(all))
  expect(loadMoreType.value).toBe('nomore')
})

test('after a failure the rows stay and the next try goes on', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { pageRequest, dataList, loadMoreType, dataLoading, dataFailed } = list()
  const fetch = vi
    .fn()
    .mockResolvedValueOnce({ data: rows(15) })
    .mockRejectedValueOnce({ message: 'x' })
  await pageRequest(fetch, {}, 'refresh')
  await pageRequest(fetch)
  // "more" instead of "loading" is what lets the next append through.
  expect([dataList.value.length, loadMoreType.value, dataLoading.value]).toEqual([15, 'more', false])
  expect(dataFailed.value).toBe(true)
})
