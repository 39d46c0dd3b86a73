import type { z } from 'zod'
import type { Viewer } from '../../accounts/viewer.ts'
import { id, list, object, paging, text } from '../../input.ts'
import { page, type Page } from '../../page.ts'
import { MONEY_COLUMNS, readMoney, settledLines, type MoneyRow } from './money.ts'

export const settlementsQuery = object({
  ...paging,
  ordersIds: list(id, 1000).default([]),
  dateSort: text(10),
})

/** The money documents with these ids, each with what it settles. */
export function listSettlements(
  { db, company }: Viewer,
  { ordersIds, dateSort, pageNo, pageSize }: z.infer<typeof settlementsQuery>,
): Page {
  const conditions = `company = :company and id in (select value from json_each(:ids)) and state >= 0`
  const parameters = { company, ids: JSON.stringify(ordersIds) }
  const order = dateSort === 'desc' ? 'orders_date desc, id desc' : 'orders_date, id'
  const rows = db.all<MoneyRow>(
    `select ${MONEY_COLUMNS} from money_order where ${conditions} order by ${order} limit :size offset :offset`,
    { ...parameters, size: pageSize, offset: (pageNo - 1) * pageSize },
  )
  const { total } = db.one<{ total: number }>(`select count(*) total from money_order where ${conditions}`, parameters)!
  const lines = settledLines(
    db,
    company,
    rows.map((row) => row.id),
  )
  return page(
    rows.map((row) => ({ ...readMoney(row), orders_list: lines.get(row.id) ?? [] })),
    total,
  )
}
