/*
 * Drives the speech providers through a simulated host: a microphone, a player, a file store and a
 * socket, installed once when the module loads. Tests play both ends, feeding sound through
 * `microphone.say` and service events through `tell`, then read what arrived in `lines` and
 * `played`. Time is simulated, so sockets open and timeouts pass only while a test advances the
 * clock. `beforeEach` empties the recorded state, but providers made by `createAsr` live on from
 * test to test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { install, type Net, type RecordingOptions, type SocketOptions } from '@/host'
import { phone } from '../../../../tests/phone'
import { createAsr } from '.'
import { AliyunAsr } from './provider/AliyunAsr'

/** A microphone that says what it is told to. */
const microphone = {
  isOn: false,
  refusal: '',
  heard: {} as RecordingOptions,
  // All bytes of one call arrive as a single frame, at the recording that was started last.
  say: (...bytes: number[]) => microphone.heard.onFrame(Uint8Array.from(bytes).buffer),
  lose() {
    microphone.isOn = false
    microphone.heard.onLost!()
  },
}
const played: string[] = []
let playing: AbortSignal | undefined
/**
 * The path spells out the bytes that were written, so a test can read from `played` which sound
 * was heard.
 */
const write = vi.fn(async (content: ArrayBuffer, name: string) => `${new Uint8Array(content).join('')} ${name}`)

/** What the speech service got and is asked through. */
interface Line {
  address: string
  service: SocketOptions
  /** Events by name, sound as its bytes. */
  got: string[]
  /**
   * A set, because the start and the finish of one recognition have to carry the same id: its size
   * must stay 1.
   */
  tasks: Set<string>
  isOpen: boolean
}
let lines: Line[] = []

install({
  files: { write, open: async () => {} },
  sound: {
    load: async () => {},
    async record(options) {
      // A plain object and not an Error: AliyunAsr passes the message of such a failure on, but
      // replaces that of an Error with a general one.
      if (microphone.refusal) throw { message: microphone.refusal }
      microphone.heard = options
      microphone.isOn = true
      return {
        async stop() {
          microphone.isOn = false
          return { duration: 3000 }
        },
      }
    },
    async play(path, until) {
      played.push(path)
      playing = until
    },
  },
  net: {
    socket(address, service) {
      const line: Line = { address, service, got: [], tasks: new Set(), isOpen: true }
      lines.push(line)
      // Opens by a timer, so the caller holds the socket before it hears that it is open.
      setTimeout(() => service.onOpen?.())
      return {
        send(data) {
          if (!line.isOpen) return
          // Frames that were sent together show as one entry: 3 and 4 in one piece become '34'.
          if (typeof data !== 'string') return void line.got.push(new Uint8Array(data).join(''))
          const { header } = JSON.parse(data)
          line.got.push(header.action)
          line.tasks.add(header.task_id)
        },
        close() {
          if (line.isOpen) service.onClose?.()
          line.isOpen = false
        },
      }
    },
  } as Net,
})

const tell = (line: Line, event: string, payload = {}) =>
  line.service.onMessage!(JSON.stringify({ header: { event }, payload }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  microphone.refusal = ''
  lines = []
  played.length = 0
  // Counts afresh in each test, so the first token asked for is t1 and the next t2.
  let token = 0
  phone.answer
    .mockReset()
    .mockImplementation(async () => ({ code: 0, data: { token: `t${++token}`, url: 'ws://speech/' } }))
})

/**
 * Sentences and errors go into one list, so a test sees their order and also anything told twice.
 */
function listening() {
  const told: string[] = []
  const asr = new AliyunAsr({
    type: 'AliyunAsr',
    onResult: ({ content }) => told.push(content),
    onError: ({ message }) => told.push(message),
  })
  return { asr, told }
}
/** Until the microphone is on. */
async function start(asr: AliyunAsr): Promise<Line> {
  // Not awaited, since start() cannot end before the clock moves and the socket opens. If this
  // start opened no socket, the line returned is that of an earlier one.
  void asr.start()
  await vi.advanceTimersByTimeAsync(1100)
  return lines.at(-1)!
}

