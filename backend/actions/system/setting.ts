import { action, refuse } from '../../action.ts'
import { object, record, text } from '../../input.ts'
import { pageThemes, tableColumnPresets } from '../../shared.ts'

export const getThemeData = action({
  access: 'member',
  input: object({ name: text(64) }),
  run({ db, company }, { name }) {
    const row = db.one<{ data: string }>('select data from setting where company = :company and name = :name', {
      company,
      name,
    })
    return row ? { data: JSON.parse(row.data) } : {}
  },
})

/** Settings of the whole company. Any member may choose a picture template, which lies in the records named "…View". */
export const saveThemeData = action({
  access: 'member',
  writes: true,
  input: object({ name: text(64), data: record }),
  run({ db, company, member }, { name, data }) {
    if (!Object.hasOwn(pageThemes, name) && !Object.hasOwn(tableColumnPresets, name)) refuse('没有这项设置')
    if (!member.isAdmin && !name.endsWith('View')) refuse('仅管理员可以修改页面设置', 'no-permission')
    const { expireTime: _, ...stored } = data
    db.run(
      `insert into setting (company, name, data) values (:company, :name, :data)
       on conflict (company, name) do update set data = excluded.data`,
      { company, name, data: JSON.stringify(stored) },
    )
  },
})
