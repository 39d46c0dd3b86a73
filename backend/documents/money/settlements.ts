/*
 * Answers one page of money documents picked by their ids, together with the lines that each one
 * settles. The distinct parties behind the ids are judged first, and those that pass become an SQL
 * condition. Page and total share this condition, so the count fits what can be paged through. The
 * settled lines are fetched once for all rows of the page and matched by id.
 */
import type { z } from 'zod'
import type { Viewer } from '../../accounts/viewer.ts'
import { id, list, object, paging, text } from '../../input.ts'
import { page, type Page } from '../../page.ts'
import { seesSettlements } from '../trade/sight.ts'
import { MONEY_COLUMNS, readMoney, settledLines, type MoneyRow } from './money.ts'

export const settlementsQuery = object({
  ...paging,
  ordersIds: list(id, 1000).default([]),
  dateSort: text(10),
})

/** Those of the money documents with these ids that the viewer may see, each with what it settles. */
export function listSettlements(
  viewer: Viewer,
  { ordersIds, dateSort, pageNo, pageSize }: z.infer<typeof settlementsQuery>,
): Page {
  const { db, company } = viewer
  const named = `company = :company and id in (select value from json_each(:ids)) and state >= 0`
  // One bound parameter carries up to 1000 ids this way; an empty list becomes `[]`, matches
  // nothing and yields an empty page.
  const ids = JSON.stringify(ordersIds)
  const parties = db
    .all<{ party: string; biz_type: number }>(`select distinct party, biz_type from money_order where ${named}`, {
      company,
      ids,
    })
    .filter(({ party, biz_type }) => seesSettlements(viewer, party, biz_type))
  const conditions = `${named} and party in (select value from json_each(:parties))`
  const parameters = { company, ids, parties: JSON.stringify(parties.map(({ party }) => party)) }
  // The id comes last to break ties: without it, documents with equal times could turn up on two
  // pages or on none.
  const order = dateSort === 'desc' ? 'orders_date desc, create_time desc, id desc' : 'orders_date, create_time, id'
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
