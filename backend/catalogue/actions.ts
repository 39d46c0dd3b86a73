/*
 * Builds the same four actions for whichever list of names it is given, so that lists differ only
 * in their description and rights. The edit right guards both saving and sorting, remove guards
 * deletion, and reading takes membership with a role. The company comes from the checked context,
 * not from the form.
 */
import { action, type Access } from '../action.ts'
import { id, list, object, text } from '../input.ts'
import { deleteName, listNames, saveName, sortNames, type Names } from './names.ts'

/** The actions of a list of names; who may see the goods may read it. */
export const nameActions = (names: Names, { edit, remove }: Record<'edit' | 'remove', Access>) => ({
  list: action({
    access: 'member',
    input: object({ keyword: text(64) }),
    run: ({ db, company }, { keyword }) => listNames(db, names, company, keyword),
  }),
  save: action({
    access: edit,
    writes: true,
    input: object({ id, data: object({ name: text(50) }) }),
    run: ({ db, company, now }, { id, data }) => saveName(db, names, company, id, data.name, now),
  }),
  delete: action({
    access: remove,
    writes: true,
    input: object({ id }),
    run: ({ db, company }, { id }) => deleteName(db, names, company, id),
  }),
  sort: action({
    access: edit,
    writes: true,
    input: object({ sortIds: list(id) }),
    run: ({ db, company }, { sortIds }) => sortNames(db, names, company, sortIds),
  }),
})
