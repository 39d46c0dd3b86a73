/*
 * Keeps the roles of one company in the `role` table and lists, reads, saves and deletes them.
 * Permissions are stored as JSON text and parsed by `record` on the way out, so callers get
 * arrays. The queries are bound to `company`, so an id of another company finds nothing.
 * `saveRole` reads through `findRole` before it changes a role, and `deleteRole` also cleans up
 * the members, who refer to roles by id in a JSON list.
 */
import { newId, type Database } from '../database/index.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { refuse } from '../refuse.ts'

export interface RoleData {
  name: string
  code: string
  remark: string
  permissions: string[]
  /** As the form has read it. */
  update_time?: number
}

interface RoleRow extends Omit<RoleData, 'permissions'> {
  _id: string
  permissions: string
  create_time: number
  update_time: number
}

const COLUMNS = 'id as _id, name, code, remark, permissions, create_time, update_time'
const record = (row: RoleRow) => ({ ...row, permissions: JSON.parse(row.permissions) as string[] })

interface RoleQuery {
  keyword: string
  lastId: string
  /** All roles without one. */
  pageSize?: number
  /** How many members hold each. */
  hasCount: boolean
}

/** The newest first. */
export function listRoles(db: Database, company: string, { keyword, lastId, pageSize, hasCount }: RoleQuery) {
  const from = `from role where company = :company and ${holds('lower(name)')}`
  const values = { company, ...soughtFor(keyword) }
  // Pages go on from the last row shown, and the id breaks ties of equal create_time, so roles
  // added meanwhile shift nothing. Without `pageSize` the limit is -1, which SQLite takes as none.
  const rows = db.all<RoleRow>(
    `select ${COLUMNS} ${from} and (:lastId = '' or (create_time, id) <
       (select create_time, id from role where company = :company and id = :lastId))
     order by create_time desc, id desc limit :size`,
    { ...values, lastId, size: pageSize ?? -1 },
  )
  const held = new Map(
    hasCount
      ? db
          .all<{ role: string; count: number }>(
            `select value role, count(*) count from member, json_each(member.role_ids)
             where company = :company and deleted = 0 group by value`,
            { company },
          )
          .map(({ role, count }) => [role, count])
      : [],
  )
  const listed = rows.map((row) => ({ ...record(row), ...(hasCount && { member_count: held.get(row._id) ?? 0 }) }))
  // `from` knows nothing of `lastId`, so the total is that of the whole search on each page.
  return { rows: listed, total: db.one<{ total: number }>(`select count(*) total ${from}`, values)!.total }
}

export function findRole(db: Database, company: string, id: string) {
  const row = db.one<RoleRow>(`select ${COLUMNS} from role where company = :company and id = :id`, { company, id })
  return row ? record(row) : refuse('该角色已删除')
}

/** Members that hold the role may do what it says from their next call on. */
export function saveRole(
  db: Database,
  company: string,
  id: string,
  { permissions, update_time, ...data }: RoleData,
  now: number,
) {
  if (!data.name) refuse('请填写角色名称')
  const before = id ? findRole(db, company, id) : undefined
  // A caller that sends no update_time skips this test. An update adds at least one to the old
  // value: stored 1000 and saved at 1000, it becomes 1001, so two saves within one millisecond
  // still differ.
  if (before && update_time !== undefined && update_time !== before.update_time) refuse('角色已被他人修改，请重新打开')
  db.run(
    before
      ? `update role set name = :name, code = :code, remark = :remark, permissions = :permissions,
           update_time = max(:now, update_time + 1)
         where company = :company and id = :id`
      : `insert into role (company, id, name, code, remark, permissions, create_time)
         values (:company, :id, :name, :code, :remark, :permissions, :now)`,
    { ...data, company, id: id || newId(), permissions: JSON.stringify([...new Set(permissions)]), now },
  )
}

/** The role goes, and with it what its members could do through it. */
export function deleteRole(db: Database, company: string, id: string): void {
  if (!db.run('delete from role where company = :company and id = :id', { company, id })) refuse('该角色已删除')
  // instr only narrows down the rows. The comparison of whole values takes the id out, so a longer
  // id that contains it stays.
  db.run(
    `update member set role_ids = (select json_group_array(value) from json_each(role_ids) where value <> :id)
     where company = :company and instr(role_ids, :id)`,
    { company, id },
  )
}
