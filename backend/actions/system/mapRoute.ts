/*
 * Saves and deletes routes, which are groups of the kind `route` and share their code with the
 * categories.
 */
import { action } from '../../action.ts'
import { deleteGroup, saveGroup } from '../../catalogue/groups.ts'
import { id, object, text } from '../../input.ts'

/**
 * A route saved without a type belongs to `store`.
 */
const type = text(20).default('store')

export const saveRoute = action({
  access: ['store-routes', 'store-routes-edit'],
  writes: true,
  input: object({ id: id, data: object({ name: text(50), type }) }),
  run: ({ db, company, now }, { id, data }) => saveGroup(db, company, 'route', id, data, now),
})

export const deleteRoute = action({
  access: 'store-routes-delete',
  writes: true,
  input: object({ id: id }),
  run: ({ db, company }, { id }) => deleteGroup(db, company, 'route', id),
})
