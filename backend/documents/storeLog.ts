import { z } from 'zod'
import { mayDo } from '../accounts/members.ts'
import { ofSeenStores } from '../catalogue/stores.ts'
import { toCents } from '../exact.ts'
import { id, object, paging } from '../input.ts'
import { page, type Page } from '../page.ts'
import { constant } from '../shared.ts'
import { dates, period } from './lists.ts'
import type { Viewer } from './who.ts'

export const logQuery = object({
  ...paging,
  ...period,
  storeId: id,
  memberId: id,
  logType: z.enum(['', 'visit', 'sales', 'sales-refund', 'receipt', 'payment']).default(''),
})

interface LogRow {
  _id: string
  log_type: string
  orders_date: number
  create_time: number
  store: string
  member: string
  amount: number
  no: string
  data: string
}

/** Visits and documents in one shape, read where they lie: a voided document is gone from the log at once. */
const ENTRIES = {
  visit: `select id as _id, 'visit' as log_type, log_date as orders_date, create_time, store, maker, member, 0 as amount,
    '' as no, data from visit where company = :company`,
  trade: `select id, kind, orders_date, create_time, party, maker, member, total, no, '{}' from trade
    where company = :company and kind in ('sales', 'sales-refund') and state > 0`,
  money: `select id, kind, orders_date, create_time, party, maker, member, amount, no, '{}' from money_order
    where company = :company and kind in ('receipt', 'payment') and biz_type = 1 and state = 1`,
}
const SOURCES: Record<string, (keyof typeof ENTRIES)[]> = {
  visit: ['visit'],
  sales: ['trade'],
  'sales-refund': ['trade'],
  receipt: ['money'],
  payment: ['money'],
}

/** What has happened with one customer or all of them, the newest first. */
export function listLog(viewer: Viewer, query: z.infer<typeof logQuery>): Page {
  const { db, company, account, member } = viewer
  const { storeId, memberId, logType, lastId, pageSize } = query
  const seen = ofSeenStores(viewer)
  const time = dates(query)
  const entries = (SOURCES[logType] ?? (Object.keys(ENTRIES) as (keyof typeof ENTRIES)[]))
    .map((name) => ENTRIES[name])
    .join(' union all ')
  const conditions = [
    seen.condition,
    time.condition,
    // Documents of colleagues need the same grant as in their lists.
    `(log_type = 'visit' or maker = :account or :allDocuments)`,
    storeId && 'store = :storeId',
    memberId && 'member = :memberId',
    logType && 'log_type = :logType',
  ]
    .filter(Boolean)
    .join(' and ')
  const parameters = {
    ...seen.values,
    ...time.parameters,
    company,
    account,
    allDocuments: mayDo(member, 'query-orders-all'),
    storeId,
    memberId,
    logType,
  }
  const last = lastId && `and (orders_date, _id) < (select orders_date, _id from entry where _id = :lastId)`
  const rows = db.all<LogRow>(
    `with entry as (${entries}) select * from entry where ${conditions} ${last}
     order by orders_date desc, _id desc limit :pageSize`,
    { ...parameters, lastId, pageSize },
  )
  const total = lastId
    ? query.totalCount
    : db.one<{ total: number }>(
        `with entry as (${entries}) select count(*) total from entry where ${conditions}`,
        parameters,
      )!.total
  return page(
    rows.map((row) => readEntry(viewer, row)),
    total,
  )
}

function readEntry({ db, company }: Viewer, { store, member, amount, no, data, orders_date, ...row }: LogRow) {
  const names = db.one<{ store: string; location: string | null; member: string | null }>(
    `select name as store, data -> '$.location' as location,
       (select name from member where company = :company and id = :member) as member
     from store where company = :company and id = :store`,
    { company, store, member },
  )!
  const name = constant.ORDERS_TYPES.find(({ type }) => type === row.log_type)?.name
  return {
    ...(name && { content: name + no, orders_id: row._id, orders_money: toCents(amount) }),
    ...JSON.parse(data),
    ...row,
    log_date: orders_date,
    store_id: store,
    store_name: names.store,
    store_location: JSON.parse(names.location ?? '""'),
    create_uname: names.member ?? '',
  }
}
