import { action, refuse } from '../../call.ts'
import { newId } from '../../database/index.ts'
import { id, object } from '../../input.ts'
import { findParty, listParties, partyFields, partyQuery, searchText } from '../../parties.ts'

export const listSupplier = action({
  access: 'member',
  input: object(partyQuery),
  run: ({ db, company }, query) => listParties(db, 'supplier', query, 'true', { company }),
})

export const getSupplier = action({
  access: 'member',
  input: object({ supplierId: id }),
  run: ({ db, company }, { supplierId }) =>
    findParty(db, 'supplier', company, supplierId) ?? refuse('没有找到该供应商'),
})

export const saveSupplier = action({
  access: 'supplier-create',
  writes: true,
  input: object({ supplierId: id, data: object(partyFields) }),
  run({ db, company, now }, { supplierId, data: { name, ...data } }) {
    if (!name) refuse('请填写供应商名称')
    const values = { company, name, find: searchText({ name, ...data }), data: JSON.stringify(data) }
    if (!supplierId) {
      db.run(
        `insert into supplier (company, id, name, create_time, find, data)
         values (:company, :id, :name, :now, :find, :data)`,
        { ...values, id: newId(), now },
      )
    } else if (
      !db.run(
        `update supplier set name = :name, find = :find, data = json_patch(data, :data)
         where company = :company and id = :supplierId and hidden = 0`,
        { ...values, supplierId },
      )
    ) {
      refuse('该供应商已删除')
    }
  },
})
