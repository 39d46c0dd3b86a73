import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { deleteNode, type Tree } from './trees.ts'

/** Sales areas, a tree of any depth. Customers and members name theirs in `area_ids` of their data. */
export const areas: Tree = { table: 'area', what: '区域' }

const USERS = { store: '客户', member: '成员' }

export function deleteArea(db: Database, company: string, id: string): void {
  for (const [table, who] of Object.entries(USERS)) {
    const used = db.one(
      `select 1 from ${table}, json_each(${table}.data, '$.area_ids') area
       where company = :company and area.value = :id`,
      { company, id },
    )
    if (used) refuse(`该区域下还有${who}，不能删除`)
  }
  deleteNode(db, areas, company, id)
}
