/*
 * Jobs, device lists and the adding of printers run here against played makers. They supply the
 * accounts used as printClouds, note in printed what reached them and in known which printers they
 * hold. One backend and one set of makers serve all tests, so printed is emptied before each, and
 * every job gets a task id of its own to keep tests from meeting each other's jobs.
 */
import sharp from 'sharp'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Context } from '../../action.ts'
import { unknownOperator } from '../../operator/index.ts'
import { testBackend } from '../../testing.ts'
import { addToCloud, devicesOf, removeFromCloud } from './index.ts'
import { printJob, sendJob } from './jobs.ts'
import { playMakers } from './makerTesting.ts'

let makers: Awaited<ReturnType<typeof playMakers>>
let backend: ReturnType<typeof testBackend>
beforeAll(async () => {
  makers = await playMakers()
  backend = testBackend()
})
afterAll(() => {
  makers.stop()
  backend[Symbol.dispose]()
})
beforeEach(() => {
  makers.printed.length = 0
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

const sheet = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: 'white' } })
    .jpeg()
    .toBuffer()
/**
 * Each call makes a new context, but the database behind it is the same, so a second call acts
 * like a later request to the same server. The cast is needed because just a part of Context is
 * filled in.
 */
const context = () =>
  ({
    db: backend.db,
    company: 'shop',
    now: Date.now(),
    origin: 'http://shop',
    operator: { ...unknownOperator, printClouds: makers.clouds },
    // A path that is not in this table gives undefined, like a picture that is gone.
    readOwn: async (path: string) =>
      ({ '/file/a4.jpg': await sheet(420, 594), '/api/third.jpg': await sheet(482, 186) })[path],
  }) as unknown as Context

/**
 * The device id picks how the maker behaves: 'odd' is refused as unknown, and 'slow' leaves it
 * open whether the job was printed.
 */
const printer = (type: string, deviceId = '960123') => ({
  type: `${type}-cloud-print`,
  name: '前台',
  deviceId,
  deviceKey: 'right',
})
let jobs = 0
/**
 * The task id is what marks a job as the same one, so repeating a job means passing the same
 * object again, not calling this twice. Port 1 matters for the box, where it is the LQ-630.
 */
const job = (documentType: string, ...contents: string[]) =>
  printJob.parse({
    taskId: `job-${++jobs}`,
    documents: contents.map((content) => ({ documentType, content })),
    options: { devicePort: '1' },
  })
const base64 = (text: string) => Buffer.from(text).toString('base64')
const html = '<p>合计 <b>3.50</b></p>'

test.each([
  ['fe', 'fe-tk', '<CB>合计</CB>', { apiname: 'Open_printMsg', sn: '960123', content: '<CB>合计</CB>', times: '1' }],
  ['xh', 'xh-tk', base64('<CB>合计'), { path: 'print', sn: '960123', content: '<CB>合计', copies: 1, voice: 2 }],
  ['ym', 'ym-html', html, { path: 'sys/PrintHtmlCode', bill_content: html, cus_orderid: expect.any(String) }],
  ['lk', 'tspl', base64('PRINT 1\r\n'), { devicePort: '1', printerModel: 'LQ-630', jobFile: expect.any(File) }],
])('%s prints a job once, whoever asks again', async (type, language, content, form) => {
  const sent = job(language, content)
  // Both calls start before either has ended, so the second has to join the first instead of
  // printing too. The call after them covers a job that is already done.
  expect(await Promise.all([1, 2].map(() => sendJob(context(), printer(type), sent)))).toEqual(['', ''])
  expect(await sendJob(context(), printer(type), sent)).toBe('')
  expect(makers.printed).toEqual([expect.objectContaining({ to: '960123', ...form })])

  const refused = job(language, content)
  // A clear refusal means that nothing was printed, so the same task may go out later, here to a
  // printer that works.
  await expect(sendJob(context(), printer(type, 'odd'), refused)).rejects.toThrow('打印机编号不存在')
  expect(makers.printed).toHaveLength(1)
  expect(await sendJob(context(), printer(type), refused)).toBe('')
})

test('a job that may have been printed is not sent again, and the user hears of it each time', async () => {
  const sent = job('fe-tk', '合计')
  const doubt = await sendJob(context(), printer('fe', 'slow'), sent)
  expect(doubt).toContain('请先查看打印机')
  // The second call gets the very same warning, while the count of printed jobs stays at one.
  expect(await sendJob(context(), printer('fe', 'slow'), sent)).toBe(doubt)
  expect(makers.printed).toHaveLength(1)
})

test('a server that ends while a maker has a job does not print it again after its start', async () => {
  const sent = job('fe-tk', '合计')
  const first = sendJob(context(), printer('fe'), sent)
  // After the reset the import loads jobs.ts afresh, without what the first copy holds in memory,
  // while the first job is still under way. Its knowledge of that job has to come from outside the
  // module, and the database is the same.
  vi.resetModules()
  const restarted = await import('./jobs.ts')
  expect(await restarted.sendJob(context(), printer('fe'), sent)).toContain('可能已经打印')
  expect(await first).toBe('')
  expect(makers.printed).toHaveLength(1)
})

