import { mayDo, type Member } from '../accounts/members.ts'
import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { allows, trades, type RuleUser, type TradeAction, type TradeKind } from '../shared.ts'
import { shownState, type TradeRow } from './trade.ts'

/** Whoever reads or changes documents. */
export interface Viewer {
  db: Database
  company: string
  account: string
  member: Member
}

/** The caller as the rules of actions know him. What the company's creator made counts as everybody's own. */
export function ruleUser({ db, company, account, member }: Viewer): RuleUser {
  const { creator } = db.one<{ creator: string }>('select creator from company where id = :company', { company })!
  return {
    isAdmin: member.isAdmin,
    holds: (codes) => mayDo(member, codes),
    owns: (maker) => member.isAdmin || maker === account || maker === creator,
  }
}

/** The phone offers an action by the same rule; by now the document may have gone on. */
export function checkAllowed(viewer: Viewer, kind: TradeKind, action: TradeAction, row: TradeRow): void {
  const record = { ...shownState(row), create_uid: row.maker }
  if (allows(kind, action, record, ruleUser(viewer))) return
  const anybody: RuleUser = { isAdmin: true, holds: () => true, owns: () => true }
  const isLate = !allows(kind, action, record, anybody)
  refuse(
    isLate ? `${trades[kind].name}${row.no}的状态已变更，请刷新后重试` : '无操作权限',
    isLate ? 'refused' : 'no-permission',
  )
}

/** Without the grant for all documents a member sees those that he made. */
export const ownDocuments = (account: string, seesAll: boolean) => ({
  condition: seesAll ? 'true' : 'maker = :account',
  parameters: { account },
})
