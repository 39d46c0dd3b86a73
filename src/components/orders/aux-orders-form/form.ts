import type { BizType } from '@/common/orders/picked'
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
    /** Whoever is not named buys as a walk-in customer. */
    walkIn?: boolean
    /** Each may pay other prices than everybody does. */
    ownPrices?: boolean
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
    /** What the settings may allow to come back with other goods. */
    returns?: readonly { type: BizType; name: string }[]
    /** For nothing they are a gift, and what is let off their list price is told. */
    sold?: boolean
    /** A long press on a line opens a menu. */
    rowMenu?: boolean
    /** A tap on the number of the last line picks goods, else it adds a line. */
    lastRow: 'line' | 'selector'
  }
  reasons?: readonly { value: number; name: string }[]
  /** Moving the goods in the same step. */
  stock: { label: string; warehouse: string; choose: string; missing: string; right: PermissionCode }
  /** Beside it there may be one for the company's own eyes. */
  remark: { label: string; hint: string; hasInner?: boolean }

  /** Reads the document from text, speech or a photo. */
  assistant?: boolean
  /** Copies start with today's date and without a number. */
  freshCopy?: boolean
  /** How far back and ahead the date may lie. */
  dateBounds?: boolean
  list: string
  detail: string
}