test('a box gets commands in the encoding of printers, and pages of pictures with their paper', async () => {
  // The byte ff occurs nowhere in UTF-8, so these can't be text and must arrive unchanged. The
  // other document is UTF-8 text and arrives as GBK: 合计 becomes bacf bcc6.
  const bytes = Buffer.from([0x42, 0xff, 0x00, 0xba, 0xcf])
  await sendJob(context(), printer('lk'), job('cpcl', base64('合计'), bytes.toString('base64')))
  const files = await Promise.all(makers.printed.map(({ jobFile }) => (jobFile as File).bytes()))
  expect(files.map((file) => Buffer.from(file).toString('hex'))).toEqual(['bacfbcc6', bytes.toString('hex')])

  makers.printed.length = 0
  await sendJob(context(), printer('lk'), job('', '\u0001/file/a4.jpg', 'http://shop/api/third.jpg'))
  const [whole, third] = makers.printed
  expect(whole).toMatchObject({ dmPaperSize: '9', jobFile: { name: 'job.jpg' } })
  // No named paper fits this sheet, so its measures are sent, five for each pixel: 482 gives 2410
  // and 186 gives 930.
  expect(third).toMatchObject({ dmPaperSize: '0', dmPaperWidth: '2410', dmPaperLength: '930' })

  makers.printed.length = 0
  // The first picture is fine and the second lies at a foreign origin. Nothing may be printed, so
  // the pictures have to be read before the first page is sent.
  const elsewhere = job('', '\u0001/file/a4.jpg', 'http://elsewhere/file/a4.jpg')
  await expect(sendJob(context(), printer('lk'), elsewhere)).rejects.toThrow('单据图片已失效')
  expect(makers.printed).toEqual([])
})

test('the pictures of a long job are read one after the other', async () => {
  const { readOwn, ...surroundings } = context()
  // The first counts the reads under way, the second keeps their highest number; nine reads
  // started together would make it 9.
  let [reading, most] = [0, 0]
  const counted = async (path: string) => {
    most = Math.max(most, ++reading)
    const content = await readOwn(path)
    reading--
    return content
  }
  await sendJob({ ...surroundings, readOwn: counted }, printer('lk'), job('', ...Array(9).fill('\u0001/file/a4.jpg')))
  expect([most, makers.printed.length]).toEqual([1, 9])
})

test('what stands behind a printer', async () => {
  const devices = (type: string) => devicesOf(makers.clouds, printer(type))
  const itself = { name: '前台', deviceId: '960123', isDefault: true }
  expect(await devices('fe')).toEqual([{ ...itself, status: '离线。' }])
  expect(await devices('xh')).toEqual([{ ...itself, status: '在线' }])
  expect(await devices('lk')).toMatchObject([
    { name: 'GP-80', port: '0', isDefault: true },
    { name: 'LQ-630', port: '1', isDefault: false },
  ])
})

test('only who knows the key of a printer can add it', async () => {
  // The last argument holds the keys under which the printer is already known here. With none, the
  // maker judges the key.
  const add = (deviceKey: string, keys: string[] = []) =>
    addToCloud(makers.clouds, { ...printer('fe'), deviceKey }, keys)
  // The anchors matter: the maker's answer quotes the line with the key, and nothing but the
  // reason may reach the user.
  await expect(add('wrong')).rejects.toThrow(/^识别码不正确$/)
  await add('right')
  await add('right', ['right'])
  // With a known key the answer differs, as the key is compared with those known here.
  await expect(add('wrong', ['right'])).rejects.toThrow('请核对设备密钥')
  // Its company was reset: the maker still has it, nobody here does.
  await add('right')
  await expect(add('wrong')).rejects.toThrow(/^识别码不正确$/)
})

test.each(['xh', 'ym'])('%s learns of a new printer, also of one that a reset has left there', async (type) => {
  const added = printer(type, `${type}1`)
  // The second round finds the printer already at the maker and must succeed all the same.
  for (const _ of ['new', 'left']) await addToCloud(makers.clouds, added, [])
  expect(makers.known.has(`${type}1`)).toBe(true)
  await removeFromCloud(makers.clouds, added)
  expect(makers.known.has(`${type}1`)).toBe(false)
})

test('without an account the answer names what is missing', async () => {
  const { printClouds } = unknownOperator
  const half = { ...printClouds, feie: { ...makers.clouds.feie, key: '' } }
  // The error is thrown at once and not through a promise, hence the wrapping function. It names
  // the empty fields alone: user is filled in here, so key is left.
  expect(() => devicesOf(half, printer('fe'))).toThrow('printClouds.feie 中填写 key')
  expect(() => devicesOf(printClouds, printer('ym'))).toThrow('printClouds.yingmei 中填写 appId、appKey')
})
