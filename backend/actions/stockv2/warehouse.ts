import { mayUseWarehouse } from '../../accounts/members.ts'
import { action, refuse } from '../../call.ts'
import { id, object } from '../../input.ts'

export const list = action({
  access: 'member',
  run({ db, company, member }) {
    const rows = db.all<{ _id: string; name: string; sort: number; state: number }>(
      `select id as _id, name, sort, state from warehouse
       where company = :company and deleted = 0 order by sort, create_time, id`,
      { company },
    )
    return rows.filter(({ _id }) => mayUseWarehouse(member, _id))
  },
})

export const detail = action({
  access: 'member',
  input: object({ id }),
  run({ db, company }, { id }) {
    const row = db.one<{ _id: string; name: string; sort: number; state: number }>(
      'select id as _id, name, sort, state from warehouse where company = :company and id = :id and deleted = 0',
      { company, id },
    )
    return row ? { ...row, warehouse_name: row.name } : refuse('该仓库不存在或已删除')
  },
})
