import { storage } from '@/host'

/** What goods lists can show beside name and price. */
export type GoodsField = 'image' | 'code' | 'spec' | 'price' | 'bid_price' | 'market_price' | 'min_price'

export interface GoodsFilter {
  keyword: string
  /** "" for all goods, "bizsales" for those recently ordered. */
  dataType: '' | 'bizsales'
  showFields: GoodsField[]
  warehouseId?: string
  warehouseName?: string
}

const KEY = 'app-goods-filter-conf'

/** The filter that was confirmed last, in whichever goods list. */
export const storedFilter = (): Partial<GoodsFilter> => storage.get<GoodsFilter | ''>(KEY) || {}
export const storeFilter = (filter: GoodsFilter): void => storage.set(KEY, filter)
