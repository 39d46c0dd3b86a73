import type { Orders, TradeKind } from '@/records/orders'
import type { PermissionCode } from '../permissions'
import { trades } from './kinds'
import { rightToSettle } from './settleTypes'

/** Who asks. Administrators hold all codes; what the company's creator made counts as everybody's own. */
export interface RuleUser {
  isAdmin: boolean
  holds(codes: readonly PermissionCode[]): boolean
  owns(maker: string): boolean
}

type Progress = Pick<
  Orders,
  | 'state'
  | 'stock_state'
  | 'settle_state'
  | 'deliver_state'
  | 'has_moved'
  | 'has_booked'
  | 'is_own_party'
  | 'create_uid'
>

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
  /** Completion, shipping and goods in one step. */
  | 'cancelAll'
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
  const isOwn = user.owns(record.create_uid ?? '') || !!record.is_own_party
  // An order of nothing but hand-typed lines has no goods to wait for: it is in state 2 without a step.
  const hasNotBegun = state <= 1 || (state === 2 && record.has_moved === false)
  const mayCorrect = user.holds([party === 'store' ? 'sales-orders-approve' : 'purchase-orders-approve', ALL])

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
    case 'settle':
      return state > 0 && (record.settle_state ?? NaN) < 9 && user.holds([rightToSettle(settledBy)])
    case 'cancelStock':
      if (!(state > 0) || record.has_booked === false) return false
      if (kind === 'purchase-refund') {
        const isDone = state >= 9 && stock > 0 && user.isAdmin
        return isDone || (state === 2 && user.holds(['purchase-orders-cancel', 'stock-out']))
      }
      return (state === 2 || stock > 0) && own('cancel')
    case 'cancelDeliver':
      // Couriers may stand on an order that has not been shipped.
      return isSales && state > 0 && (state === 3 || state === 4 || record.deliver_state === 9) && own('cancel')
    case 'cancelComplete':
      return state >= 9 && (kind === 'purchase-refund' ? user.isAdmin : own('cancel'))
    case 'cancelAll': {
      const steps: [TradeAction, boolean][] = [
        ['cancelComplete', state >= 9],
        ['cancelDeliver', record.deliver_state === 9],
        ['cancelStock', !!record.has_booked],
      ]
      const taken = steps.filter(([, isTaken]) => isTaken)
      return taken.length > 1 && mayCorrect && taken.every(([step]) => allows(kind, step, record, user))
    }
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
      return !isRefund && state >= 1 && user.holds([isSales ? 'sales-refund-create' : 'purchase-refund-create'])
    case 'turn':
      // It becomes a document of the other side.
      return !isRefund && own('create') && user.holds([isSales ? 'purchase-orders-create' : 'sales-orders-create'])
    case 'copy':
      return kind !== 'purchase-refund' && own('create')
    case 'edit':
      // The form is that of a new one.
      if (!(state < 9) || !own('create')) return false
      if (state < 1 && isOwn) return true
      // What a supplier raises by phone is owed, wherever the goods are by now.
      return (hasNotBegun || (kind === 'purchase' && state === 2)) && mayCorrect
    case 'delete': {
      if (user.isAdmin || (isNew && isOwn)) return true
      const codes: Partial<Record<TradeKind, PermissionCode>> = {
        purchase: 'purchase-orders-approve',
        'purchase-refund': 'purchase-orders-delete',
      }
      return state >= 0 && hasNotBegun && user.holds([codes[kind] ?? code(`${right}-delete`), ALL, 'delete-orders-all'])
    }
  }
}
