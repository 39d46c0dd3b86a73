/*
 * Serves the reports about one customer: his statement with its export, made by the shared
 * `statementActions`, and the figures for his home page over a period.
 */
import { action } from '../../action.ts'
import { findStore } from '../../catalogue/stores.ts'
import { statementActions } from '../../documents/money/statementActions.ts'
import { storeStats } from '../../documents/storeStats.ts'
import { checkKnown } from '../../documents/who.ts'
import { id, object } from '../../input.ts'
import { period } from '../../period.ts'

export const { getBillReportData, exportBillReportData } = statementActions('store')

export const getHomeStatsData = action({
  access: 'store-query',
  long: true,
  input: object({ storeId: id, ...period }),
  run(context, { storeId, ...range }) {
    const { db, company, now } = context
    const store = findStore(db, company, storeId)
    // Both checks stand before the figures, so a refusal comes before the long work.
    checkKnown(context, storeId)
    return { store, stats: storeStats(db, company, storeId, range, now) }
  },
})
