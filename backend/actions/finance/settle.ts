/*
 * Reports what parties owe or are owed, as rows or as totals, and lists settlements. Both
 * statistics share one access list, one input and rowsOf, so rights and visibility are checked
 * alike and the totals are added up from the same kind of rows.
 */
import { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import { action, type Context } from '../../action.ts'
import { listSettlements, settlementsQuery } from '../../documents/money/settlements.ts'
import { settleRights } from '../../documents/rights.ts'
import { checkKnown, knownStores } from '../../documents/who.ts'
import { flag, id, object } from '../../input.ts'
import { daysOf, period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { bizType, settleRows, settleTotals } from '../../reports/settle.ts'

const stats = {
  access: Object.values(settleRights),
  long: true,
  input: object({ ...period, bizType, bizId: id, filterZero: flag }),
}

function rowsOf(context: Context, { bizType, bizId, filterZero, ...dates }: z.infer<(typeof stats)['input']>) {
  const { db, company, member } = context
  // The access list is satisfied by the right to one kind of party, so the right for the requested
  // kind is checked here.
  if (!mayDo(member, settleRights[bizType])) refuse('无操作权限', 'no-permission')
  if (bizType === 1 && bizId) checkKnown(context, bizId)
  // Type 1 rows are narrowed to the stores this member knows; for other types no such limit is
  // passed.
  const known = bizType === 1 ? knownStores(context) : undefined
  return settleRows(db, company, { bizType, days: daysOf(dates), party: bizId, known, filterZero })
}

export const listBizSettleStatsData = action({ ...stats, run: rowsOf })

export const getBizSettleStatsData = action({
  ...stats,
  // Who has paid his last debt has still paid it.
  run: (context, query) => settleTotals(rowsOf(context, { ...query, filterZero: false })),
})

export const listOrders = action({ access: 'member', input: settlementsQuery, run: listSettlements })
