import { action, refuse } from '../../call.ts'
import { newId, type Database } from '../../database/index.ts'
import { reorder } from '../../dictionaries.ts'
import { id, list, object, text } from '../../input.ts'

const level = (db: Database, company: string, pid: string) =>
  db.all<{ _id: string; name: string }>(
    'select id as _id, name from area where company = :company and pid = :pid order by sort, id',
    { company, pid },
  )

export const listArea = action({
  access: 'member',
  input: object({ parentId: id }),
  run: ({ db, company }, { parentId }) => level(db, company, parentId),
})

export const saveArea = action({
  access: 'admin',
  writes: true,
  input: object({ id, data: object({ name: text(50), parent_id: id }) }),
  run({ db, company, now }, { id, data: { name, parent_id: pid } }) {
    if (!name) refuse('请输入区域名称')
    if (id) {
      if (!db.run('update area set name = :name where company = :company and id = :id', { company, id, name })) {
        refuse('该区域已删除')
      }
      return
    }
    if (pid && !db.one('select 1 from area where company = :company and id = :pid', { company, pid })) {
      refuse('上级区域已删除')
    }
    db.run(
      `insert into area (company, id, pid, name, sort, create_time)
       select :company, :id, :pid, :name, coalesce(max(sort), 0) + 1, :now
       from area where company = :company and pid = :pid`,
      { company, id: newId(), pid, name, now },
    )
  },
})

export const deleteArea = action({
  access: 'admin',
  writes: true,
  input: object({ id }),
  run({ db, company }, { id }) {
    if (db.one('select 1 from area where company = :company and pid = :id', { company, id })) {
      refuse('请先删除该区域的下级区域')
    }
    for (const [table, who] of [
      ['store', '客户'],
      ['member', '成员'],
    ]) {
      const used = db.one(
        `select 1 from ${table}, json_each(${table}.data, '$.area_ids') area
         where company = :company and area.value = :id`,
        { company, id },
      )
      if (used) refuse(`该区域下还有${who}，不能删除`)
    }
    db.run('delete from area where company = :company and id = :id', { company, id })
  },
})

/** Orders one level, the one that the first known id lies on. */
export const sortArea = action({
  access: 'admin',
  writes: true,
  input: object({ sortIds: list(id) }),
  run({ db, company }, { sortIds }) {
    const row = db.one<{ pid: string }>(
      `select pid from area where company = :company and id in (select value from json_each(:ids)) limit 1`,
      { company, ids: JSON.stringify(sortIds) },
    )
    if (!row) return
    const present = level(db, company, row.pid).map(({ _id }) => _id)
    reorder(db, 'area', company, present, sortIds)
  },
})
