import { z } from 'zod'
import { mayDo } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { ofSeenStores } from '../catalogue/stores.ts'
import { toCents } from '../exact.ts'
import { id, object, oneOf, paging } from '../input.ts'
import { page, type Page } from '../page.ts'
import { dates, period } from '../period.ts'
import { constant, type PermissionCode } from '../shared.ts'
import { moneyRights, tradeRights } from './rights.ts'
import { ownDocuments } from './who.ts'

export const LOG_TYPES = ['visit', 'sales', 'sales-refund', 'receipt', 'payment'] as const
export type LogType = (typeof LOG_TYPES)[number]

export const logQuery = object({
  ...paging,
  ...period,
  storeId: id,
  memberId: id,
  logType: oneOf(['', ...LOG_TYPES]).default(''),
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

const trade = (kind: 'sales' | 'sales-refund') => `select id as _id, kind as log_type, orders_date, create_time,
    party as store, party, maker, member, total as amount, no, '{}' as data from trade
    where company = :company and kind = '${kind}' and state > 0`
const money = (kind: 'receipt' | 'payment') => `select id as _id, kind as log_type, orders_date, create_time,
    party as store, party, maker, member, amount, no, '{}' as data from money_order
    where company = :company and kind = '${kind}' and biz_type = 1 and state = 1`

/** Visits and documents in one shape, read where they lie: a voided document is gone from the log at once. */
const ENTRIES: Record<LogType, string> = {
  visit: `select id as _id, 'visit' as log_type, log_date as orders_date, create_time, store, store as party, maker,
    member, 0 as amount, '' as no, data from visit where company = :company`,
  sales: trade('sales'),
  'sales-refund': trade('sales-refund'),
  receipt: money('receipt'),
  payment: money('payment'),
}

const SEE_ALL: Record<LogType, PermissionCode[]> = {
  visit: ['query-store-all'],
  sales: [...tradeRights.sales.seeAll, ...tradeRights.sales.count],
  'sales-refund': [...tradeRights['sales-refund'].seeAll, ...tradeRights['sales-refund'].count],
  receipt: ['query-orders-all', ...moneyRights.receipt.count],
  payment: ['query-orders-all', ...moneyRights.payment.count],
}
/** Whether the log shows a member what others have done, too: else he knows a part of it at most. */
export const seesAllEntries = ({ member }: Viewer, type: LogType): boolean => mayDo(member, SEE_ALL[type])

export type LogScope = Pick<z.infer<typeof logQuery>, 'startDay' | 'endDay' | 'storeId' | 'memberId' | 'logType'>

/**
 * What the viewer sees of the log, one query for each type. Documents are seen as in the lists to which a tap on a
 * figure of them leads: also those of walk-in customers, and of customers who have been deleted since.
 */
export function logEntries(viewer: Viewer, { storeId, memberId, logType, ...range }: LogScope) {
  const seen = ofSeenStores(viewer)
  const own = ownDocuments(viewer, false)
  const time = dates(range)
  const sees = (type: LogType) => {
    if (type === 'visit') return seen.condition
    return seesAllEntries(viewer, type) ? 'true' : own.condition
  }
  const sources = (logType ? [logType] : LOG_TYPES).map((type) => {
    const conditions = [
      sees(type),
      time.condition,
      storeId && 'store = :storeId',
      memberId &&
        '(member = :memberId or maker = (select account from member where company = :company and id = :memberId))',
    ]
    return `select * from (${ENTRIES[type]}) where ${conditions.filter(Boolean).join(' and ')}`
  })
  const parameters = { ...seen.values, ...own.parameters, ...time.parameters, storeId, memberId }
  return { sources, parameters }
}

/** What has happened with one customer or all of them, the newest first. */
export function listLog(viewer: Viewer, { lastId, pageSize, totalCount, ...scope }: z.infer<typeof logQuery>): Page {
  const { db, company } = viewer
  const { sources, parameters } = logEntries(viewer, scope)
  const last = lastId
    ? db.one<{ orders_date: number }>(
        `select orders_date from (${Object.values(ENTRIES).join(' union all ')}) where _id = :lastId`,
        { company, lastId },
      )?.orders_date
    : undefined
  // Each source hands over its newest ones by its own index; together they would all be sorted first.
  const newest = sources.map(
    (source) => `select * from (${source} ${last === undefined ? '' : 'and (orders_date, _id) < (:last, :lastId)'}
      order by orders_date desc, _id desc limit :pageSize)`,
  )
  const rows = db.all<LogRow>(
    `select * from (${newest.join(' union all ')}) order by orders_date desc, _id desc limit :pageSize`,
    { ...parameters, last: last ?? 0, lastId, pageSize },
  )
  const counts = sources.map((source) => `select count(*) part from (${source})`)
  const total = lastId
    ? totalCount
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
  const entry = JSON.parse(data)
  return {
    ...(name && { content: name + no, orders_id: row._id, orders_money: toCents(amount) }),
    ...entry,
    ...row,
    log_date: orders_date,
    store_id: store,
    store_name: names.store,
    store_location: entry.store_location || JSON.parse(names.location ?? '""'),
    create_uname: names.member ?? '',
  }
}
