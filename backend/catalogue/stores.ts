import { mayDo, type Member } from '../accounts/members.ts'
import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { constant } from '../shared.ts'

/** The caller as far as customers are his. */
interface Viewer {
  db: Database
  company: string
  account: string
  member: Member
}

/** Which customers a member sees: without the grant for all those that he made or looks after. */
export const visibleStores = ({ account, member }: Viewer) => ({
  condition: 'id <> :walkIn and (:all or maker = :account or owner = :own)',
  parameters: {
    walkIn: constant.WALK_IN_STORE_ID,
    all: mayDo(member, 'query-store-all'),
    account,
    own: member.id,
  },
})

/** What the company's creator has made counts as everybody's own. */
export function checkMayEdit({ db, company, account, member }: Viewer, storeId: string): void {
  if (storeId === constant.WALK_IN_STORE_ID) refuse('散客不能修改')
  const store = db.one<{ maker: string; owner: string; creator: string }>(
    `select maker, owner, creator from store join company on company.id = store.company
     where store.company = :company and store.id = :storeId and hidden = 0`,
    { company, storeId },
  )
  if (!store) refuse('该客户已删除')
  const isOwn = [account, store.creator].includes(store.maker) || store.owner === member.id
  if (!isOwn && !mayDo(member, 'update-store-all')) refuse('只能修改自己的客户', 'no-permission')
}
