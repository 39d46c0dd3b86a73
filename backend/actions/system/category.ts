/*
 * Lists, saves and deletes categories, which are groups of the kind `cate`. The kind is fixed
 * here, so a request can't reach tags or routes through these actions.
 */
import { action } from '../../action.ts'
import { deleteGroup, listGroups, saveGroup } from '../../catalogue/groups.ts'
import { id, object, text } from '../../input.ts'

/**
 * Left out, it means `store`, in listing as well as in saving.
 */
const type = text(20).default('store')

export const listCategory = action({
  access: 'member',
  input: object({ type }),
  run: ({ db, company }, { type }) => listGroups(db, company, 'cate', type),
})

export const saveCategory = action({
  access: ['store-cates', 'store-cates-edit'],
  writes: true,
  input: object({ id: id, data: object({ name: text(50), type }) }),
  run: ({ db, company, now }, { id, data }) => saveGroup(db, company, 'cate', id, data, now),
})

export const deleteCategory = action({
  access: 'store-cates-delete',
  writes: true,
  input: object({ id: id }),
  run: ({ db, company }, { id }) => deleteGroup(db, company, 'cate', id),
})
