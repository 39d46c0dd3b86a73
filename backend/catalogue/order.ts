import type { Database } from '../database/index.ts'

/** Puts the named records first, in the order sent; those not named follow in their old order. */
export function reorder(db: Database, table: string, company: string, present: string[], wanted: string[]): void {
  const named = [...new Set(wanted)].filter((one) => present.includes(one))
  const rest = present.filter((one) => !named.includes(one))
  for (const [sort, row] of [...named, ...rest].entries()) {
    db.run(`update ${table} set sort = :sort where company = :company and id = :row`, { company, row, sort: sort + 1 })
  }
}
