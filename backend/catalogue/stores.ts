import { z } from 'zod'
import { mayDo } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import type { Database } from '../database/index.ts'
import { soughtFor } from '../database/keyword.ts'
import { flag, id, object, place, text } from '../input.ts'
import { page, type Page } from '../page.ts'
import { refuse } from '../refuse.ts'
import { constant, earthDistance, emptyStore } from '../shared.ts'
import { isFound, partyQuery, UPDATE_TIME } from './parties.ts'

const DAY = 86_400_000

/** Whom the company's creator has entered is everybody's own, until somebody else looks after him. */
const IS_COMMON = `exists (select 1 from company where company.id = party.company and creator = party.maker and party.owner in
  ('', (select member.id from member where member.company = party.company and account = creator)))`

/** Names of groups, areas and owner are read by id, so that a new name shows on every customer. */
const COLUMNS = `id as _id, name, create_time, ${UPDATE_TIME} as update_time, data, maker as create_uid, owner as create_mid, top, last_visit,
  coalesce((select name from member where company = party.company and id = owner), '') as create_uname,
  ${IS_COMMON} as is_common,
  (select json_group_array(json_object('_id', id, 'name', name, 'kind', kind)) from (
     select grouped.id, grouped.name, kind from store_in_group link
       join store_group grouped on grouped.company = link.company and grouped.id = member_of
     where link.company = party.company and store = party.id order by grouped.create_time, grouped.id)) as groups,
  (select json_group_array(name) from (
     select area.name from json_each(party.data, '$.area_ids') step
       join area on area.company = party.company and area.id = step.value order by step.key)) as area_names`

function record({ data, top, last_visit, groups, area_names, is_common, ...columns }: Record<string, any>) {
  const all: { _id: string; name: string; kind: string }[] = JSON.parse(groups)
  const [cates, tags] = ['cate', 'tag'].map((kind) => all.filter((group) => group.kind === kind))
  const names = (list: typeof all) => list.map(({ name }) => name)
  const ids = (list: typeof all) => list.map(({ _id }) => _id)
  const stored = { ...emptyStore(), ...JSON.parse(data) }
  return {
    ...stored,
    ...columns,
    is_top: !!top,
    is_common: !!is_common,
    ...(last_visit && { last_visit_date: last_visit }),
    cate_ids: ids(cates!),
    cate_names: names(cates!),
    cates_names: names(cates!),
    tag_ids: ids(tags!),
    tags: names(tags!),
    area_id: stored.area_ids.at(-1) ?? '',
    area_names: JSON.parse(area_names),
  }
}

/** One customer, deleted ones too: documents still name them. */
export function findStore(db: Database, company: string, id: string): Record<string, any> {
  const row = db.one(`select ${COLUMNS} from store party where company = :company and id = :id`, { company, id })
  return row ? record(row) : refuse('没有找到该客户')
}

/**
 * One customer as a member may know him. Whoever only sells to him, or opens a colleague's document, reads neither remark
 * nor credit limit.
 */
export function readStore({ db, company, account, member }: Viewer, id: string): Record<string, any> {
  const store = findStore(db, company, id)
  const isKnown =
    store.create_uid === account ||
    store.create_mid === member.id ||
    (store.is_common && mayDo(member, 'store-edit')) ||
    mayDo(member, ['query-store-all', 'update-store-all'])
  const { remark, max_debt_amount } = emptyStore()
  return isKnown ? store : { ...store, remark, max_debt_amount }
}

/** The phone sends "" for what is not set. */
const optional = <T extends z.ZodType>(type: T) => z.preprocess((value) => value || undefined, type.optional())

export const storeFilter = optional(
  object({
    keyword: text(64),
    showFilter: text(20),
    groupFilter: text(20),
    visitFilter: z.preprocess((value) => Number(value) || 0, z.number().min(0).max(10_000)),
  }),
)
export type StoreFilter = z.infer<typeof storeFilter>

