import { mayDo } from '../../accounts/members.ts'
import { action, refuse } from '../../call.ts'
import { newId } from '../../database/index.ts'
import { id, object } from '../../input.ts'
import { findParty, listParties, partyFields, partyQuery, searchText } from '../../parties.ts'
import { constant } from '../../shared.ts'

const { WALK_IN_STORE_ID } = constant

/** Without the grant for all a member sees the customers that he made or looks after. */
export const listStore = action({
  access: 'member',
  input: object(partyQuery),
  run: ({ db, company, account, member }, query) =>
    listParties(db, 'store', query, 'id <> :walkIn and (:all or maker = :account or owner = :own)', {
      company,
      walkIn: WALK_IN_STORE_ID,
      all: mayDo(member, 'query-store-all'),
      account,
      own: member.id,
    }),
})

export const getStore = action({
  access: 'member',
  input: object({ storeId: id }),
  run: ({ db, company }, { storeId }) => findParty(db, 'store', company, storeId) ?? refuse('没有找到该客户'),
})

export const saveStore = action({
  access: ['store-edit', 'update-store-all'],
  writes: true,
  input: object({ storeId: id, data: object(partyFields) }),
  run({ db, company, account, member, now }, { storeId, data: { name, ...data } }) {
    if (!name) refuse('请填写客户名称')
    const values = { company, name, find: searchText({ name, ...data }), data: JSON.stringify(data) }
    if (!storeId) {
      db.run(
        `insert into store (company, id, name, maker, owner, create_time, find, data)
         values (:company, :id, :name, :account, :own, :now, :find, :data)`,
        { ...values, id: newId(), account, own: member.id, now },
      )
      return
    }
    if (storeId === WALK_IN_STORE_ID) refuse('散客不能修改')
    const store = db.one<{ maker: string; owner: string; creator: string }>(
      `select maker, owner, creator from store join company on company.id = store.company
       where store.company = :company and store.id = :storeId and hidden = 0`,
      { company, storeId },
    )
    if (!store) refuse('该客户已删除')
    // What the company's creator has made counts as everybody's own.
    const isOwn = [account, store.creator].includes(store.maker) || store.owner === member.id
    if (!isOwn && !mayDo(member, 'update-store-all')) refuse('只能修改自己的客户', 'no-permission')
    db.run(
      `update store set name = :name, find = :find, data = json_patch(data, :data)
       where company = :company and id = :storeId`,
      { ...values, storeId },
    )
  },
})
