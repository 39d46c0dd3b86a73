import { z } from 'zod'
import { mayDo } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { ofSeenStores } from '../catalogue/stores.ts'
import { toCents } from '../exact.ts'
import { id, object, paging } from '../input.ts'
import { page, type Page } from '../page.ts'
import { constant } from '../shared.ts'
import { dates, period } from './trade/lists.ts'
import { ownDocuments } from './who.ts'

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
  visit: `select id as _id, 'visit' as log_type, log_date as orders_date, create_time, store, store as party, maker, member, 0 as amount,
    '' as no, data from visit where company = :company`,
  trade: `select id as _id, kind as log_type, orders_date, create_time, party as store, party, maker, member, total as amount,
    no, '{}' as data from trade
    where company = :company and kind in ('sales', 'sales-refund') and state > 0`,
  money: `select id as _id, kind as log_type, orders_date, create_time, party as store, party, maker, member, amount,
    no, '{}' as data from money_order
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
  const { db, company, member } = viewer
  const { storeId, memberId, logType, lastId, pageSize } = query
  const seen = ofSeenStores(viewer)
  const own = ownDocuments(viewer, mayDo(member, 'query-orders-all'))
  const time = dates(query)
  const sources = (SOURCES[logType] ?? (Object.keys(ENTRIES) as (keyof typeof ENTRIES)[])).map((name) => ENTRIES[name])
  const conditions = [
    seen.condition,
    time.condition,
    // Documents of colleagues need the same grant as in their lists.
    `(log_type = 'visit' or ${own.condition})`,
    storeId && 'store = :storeId',
    memberId && 'member = :memberId',
    logType && 'log_type = :logType',
  ]
    .filter(Boolean)
    .join(' and ')
  const parameters = {
    ...seen.values,
    ...time.parameters,
    ...own.parameters,
    company,
    storeId,
    memberId,
    logType,
  }
  const last = lastId
    ? db.one<{ orders_date: number }>(`select orders_date from (${sources.join(' union all ')}) where _id = :lastId`, {
        company,
        lastId,
      })?.orders_date
    : undefined
  // Each source hands over its newest ones by its own index; together they would all be sorted first.
  const newest = sources.map(
    (source) => `select * from (select * from (${source}) where ${conditions}
      ${last === undefined ? '' : 'and (orders_date, _id) < (:last, :lastId)'}
      order by orders_date desc, _id desc limit :pageSize)`,
  )
  const rows = db.all<LogRow>(
    `select * from (${newest.join(' union all ')}) order by orders_date desc, _id desc limit :pageSize`,
    { ...parameters, last: last ?? 0, lastId, pageSize },
  )
  const counts = sources.map((source) => `select count(*) part from (${source}) where ${conditions}`)
  const total = lastId
    ? query.totalCount
    : db.one<{ total: number }>(`select sum(part) total from (${counts.join(' union all ')})`, parameters)!.total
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
