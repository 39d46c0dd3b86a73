import type { z } from 'zod'
import type { Database } from '../database/index.ts'
import type { object } from '../input.ts'
import { page } from '../page.ts'
import { refuse } from '../refuse.ts'
import { isFound, soughtFor, UPDATE_TIME, type partyQuery } from './parties.ts'

const COLUMNS = `id as _id, name, create_time, ${UPDATE_TIME} as update_time, data`
const record = ({ data, ...columns }: Record<string, any>) => ({ ...JSON.parse(data), ...columns })

/** One supplier, deleted ones too: documents still name them. */
export function findSupplier(db: Database, company: string, id: string): Record<string, any> {
  const row = db.one(`select ${COLUMNS} from supplier where company = :company and id = :id`, { company, id })
  return row ? record(row) : refuse('没有找到该供应商')
}

/** The newest first; the total is counted with the first page only. */
export function listSuppliers(
  db: Database,
  company: string,
  query: z.infer<ReturnType<typeof object<typeof partyQuery>>>,
) {
  const from = `from supplier where company = :company and hidden = 0 and ${isFound}`
  const { lastId, pageNo, pageSize, totalCount } = query
  const values = { company, ...soughtFor(query.keyword) }
  const rows = db.all(
    `select ${COLUMNS} ${from} and (:lastId = '' or (create_time, id) <
       (select create_time, id from supplier where company = :company and id = :lastId))
     order by create_time desc, id desc limit :pageSize offset :offset`,
    { ...values, lastId, pageSize, offset: lastId ? 0 : (pageNo - 1) * pageSize },
  )
  const total = lastId ? totalCount : db.one<{ total: number }>(`select count(*) total ${from}`, values)!.total
  return page(rows.map(record), total)
}
