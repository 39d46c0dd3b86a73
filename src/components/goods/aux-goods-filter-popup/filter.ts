import { $hasPermission } from '@/app/authorize'
import type { PermissionCode } from '@/common/permissions'
import { storage } from '@/host'

/** What goods lists can show beside name and price. */
/** What a price needs to be shown beside the one that goods are sold for. */
const RIGHTS: { [F in GoodsField]?: PermissionCode } = {
  bid_price: 'bid-price',
  market_price: 'market-price',
  min_price: 'min-price',
}
export const seesField = (field: GoodsField): boolean => !RIGHTS[field] || $hasPermission(RIGHTS[field])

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
