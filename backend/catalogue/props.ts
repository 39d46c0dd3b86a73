/*
 * Lists, adds and changes the spec properties of one company, each row keeping its values as a
 * JSON array in `items`.
 */
import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'

interface Prop {
  code: string
  name: string
  values: string[]
}

/** The company's own spec properties; the phone adds the built-in ones. */
export const listProps = (db: Database, company: string) =>
  db
    .all<{ items: string }>(
      `select id as _id, '' as pid, code, name, items from prop where company = :company order by create_time, id`,
      { company },
    )
    .map(({ items, ...prop }) => ({ ...prop, values: JSON.parse(items) }))

export function saveProp(db: Database, company: string, id: string, { code, name, values }: Prop, now: number): void {
  // Empty values go first, so that ['S', '', ''] counts as the single value 'S' and is not refused
  // as a repetition below.
  const items = values.filter(Boolean)
  if (!name || !items.length) refuse('请先配置规格属性')
  if (new Set(items).size < items.length) refuse('规格值重复，禁止重复添加')
  const prop = { company, name, items: JSON.stringify(items) }
  // Without an id a new row is made. An update sets only `name` and `items`: the stored `code`
  // stays, whatever was sent, and so does the place in the list.
  if (!id) {
    db.run(
      `insert into prop (company, id, code, name, items, create_time)
       values (:company, :id, :code, :name, :items, :now)`,
      { ...prop, id: newId(), code, now },
    )
  } else if (
    !db.run('update prop set name = :name, items = :items where company = :company and id = :id', { ...prop, id })
  ) {
    refuse('该规格属性已删除')
  }
}
