import type { Database } from '../database/index.ts'
import { dayOf } from '../exact.ts'

/** The next number of a kind of document: "XSD20270118003" is the third sales order of that day. */
export function nextNumber(db: Database, company: string, prefix: string, now: number): string {
  const name = prefix + dayOf(now)
  const { value } = db.one<{ value: number }>(
    `insert into counter (company, name, value) values (:company, :name, 1)
     on conflict do update set value = value + 1 returning value`,
    { company, name },
  )!
  return name + String(value).padStart(3, '0')
}
