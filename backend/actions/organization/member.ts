import { action, page } from '../../call.ts'
import { flag, object, paging, text } from '../../input.ts'

/** The members to choose from, the newest first. The short list has the creator only when he is asked for. */
export const list = action({
  access: 'member',
  input: object({ keyword: text(64), simple: flag, hasCreator: flag, pageSize: paging.pageSize }),
  run({ db, company }, { keyword, simple, hasCreator, pageSize }) {
    const from = `from member where company = :company and instr(lower(name), :keyword) and (:all or role <> 'creator')`
    const values = { company, keyword: keyword.toLowerCase(), all: !simple || hasCreator }
    const rows = db.all(
      `select id as _id, name, name as member_name ${from} order by create_time desc, id desc limit :pageSize`,
      { ...values, pageSize },
    )
    return page(rows, db.one<{ total: number }>(`select count(*) total ${from}`, values)!.total)
  },
})
