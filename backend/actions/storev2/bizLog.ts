/*
 * Keeps two kinds of record about customers: visits, and documents with a text and pictures. Both
 * store what is searched or sorted by in columns and the rest as JSON in `data`. A visit that is
 * saved or deleted is followed by `countVisits`, which works out the customer's last visit anew
 * from the table, so it has to run after the write. Which customers a member sees comes from
 * `checkVisible` and `ofSeenStores`.
 */
import { z } from 'zod'
import { action, page, refuse, type Context } from '../../action.ts'
import { checkVisible, findStore, ofSeenStores } from '../../catalogue/stores.ts'
import { newId } from '../../database/index.ts'
import { newestRows } from '../../database/newestRows.ts'
import { readSetting } from '../../database/settings.ts'
import { listLog, logQuery } from '../../documents/storeLog.ts'
import { date, id, list, object, paging, picture, place, text } from '../../input.ts'
import { dates, period } from '../../period.ts'
import { earthDistance, isTooFar } from '../../shared.ts'

/**
 * Left out means none, so the code below can read `imgs.length` without asking first.
 */
const pictures = list(picture, 4).default([])
const position = object({ ...place, locaname: text(200), address: text(200) })

/**
 * An empty string as location stands for a visit without a position. The defaults fill in what a
 * phone leaves out, so the stored JSON has those fields too.
 */
const visit = object({
  log_date: date,
  store_id: id,
  vistype: z.literal([1, 2, 3]).default(1),
  content: text(1000),
  imgs: pictures,
  attitude: z.number().int().min(1).max(5).default(4),
  location: z.union([z.literal(''), position]).default(''),
})

/**
 * A visit as it is read back: the form, the customer from his column, and the place where that
 * customer was when the visit was made.
 */
type Visited = z.infer<typeof visit> & { store: string; store_location?: object | '' }

export const listBizLog = action({ access: 'member', input: logQuery, run: listLog })

/** When a customer was last visited follows from his visits. */
const countVisits = ({ db, company }: Context, store: string) =>
  db.run(
    `update store set last_visit = coalesce(
       (select max(log_date) from visit where company = :company and store = :store), 0)
     where company = :company and id = :store`,
    { company, store },
  )

/** A phone that hasn't learned the limit, or where the customer is, can't keep to it. */
function checkDistance({ db, company }: Context, { store_id, vistype, location }: z.infer<typeof visit>): void {
  const settings = readSetting(db, company, 'visitForm')
  // The customer's place is read from the database; the request gives just the other end of the
  // distance.
  const { location: there } = findStore(db, company, store_id)
  if (!settings || !there || !location) return
  const metres = earthDistance(there, location)
  // The kind of visit goes along with the metres, so the limit can differ between kinds.
  if (isTooFar(settings, { vistype, metres })) refuse('超出打卡范围')
}

export const saveBizLogByVisit = action({
  access: 'member',
  writes: true,
  input: object({
    logId: id,
    data: visit,
  }),
  run(context, { logId, data: sent }) {
    // The date and the customer leave the JSON for columns of their own, where SQL can take
    // `max(log_date)` and filter by customer.
    const { log_date, store_id: store, ...data } = sent
    const { db, company, account, member, now } = context
    // Pictures alone are enough, and so is text alone.
    if (!data.content && !data.imgs.length) refuse('拜访内容不能为空')
    // This covers the customer that the visit is to belong to, and `findVisit` below the one it
    // belonged to. Moving a visit from one to the other needs both to be visible.
    checkVisible(context, store)
    // An empty id stays falsy and leads to the insert. An id that isn't found is refused in
    // `findVisit`, so a visit deleted meanwhile doesn't come back as a new one.
    const old = logId && findVisit(context, logId)
    // An old one may be put right from anywhere.
    if (!old || old.vistype !== sent.vistype) checkDistance(context, sent)
    // Shops move: a visit was made where this one was then.
    const isThere = old && old.store === store && JSON.stringify(old.location) === JSON.stringify(data.location)
    // If only the text of an old visit changes, it keeps the place that was stored with it, though
    // the customer may have moved since. Another customer or another position takes the customer's
    // place of today, and so does an old visit that has none stored.
    const store_location = (isThere && old.store_location) || findStore(db, company, store).location
    const values = { company, store, log_date, data: JSON.stringify({ ...data, store_location }) }
    if (old) {
      db.run(
        'update visit set store = :store, log_date = :log_date, data = :data where company = :company and id = :logId',
        { ...values, logId },
      )
      // The visit may have left this customer, whose last date can then go back. If it is the same
      // customer, he is counted again below with the same result.
      countVisits(context, old.store)
    } else {
      db.run(
        `insert into visit (company, id, store, maker, member, create_time, log_date, data)
         values (:company, :id, :store, :account, :member, :now, :log_date, :data)`,
        { ...values, id: newId(), account, member: member.id, now },
      )
    }
    // Needed for both branches: the date may be new, or the visit may have just arrived at this
    // customer.
    countVisits(context, store)
  },
})

