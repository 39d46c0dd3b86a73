import { action, refuse } from '../../call.ts'
import { newId } from '../../database/index.ts'
import { id, list, object, text } from '../../input.ts'

export const listProps = action({
  access: 'member',
  run: ({ db, company }) =>
    db
      .all<{ items: string }>(
        `select id as _id, '' as pid, code, name, items from prop where company = :company order by create_time, id`,
        { company },
      )
      .map(({ items, ...prop }) => ({ ...prop, values: JSON.parse(items) })),
})

export const saveProps = action({
  access: 'goods-edit',
  writes: true,
  input: object({ id, data: object({ code: text(64), name: text(50), values: list(text(50), 256) }) }),
  run({ db, company, now }, { id, data: { code, name, values } }) {
    const items = values.filter(Boolean)
    if (!name || !items.length) refuse('请先配置规格属性')
    if (new Set(items).size < items.length) refuse('规格值重复，禁止重复添加')
    const prop = { company, name, items: JSON.stringify(items) }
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
  },
})

export const deleteProps = action({
  access: 'goods-edit',
  writes: true,
  input: object({ id }),
  run: ({ db, company }, { id }) =>
    void db.run('delete from prop where company = :company and id = :id', { company, id }),
})
