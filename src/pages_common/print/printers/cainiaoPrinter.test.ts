/*
 * Drives the printer class against a played print component. The installed host hands out a socket
 * and keeps its handlers in `line`, so a test can answer, stay silent or hang up. Timers are faked
 * and start at zero: connecting, overdue answers and new attempts happen only while `passing`
 * runs.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { install, type Net, type SocketOptions } from '@/host'
import { CainiaoPrinter } from './cainiaoPrinter'

/** The print component of a computer. It lists its printers by itself, and prints when the test says so. */
const component = {
  isOn: true,
  /** When somebody has tried to reach it, in seconds. */
  calls: [] as number[],
  line: undefined as SocketOptions | undefined,
  tasks: [] as any[],
  say: (message: object) => component.line!.onMessage!(JSON.stringify(message)),
  answer: (status: string, msg?: string) =>
    component.say({ cmd: 'print', taskID: component.tasks.at(-1).taskID, status, msg }),
}
install({
  net: {
    socket(_, line) {
      component.calls.push(Date.now() / 1000)
      if (component.isOn) component.line = line
      // The outcome comes from a timer, so a connection stands only after some time has passed.
      setTimeout(() => (component.isOn ? line.onOpen!() : line.onClose!()))
      return {
        close: () => line.onClose!(),
        send(data) {
          // This is no JSON, and parsing it would throw.
          if (data === 'ping') return
          const { cmd, requestID, task } = JSON.parse(String(data))
          // A print waits here until a test calls `answer`; other requests are answered within
          // `send` itself.
          if (cmd === 'print') return void component.tasks.push(task)
          component.say({ cmd, requestID, printers: [{ name: 'A' }, { name: 'B' }], defaultPrinter: 'B' })
        },
      }
    },
  } as Partial<Net> as Net,
})
beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  Object.assign(component, { isOn: true, calls: [], tasks: [] })
})
const printer = () => new CainiaoPrinter({ name: '面单', serverUrl: 'ws://localhost:13528' })
const passing = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('it prints one task after the other, and each caller hears of his own', async () => {
  const prints = printer()
  const devices = prints.getDevices()
  await passing(1)
  expect((await devices).map(({ deviceId, isDefault }) => [deviceId, isDefault])).toEqual([
    ['A', false],
    ['B', true],
  ])

  const news = vi.fn()
  const waybills = ['SF1', 'SF2'].map((waybillCode) => ({ waybillCode, printData: { templateURL: 'http://t' } }))
  const first = prints.doPrintWaybill(waybills, { printer: 'A' }, news)
  // Catching at once keeps a failure that comes during `passing` from counting as unhandled.
  const second = prints.doPrintPdf({ url: 'http://sheet.pdf' }).catch(String)
  const third = prints.doPrintPdf({ url: 'http://sheet.pdf' }).catch(String)
  const last = prints.doPrintPdf({ url: 'http://sheet.pdf' }).catch(String)
  await passing(1)
  // The match also fixes the length: one task is sent, three wait.
  expect(component.tasks).toMatchObject([
    { printer: 'A', printType: 'templatePrint', totalDocumentCount: 2, documents: [{ documentID: 'SF1' }, {}] },
  ])
  const { taskID } = component.tasks[0]
  component.answer('success')
  await first
  // 'printed' ends the news of a task, so 'late' must not reach the caller.
  for (const taskStatus of ['printed', 'late']) component.say({ cmd: 'notifyPrintResult', taskID, taskStatus })
  expect(news.mock.calls).toMatchObject([[{ status: 'printed' }]])

  await passing(1)
  component.answer('failed', '缺纸')
  expect(await second).toContain('缺纸')
  // The third task gets no answer, and this goes just past the 10 seconds it may take.
  await passing(10_001)
  expect(await third).toContain('没有应答')
  prints.destroy()
  expect(await last).toContain('打印任务被清空')
})

test('a component that is off is told, and one that went is looked for ever more patiently', async () => {
  component.isOn = false
  const prints = printer()
  const trying = prints.doWhenConnected().catch(String)
  await passing(3500)
  expect(await trying).toContain('连接打印设备失败, 请检查设备是否正常')
  component.isOn = true
  const again = prints.doWhenConnected()
  await passing(1)
  await again

  component.isOn = false
  component.calls = []
  // Calls are counted from the moment the line breaks.
  vi.setSystemTime(0)
  component.line!.onClose!()
  await passing(100_000)
  // The gaps grow by 3 seconds: 3, 6, 9, 12, 15. A sixth call would be due at 63, but none comes
  // within the 100.
  expect(component.calls.map(Math.round)).toEqual([3, 9, 18, 30, 45])
})
