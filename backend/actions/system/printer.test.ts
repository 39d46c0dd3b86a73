/*
 * Tests printers against makers that are played on this machine. The first test follows one
 * printer through adding, reading and deleting, with another company looking on. The second has
 * two companies share one device, prints on it, and watches when the maker is told to forget it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { playMakers } from '../../printing/clouds/makerTesting.ts'
import { testBackend } from '../../testing.ts'

/**
 * Both tests use the same makers, so what one leaves there the other would see: each has a device
 * number of its own.
 */
let makers: Awaited<ReturnType<typeof playMakers>>
// Vitest takes a function returned from `beforeAll` for a cleanup; `void` makes sure that nothing
// is returned.
beforeAll(async () => void (makers = await playMakers()))
afterAll(() => makers.stop())

test('a printer serves its company alone, and its keys stay here', async () => {
  using backend = testBackend({}, { printClouds: makers.clouds })
  const owner = await backend.owner()
  const stranger = await backend.owner()
  const save = (data: object) => owner.call('system/printer/savePrinter', { version: 'v2', data })
  const printer = { type: 'fe-cloud-print', name: '前台', deviceId: '960123', deviceKey: 'right', verifyCode: '1234' }
  // A name of spaces counts as empty.
  expect(await save({ ...printer, name: ' ' })).toMatchObject({ message: '打印机名称不能为空' })
  // This type needs the address of a server, which isn't given here.
  expect(await save({ ...printer, type: 'cloud-trans' })).toMatchObject({ message: '请填写必填项(*)' })
  expect(await save(printer)).toMatchObject({ code: 0 })

  const { data } = await owner.call('system/printer/listPrinter')
  // The whole object is compared, so a device key or verify code in the answer would fail the
  // test.
  expect(data).toEqual([
    {
      _id: expect.any(String),
      type: 'fe-cloud-print',
      name: '前台',
      deviceId: '960123',
      serverUrl: '',
      remark: '',
      state: 1,
    },
  ])
  const { _id: printerId } = data[0]
  expect((await owner.call('system/printer/getPrinter', { printerId })).data).toEqual(data[0])
  // Another company gets null, not a refusal.
  expect((await stranger.call('system/printer/getPrinter', { printerId })).data).toBe(null)
  // The answer isn't looked at; what counts is that the owner's printer is still there afterwards.
  await stranger.call('system/printer/deletePrinter', { printerId })
  expect((await owner.call('system/printer/listPrinter')).data).toHaveLength(1)
  for (const _ of ['once', 'again']) {
    expect(await owner.call('system/printer/deletePrinter', { printerId })).toMatchObject({ code: 0 })
  }
  expect((await owner.call('system/printer/listPrinter')).data).toEqual([])
})

test('a job goes to the maker of the printer, from its company alone', async () => {
  using backend = testBackend({}, { printClouds: makers.clouds })
  const [owner, neighbour, stranger] = [await backend.owner(), await backend.owner(), await backend.owner()]
  const printer = { type: 'fe-cloud-print', name: '前台', deviceId: '960124', deviceKey: 'right' }
  // The same device for everyone; just the company and the key differ.
  const add = (person: typeof owner, deviceKey = 'right') =>
    person.call('system/printer/savePrinter', { data: { ...printer, deviceKey } })
  // Nobody has the device yet, so it is the maker who turns the key down.
  expect(await add(owner, 'wrong')).toMatchObject({ message: '识别码不正确' })
  expect(await add(owner)).toMatchObject({ code: 0 })
  // The device is known by now, and a key that differs from the known one is refused with other
  // words.
  expect(await add(stranger, 'guessed')).toMatchObject({ message: '该打印机已添加过，请核对设备密钥' })
  // With the right key a second company may have the same device.
  expect(await add(neighbour)).toMatchObject({ code: 0 })

  const [{ _id: printerId }] = (await owner.call('system/printer/listPrinter')).data
  const { data: devices } = await owner.call('system/printer/getPrinterDevices', { printerId })
  expect(devices).toEqual([{ name: '前台', deviceId: '960124', isDefault: true, status: '离线。' }])
  const data = { taskId: 'job-1', documents: [{ documentId: 1, documentType: 'fe-tk', content: ' 合计 3.50' }] }
  const print = (person: typeof owner) => person.call('system/printer/doPrint', { printerId, data })
  expect(await print(stranger)).toMatchObject({ code: 'refused' })
  // The job is sent twice under one `taskId`, as a phone does that missed the answer. Both calls
  // succeed, but the list below holds one print.
  for (const _ of ['once', 'again']) expect(await print(owner)).toMatchObject({ code: 0, data: { state: '离线。' } })
  // The space at the start has to survive: it is part of the layout.
  expect(makers.printed).toEqual([expect.objectContaining({ to: '960124', content: ' 合计 3.50' })])

  const remove = async (person: typeof owner) => {
    const [{ _id }] = (await person.call('system/printer/listPrinter')).data
    await person.call('system/printer/deletePrinter', { printerId: _id })
    return makers.known.has('960124')
  }
  // The removals run in this order. After the first the neighbour still has the device and the
  // maker keeps it; after the second nobody does.
  expect([await remove(owner), await remove(neighbour)]).toEqual([true, false])
})
