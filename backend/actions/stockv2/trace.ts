/*
 * Binds serial-number and batch lookups to actions, each pairing an access rule and input schema
 * with a catalogue function. The two trace lookups share one schema and take anyMove where the
 * rest ask for member access.
 */
import { action } from '../../action.ts'
import { id, object } from '../../input.ts'
import {
  batchQuery,
  findBatch,
  findSerial,
  listBatches,
  listSerials,
  readBatchDetail,
  readSerialDetail,
  serialDetailQuery,
  serialQuery,
  traceQuery,
} from '../../catalogue/traces.ts'
import { anyMove } from '../../documents/rights.ts'

export const listSerialNo = action({ access: 'member', input: serialQuery, run: listSerials })
export const querySerialNo = action({ access: anyMove, input: traceQuery, run: findSerial })

export const listBatch = action({
  access: 'member',
  input: batchQuery,
  run(context, query) {
    const { rows, total } = listBatches(context, query)
    // Goods come from the first row only. With showGoods set and no rows, the key exists but is
    // undefined; without showGoods, no key is added.
    return { data: rows, total, ...(query.showGoods && { goods: rows[0]?.goods }) }
  },
})
export const queryBatch = action({ access: anyMove, input: traceQuery, run: findBatch })

export const getSerialDetail = action({ access: 'member', input: serialDetailQuery, run: readSerialDetail })
export const getBatchDetail = action({
  access: 'member',
  input: object({ id }),
  run: (context, { id }) => readBatchDetail(context, id),
})
