import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { reorder } from './order.ts'

/** Records below one another that the user orders level by level. */
export interface Tree {
  table: 'category' | 'area'
  /** What people call one of its records. */
  what: string
  /** How deep it may get. */
  levels?: number
  /** How many records one level may have. */
  most?: number
}

export interface Node {
  _id: string
  name: string
  /** The record above, "" at the top level. */
  pid: string
}

export const listTree = (db: Database, { table }: Tree, company: string): Node[] =>
  db.all(`select id as _id, name, pid from ${table} where company = :company order by sort, id`, { company })

export const listLevel = (db: Database, { table }: Tree, company: string, pid: string): Node[] =>
  db.all(
    `select id as _id, name, pid from ${table} where company = :company and pid = :pid order by sort, create_time, id`,
    { company, pid },
  )

const findNode = (db: Database, { table }: Tree, company: string, id: string) =>
  db.one<Node>(`select id as _id, name, pid from ${table} where company = :company and id = :id`, { company, id })

/** On which level records below this one lie; the top level is 1. */
function levelBelow(db: Database, tree: Tree, company: string, pid: string): number {
  if (!pid) return 1
  const above = findNode(db, tree, company, pid) ?? refuse(`上级${tree.what}已删除`)
  return levelBelow(db, tree, company, above.pid) + 1
}

/** Without an id the record is added at the end of its level; else it takes the new name. */
export function saveNode(
  db: Database,
  tree: Tree,
  company: string,
  id: string,
  { name, pid }: Omit<Node, '_id'>,
  now: number,
): void {
  const { table, what, levels = Infinity, most = Infinity } = tree
  if (!name) refuse(`请输入${what}名称`)
  const level = id ? (findNode(db, tree, company, id) ?? refuse(`该${what}已删除`)).pid : pid
  const same = listLevel(db, tree, company, level).some((node) => node._id !== id && node.name === name)
  if (same) refuse(`该${what}已存在`)
  if (id) {
    db.run(`update ${table} set name = :name where company = :company and id = :id`, { company, id, name })
    return
  }
  if (levelBelow(db, tree, company, pid) > levels) refuse(`${what}最多${['', '一', '两', '三'][levels]}级`)
  const { count, last } = db.one<{ count: number; last: number }>(
    `select count(*) count, coalesce(max(sort), 0) last from ${table} where company = :company and pid = :pid`,
    { company, pid },
  )!
  if (count >= most) refuse(`每级最多${most}个${what}`)
  db.run(
    `insert into ${table} (company, id, pid, name, sort, create_time)
     values (:company, :id, :pid, :name, :sort, :now)`,
    { company, id: newId(), pid, name, sort: last + 1, now },
  )
}

export function deleteNode(db: Database, { table, what }: Tree, company: string, id: string): void {
  if (db.one(`select 1 from ${table} where company = :company and pid = :id`, { company, id })) {
    refuse(`请先删除该${what}的下级${what}`)
  }
  db.run(`delete from ${table} where company = :company and id = :id`, { company, id })
}

/** Orders one level, the one that the first known id lies on. */
export function sortNodes(db: Database, tree: Tree, company: string, wanted: string[]): void {
  const known = wanted.map((id) => findNode(db, tree, company, id)).find((node) => !!node)
  if (!known) return
  const present = listLevel(db, tree, company, known.pid).map(({ _id }) => _id)
  reorder(db, tree.table, company, present, wanted)
}
