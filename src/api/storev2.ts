import { get } from '@/common/http'
import type { Store } from '@/records/store'

export const listStore = (query: object) => get<{ data: Store[]; total: number }>('storev2/index/listStore', query)
export const getStore = (storeId: string, options?: object) =>
  get<Store>('storev2/index/getStore', { storeId, ...options })
