import { action } from '../../call.ts'
import { findParty, listParties, partyFields, partyQuery, saveParty } from '../../catalogue/parties.ts'
import { id, object } from '../../input.ts'

export const listSupplier = action({
  access: 'member',
  input: object(partyQuery),
  run: ({ db, company }, query) => listParties(db, 'supplier', company, query),
})

export const getSupplier = action({
  access: 'member',
  input: object({ supplierId: id }),
  run: ({ db, company }, { supplierId }) => findParty(db, 'supplier', company, supplierId),
})

export const saveSupplier = action({
  access: 'supplier-create',
  writes: true,
  input: object({ supplierId: id, data: object(partyFields) }),
  run: ({ db, company, now }, { supplierId, data }) => saveParty(db, 'supplier', company, supplierId, data, now),
})
