/*
 * Keeps the warehouses of a company and decides which member may touch them. A warehouse that is
 * deleted stays as a row with `deleted = 1`, and the reads here filter on `deleted = 0`, so it is
 * answered like one that never was. The rights come from the member and are tested in code, not in
 * SQL. The state ties two actions together: `updateLock` sets it to 2 for a count, and deletion is
 * refused until it is set back.
 */
import { mayUseWarehouse, seenWarehouses, type Member } from '../../accounts/members.ts'
import { action, refuse } from '../../action.ts'
import { newId } from '../../database/index.ts'
import { flag, id, object, text } from '../../input.ts'

/**
 * Hidden warehouses don't count, so deleting one makes room again. With 4 the fifth is still made;
 * with 5 the next is refused.
 */
const MOST = 5

/**
 * Gives no answer to its callers, which carry on as if the right were there: it relies on `refuse`
 * ending the action.
 */
function checkGrant(member: Member, id: string): void {
  if (!mayUseWarehouse(member, id)) refuse('您没有该仓库的权限', 'no-permission')
}

export const list = action({
  access: 'member',
  run({ db, company, member }) {
    const rows = db.all<{ _id: string; name: string; sort: number; state: number }>(
      `select id as _id, name, sort, state from warehouse
       where company = :company and deleted = 0 order by sort, create_time, id`,
      { company },
    )
    // The filter keeps the order that the query gave.
    return rows.filter(({ _id }) => mayUseWarehouse(member, _id))
  },
})

export const save = action({
  access: 'stock-warehouse-create',
  writes: true,
  input: object({ id, data: object({ name: text(50) }) }),
  run({ db, company, member, now }, { id, data: { name } }) {
    if (!name) refuse('请填写仓库名称')
    if (id) {
      checkGrant(member, id)
      // The number of changed rows tells whether the warehouse exists. SQLite counts a matched row
      // even when the name stays the same, so saving the same name again isn't refused.
      const found = db.run('update warehouse set name = :name where company = :company and id = :id and deleted = 0', {
        company,
        id,
        name,
      })
      return found ? undefined : refuse('该仓库不存在或已删除')
    }
    const { count } = db.one<{ count: number }>(
      'select count(*) count from warehouse where company = :company and deleted = 0',
      { company },
    )!
    if (count >= MOST) refuse(`最多${MOST}个仓库`)
    const made = newId()
    db.run('insert into warehouse (company, id, name, create_time) values (:company, :made, :name, :now)', {
      company,
      made,
      name,
      now,
    })
    // With null there is no list of grants to extend. Otherwise `$[#]` appends the new code behind
    // the last one, and `update_time` has to grow even if the clock hasn't: from 1000, with now at
    // 1000 too, it becomes 1001.
    if (seenWarehouses(member) === null) return
    // He would not find it, and make it again.
    db.run(
      `update member set grants = json_insert(grants, '$[#]', :code), update_time = max(:now, update_time + 1)
       where company = :company and id = :member`,
      { company, member: member.id, code: `wh-${made}`, now },
    )
  },
})

/** Hides the warehouse: old stock orders still name it. */
const deleteWarehouse = action({
  access: 'stock-warehouse-delete',
  writes: true,
  input: object({ id }),
  run({ db, company, member }, { id }) {
    checkGrant(member, id)
    const warehouse = db.one<{ name: string; state: number }>(
      'select name, state from warehouse where company = :company and id = :id and deleted = 0',
      { company, id },
    )
    if (!warehouse) refuse('该仓库不存在或已删除')
    if (warehouse.state === 2) refuse(`仓库“${warehouse.name}”正在盘点，请解锁后再删除`)
    // One row with goods in it is enough to refuse; rows left at 0 don't hold the deletion up.
    const held = db.one('select 1 from stock where company = :company and warehouse = :id and quantity > 0', {
      company,
      id,
    })
    if (held) refuse(`仓库“${warehouse.name}”仍有库存，请先清空或调出`)
    // The warehouse may stand at either end of the transfer, giving the goods or getting them.
    const transfer = db.one<{ no: string }>(
      'select no from transfer where company = :company and :id in (warehouse, target) and state < 2',
      { company, id },
    )
    if (transfer) refuse(`调拨单${transfer.no}尚未执行，请先处理`)
    db.run('update warehouse set deleted = 1 where company = :company and id = :id', { company, id })
  },
})
export { deleteWarehouse as delete }

export const detail = action({
  access: 'member',
  input: object({ id }),
  run({ db, company }, { id }) {
    const row = db.one<{ _id: string; name: string; sort: number; state: number }>(
      'select id as _id, name, sort, state from warehouse where company = :company and id = :id and deleted = 0',
      { company, id },
    )
    // The name goes out twice, as `name` and as `warehouse_name`.
    return row ? { ...row, warehouse_name: row.name } : refuse('该仓库不存在或已删除')
  },
})

/** While a warehouse is counted nothing else moves its goods. */
export const updateLock = action({
  access: 'stock-invetak-create',
  writes: true,
  input: object({ id, locked: flag }),
  run({ db, company, member }, { id, locked }) {
    checkGrant(member, id)
    // Locking twice does no harm: the state is set, not toggled.
    const found = db.run('update warehouse set state = :state where company = :company and id = :id and deleted = 0', {
      company,
      id,
      state: locked ? 2 : 1,
    })
    if (!found) refuse('该仓库不存在或已删除')
  },
})
