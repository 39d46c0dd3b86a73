/*
 * Wraps the backend's calls for customers, their groups, their bill report, and their visit log
 * and documents. Each function only names an action and shapes its payload; reads use `get`, while
 * changes and the sheet export use `post`. The reply types are declared here and not checked at
 * run time, so a changed reply shows only where a caller uses it.
 */
import { get, post } from '@/common/http'
import type { Billdocs, BizLog } from '@/records/bizLog'
import type { SheetFile, Statement } from '@/records/statement'
import type { Store, StoreGroup, StoreHomeStats } from '@/records/store'

export const listStore = (query: object) => get<{ data: Store[]; total: number }>('storev2/index/listStore', query)
/**
 * `options` are further query fields, not request options, and are spread last, so a `storeId`
 * among them would replace the argument.
 */
export const getStore = (storeId: string, options?: object) =>
  get<Store>('storev2/index/getStore', { storeId, ...options })
/** Without an id a new customer is made. */
export const saveStore = (storeId: string, data: object) =>
  post('storev2/index/saveStore', { storeId, data, version: 'v2' }, { saves: storeId || 'new' })
export const deleteStore = (storeId: string) => post('storev2/index/deleteStore', { storeId })
export const setStoreTop = (storeId: string, isTop: boolean) => post('storev2/index/setStoreTop', { storeId, isTop })

/**
 * Makes one lister per kind of group: 'listCates' becomes 'storev2/index/listCates'. The filters
 * stay nested under `filters`, so they can't collide with `showCount`.
 */
const groups = (action: string) => (filters: object) =>
  get<StoreGroup[]>(`storev2/index/${action}`, { showCount: true, filters })
export const listStoreCates = groups('listCates')
export const listStoreTags = groups('listTags')
export const listStoreMembers = groups('listMembers')
export const listStoreRoutes = groups('listRoutes')

/** These add customers to a group; an empty list takes all of them out. */
export const setStoreCates = (cateId: string, storeIds: string[]) =>
  post('storev2/index/setStoreCates', { cateIds: [cateId], storeIds })
export const setStoreTags = (tagId: string, storeIds: string[]) =>
  post('storev2/index/setStoreTags', { tagIds: [tagId], storeIds })
export const setStoreRoutes = (routeId: string, storeIds: string[]) =>
  post('storev2/index/setStoreRoutes', { routeIds: [routeId], storeIds })

interface NamedMember {
  id: string
  name: string
}
/** Gives all customers of one member to another. */
export const transferStore = (source: NamedMember, target: NamedMember) =>
  post('storev2/index/transferStore', { type: 'mb2mb', source, target })

interface BillQuery {
  bizId: string
  startDay: number
  endDay: number
}
export const getStoreBillReportData = (query: BillQuery) => get<Statement>('storev2/report/getBillReportData', query)
export const exportStoreBillReportData = (query: BillQuery) =>
  post<SheetFile>('storev2/report/exportBillReportData', query)
/**
 * `stats` is partial, so a caller must cope with any figure that is absent.
 */
export const getStoreHomeStatsData = (query: { storeId: string; startDay: number; endDay: number }) =>
  get<{ store: Store; stats: Partial<StoreHomeStats> }>('storev2/report/getHomeStatsData', query)

export const listStoreBizLog = (query: object) => get<{ data: BizLog[] }>('storev2/bizLog/listBizLog', query)
/**
 * `logId` is sent even when empty. Then `saves` is 'new'; with an id it is '', not the id itself
 * as in `saveStore`.
 */
export const saveStoreBizLogByVisit = (data: object, logId = '') =>
  post('storev2/bizLog/saveBizLogByVisit', { data, logId }, { saves: logId ? '' : 'new' })
export const deleteStoreBizLog = (logId: string) => post('storev2/bizLog/deleteBizLog', { logId })
export const listStoreBilldocs = (query: object) => get<{ data: Billdocs[] }>('storev2/bizLog/listBilldocs', query)
export const saveStoreBilldocs = (data: object, docsId = '') =>
  post('storev2/bizLog/saveBilldocs', { data, docsId }, { saves: docsId ? '' : 'new' })
export const deleteStoreBilldocs = (docsId: string) => post('storev2/bizLog/deleteBilldocs', { docsId })
