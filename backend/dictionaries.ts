import { action, refuse, type Access } from './call.ts'
import { newId, type Database } from './database/index.ts'
import { id, list, object, text } from './input.ts'

/** Puts the named records first, in the order sent; those not named follow in their old order. */
export function reorder(db: Database, table: string, company: string, present: string[], wanted: string[]): void {
  const named = [...new Set(wanted)].filter((one) => present.includes(one))
  const rest = present.filter((one) => !named.includes(one))
  for (const [sort, row] of [...named, ...rest].entries()) {
    db.run(`update ${table} set sort = :sort where company = :company and id = :row`, { company, row, sort: sort + 1 })
  }
}

interface Dictionary {
  table: 'brand' | 'unit'
  /** What people call one of its records. */
  what: string
  edit: Access
  remove: Access
}

/** A list of names that the user orders: brands and units are kept in the same way. Goods keep the copied name. */
export function dictionary({ table, what, edit, remove }: Dictionary) {
  return {
    list: action({
      access: 'member',
      input: object({ keyword: text(64) }),
      run: ({ db, company }, { keyword }) =>
        db.all(
          `select id as _id, name from ${table}
           where company = :company and instr(lower(name), lower(:keyword)) order by sort, id`,
          { company, keyword },
        ),
    }),
    save: action({
      access: edit,
      writes: true,
      input: object({ id, data: object({ name: text(50) }) }),
      run({ db, company, now }, { id, data: { name } }) {
        if (!name) refuse(`请填写${what}名称`)
        if (!id) {
          db.run(
            `insert into ${table} (company, id, name, sort, create_time)
             select :company, :id, :name, coalesce(max(sort), 0) + 1, :now from ${table} where company = :company`,
            { company, id: newId(), name, now },
          )
        } else if (
          !db.run(`update ${table} set name = :name where company = :company and id = :id`, { company, id, name })
        ) {
          refuse(`该${what}已删除`)
        }
      },
    }),
    delete: action({
      access: remove,
      writes: true,
      input: object({ id }),
      run: ({ db, company }, { id }) =>
        void db.run(`delete from ${table} where company = :company and id = :id`, { company, id }),
    }),
    sort: action({
      access: edit,
      writes: true,
      input: object({ sortIds: list(id) }),
      run({ db, company }, { sortIds }) {
        const rows = db.all<{ id: string }>(`select id from ${table} where company = :company order by sort, id`, {
          company,
        })
        reorder(
          db,
          table,
          company,
          rows.map((row) => row.id),
          sortIds,
        )
      },
    }),
  }
}
