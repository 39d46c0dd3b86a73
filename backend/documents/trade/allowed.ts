import type { Viewer } from '../../accounts/viewer.ts'
import { refuse } from '../../refuse.ts'
import { allows, trades, type RuleUser, type TradeAction, type TradeKind } from '../../shared.ts'
import { openTrades, ownParties, ruleUser } from '../who.ts'
import { findTrade, shownState, type TradeRow } from './trade.ts'

/** One document to be read, printed or drawn. */
export function openTrade(viewer: Viewer, kind: TradeKind, id: string): TradeRow {
  const { db, company } = viewer
  const row = findTrade(db, company, kind, id)
  const { condition, parameters } = openTrades(viewer)
  const isOpen = db.one(`select 1 from trade where company = :company and id = :id and ${condition}`, {
    ...parameters,
    company,
    id,
  })
  return isOpen ? row : refuse('没有查看该单据的权限', 'no-permission')
}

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
