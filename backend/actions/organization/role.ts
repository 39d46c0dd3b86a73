/*
 * Lets administrators list, read, save and delete the roles of their own company, passing the
 * database and company on to the role functions.
 */
import { deleteRole, findRole, listRoles, saveRole } from '../../accounts/roles.ts'
import { action, page } from '../../action.ts'
import { flag, id, list as listOf, object, paging, text, time } from '../../input.ts'

/**
 * With the default removed, a call without pageSize reaches listRoles with it undefined rather
 * than with the usual page size.
 */
export const list = action({
  access: 'admin',
  input: object({
    keyword: text(64),
    hasCount: flag,
    lastId: id,
    pageSize: paging.pageSize.removeDefault().optional(),
  }),
  run({ db, company }, query) {
    const { rows, total } = listRoles(db, company, query)
    return page(rows, total)
  },
})

export const detail = action({
  access: 'admin',
  input: object({ id }),
  run: ({ db, company }, { id }) => findRole(db, company, id),
})

/**
 * Left-out permissions become an empty list here, while saving a member keeps them undefined.
 */
export const save = action({
  access: 'admin',
  writes: true,
  input: object({
    id,
    data: object({
      name: text(50),
      code: text(50),
      remark: text(500),
      permissions: listOf(text(64), 500).default([]),
      update_time: time.optional(),
    }),
  }),
  run: ({ db, company, now }, { id, data }) => saveRole(db, company, id, data, now),
})

export { remove as delete }
const remove = action({
  access: 'admin',
  writes: true,
  input: object({ id }),
  run: ({ db, company }, { id }) => deleteRole(db, company, id),
})
