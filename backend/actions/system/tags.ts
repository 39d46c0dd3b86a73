import { action } from '../../action.ts'
import { deleteGroup, listGroups, saveGroup } from '../../catalogue/groups.ts'
import { id, object, text } from '../../input.ts'

const type = text(20).default('store')

export const listTags = action({
  access: 'member',
  input: object({ type }),
  run: ({ db, company }, { type }) => listGroups(db, company, 'tag', type),
})

export const saveTags = action({
  access: ['store-tags', 'store-tags-edit'],
  writes: true,
  input: object({ tagId: id, data: object({ name: text(50), type }) }),
  run: ({ db, company, now }, { tagId, data }) => saveGroup(db, company, 'tag', tagId, data, now),
})

export const deleteTags = action({
  access: 'store-tags-delete',
  writes: true,
  input: object({ tagId: id }),
  run: ({ db, company }, { tagId }) => deleteGroup(db, company, 'tag', tagId),
})