test('all that is said reaches the service in order, also what is said before it listens and at the very end', async () => {
  const { asr, told } = listening()
  const line = await start(asr)
  expect(line.address).toMatch(/^ws:\/\/speech\/\?token=t1&clientId=[0-9a-f-]{36}$/)
  microphone.say(1)
  await vi.advanceTimersByTimeAsync(300)
  // The service has not reported task-started yet, so byte 1 is held back and only the request is
  // out.
  expect(line.got).toEqual(['run-task'])
  tell(line, 'task-started')
  microphone.say(2)
  await vi.advanceTimersByTimeAsync(100)
  microphone.say(3)
  microphone.say(4)
  // Bytes 3 and 4 are still unsent when stop() comes; they have to go out as '34' ahead of
  // finish-task. Byte 1, held since before the start, went out together with 2 as '12'.
  tell(line, 'result-generated', { output: { sentence: { text: '可乐五箱' } } })
  line.service.onMessage!('no json')
  await asr.stop()
  expect(line.got).toEqual(['run-task', '12', '34', 'finish-task'])
  expect(line.tasks.size).toBe(1)
  tell(line, 'result-generated', { output: { sentence: { text: '雪碧三瓶' } } })
  tell(line, 'task-finished')
  // The line outlives the end of the recording for late sentences: still open after 1900 ms,
  // closed by 2100 ms.
  await vi.advanceTimersByTimeAsync(1900)
  expect(line.isOpen).toBe(true)
  await vi.advanceTimersByTimeAsync(200)
  expect([line.isOpen, microphone.isOn]).toEqual([false, false])
  expect(told).toEqual(['可乐五箱', '雪碧三瓶'])
})

test('a word that ends before a slow service listens is said afterwards, and its answer is waited for', async () => {
  const { asr, told } = listening()
  const line = await start(asr)
  microphone.say(1)
  await asr.stop()
  await vi.advanceTimersByTimeAsync(3000)
  expect(line.got).toEqual(['run-task'])
  tell(line, 'task-started')
  expect(line.got).toEqual(['run-task', '1', 'finish-task'])
  // The wait for the answer counts from finish-task and not from stop(), which was already 3000 ms
  // ago.
  await vi.advanceTimersByTimeAsync(1900)
  expect([line.isOpen, told]).toEqual([true, []])
  await vi.advanceTimersByTimeAsync(200)
  expect(line.isOpen).toBe(false)
})

test('a new recognition ends the one before, and is left alone by its last timer', async () => {
  const { asr, told } = listening()
  const first = await start(asr)
  tell(first, 'task-started')
  const second = await start(asr)
  tell(second, 'task-started')
  expect(first.got).toEqual(['run-task', 'finish-task'])
  expect(second.address).toContain('token=t2')
  tell(first, 'task-finished')
  // Long enough for the closing timer of the first task to run out; it must not touch the second
  // line.
  await vi.advanceTimersByTimeAsync(5000)
  microphone.say(7)
  await vi.advanceTimersByTimeAsync(100)
  expect([first.isOpen, second.isOpen, second.got]).toEqual([false, true, ['run-task', '7']])
  expect(told).toEqual([])
  await asr.stop()
})

test.each<[string, string, (line: Line) => unknown]>([
  ['a lost line', '语音服务连接中断，请重试', ({ service }) => service.onClose!()],
  ['a failed task', '语音识别失败，请重试', (line) => tell(line, 'task-failed')],
  ['a minute', '最长可录60秒，录音已结束', () => vi.advanceTimersByTimeAsync(60_000)],
  ['a phone call', '录音被中断，请重试', () => microphone.lose()],
])('%s ends the recording with a word', async (_, message, happen) => {
  const { asr, told } = listening()
  const line = await start(asr)
  expect(microphone.isOn).toBe(true)
  tell(line, 'task-started')
  await happen(line)
  await vi.advanceTimersByTimeAsync(3000)
  // The exact list also proves that the message comes only once, though the recorder and the task
  // both end.
  expect(told).toEqual([message])
  expect(microphone.isOn).toBe(false)
})

