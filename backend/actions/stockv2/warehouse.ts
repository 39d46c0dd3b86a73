import { mayUseWarehouse } from '../../accounts/members.ts'
import { action } from '../../call.ts'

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
