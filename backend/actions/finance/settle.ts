import { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import { action, type Context } from '../../action.ts'
import { listSettlements, settlementsQuery } from '../../documents/money/settlements.ts'
import { flag, id, object } from '../../input.ts'
import { daysOf, period } from '../../period.ts'
import { refuse } from '../../refuse.ts'
import { bizType, settleRows, settleTotals } from '../../reports/settle.ts'

const CODES = { 1: 'settle-store-stats', 2: 'settle-supplier-stats', 3: 'settle-member-stats' } as const
const stats = {
  access: Object.values(CODES),
  input: object({ ...period, bizType, bizId: id, filterZero: flag }),
}

function rowsOf(
  { db, company, member }: Context,
  { bizType, bizId, filterZero, ...dates }: z.infer<(typeof stats)['input']>,
) {
  if (!mayDo(member, CODES[bizType])) refuse('无操作权限', 'no-permission')
  return settleRows(db, company, { bizType, days: daysOf(dates), party: bizId, filterZero })
}

export const listBizSettleStatsData = action({ ...stats, run: rowsOf })

export const getBizSettleStatsData = action({
  ...stats,
  run: (context, query) => settleTotals(rowsOf(context, query)),
})

export const listOrders = action({ access: 'member', input: settlementsQuery, run: listSettlements })
