import type { TradeKind } from '@/records/orders'

/** What sets the pages of the four trade documents apart. */
export interface OrdersDetailTable {
  kind: TradeKind
  /** The page settings under which a company tailors it; returns have none. */
  settings?: 'salesOrdersDetail' | 'purchaseOrdersDetail'
  /** Stands between the party and the number in the title of the page. */
  title: string
  /** The steps of its way, each with the state in which it has been taken. */
  steps: readonly (readonly [name: string, state: number])[]
  number: string
  date: string
  /** The row of the party; without it the page shows him in its own way. */
  party?: string
  lines: string
  sum: string
  total: string
  /** The order that a return takes back: its name where the number is missing, and its page. */
  source?: { choose: string; page: string }
  stock: { title: string; sheet: string }
  settled: { title: string; paid: string }
  /** The main button while the document can be settled. */
  settle: string
}

/** How many steps are lit. Where no step fits, an order has at least been placed; other documents light none. */
export function reachedSteps({ kind, steps }: Pick<OrdersDetailTable, 'kind' | 'steps'>, state = 0): number {
  const place = steps.findIndex(([, reached]) => reached === state)
  return place < 0 && kind === 'sales' ? 1 : place + 1
}
