/*
 * Answers reports on work and sales in a period, for the whole company or narrowed to one
 * customer. Each action checks its form and passes the query to functions that do the counting;
 * nothing here is declared as writing. All are marked long, so the reader may be asked to do them
 * apart once access and input have been checked.
 */
import { action } from '../../action.ts'
import { countStores } from '../../catalogue/stores.ts'
import { memberWorks, visitedStores, workByType } from '../../documents/logWork.ts'
import { seesAllEntries } from '../../documents/storeLog.ts'
import { ownDocuments } from '../../documents/who.ts'
import { id, object } from '../../input.ts'
import { dates, daysOf, period } from '../../period.ts'
import { salesTotals } from '../../reports/profit.ts'

const scope = { ...period, storeId: id }

/** How business went in a period, with one customer or all of them. */
export const getWorkReportData = action({
  access: 'store-hold',
  long: true,
  input: object(scope),
  run(context, query) {
    const { db, company } = context
    const { storeId } = query
    const { startDay: from, beforeDay } = dates(query).parameters
    // A beforeDay of 0 or none is replaced by the largest safe integer, so the count has an upper
    // end beyond any real day.
    const stores = countStores(context, storeId, { from, before: beforeDay || Number.MAX_SAFE_INTEGER })
    const own = ownDocuments(context, seesAllEntries(context, 'sales'))
    return {
      ...salesTotals(db, company, { days: daysOf(query), own, ...(storeId && { party: storeId }) }),
      store_total_count: stores.total,
      store_add_count: stores.added,
      store_visit_count: visitedStores(context, query),
    }
  },
})

export const listMemberWorks = action({
  access: 'store-hold',
  long: true,
  input: object(scope),
  run: (context, query) => memberWorks(context, query),
})

export const getMemberWorkDetails = action({
  access: 'store-hold-detail',
  long: true,
  input: object({ ...scope, memberId: id }),
  // An empty memberId answers an empty list without looking up any work.
  run: (context, query) => (query.memberId ? workByType(context, query) : []),
})

export const listMemberSales = action({
  access: 'sales-stats',
  long: true,
  input: object(period),
  // This form has no storeId, so an empty one is added for memberWorks, and its work_count goes
  // out as sales_count.
  run: (context, query) =>
    memberWorks(context, { ...query, storeId: '' }, 'sales').map(({ _id, name, work_count: sales_count }) => ({
      _id,
      name,
      sales_count,
    })),
})
