import { get, post } from '@/common/http'
import type { Billdocs, BizLog, Store, StoreGroup } from '@/records/store'

interface Page<T> {
  data: T[]
  total: number
}

export const listStore = (query: object) => get<Page<Store>>('storev2/index/listStore', query)
export const getStore = (storeId: string, options?: object) =>
  get<Store>('storev2/index/getStore', { storeId, ...options })

const listGroups = (action: string) => (filters: object | '') =>
  get<StoreGroup[]>(`storev2/index/${action}`, { showCount: true, filters })
export const listStoreCates = listGroups('listCates')
export const listStoreTags = listGroups('listTags')
export const listStoreMembers = listGroups('listMembers')
export const listStoreRoutes = listGroups('listRoutes')

/** Adds customers to one group; an empty list of customers empties the group. */
export const setStoreCates = (cateIds: string[], storeIds: string[]) =>
  post('storev2/index/setStoreCates', { cateIds, storeIds })
export const setStoreTags = (tagIds: string[], storeIds: string[]) =>
  post('storev2/index/setStoreTags', { tagIds, storeIds })
export const setStoreRoutes = (routeIds: string[], storeIds: string[]) =>
  post('storev2/index/setStoreRoutes', { routeIds, storeIds })

export interface StoreTransfer {
  type: 'mb2mb'
  source: { name: string; id: string }
  target: { name: string; id: string }
}
export const transferStore = (transfer: StoreTransfer) => post('storev2/index/transferStore', transfer)

export const listStoreBizLog = (query: object) => get<Page<BizLog>>('storev2/bizLog/listBizLog', query)
export const listStoreBilldocs = (query: object) => get<Page<Billdocs>>('storev2/bizLog/listBilldocs', query)
