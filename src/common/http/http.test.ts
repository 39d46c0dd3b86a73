/*
 * Plays the backend through the queued answers of phone.answer and checks what get and post send,
 * what they settle with and what the user is shown. The recorded calls hold the envelope second
 * and the options with the id third. Timers are faked, so end passes the waits between tries and
 * the delay before a toast at once. Lent ids live in the module, and beforeEach does not empty
 * them.
 */
import { phone } from '../../../tests/phone'
import { messages } from '@/host'
import { beforeEach, expect, test, vi } from 'vitest'
import { get, post, toldByRequestLayer } from './index'

/**
 * Both "request:fail" and "网络" make this worth another try; the toast leaves out the first word.
 */
const lost = { message: 'request:fail 网络连接失败' }
const spies = () => ({ toast: vi.spyOn(messages, 'toast'), ask: vi.spyOn(messages, 'ask') })
let { toast, ask } = spies()

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  phone.answer.mockReset()
  phone.stored.clear()
  ;({ toast, ask } = spies())
  ask.mockResolvedValue({ confirmed: false })
})

/** Waits until the call has ended, however often it was repeated. */
async function end(call: Promise<unknown>): Promise<unknown> {
  // Both outcomes become a value before the timers run, so a call that fails meanwhile already has
  // its handler.
  const result = call.then(
    () => 'done',
    (failure: unknown) => failure,
  )
  await vi.runAllTimersAsync()
  return result
}
const ids = () => phone.answer.mock.calls.map(([, , options]) => options!.requestId)

test('a reply without code and data is a success with an empty object; an errCode is a failure', async () => {
  phone.answer.mockResolvedValueOnce({ data: null }).mockResolvedValueOnce({ errCode: 'refused', errmsg: '不行' })
  await expect(get('a/b')).resolves.toMatchObject({ code: 0, message: '', data: {} })
  expect(await end(get('a/b'))).toMatchObject({ code: 'refused' })
  expect(toast).toHaveBeenCalledExactlyOnceWith('不行', expect.objectContaining({ duration: 3000 }))
})

test('a lost reply is repeated with one id and one company, and shows nothing when it comes at last', async () => {
  phone.stored.set('uni-id-company-id', '"A"')
  phone.answer.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost).mockResolvedValueOnce({ code: 0 })
  const saving = end(post('orders/save', { total: 1 }))
  // The first try has read company A by now; the repeats must still send it.
  phone.stored.set('uni-id-company-id', '"B"')
  expect(await saving).toBe('done')
  expect(new Set(ids()).size).toBe(1)
  expect(phone.answer.mock.calls.map(([, { companyId }]) => companyId)).toEqual(['A', 'A', 'A'])
  expect(toast).not.toHaveBeenCalled()
})

test('a repeat by hand takes the id of the call that nobody answered, until another write was answered', async () => {
  phone.answer.mockRejectedValue(lost)
  expect(await end(post('orders/save', { total: 1 }))).toBe(lost)
  expect(toast).toHaveBeenCalledExactlyOnceWith('网络连接失败', expect.anything())
  // One first try and three repeats, after 1000, 2000 and 4000 ms.
  expect(ids()).toHaveLength(4)

  phone.answer.mockReset().mockResolvedValue({ code: 0 })
  await end(post('orders/save', { total: 1 }))
  await end(post('orders/save', { total: 1 }))
  // The reset emptied the recorded calls, so these are the two new ones. The first was answered as
  // a write, which clears the lent ids, so the same content then gets a new id.
  const [repeat, again] = ids()
  expect(repeat).not.toBe(again)

  phone.answer.mockReset().mockRejectedValue(lost)
  await end(post('orders/save', { total: 2 }, { retry: 0 }))
  phone.answer.mockResolvedValue({ code: 0 })
  await end(post('other/save'))
  await end(post('orders/save', { total: 2 }))
  // The lost save lent its id, but other/save was answered in between and cleared it.
  expect(ids()[0]).not.toBe(ids()[2])
})

test('after a lost reply a changed form names the earlier try, until it is answered', async () => {
  const save = (name: string) => end(post('store/save', { name }, { retry: 0, saves: 'new' }))
  const options = () => phone.answer.mock.calls.map(([, , sent]) => sent!)
  phone.answer.mockRejectedValue(lost)
  await save('甲')
  await save('乙')
  phone.answer.mockResolvedValue({ code: 'saved-earlier', message: '已保存成功' })
  await save('丙')
  await save('丙')
  const [first, second, third, again] = options()
  // Each changed name is new content with a new id, while the list is kept per form. The
  // saved-earlier failure clears that list, so the last save names nothing.
  expect([second!.earlier, third!.earlier, again!.earlier]).toEqual([
    [first!.requestId],
    [first!.requestId, second!.requestId],
    [],
  ])
})

test('a known code runs its handler once, however many calls fail, and is never repeated', async () => {
  // The word "timeout" alone would bring a repeat; the registered code rules that out.
  phone.answer.mockResolvedValue({ code: 'uni-id-token-expired', message: 'timeout' })
  let answer = (_: { confirmed: boolean }) => {}
  // While this promise is open the question counts as asked, so the other failures add none.
  ask.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  await Promise.all([end(get('a')), end(get('b')), end(get('c'))])
  expect(phone.answer).toHaveBeenCalledTimes(3)
  expect(ask).toHaveBeenCalledTimes(1)
  answer({ confirmed: false })
  await end(get('a'))
  expect(ask).toHaveBeenCalledTimes(2)
  expect(toast).not.toHaveBeenCalled()
})

test('only what the user has been told of passes for a missing reply: a fault of the app goes on', async () => {
  phone.answer.mockResolvedValueOnce({ code: 'refused', message: '不行' }).mockResolvedValue({ code: 0, data: [] })
  await expect(toldByRequestLayer(get('a'))).resolves.toBeUndefined()
  await vi.runAllTimersAsync()
  expect(toast).toHaveBeenCalledExactlyOnceWith('不行', expect.anything())
  // The data is an empty list, so rows is undefined and reading [0] throws a TypeError that was
  // never marked as told.
  await expect(toldByRequestLayer(get('a').then(({ data }) => data.rows[0]))).rejects.toThrow(TypeError)
})

test('secrets stay out of the log', async () => {
  phone.answer.mockResolvedValue({ code: 'refused', message: '不行' })
  // Names that end in token or key are covered, nested ones too; keyword only begins with key and
  // stays readable.
  await end(post('scene/update', { user_token: 'abc', nested: { deviceKey: 'def' }, keyword: 'tea' }))
  const logged = JSON.stringify(vi.mocked(console.error).mock.calls)
  expect(logged).not.toMatch(/abc|def/)
  expect(logged).toContain('tea')
})
