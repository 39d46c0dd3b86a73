import { action } from '../../call.ts'
import { listSettlements, settlementsQuery } from '../../documents/settlements.ts'

export const listOrders = action({ access: 'member', input: settlementsQuery, run: listSettlements })
