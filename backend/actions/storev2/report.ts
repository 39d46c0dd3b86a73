import { action } from '../../call.ts'
import { findStore } from '../../catalogue/stores.ts'
import { period } from '../../documents/lists.ts'
import { statementActions } from '../../documents/statementActions.ts'
import { storeStats } from '../../documents/storeStats.ts'
import { id, object } from '../../input.ts'

export const { getBillReportData, exportBillReportData } = statementActions('store')

export const getHomeStatsData = action({
  access: 'store-query',
  input: object({ storeId: id, ...period }),
  run: ({ db, company, now }, { storeId, ...range }) => ({
    store: findStore(db, company, storeId),
    stats: storeStats(db, company, storeId, range, now),
  }),
})