export const storeQuery = object({
  ...partyQuery,
  cateId: id,
  tagId: id,
  routeId: id,
  memberId: id,
  location: optional(z.tuple([place.longitude, place.latitude])),
  distance: optional(z.tuple([z.coerce.number(), z.coerce.number()])),
  warning: flag,
  filters: storeFilter,
})
type StoreQuery = z.infer<typeof storeQuery>

/** Which customers a member sees: without the grant for all those that he made or looks after. */
const VISIBLE = `party.company = :company and hidden = 0 and party.id <> :walkIn
  and (:all or maker = :account or owner = :own)`
const viewerValues = ({ company, account, member }: Viewer) => ({
  company,
  walkIn: constant.WALK_IN_STORE_ID,
  all: mayDo(member, 'query-store-all'),
  account,
  own: member.id,
})

/** The customers that the list shows under this filter, as a condition on `store party`. */
function filtered(viewer: Viewer, filter: StoreFilter, keyword = '') {
  const days = filter?.visitFilter ?? 0
  return {
    condition: `${VISIBLE} and ${isFound} and (not :mine or owner = :own) and last_visit <= :unvisited`,
    values: {
      ...viewerValues(viewer),
      ...soughtFor(keyword || filter?.keyword || ''),
      mine: filter?.showFilter === 'mystore',
      unvisited: days ? Date.now() - days * DAY : Number.MAX_SAFE_INTEGER,
    },
  }
}

const IN_GROUP = 'party.id in (select store from store_in_group where company = :company and member_of = '

/** Pinned ones first, then the newest. To be warned of: never visited first, then the longest unvisited. */
const ORDERS = {
  newest: { key: 'top, create_time, id', way: 'desc', after: '<' },
  unvisited: { key: 'last_visit, create_time, id', way: 'asc', after: '>' },
}

export function listStores(viewer: Viewer, query: StoreQuery): Page {
  const { db } = viewer
  const { condition, values } = filtered(viewer, query.filters, query.keyword)
  const groups = [query.cateId, query.tagId, query.routeId].filter(Boolean)
  const conditions = [
    condition,
    ...groups.map((_, place) => `${IN_GROUP} :group${place})`),
    query.memberId && 'owner = :memberId',
  ]
    .filter(Boolean)
    .join(' and ')
  const parameters = {
    ...values,
    memberId: query.memberId,
    ...Object.fromEntries(groups.map((group, place) => [`group${place}`, group])),
  }
  const { lastId, pageSize, location } = query
  const offset = lastId ? 0 : (query.pageNo - 1) * pageSize
  if (location) return nearest(viewer, conditions, parameters, { ...query, location, offset })

  const { key, way, after } = ORDERS[query.warning ? 'unvisited' : 'newest']
  const next = `(${key}) ${after} (select ${key} from store where company = :company and id = :lastId)`
  const order = key.replaceAll(/\w+/g, (column) => `party.${column} ${way}`)
  const rows = db.all(
    `select ${COLUMNS} from store party where ${conditions} ${lastId && `and ${next}`}
     order by ${order} limit :pageSize offset :offset`,
    { ...parameters, lastId, pageSize, offset },
  )
  const total = lastId
    ? query.totalCount
    : db.one<{ total: number }>(`select count(*) total from store party where ${conditions}`, parameters)!.total
  return page(rows.map(record), total)
}

/** Further away than any place on earth. */
const UNKNOWN = 1e9

/** The nearest first, and last those whose place nobody knows. Within a distance they are left out. */
function nearest(
  { db, company }: Viewer,
  conditions: string,
  parameters: Parameters<Database['all']>[1],
  query: StoreQuery & { location: [number, number]; offset: number },
): Page {
  const { location, distance: [from, to] = [0, UNKNOWN], lastId, pageSize, offset } = query
  const places = db
    .all<{ id: string; longitude: number | null; latitude: number | null }>(
      `select id, longitude, latitude from store party where ${conditions}`,
      parameters,
    )
    .map(({ id, longitude, latitude }) => ({
      id,
      metres: longitude === null || latitude === null ? UNKNOWN : earthDistance({ longitude, latitude }, location),
    }))
    .filter(({ metres }) => metres >= from && metres <= to)
    .sort((one, other) => one.metres - other.metres || (one.id < other.id ? -1 : 1))
  const start = lastId ? places.findIndex(({ id }) => id === lastId) + 1 : offset
  const rows = places.slice(start, start + pageSize).map(({ id }) => findStore(db, company, id))
  return page(rows, places.length)
}

