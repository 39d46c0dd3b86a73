import { get, post } from '@/common/http'
import type { Warehouse } from '@/records/stock'
import type { Batch, InvetakOrders, SerialNo, StockOrdersData, StockTransferOrders } from '@/records/stockForms'

export const listWarehouse = () => get<Warehouse[]>('stockv2/warehouse/list')
export const getWarehouseDetail = (id: string) =>
  get<Warehouse>('stockv2/warehouse/detail', { id }, { hideLoading: true })
/** While a warehouse is locked only a stock-taking changes it. */
export const updateWarehouseLock = (id: string, locked: boolean) => post('stockv2/warehouse/updateLock', { id, locked })

/** What lies in a warehouse of each spec combination, in base units. */
export const getGoodsSkuStockData = (goodsId: string, warehouseId: string) =>
  get<{ sku_name: string; remain_count: number }[]>(
    'stockv2/goods/getGoodsSkuStockData',
    { goodsId, goodsSkuId: '', warehouseId, allSku: true },
    { hideLoading: true },
  )

export const intoStockOrders = (data: StockOrdersData) => post('stockv2/orders/intoOrders', { data })
export const outStockOrders = (data: StockOrdersData) => post('stockv2/orders/outOrders', { data })

/** Which goods are meant, where; `keyword` is a number. */
export interface TraceQuery {
  warehouseId: string
  goodsId: string
  goodsSkuId: string
  keyword: string
}
interface Rows<T> {
  data: T[]
  total: number
}
export const querySerialNo = (query: TraceQuery) =>
  get<{ sn: string; state: number }>('stockv2/trace/querySerialNo', query)
export const listSerialNo = (query: TraceQuery & { state: number }) =>
  get<Rows<SerialNo>>('stockv2/trace/listSerialNo', query, { hideLoading: true })
export const queryBatch = (query: TraceQuery) => get<Batch>('stockv2/trace/queryBatch', query)
export const listBatch = (query: TraceQuery & { type: 'normal' | 'expire' }) =>
  get<Rows<Batch>>('stockv2/trace/listBatch', { ...query, sortField: ['create_time', 'asc'], showGoods: true })

interface StatesQuery {
  states: readonly number[]
}
type Options = { hideLoading?: boolean }
export const listStockTransferOrders = (query: StatesQuery, options?: Options) =>
  get<Rows<StockTransferOrders>>('stockv2/transfer/listOrders', query, options)
export const saveStockTransferOrders = (data: object) => post('stockv2/transfer/saveOrders', { data, ordersId: '' })
export const approvedStockTransferOrders = (ordersId: string) => post('stockv2/transfer/approvedOrders', { ordersId })
export const processStockTransferOrders = (ordersId: string) => post('stockv2/transfer/processOrders', { ordersId })
export const completeStockTransferOrders = (ordersId: string) => post('stockv2/transfer/completeOrders', { ordersId })
export const deleteStockTransferOrders = (ordersId: string) => post('stockv2/transfer/deleteOrders', { ordersId })

export const listInvetakOrders = (query: StatesQuery, options?: Options) =>
  get<Rows<InvetakOrders>>('stockv2/invetak/listOrders', query, options)
export const saveInvetakOrders = (data: object) => post('stockv2/invetak/saveOrders', { data, ordersId: '' })
export const deleteInvetakOrders = (ordersId: string) => post('stockv2/invetak/deleteOrders', { ordersId })