test('who cannot start is told why, and no line stays open', async () => {
  const { asr, told } = listening()
  microphone.refusal = '无法使用麦克风'
  const line = await start(asr)
  expect(line.isOpen).toBe(false)
  // Fails before a socket is opened, which is why `lines` still holds just the first one.
  phone.answer.mockResolvedValue({ code: 'refused', message: '语音服务未设置' })
  await start(asr)
  expect(lines).toHaveLength(1)
  phone.answer.mockRejectedValue({ message: 'request:fail 网络连接失败' })
  await start(asr)
  // Without a url in the answer the configured one is used.
  phone.answer.mockReset().mockResolvedValue({ code: 0, data: { token: 't' } })
  void asr.start()
  await vi.advanceTimersByTimeAsync(500)
  // After 500 ms the microphone has not been asked for yet. Otherwise its refusal, which is still
  // set, would be told in place of the lost connection.
  lines[1]!.service.onClose!()
  await vi.advanceTimersByTimeAsync(2000)
  expect(told).toEqual(['无法使用麦克风', '语音服务未设置', '网络连接失败', '语音服务连接中断，请重试'])
  expect(microphone.isOn).toBe(false)
})

test('a service that never says it listens is given up with a word, and the microphone is off', async () => {
  const { asr, told } = listening()
  const line = await start(asr)
  microphone.say(1)
  await vi.advanceTimersByTimeAsync(7000)
  expect([told, microphone.isOn, line.isOpen]).toEqual([['语音服务没有响应，请稍后重试'], false, false])
  // A word that was already ended gets no answer either, and that has to be told as well.
  await start(asr)
  await asr.stop()
  await vi.advanceTimersByTimeAsync(7000)
  expect(told).toHaveLength(2)
})

test('a token of the options is taken, until the provider is destroyed', async () => {
  const asr = new AliyunAsr({ type: 'AliyunAsr', token: 'own' })
  expect((await start(asr)).address).toMatch(/^wss:.*\?token=own&/)
  expect(phone.answer).not.toHaveBeenCalled()
  // Unlike stop(), this closes the line at once, and it forgets the own token, so the next start
  // asks the backend.
  asr.destroy()
  expect(lines[0]!.isOpen).toBe(false)
  expect((await start(asr)).address).toContain('token=t1')
  await asr.stop()
})

test('a short utterance is recorded and played back once; without room for it that is logged and nothing played', async () => {
  const asr = createAsr({ type: 'AliyunShortAsr' })
  expect(createAsr({ type: 'AliyunShortAsr', chunkSize: 1 })).toBe(asr)
  const stopped = vi.fn()
  asr.onStop = stopped
  const record = async () => {
    await asr.start()
    // Does nothing, as the recording already runs.
    await asr.start()
    microphone.say(1, 2)
    microphone.say(3)
    await asr.stop()
  }
  await record()
  expect(played).toEqual([expect.stringMatching(/^123 temp_audio_\d+\.wav$/)])
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Fails for one write only. The recording then ends with an empty path, and nothing is played
  // for that.
  write.mockRejectedValueOnce(new Error('full'))
  await record()
  expect(stopped).toHaveBeenLastCalledWith({ duration: 3000, tempFilePath: '', message: '' })
  expect(error).toHaveBeenCalledOnce()
  expect(played).toHaveLength(1)
})

test('a new recording ends the playing of the one before, and one that is dropped is never played', async () => {
  // The same provider as in the test before, so each test has to leave it stopped.
  const asr = createAsr({ type: 'AliyunShortAsr' })
  await asr.start()
  microphone.say(1)
  await asr.stop()
  expect([played.length, playing!.aborted]).toEqual([1, false])
  // Not awaited: the playing must be aborted at once, before the recorder has started.
  const again = asr.start()
  expect(playing!.aborted).toBe(true)
  await again
  microphone.say(2)
  // The recording is still being ended when discard() drops the player, so the finished file finds
  // nobody to play it.
  void asr.stop()
  await asr.discard()
  expect([played.length, microphone.isOn]).toEqual([1, false])
})

test('who stops before the microphone is on leaves it off', async () => {
  const asr = createAsr({ type: 'AliyunShortAsr' })
  const starting = asr.start()
  await asr.stop()
  await starting
  expect([microphone.isOn, played]).toEqual([false, []])
})

test('services that are not known are refused by name', () => {
  expect(() => createAsr({ type: 'WebAsr' })).toThrow('不支持的ASR类型: WebAsr')
})
