import type { Viewer } from '../../accounts/viewer.ts'
import { refuse } from '../../refuse.ts'
import { allows, trades, type RuleUser, type TradeAction, type TradeKind } from '../../shared.ts'
import { ownParties, ruleUser } from '../who.ts'
import { shownState, type TradeRow } from './trade.ts'

/** The phone offers an action by the same rule; by now the document may have gone on. */
export function checkAllowed(viewer: Viewer, kind: TradeKind, action: TradeAction, row: TradeRow): void {
  const is_own_party = ownParties(viewer, [row.party]).has(row.party)
  const record = { ...shownState(row), create_uid: row.maker, is_own_party }
  if (allows(kind, action, record, ruleUser(viewer))) return
  const anybody: RuleUser = { isAdmin: true, holds: () => true, owns: () => true }
  const isLate = !allows(kind, action, record, anybody)
  refuse(
    isLate ? `${trades[kind].name}${row.no}的状态已变更，请刷新后重试` : '无操作权限',
    isLate ? 'refused' : 'no-permission',
  )
}