/** The groups of one kind, each with the number of customers that the list would show in it. */
export function countGroups(viewer: Viewer, kind: 'cate' | 'tag' | 'route', filter: StoreFilter) {
  const { condition, values } = filtered(viewer, filter)
  const rows = viewer.db.all<{ _id: string; name: string; rel_count: number }>(
    `select grouped.id as _id, grouped.name,
       (select count(*) from store party where ${condition} and ${IN_GROUP} grouped.id)) as rel_count
     from store_group grouped where grouped.company = :company and kind = :kind and type = 'store'
     order by grouped.create_time, grouped.id`,
    { ...values, kind },
  )
  return withoutEmpty(rows, filter)
}

/** Who has left is listed until his customers are handed over. */
export function countOwners(viewer: Viewer, filter: StoreFilter) {
  const { condition, values } = filtered(viewer, filter)
  const rows = viewer.db.all<{ _id: string; name: string; rel_count: number }>(
    `select staff.id as _id, staff.name,
       (select count(*) from store party where ${condition} and owner = staff.id) as rel_count
     from member staff where staff.company = :company and (staff.deleted = 0 or rel_count > 0)
     order by staff.create_time, staff.id`,
    values,
  )
  return withoutEmpty(rows, filter)
}

const withoutEmpty = <T extends { rel_count: number }>(rows: T[], filter: StoreFilter): T[] =>
  filter?.groupFilter === 'filterzero' ? rows.filter(({ rel_count }) => rel_count) : rows

/** How many customers the member sees, or whether he sees the one, and how many of them were made in a period. */
export function countStores(viewer: Viewer, storeId: string, { from, before }: { from: number; before: number }) {
  return viewer.db.one<{ total: number; added: number }>(
    `select count(*) total, count(iif(create_time >= :from and create_time < :before, 1, null)) added from store party
     where ${VISIBLE} ${storeId && 'and id = :storeId'}`,
    { ...viewerValues(viewer), storeId, from, before },
  )!
}

/** Narrows rows that name their customer in `store` to those customers that the member sees. */
export const ofSeenStores = (viewer: Viewer) => ({
  condition: `store in (select party.id from store party where ${VISIBLE})`,
  values: viewerValues(viewer),
})

/** Those of the named customers that the member sees. */
export const seenStores = (viewer: Viewer, ids: string[]): string[] =>
  viewer.db
    .all<{ id: string }>(`select id from store party where ${VISIBLE} and id in (select value from json_each(:ids))`, {
      ...viewerValues(viewer),
      ids: JSON.stringify(ids),
    })
    .map(({ id }) => id)

/** What is noted about a customer whom the member doesn't see would be hidden from himself. */
export function checkVisible(viewer: Viewer, storeId: string): void {
  findStore(viewer.db, viewer.company, storeId)
  if (!seenStores(viewer, [storeId]).length) refuse('没有查看该客户的权限', 'no-permission')
}

/** A member changes his own customers; who holds `all` those of others too. */
export function checkOwn({ db, company, account, member }: Viewer, storeId: string, mayAll: boolean): void {
  if (storeId === constant.WALK_IN_STORE_ID) refuse('散客不能修改')
  const store = db.one<{ maker: string; owner: string; is_common: number }>(
    `select maker, owner, ${IS_COMMON} as is_common from store party
     where company = :company and id = :storeId and hidden = 0`,
    { company, storeId },
  )
  if (!store) refuse('该客户已删除')
  const isOwn = store.maker === account || store.owner === member.id || store.is_common
  if (!isOwn && !mayAll) refuse('只能修改自己的客户', 'no-permission')
}
