/*
 * Manages the printers of a company and sends jobs to the makers of cloud printers. Actions that
 * talk to a maker do so in the asynchronous `before`; `run` then writes to the database or gives
 * the answer, and gets what `before` returned as its third argument. If `before` refuses, nothing
 * is stored. One device may belong to several companies, which is why adding and deleting look at
 * the keys already stored for it.
 */
import { action, refuse, type Context } from '../../action.ts'
import { id, object, oneOf, text } from '../../input.ts'
import { addToCloud, devicesOf, refuseWaybills, removeFromCloud, stateOf } from '../../printing/clouds/index.ts'
import { printJob, sendJob } from '../../printing/clouds/jobs.ts'
import { UNSURE } from '../../printing/clouds/maker.ts'
import {
  addPrinter,
  findCloudPrinter,
  findPrinter,
  keysOf,
  listPrinters,
  removePrinter,
} from '../../printing/printers.ts'
import { cloudPrinterTypes } from '../../shared.ts'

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

/**
 * The first two can be saved as well, beside the types that a cloud serves.
 */
const TYPES = ['cloud-trans', 'cn-print', ...cloudPrinterTypes] as const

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
  // What can be seen in the form is checked first, so an incomplete one never gets to the maker.
  // The keys already stored for this device go along, so a new one can be held against them.
  async before({ db, operator }, { data }) {
    if (!data.name) refuse('打印机名称不能为空')
    if (!data.deviceId || (data.type === 'cloud-trans' && !data.serverUrl)) refuse('请填写必填项(*)')
    await addToCloud(operator.printClouds, data, keysOf(db, data))
  },
  // The keys are taken out of the form and passed on their own, apart from what is shown of a
  // printer.
  run({ db, company, now }, { data: { deviceKey, verifyCode, ...form } }) {
    addPrinter(db, company, form, { deviceKey, verifyCode }, now)
  },
})

/** One that has gone already is no failure: the phone may ask twice. */
export const deletePrinter = action({
  access: 'member',
  writes: true,
  input: object({ printerId: id }),
  async before({ db, company, operator }, { printerId }) {
    const printer = findCloudPrinter(db, company, printerId)
    // This runs before the row is removed, so 1 means that this company is the last to have the
    // device. With 2 the maker keeps it for the other one.
    if (printer && keysOf(db, printer).length === 1) await removeFromCloud(operator.printClouds, printer)
  },
  // Runs whether or not a cloud printer was found, so printers of other types are removed as well.
  run: ({ db, company }, { printerId }) => removePrinter(db, company, printerId),
})

/**
 * For actions that can't go on without the printer: null becomes a refusal.
 */
const cloudPrinter = ({ db, company }: Context, id: string) =>
  findCloudPrinter(db, company, id) ?? refuse('该打印机已被删除，请重新选择')

export const getPrinterDevices = action({
  access: 'member',
  input: object({ printerId: id }),
  // Has to be asked here because the maker answers over the network; `run` just passes the devices
  // on.
  before: async (context, { printerId }) => devicesOf(context.operator.printClouds, cloudPrinter(context, printerId)),
  run: (_, __, devices) => devices,
})

/** The word that its tokens begin with is for members alone. */
export const getRelay = action({ access: 'member', run: ({ operator }) => operator.printRelay })

/** That a maker has taken a job doesn't mean that there is paper: the printer may be off. */
export const doPrint = action({
  access: 'member',
  writes: true,
  input: object({ printerId: id, data: printJob }),
  async before(context, { printerId, data }) {
    const printer = cloudPrinter(context, printerId)
    // A doubt is a text saying why it isn't certain that the job arrived. The printer's state is
    // asked for only if there is none.
    const doubt = await sendJob(context, printer, data)
    return { doubt, state: doubt ? '' : await stateOf(context.operator.printClouds, printer) }
  },
  // The doubt is turned into a refusal here, with `UNSURE` as its code, so that the phone can tell
  // it from a plain no.
  run: (_, __, { doubt, state }) => (doubt ? refuse(doubt, UNSURE) : { state }),
})

/**
 * One action under three names, as the answer is the same for each.
 */
const waybills = action({ access: 'member', run: refuseWaybills })
export { waybills as getPrinterConfig, waybills as getPrinterTasks, waybills as getPrinterVerifyCode }
