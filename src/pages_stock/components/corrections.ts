import { cent2yuan, yuan2cent } from '@/common/money'
import type { StockCorrection } from '@/api/stockv2'
import type { SkuStock } from '@/records/stockGoods'

/** A stock record while it is corrected: the cost in yuan as typed, and what was loaded. */
export interface StockRow extends Omit<SkuStock, 'cost_price' | 'remain_count'> {
  cost_price: number | string
  remain_count: number | string
  loaded: { count: number; price: number }
}

export const toRow = (record: SkuStock): StockRow => ({
  ...record,
  cost_price: Number(cent2yuan(record.cost_price)),
  loaded: { count: record.remain_count, price: record.cost_price },
})

/** Of several warehouses together there is stock, but no single record. */
export const exists = ({ stock_id, remain_count }: StockRow): boolean => !!stock_id || Number(remain_count) > 0

/** Where nothing has ever been; `cents` is what a base unit costs elsewhere. */
export const newRow = (cents: number): StockRow => ({
  stock_id: '',
  sku_id: '',
  sku_name: '',
  unit: '',
  warehouse_id: '',
  cost_price: Number(cent2yuan(cents)),
  remain_count: '',
  holding_count: 0,
  cost_amount: 0,
  loaded: { count: 0, price: yuan2cent(cent2yuan(cents)) },
})

/**
 * What the backend compares: only what differs from the loaded values is changed. An emptied cost says nothing new: as a
 * price of 0 it would take the value of all that lies there off the books.
 */
export const toCorrection = (row: StockRow, warehouseId: string): StockCorrection => ({
  stock_id: row.stock_id,
  sku_id: row.sku_id,
  unit: row.unit,
  warehouse_id: warehouseId,
  cost_price: String(row.cost_price).trim() ? yuan2cent(row.cost_price) : row.loaded.price,
  remain_count: Number(row.remain_count) || 0,
  loaded_count: row.loaded.count,
  loaded_price: row.loaded.price,
})
