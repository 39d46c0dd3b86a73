import type { Orders, TradeKind } from '@/records/orders'
import type { PermissionCode } from '../permissions'
import { trades } from './kinds'

/** Who asks. Administrators hold all codes; what the company's creator made counts as everybody's own. */
export interface RuleUser {
  isAdmin: boolean
  holds(codes: readonly PermissionCode[]): boolean
  owns(maker: string): boolean
}

type Progress = Pick<Orders, 'state' | 'stock_state' | 'settle_state' | 'deliver_state' | 'create_uid'>

export type TradeAction =
  | 'approve'
  | 'move'
  | 'deliver'
  /** Marking as shipped, which the page of the couriers offers before the goods have left, too. */
  | 'ship'
  | 'complete'
  | 'share'
  | 'print'
  | 'settle'
  | 'cancel'
  | 'cancelStock'
  | 'cancelDeliver'
  | 'cancelComplete'
  | 'supplement'
  | 'courier'
  | 'refund'
  | 'turn'
  | 'copy'
  | 'edit'
  | 'delete'

const ALL = 'approve-orders-all'
const code = (text: string): PermissionCode => text as PermissionCode

/**
 * Which action a document offers to whom, in which state. Lists, details and the backend ask the same table; whether
 * the facts still hold is tested when the action runs.
 */
export function allows(kind: TradeKind, action: TradeAction, record: Progress, user: RuleUser): boolean {
  const { right, isRefund, party, move, settledBy } = trades[kind]
  // A record without a state is new; it fits no comparison but that with 0.
  const state = record.state ?? NaN
  const isNew = !record.state
  const stock = record.stock_state ?? 0
  const isSales = kind === 'sales'
  const own = (name: string) => user.holds([code(`${right}-${name}`)])

  switch (action) {
    case 'approve':
      return isNew && user.holds([code(`${right}-approve`), ALL])
    case 'move':
      return state >= 1 && stock < 9 && user.holds(move)
    case 'deliver':
      return isSales && state === 2 && own('deliver')
    case 'ship':
      return isSales && (state === 1 || state === 2) && own('deliver')
    case 'complete':
      if (isRefund) return state >= 2 && state < (party === 'store' ? 4 : 9) && user.holds([ALL])
      return (isSales ? state === 3 || state === 4 : state >= 2 && state < 9) && own('complete')
    case 'share':
    case 'print':
      return !isSales || own(action)
    case 'settle': {
      const form = settledBy === 10 || settledBy === 21 ? 'receipt-orders-create' : 'payment-orders-create'
      return state > 0 && (record.settle_state ?? NaN) < 9 && user.holds([form])
    }
    case 'cancelStock':
      if (kind === 'purchase-refund') {
        const isDone = state >= 9 && stock > 0 && user.isAdmin
        return isDone || (state === 2 && user.holds(['purchase-orders-cancel', 'stock-out']))
      }
      return !isNew && (state === 2 || stock > 0) && own('cancel')
    case 'cancelDeliver':
      return isSales && !isNew && (state === 3 || state === 4 || (record.deliver_state ?? 0) > 0) && own('cancel')
    case 'cancelComplete':
      return state >= 9 && (kind === 'purchase-refund' ? user.isAdmin : own('cancel'))
    case 'cancel':
      // Completion alone brings only administrators here; the others find it beside what they may take back.
      return (
        allows(kind, 'cancelStock', record, user) ||
        allows(kind, 'cancelDeliver', record, user) ||
        (user.isAdmin && allows(kind, 'cancelComplete', record, user))
      )
    case 'supplement':
      return isSales && state >= 2
    case 'courier':
      return isSales && state >= 2 && state < 9 && own('deliver')
    case 'refund':
      return !isRefund && state >= 1 && own('create')
    case 'turn':
      return !isRefund && own('create')
    case 'copy':
      return kind !== 'purchase-refund' && own('create')
    case 'edit':
      if (!(state < 9)) return false
      if (state < 1 && user.owns(record.create_uid ?? '')) return true
      return state <= 1 && user.holds([party === 'store' ? 'sales-orders-approve' : 'purchase-orders-approve', ALL])
    case 'delete': {
      if (user.isAdmin || (isNew && user.owns(record.create_uid ?? ''))) return true
      const codes: Partial<Record<TradeKind, PermissionCode>> = {
        purchase: 'purchase-orders-approve',
        'purchase-refund': 'purchase-orders-delete',
      }
      return (
        (state === 0 || state === 1) && user.holds([codes[kind] ?? code(`${right}-delete`), ALL, 'delete-orders-all'])
      )
    }
  }
}
