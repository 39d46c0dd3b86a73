import { expect, test } from 'vitest'
import { testBackend } from '../../testing.ts'

test('a printer serves its company alone, and its keys stay here', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const stranger = await backend.owner()
  const save = (data: object) => owner.call('system/printer/savePrinter', { version: 'v2', data })
  const printer = { type: 'fe-cloud-print', name: '前台', deviceId: '960123', deviceKey: 'secret', verifyCode: '1234' }
  expect(await save({ ...printer, name: ' ' })).toMatchObject({ message: '打印机名称不能为空' })
  expect(await save({ ...printer, type: 'cloud-trans' })).toMatchObject({ message: '请填写必填项(*)' })
  expect(await save(printer)).toMatchObject({ code: 0 })

  const { data } = await owner.call('system/printer/listPrinter')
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
  expect((await stranger.call('system/printer/getPrinter', { printerId })).data).toBe(null)
  await stranger.call('system/printer/deletePrinter', { printerId })
  expect((await owner.call('system/printer/listPrinter')).data).toHaveLength(1)
  for (const _ of ['once', 'again']) {
    expect(await owner.call('system/printer/deletePrinter', { printerId })).toMatchObject({ code: 0 })
  }
  expect((await owner.call('system/printer/listPrinter')).data).toEqual([])
})
