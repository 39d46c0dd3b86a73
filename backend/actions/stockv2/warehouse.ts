import { action } from '../../call.ts'

export const list = action({
  access: 'member',
  run({ db, company, member }) {
    const rows = db.all<{ _id: string; name: string; sort: number; state: number }>(
      `select id as _id, name, sort, state from warehouse
       where company = :company and deleted = 0 order by sort, create_time, id`,
      { company },
    )
    // Grants for single warehouses leave out the others.
    const granted = member.permissions.filter((code) => code.startsWith('wh-'))
    if (member.isAdmin || !granted.length || member.permissions.includes('all-wh')) return rows
    return rows.filter(({ _id }) => granted.includes(`wh-${_id}`))
  },
})
