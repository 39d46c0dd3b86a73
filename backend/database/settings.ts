import type { Database } from './index.ts'

/** What a company has set under a name; nothing as long as nobody has. */
export function readSetting<T = Record<string, any>>(db: Database, company: string, name: string): T | undefined {
  const row = db.one<{ data: string }>('select data from setting where company = :company and name = :name', {
    company,
    name,
  })
  return row && (JSON.parse(row.data) as T)
}

export const saveSetting = (db: Database, company: string, name: string, data: object): void =>
  void db.run(
    `insert into setting (company, name, data) values (:company, :name, :data)
     on conflict (company, name) do update set data = excluded.data`,
    { company, name, data: JSON.stringify(data) },
  )
