import type { Database } from '../../database/index.ts'
import type { PainterTemplateEntry, PanelOptions } from '../../shared.ts'

/** A company's own picture template: how it is offered, and what stands on it. */
export interface OwnTemplate extends PainterTemplateEntry {
  panel: PanelOptions
}

const NAME = 'ownPictures'

export function listOwnTemplates(db: Database, company: string): OwnTemplate[] {
  const row = db.one<{ data: string }>('select data from setting where company = :company and name = :name', {
    company,
    name: NAME,
  })
  return row ? JSON.parse(row.data).list : []
}

/** Takes the place of those that the company has had. */
export function saveOwnTemplates(db: Database, company: string, list: OwnTemplate[]): void {
  db.run(
    `insert into setting (company, name, data) values (:company, :name, :data)
     on conflict (company, name) do update set data = excluded.data`,
    { company, name: NAME, data: JSON.stringify({ list }) },
  )
}
