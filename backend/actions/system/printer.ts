import { action, refuse } from '../../action.ts'
import { id, object, oneOf, text } from '../../input.ts'
import { addPrinter, findPrinter, listPrinters, removePrinter } from '../../printing/printers.ts'

export const listPrinter = action({
  access: 'member',
  input: object({}),
  run: ({ db, company }) => listPrinters(db, company),
})

/** Nothing for one that the company doesn't have. */
export const getPrinter = action({
  access: 'member',
  input: object({ printerId: id }),
  run: ({ db, company }, { printerId }) => findPrinter(db, company, printerId),
})

const TYPES = ['cloud-trans', 'lk-cloud-print', 'ym-cloud-print', 'fe-cloud-print', 'xh-cloud-print'] as const

export const savePrinter = action({
  access: 'member',
  writes: true,
  input: object({
    data: object({
      type: oneOf(TYPES, '暂不支持这类打印机'),
      name: text(50),
      serverUrl: text(300),
      deviceId: text(100),
      deviceKey: text(200),
      verifyCode: text(50),
      remark: text(200),
    }),
  }),
  run({ db, company, now }, { data: { deviceKey, verifyCode, ...form } }) {
    if (!form.name) refuse('打印机名称不能为空')
    if (!form.deviceId || (form.type === 'cloud-trans' && !form.serverUrl)) refuse('请填写必填项(*)')
    addPrinter(db, company, form, { deviceKey, verifyCode }, now)
  },
})

/** One that has gone already is no failure: the phone may ask twice. */
export const deletePrinter = action({
  access: 'member',
  writes: true,
  input: object({ printerId: id }),
  run: ({ db, company }, { printerId }) => removePrinter(db, company, printerId),
})
