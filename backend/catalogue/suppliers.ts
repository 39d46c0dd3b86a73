import type { z } from 'zod'
import { mayDo, type Member } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import type { Database } from '../database/index.ts'
import { soughtFor } from '../database/keyword.ts'
import { newestRows } from '../database/newestRows.ts'
import type { object } from '../input.ts'
import { page } from '../page.ts'
import { refuse } from '../refuse.ts'
import { purchaseMoney } from '../shared.ts'
import { isFound, UPDATE_TIME, type partyQuery } from './parties.ts'

const COLUMNS = `id as _id, name, create_time, ${UPDATE_TIME} as update_time, data`
const record = ({ data, ...columns }: Record<string, any>) => ({ ...JSON.parse(data), ...columns })

/** One supplier, deleted ones too: documents still name them. */
export function findSupplier(db: Database, company: string, id: string): Record<string, any> {
  const row = db.one(`select ${COLUMNS} from supplier where company = :company and id = :id`, { company, id })
  return row ? record(row) : refuse('没有找到该供应商')
}

/**
 * A supplier as a member may know him. Forms let everybody pick one by his name; bank accounts, and what is noted of him,
 * are for those who deal with suppliers.
 */
const asKnown = (member: Member, supplier: Record<string, any>): Record<string, any> =>
  mayDo(member, ['supplier-query', 'supplier-create', ...purchaseMoney])
    ? supplier
    : { ...supplier, remark: '', identify_no: '', bank_name: '', bank_account: '', imgs: [] }

export const readSupplier = ({ db, company, member }: Viewer, id: string) =>
  asKnown(member, findSupplier(db, company, id))

export function listSuppliers(
  { db, company, member }: Viewer,
  /** With `isOn` those alone from whom something is bought still. */
  query: z.infer<ReturnType<typeof object<typeof partyQuery>>> & { isOn: boolean },
) {
  const isOn = query.isOn ? "and data ->> '$.state' is not 0" : ''
  const conditions = `company = :company and hidden = 0 ${isOn} and ${isFound}`
  const values = { company, ...soughtFor(query.keyword) }
  const wanted = { columns: COLUMNS, table: 'supplier', conditions, values, page: query }
  const { rows, total } = newestRows(db, wanted)
  return page(
    rows.map((row) => asKnown(member, record(row))),
    total,
  )
}
