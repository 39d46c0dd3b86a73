/*
 * Lets members read the areas one level at a time, and admins save, delete and sort them. The work
 * is done by the shared tree code, which is told by `areas` which tree is meant; deletion has a
 * function of its own.
 */
import { action } from '../../action.ts'
import { areas, deleteArea as remove } from '../../catalogue/areas.ts'
import { listLevel, saveNode, sortNodes } from '../../catalogue/trees.ts'
import { id, list, object, text } from '../../input.ts'

export const listArea = action({
  access: 'member',
  input: object({ parentId: id }),
  // Just the id and the name go out, whatever else the level's rows hold.
  run: ({ db, company }, { parentId }) =>
    listLevel(db, areas, company, parentId).map(({ _id, name }) => ({ _id, name })),
})

export const saveArea = action({
  access: 'admin',
  writes: true,
  input: object({ id, data: object({ name: text(50), parent_id: id }) }),
  // The phone says `parent_id`, the tree code `pid`.
  run: ({ db, company, now }, { id, data: { name, parent_id: pid } }) =>
    saveNode(db, areas, company, id, { name, pid }, now),
})

export const deleteArea = action({
  access: 'admin',
  writes: true,
  input: object({ id }),
  run: ({ db, company }, { id }) => remove(db, company, id),
})

export const sortArea = action({
  access: 'admin',
  writes: true,
  input: object({ sortIds: list(id) }),
  run: ({ db, company }, { sortIds }) => sortNodes(db, areas, company, sortIds),
})
