import type { Database } from '../database/index.ts'
import { isIn, soughtFor } from '../database/keyword.ts'
import { listTree, type Node, type Tree } from './trees.ts'

export const categories: Tree = { table: 'category', what: '分类', levels: 2, most: 50 }

interface CategoryQuery {
  parentId: string
  /** Both levels. */
  all: boolean
  /** The second level as `children` of the first. */
  tree: boolean
  keyword: string
}

export function listCategories(db: Database, company: string, { parentId, all, tree, keyword }: CategoryQuery) {
  const rows = listTree(db, categories, company)
  const sought = soughtFor(keyword)
  const fits = ({ name }: Node) => isIn(name.toLowerCase(), sought)
  const below = (pid: string) => rows.filter((row) => row.pid === pid)
  // A top category stays when one of its children is what was looked for.
  const kept = rows.filter((row) => fits(row) || below(row._id).some(fits))
  if (!tree) return all ? kept : kept.filter((row) => row.pid === parentId)
  return kept
    .filter(({ pid }) => !pid)
    .map((row) => ({ ...row, children: fits(row) ? below(row._id) : below(row._id).filter(fits) }))
}
