/*
 * Lists one page of batches with stock left that have expired or are about to, together with their
 * total. A joined subselect gathers batch, goods and warehouse; the rows and the count share it
 * along with the same conditions and parameters, so that both speak of the same batches. The
 * database picks by calendar day, while the days left on each row are worked out afterwards from
 * the exact time.
 */
import type { z } from 'zod'
import { isSeen, seenWarehouses } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { page, type Page } from '../page.ts'
import type { warningQuery } from './listStock.ts'
import { readBatch, type BatchRow } from './traces.ts'

interface Warned extends BatchRow {
  warn: number
}

const DAY = 86_400_000

/**
 * Batches with something left that have expired or soon will: within so many days, else within those that the goods
 * itself names. The soonest first.
 */
export function listBatchWarnings(viewer: Viewer & { now: number }, query: z.infer<typeof warningQuery>): Page {
  const { db, company, member, now } = viewer
  const { warehouseId, lastId, pageNo, pageSize, totalCount } = query
  // Missing, unreadable or 0 all end as 0, which hands the choice over to each goods' own `warn`.
  const days = Number(query.days) || 0
  const seen = seenWarehouses(member, warehouseId)
  // As days in a row: a number like 20270131 cannot be counted on.
  const expiry = `julianday(substr(expire_day, 1, 4) || '-' || substr(expire_day, 5, 2) || '-' || substr(expire_day, 7, 2))`
  // Being a subselect, it lets the conditions use `warn` and the bare column names. Goods that
  // name no days get a `warn` of 0, so their batches show up from the day of expiry on.
  const from = `from (select batch.*, cast(coalesce(goods.data ->> '$.bn_warning', 0) as integer) warn, goods.find,
      goods.data record, warehouse.name warehouse_name
    from batch join goods on goods.company = batch.company and goods.id = batch.goods
    join warehouse on warehouse.company = batch.company and warehouse.id = batch.warehouse
    where batch.company = :company and batch.quantity > 0 and batch.state = 1 and expire_day > 0)`
  // Expired batches give a negative difference and so pass as well. With today 2027-01-30, a batch
  // of 20270202 is 3 days off: it is listed for `days` 3, not for 2.
  const conditions = `${expiry} - julianday(:today) <= iif(:days > 0, :days, warn)
    and ${isSeen(seen)}
    and (:keyword = '' or ${holds('find')} or ${holds('lower(no)')})`
  // `toISOString` tells UTC, so 8 hours are added first: 17:00 UTC on the 30th already counts as
  // the 31st.
  const parameters = {
    company,
    seen,
    days,
    today: new Date(now + 8 * 3_600_000).toISOString().slice(0, 10),
    ...soughtFor(query.keyword),
  }
  // Must compare the same columns as the `order by`, or pages would skip or repeat batches; `id`
  // separates those of one day. If the last batch is gone, the comparison is null and nothing
  // follows.
  const next = 'and (expire_day, id) > (select expire_day, id from batch where company = :company and id = :lastId)'
  const rows = db.all<Warned>(
    `select id, no, quantity, state, prod_day, expire_day, period, goods, combination, warehouse, warehouse_name,
       create_time, record, warn ${from} where ${conditions} ${lastId && next}
     order by expire_day, id limit :size offset :offset`,
    { ...parameters, ...(lastId && { lastId }), size: pageSize, offset: lastId ? 0 : (pageNo - 1) * pageSize },
  )
  // Only pages asked for by number are counted; one that continues after `lastId` returns the
  // total it was given.
  const total = lastId
    ? totalCount
    : db.one<{ total: number }>(`select count(*) total ${from} where ${conditions}`, parameters)!.total
  return page(
    rows.map((row) => {
      const batch = readBatch(row)
      // Below, 36 hours left make 1 day. Anything past is held at 0, so only `expired` tells it
      // from a batch in its last 24 hours.
      const { unit, unit_list, stock_unit = '' } = batch.goods
      return {
        ...batch,
        residue_days: Math.max(0, Math.floor((batch.expire_date - now) / DAY)),
        warn_days: row.warn,
        expired: batch.expire_date < now,
        unit_list,
        stock_unit,
        goods_unit: unit,
      }
    }),
    total,
  )
}