/**
 * Looks for the visit among the customers that the member sees. One of somebody else's customers
 * is refused with the same words as one that is gone.
 */
function findVisit(context: Context, logId: string): Visited {
  const { db, company } = context
  const { condition, values } = ofSeenStores(context)
  const found = db.one<{ store: string; data: string }>(
    `select store, data from visit where company = :company and id = :logId and ${condition}`,
    { ...values, company, logId },
  )
  // `store` comes after the spread, so the column wins over a key of that name in the JSON.
  return found ? { ...JSON.parse(found.data), store: found.store } : refuse('该拜访记录已删除')
}

export const deleteBizLog = action({
  access: 'member',
  writes: true,
  input: object({ logId: id }),
  run(context, { logId }) {
    // Has to come before the delete: it checks that the member sees the visit, and it is the last
    // chance to learn whose it was.
    const { store } = findVisit(context, logId)
    const { db, company } = context
    db.run('delete from visit where company = :company and id = :logId', { company, logId })
    // With visits on days 10 and 20, deleting the later one brings the date back to 10; deleting
    // the last one left brings it to 0.
    countVisits(context, store)
  },
})

export const listBilldocs = action({
  access: 'store-billdocs',
  input: object({ ...paging, ...period, storeId: id, storeName: text(100), memberId: id }),
  run(context, { storeId, storeName, memberId, ...query }) {
    const { db, company } = context
    const seen = ofSeenStores(context)
    const during = dates(query)
    // Filters that weren't given are empty strings or undefined and drop out in `filter(Boolean)`.
    // A customer's id goes before his name: the name is used just where no id was sent, and it has
    // to match in full.
    const conditions = [
      'company = :company',
      seen.condition,
      during.condition,
      storeId && 'store = :storeId',
      !storeId && storeName && `store in (select id from store where company = :company and name = :storeName)`,
      memberId && 'member = :memberId',
    ]
      .filter(Boolean)
      .join(' and ')
    // The names are looked up at reading time, so a renamed customer shows his present name. A
    // member who can't be found gives an empty name instead of null.
    const { rows, total } = newestRows(db, {
      columns: `id as _id, store as store_id, create_time, orders_date, data,
        (select name from store where company = billdoc.company and id = store) as store_name,
        coalesce((select name from member where company = billdoc.company and id = billdoc.member), '') as create_uname`,
      table: 'billdoc',
      conditions,
      values: { ...seen.values, ...during.parameters, company, storeId, storeName, memberId },
      page: query,
    })
    // The columns are spread last and win over keys of the same name in the JSON.
    return page(
      rows.map(({ data, ...row }) => ({ ...JSON.parse(data), ...row })),
      total,
    )
  },
})

export const saveBilldocs = action({
  access: 'store-billdocs',
  writes: true,
  input: object({
    docsId: id,
    data: object({ store_id: id, orders_date: date, content: text(1000), imgs: pictures }),
  }),
  run(context, { docsId, data: { store_id: store, orders_date, ...data } }) {
    const { db, company, account, member, now } = context
    if (!data.content && !data.imgs.length) refuse('记录内容不能为空')
    checkVisible(context, store)
    const values = { company, store, orders_date, data: JSON.stringify(data) }
    // No id means a new document, made in the name of the account and member at work. The maker
    // isn't touched by later changes.
    if (!docsId) {
      db.run(
        `insert into billdoc (company, id, store, maker, member, create_time, orders_date, data)
         values (:company, :id, :store, :account, :member, :now, :orders_date, :data)`,
        { ...values, id: newId(), account, member: member.id, now },
      )
      return
    }
    const changed = db.run(
      `update billdoc set store = :store, orders_date = :orders_date, data = :data
       where company = :company and id = :docsId`,
      { ...values, docsId },
    )
    // No changed row means that the id isn't there in this company. It is refused rather than
    // inserted.
    if (!changed) refuse('该底单已删除')
  },
})

export const deleteBilldocs = action({
  access: 'store-billdocs',
  writes: true,
  input: object({ docsId: id }),
  run({ db, company }, { docsId }) {
    const gone = db.run('delete from billdoc where company = :company and id = :docsId', { company, docsId })
    // Deleting the same document a second time is refused, since nothing is left to delete.
    if (!gone) refuse('该底单已删除')
  },
})
