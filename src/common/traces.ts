import { constant } from './constant'

const { SERIAL, BATCH_SERIAL } = constant.TRACE_TYPES

/** Whether each piece of such goods has a number of its own. */
export const isSerial = (type: unknown): boolean => type === SERIAL || type === BATCH_SERIAL
