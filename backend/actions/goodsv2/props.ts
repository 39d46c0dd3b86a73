/*
 * Lists, saves and deletes the company's goods properties, each a code and a name with up to 256
 * values. Changing them takes the same right as editing goods.
 */
import { action } from '../../action.ts'
import { listProps as listAll, saveProp } from '../../catalogue/props.ts'
import { id, list, object, text } from '../../input.ts'

export const listProps = action({ access: 'member', run: ({ db, company }) => listAll(db, company) })

export const saveProps = action({
  access: 'goods-edit',
  writes: true,
  input: object({ id, data: object({ code: text(64), name: text(50), values: list(text(50), 256) }) }),
  run: ({ db, company, now }, { id, data }) => saveProp(db, company, id, data, now),
})

export const deleteProps = action({
  access: 'goods-edit',
  writes: true,
  input: object({ id }),
  // The row is really removed, unlike goods, which are only marked. An unknown id passes silently,
  // and void keeps the statement's result out of the answer.
  run: ({ db, company }, { id }) =>
    void db.run('delete from prop where company = :company and id = :id', { company, id }),
})
