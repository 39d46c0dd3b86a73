import type { PermissionCode } from '@/common/permissions'
import type { TradeKind } from '@/records/orders'

/** What sets the forms of the four trade documents apart. */
export interface OrdersFormTable {
  kind: TradeKind
  /** The page settings under which a company tailors it; returns have none. */
  settings?: 'salesOrdersForm' | 'purchaseOrdersForm'
  party: {
    /** A card with a badge, or a row with a label. */
    badge?: string
    label?: string
    choose: string
    hint?: string
    missing: string
  }
  date: string
  number: string
  /** The order that a return takes back. */
  source?: { label: string; choose: string; noParty: string; missing?: string }
  goods: {
    title: string
    total: string
    missing: string
    /** How goods are picked; without it lines come from the source order alone. */
    selector?: { mode: 'sales' | 'purchase'; scan: string }
    /** A tap on the number of the last line picks goods, else it adds a line. */
    lastRow: 'line' | 'selector'
  }
  reasons?: readonly { value: number; name: string }[]
  /** Moving the goods in the same step. */
  stock: { label: string; warehouse: string; choose: string; missing: string; right: PermissionCode }
  remark: { label: string; hint: string }

  /** Copies start with today's date and without a number. */
  freshCopy?: boolean
  /** How far back and ahead the date may lie. */
  dateBounds?: boolean
  list: string
  detail: string
}
