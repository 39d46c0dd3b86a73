import { expect, test } from 'vitest'
import { encode } from '../../shared.ts'
import { testBackend, type Person } from '../../testing.ts'

test('a template belongs to the company whose administrator has saved it', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const stranger = await backend.owner()
  const clerk = backend.member(owner, 'store-tags')
  const call = async ({ token, company }: Person, action: string, data: object, companyId = company) => {
    const envelope = { action: `template/${action}`, data, companyId }
    return (await backend.call({ name: 'tessel-printer', envelope, token, requestId: '' })).body
  }
  const panel = {
    cmdType: 'esc',
    maxCharLine: 32,
    elements: [
      { type: 'table', columns: [] },
      { type: 'text', text: '宏达' },
    ],
  }
  const form = { templateType: 'ticket', templateName: '小票', ordersType: ['sales'], printerType: 'bluetooth' }
  const save = (who: Person, templateId: string, data: object = panel) =>
    call(who, 'saveTemplate', { ...form, templateId, data })

  expect(await save(clerk, 'x58mmV2')).toMatchObject({ code: 'no-permission' })
  const { data: id } = await save(owner, 'x58mmV2')
  expect(id).not.toBe('x58mmV2')
  // What no paper has isn't stored either.
  expect(await save(owner, id, { ...panel, maxCharLine: 300_000_000 })).toMatchObject({ code: 0 })
  expect((await call(clerk, 'getTemplate', { templateId: id })).data.data).toEqual({ ...panel, maxCharLine: 200 })
  expect(await save(owner, id, [panel, panel])).toMatchObject({ code: 0, data: id })
  expect(await call(clerk, 'getTemplate', { templateId: id })).toMatchObject({
    data: { _id: id, name: '小票', type: 'ticket', data: [panel, panel], company_id: owner.company },
  })

  const ordersData = { ordersType: 'sales', ordersDetail: {}, company: {}, bizInfo: {}, printSet: {} }
  const { data: pages } = await call(clerk, 'buildRenderData', { templateId: id, ordersData })
  expect(pages).toMatchObject([{ templateData: { cmdType: 'esc' }, commandData: { type: 'esc' } }, {}])
  expect(Buffer.from(pages[0].commandData.data).includes(Uint8Array.from(encode('宏达')))).toBe(true)
  expect(await call(stranger, 'buildRenderData', { templateId: id, ordersData })).toMatchObject({
    code: 'template-gone',
  })
  const long = { ...ordersData, ordersDetail: { orders_goods: Array(50_000).fill(0) } }
  expect(await call(clerk, 'buildRenderData', { templateId: id, ordersData: long })).toMatchObject({ code: 'refused' })

  const list = async (who: Person, query = {}, company = who.company) =>
    (await call(who, 'getTemplateList', { templateType: 'ticket', ...query }, company)).data
  expect(await list(clerk)).toHaveLength(1)
  expect(await list(clerk, { ordersType: 'purchase' })).toEqual([])
  expect(await list(stranger)).toEqual([])
  expect(await call(stranger, 'getTemplate', { templateId: id })).toMatchObject({ code: 'template-gone' })
  expect(await call(stranger, 'getTemplate', { templateId: id }, owner.company)).toMatchObject({
    code: 'uni-id-company-auth-failed',
  })
  expect(await call(stranger, 'getTemplate', { templateId: 'xh58mm' })).toMatchObject({
    data: { name: '芯烨x58mm', type: 'ticket', system: true, data: { cmdType: 'xh-tk' } },
  })
  expect(await call(stranger, 'getTemplate', { templateId: 'a4' })).toMatchObject({
    data: { type: 'standard', data: {} },
  })
  expect((await save(stranger, id)).data).not.toBe(id)
  expect(await call(stranger, 'deleteTemplate', { templateId: id })).toMatchObject({ code: 'refused' })
  expect(await call(clerk, 'deleteTemplate', { templateId: id })).toMatchObject({ code: 'no-permission' })
  expect(await call(owner, 'deleteTemplate', { templateId: id })).toMatchObject({ code: 0 })
  expect(await list(owner)).toEqual([])
})
