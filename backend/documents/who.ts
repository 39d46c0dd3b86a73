import { mayDo } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { constant, tradeKinds, trades, type RuleUser, type TradeKind } from '../shared.ts'
import { moneyRights, partyRights, tradeRights } from './rights.ts'

/** The caller as the rules of actions know him. What the company's creator made counts as everybody's own. */
export function ruleUser({ db, company, account, member }: Viewer): RuleUser {
  const { creator } = db.one<{ creator: string }>('select creator from company where id = :company', { company })!
  return {
    isAdmin: member.isAdmin,
    holds: (codes) => mayDo(member, codes),
    owns: (maker) => member.isAdmin || maker === account || maker === creator,
  }
}

/** Customers that a member has made or looks after: what they owe is his affair, whoever wrote it down. */
const OWN_STORES = `select id from store where company = :company and id <> :walkIn and (maker = :account or owner = :self)`
const ownValues = ({ account, member }: Omit<Viewer, 'db' | 'company'>) => ({
  account,
  self: member.id,
  walkIn: constant.WALK_IN_STORE_ID,
})

/** Which of these customers are the viewer's own. */
export const ownParties = (viewer: Viewer, parties: readonly string[]): Set<string> =>
  new Set(
    viewer.db
      .all<{ id: string }>(`${OWN_STORES} and id in (select value from json_each(:parties))`, {
        ...ownValues(viewer),
        company: viewer.company,
        parties: JSON.stringify(parties),
      })
      .map(({ id }) => id),
  )

/**
 * The customers whose accounts the viewer knows, as a condition on the column that names them: his own, and 散客, who are
 * everybody's.
 */
export const knownStores = (viewer: Omit<Viewer, 'db' | 'company'>, column = 'party') => ({
  condition: mayDo(viewer.member, 'query-store-all') ? 'true' : `(${column} = :walkIn or ${column} in (${OWN_STORES}))`,
  parameters: ownValues(viewer),
})

export function knowsStore(viewer: Viewer, store: string): boolean {
  const { condition, parameters } = knownStores(viewer, ':store')
  return !!viewer.db.one(`select 1 where ${condition}`, { ...parameters, company: viewer.company, store })
}
export function checkKnown(viewer: Viewer, store: string): void {
  if (!knowsStore(viewer, store)) refuse('没有查看他人客户的权限', 'no-permission')
}

/** The parties of one side for which the viewer needs what colleagues have written down, and may see it, as a condition. */
function dealtWith(viewer: Omit<Viewer, 'db' | 'company'>, side: keyof typeof partyRights): string {
  if (!mayDo(viewer.member, partyRights[side])) return 'false'
  return side === 'store' ? knownStores(viewer).condition : 'true'
}

export interface Left {
  stores: number
  orders: number
  others: number
  money: number
}

/**
 * What somebody leaves behind who is to be taken off the team: the customers whom he looks after, with what is still to
 * be moved, paid or approved of their documents, and his other open ones, which go to nobody with them. Money that he has
 * entered for a colleague's customer waits for its approval all the same.
 */
export function leftBy(db: Database, company: string, id: string): Left {
  const key = { company, id }
  const OWN = 'select id from store where company = :company and owner = :id and hidden = 0'
  const MADE = 'maker = (select account from member where company = :company and id = :id)'
  const { stores } = db.one<{ stores: number }>(`select count(*) stores from (${OWN})`, key)!
  // What he wrote down for a customer of somebody else is that one's affair already.
  const { orders, others } = db.one<{ orders: number; others: number }>(
    `select count(*) filter (where is_his) orders, count(*) filter (where not is_his and made and is_nobodys) others from (
       select party in (${OWN}) is_his, ${MADE} made,
         not exists (select 1 from store where company = trade.company and store.id = party and owner <> '') is_nobodys
       from trade where company = :company and (state = 0 or state > 0 and (open <> 0 or exists (
         select 1 from trade_line line where line.company = trade.company and orders = trade.id and rest <> 0))))`,
    key,
  )!
  // The entries of a transfer are one document.
  const waiting = db.one<{ his: number; money: number }>(
    `select count(*) filter (where is_his) his, count(distinct one) filter (where not is_his and made) money from (
       select iif(transfer <> '', transfer, id) one, party in (${OWN}) is_his, ${MADE} made
       from money_order where company = :company and state = 0)`,
    key,
  )!
  return { stores, orders: orders + waiting.his, others, money: waiting.money }
}

export type OwnDocuments = ReturnType<typeof ownDocuments>
/** Without the grant for all documents a member sees those that he made, and those of his customers. */
export const ownDocuments = (viewer: Omit<Viewer, 'db' | 'company'>, seesAll: boolean) => ({
  condition: seesAll ? 'true' : `(maker = :account or party in (${OWN_STORES}))`,
  parameters: ownValues(viewer),
})

const orOthers = (own: OwnDocuments, ...others: string[]): OwnDocuments => ({
  ...own,
  condition: `(${[own.condition, ...others].join(' or ')})`,
})

/** What has come back of what somebody sold, or bought, lowers his figures: it is his affair, whoever wrote it down. */
const OWN_RETURNS = `exists (select 1 from trade returned
  where returned.company = trade.company and returned.id = trade.source and returned.maker = :account)`
export function ownTrades(viewer: Omit<Viewer, 'db' | 'company'>, kind: TradeKind): OwnDocuments {
  const own = ownDocuments(viewer, mayDo(viewer.member, tradeRights[kind].seeAll))
  return trades[kind].isRefund ? orOthers(own, OWN_RETURNS) : own
}

/** The documents of a kind that lists show to the viewer, those behind figures and in forms of money included. */
export function seenTrades(viewer: Omit<Viewer, 'db' | 'company'>, kind: TradeKind): OwnDocuments {
  if (mayDo(viewer.member, tradeRights[kind].count)) return ownDocuments(viewer, true)
  return orOthers(ownTrades(viewer, kind), dealtWith(viewer, trades[kind].party))
}

/** What the viewer may open, print or draw, whatever leads him there: that of which a list would tell him. */
export const openTrades = (viewer: Omit<Viewer, 'db' | 'company'>): OwnDocuments => ({
  condition: `(${tradeKinds.map((kind) => `kind = '${kind}' and ${seenTrades(viewer, kind).condition}`).join(' or ')})`,
  parameters: ownValues(viewer),
})

/** The money documents that lists show to the viewer: also those of parties with whom he settles. */
export function seenMoney(viewer: Omit<Viewer, 'db' | 'company'>, kind: keyof typeof moneyRights): OwnDocuments {
  if (mayDo(viewer.member, ['query-orders-all', ...moneyRights[kind].count])) return ownDocuments(viewer, true)
  const sides = (['store', 'supplier', 'member'] as const).map(
    (side, place) => `biz_type = ${place + 1} and ${dealtWith(viewer, side)}`,
  )
  return orOthers(ownDocuments(viewer, false), ...sides)
}
