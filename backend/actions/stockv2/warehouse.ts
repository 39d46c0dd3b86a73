import { mayUseWarehouse } from '../../accounts/members.ts'
import { action, refuse } from '../../call.ts'
import { flag, id, object } from '../../input.ts'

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

/** While a warehouse is counted nothing else moves its goods. */
export const updateLock = action({
  access: 'stock-invetak-create',
  writes: true,
  input: object({ id, locked: flag }),
  run({ db, company, member }, { id, locked }) {
    if (!mayUseWarehouse(member, id)) refuse('您没有该仓库的权限', 'no-permission')
    const found = db.run('update warehouse set state = :state where company = :company and id = :id and deleted = 0', {
      company,
      id,
      state: locked ? 2 : 1,
    })
    if (!found) refuse('该仓库不存在或已删除')
  },
})
