import { action, refuse } from '../../call.ts'
import { newId } from '../../database/index.ts'
import { reorder } from '../../dictionaries.ts'
import { flag, id, list, object, text } from '../../input.ts'

interface Category {
  _id: string
  name: string
  pid: string
}

const MOST_PER_LEVEL = 50

export const listCategory = action({
  access: 'member',
  input: object({ parentId: id, all: flag, tree: flag, keyword: text(64) }),
  run({ db, company }, { parentId, all, tree, keyword }) {
    const rows = db.all<Category>(
      'select id as _id, name, pid from category where company = :company order by sort, id',
      { company },
    )
    const word = keyword.toLowerCase()
    const fits = ({ name }: Category) => name.toLowerCase().includes(word)
    const below = (pid: string) => rows.filter((row) => row.pid === pid)
    // A top category stays when one of its children is what was looked for.
    const kept = rows.filter((row) => fits(row) || below(row._id).some(fits))
    if (!tree) return all ? kept : kept.filter((row) => row.pid === parentId)
    return kept
      .filter(({ pid }) => !pid)
      .map((row) => ({ ...row, children: fits(row) ? below(row._id) : below(row._id).filter(fits) }))
  },
})

export const saveCategory = action({
  access: 'goods-category-edit',
  writes: true,
  input: object({ id, data: object({ name: text(50), pid: id }) }),
  run({ db, company, now }, { id, data: { name, pid } }) {
    if (!name) refuse('请输入分类名称')
    if (id) {
      if (!db.run('update category set name = :name where company = :company and id = :id', { company, id, name })) {
        refuse('该分类已删除')
      }
      return
    }
    const parent =
      pid && db.one<Category>('select pid from category where company = :company and id = :pid', { company, pid })
    if (pid && !parent) refuse('上级分类已删除')
    if (parent && parent.pid) refuse('分类最多两级')
    const { count, last } = db.one<{ count: number; last: number }>(
      'select count(*) count, coalesce(max(sort), 0) last from category where company = :company and pid = :pid',
      { company, pid },
    )!
    if (count >= MOST_PER_LEVEL) refuse(`每级最多${MOST_PER_LEVEL}个分类`)
    db.run(
      `insert into category (company, id, pid, name, sort, create_time)
       values (:company, :id, :pid, :name, :sort, :now)`,
      { company, id: newId(), pid, name, sort: last + 1, now },
    )
  },
})

export const deleteCategory = action({
  access: 'goods-category-delete',
  writes: true,
  input: object({ id }),
  run({ db, company }, { id }) {
    if (db.one('select 1 from category where company = :company and pid = :id', { company, id })) {
      refuse('请先删除该分类下的二级分类')
    }
    db.run('delete from category where company = :company and id = :id', { company, id })
  },
})

/** Orders one level, the one that the first known id lies on. */
export const sortCategory = action({
  access: 'goods-category-edit',
  writes: true,
  input: object({ sortIds: list(id) }),
  run({ db, company }, { sortIds }) {
    const rows = db.all<Category>(
      'select id as _id, name, pid from category where company = :company order by sort, id',
      { company },
    )
    const level = rows.find(({ _id }) => sortIds.includes(_id))?.pid
    const present = rows.filter(({ pid }) => pid === level).map(({ _id }) => _id)
    reorder(db, 'category', company, present, sortIds)
  },
})
