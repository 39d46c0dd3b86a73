import { z } from 'zod'
import { action, refuse } from '../../action.ts'
import { readSetting, saveSetting } from '../../database/settings.ts'
import { list, object, record, text } from '../../input.ts'
import { pageThemes, tableColumnPresets } from '../../shared.ts'

export const getThemeData = action({
  access: 'member',
  input: object({ name: text(64) }),
  run({ db, company }, { name }) {
    const data = readSetting(db, company, name)
    return data ? { data } : {}
  },
})

/** All documents read them: one that has no name would stop every sale. */
const settings = record.pipe(
  z.looseObject({ tableColumns: list(z.looseObject({ name: z.string() }), 1000).optional() }),
)

/** Settings of the whole company. Any member may choose a picture template, which lies in the records named "…View". */
export const saveThemeData = action({
  access: 'member',
  writes: true,
  input: object({ name: text(64), data: settings }),
  run({ db, company, member }, { name, data }) {
    if (!Object.hasOwn(pageThemes, name) && !Object.hasOwn(tableColumnPresets, name)) refuse('没有这项设置')
    if (!member.isAdmin && !name.endsWith('View')) refuse('仅管理员可以修改页面设置', 'no-permission')
    const { expireTime: _, ...stored } = data
    saveSetting(db, company, name, stored)
  },
})
