import { action } from '../../call.ts'
import { findParty, listParties, partyFields, partyQuery, saveParty } from '../../catalogue/parties.ts'
import { checkMayEdit, visibleStores } from '../../catalogue/stores.ts'
import { id, object } from '../../input.ts'

export const listStore = action({
  access: 'member',
  input: object(partyQuery),
  run(context, query) {
    const { condition, parameters } = visibleStores(context)
    return listParties(context.db, 'store', context.company, query, condition, parameters)
  },
})

export const getStore = action({
  access: 'member',
  input: object({ storeId: id }),
  run: ({ db, company }, { storeId }) => findParty(db, 'store', company, storeId),
})

export const saveStore = action({
  access: ['store-edit', 'update-store-all'],
  writes: true,
  input: object({ storeId: id, data: object(partyFields) }),
  run(context, { storeId, data }) {
    const { db, company, account, member, now } = context
    if (storeId) checkMayEdit(context, storeId)
    return saveParty(db, 'store', company, storeId, data, now, { maker: account, owner: member.id })
  },
})
