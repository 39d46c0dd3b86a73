/*
 * Lists, saves, deletes and sorts goods categories. Changes go through the generic tree functions,
 * which learn from the categories description which tree they work on; the company is passed each
 * time, so ids count only within it. Reading is open to members, and deleting has a right of its
 * own.
 */
import { action } from '../../action.ts'
import { categories, listCategories } from '../../catalogue/categories.ts'
import { deleteNode, saveNode, sortNodes } from '../../catalogue/trees.ts'
import { flag, id, list, object, text } from '../../input.ts'

export const listCategory = action({
  access: 'member',
  input: object({ parentId: id, all: flag, tree: flag, keyword: text(64) }),
  run: ({ db, company }, query) => listCategories(db, company, query),
})

export const saveCategory = action({
  access: 'goods-category-edit',
  writes: true,
  input: object({ id, data: object({ name: text(50), pid: id }) }),
  // An empty id makes a new category under pid, a filled one changes the existing category.
  run: ({ db, company, now }, { id, data }) => saveNode(db, categories, company, id, data, now),
})

export const deleteCategory = action({
  access: 'goods-category-delete',
  writes: true,
  input: object({ id }),
  run: ({ db, company }, { id }) => deleteNode(db, categories, company, id),
})

export const sortCategory = action({
  access: 'goods-category-edit',
  writes: true,
  input: object({ sortIds: list(id) }),
  run: ({ db, company }, { sortIds }) => sortNodes(db, categories, company, sortIds),
})
