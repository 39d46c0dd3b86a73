import { newId, type Database } from '../database/index.ts'
import { TEMPLATE_CATALOGUES } from '../shared.ts'

interface Row {
  id: string
  type: string
  company: string
  data: string
}
export interface TemplateForm {
  name: string
  orders_types: string[]
  printer_types: string[]
  imgUrl: string
  /** A page, or a list of them. */
  data: unknown
}

const shown = ({ id, type, company, data }: Row) => ({ ...JSON.parse(data), _id: id, type, company_id: company })

/** The company's own templates of one type, newest first. */
export const listTemplates = (db: Database, company: string, type: string): (TemplateForm & { _id: string })[] =>
  db
    .all<Row>(
      `select id, type, company, data from template where company = :company and type = :type
       order by create_time desc, id`,
      { company, type },
    )
    .map(shown)

export function findTemplate(db: Database, company: string, id: string) {
  const query = 'select id, type, company, data from template where company = :company and id = :id'
  const row = db.one<Row>(query, { company, id })
  return row && shown(row)
}

/** One that every company has from the start. Full sheets are drawn by code and hold no data. */
export async function builtInTemplate(id: string) {
  const catalogues = Object.values(TEMPLATE_CATALOGUES)
  for (const catalogue of catalogues) {
    const entry = (await catalogue.list()).find(({ value }) => value === id)
    if (!entry) continue
    const { orders_type: orders_types, value: _id, ...rest } = entry
    return {
      ...rest,
      _id,
      orders_types,
      printer_types: [],
      system: true,
      data: (await catalogue.getTemplate(id)) ?? {},
    }
  }
}

/** Changes a template of the company's own; whatever else it was made from stays as it is. Answers its id. */
export function saveTemplate(
  db: Database,
  company: string,
  { id, type, ...form }: TemplateForm & { id: string; type: string },
  now: number,
): string {
  const data = JSON.stringify(form)
  const changed = 'update template set type = :type, data = :data where company = :company and id = :id'
  if (db.run(changed, { company, id, type, data })) return id
  const added = newId()
  db.run(`insert into template (company, id, type, create_time, data) values (:company, :added, :type, :now, :data)`, {
    company,
    added,
    type,
    now,
    data,
  })
  return added
}

export const removeTemplate = (db: Database, company: string, id: string): boolean =>
  !!db.run('delete from template where company = :company and id = :id', { company, id })
