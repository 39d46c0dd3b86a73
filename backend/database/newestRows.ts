import type { Database } from './index.ts'

interface Wanted {
  columns: string
  table: string
  /** The conditions of a `where`; the company's is among them. */
  conditions: string
  values: { company: string } & Parameters<Database['all']>[1]
  /** Which page, as `paging` reads it from the request. */
  page: { lastId: string; pageNo: number; pageSize: number; totalCount: number }
  isOldestFirst?: boolean
  /** What tells which is newer, the weightiest first. */
  age?: readonly string[]
}

/**
 * One page of a table's rows, the newest first, and how many there are in all. Going on after the last row is as fast on
 * page 1000 as on the first; only the first page counts them.
 */
export function newestRows<Row = Record<string, any>>(
  db: Database,
  { columns, table, conditions, values, page, isOldestFirst = false, age = ['create_time', 'id'] }: Wanted,
): { rows: Row[]; total: number } {
  const { lastId, pageNo, pageSize, totalCount } = page
  const after = isOldestFirst ? '>' : '<'
  const next = `(${age.join()}) ${after} (select ${age.join()} from ${table} where company = :company and id = :lastId)`
  const rows = db.all<Row>(
    `select ${columns} from ${table} where ${conditions} ${lastId && `and ${next}`}
     order by ${age.map((column) => column + (isOldestFirst ? '' : ' desc')).join()} limit :size offset :offset`,
    { ...values, lastId, size: pageSize, offset: lastId ? 0 : (pageNo - 1) * pageSize },
  )
  const total = lastId
    ? totalCount
    : db.one<{ total: number }>(`select count(*) total from ${table} where ${conditions}`, values)!.total
  return { rows, total }
}
