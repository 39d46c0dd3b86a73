import { get, post, type ApiReply } from '@/common/http'
import type { StockOrders, Warehouse } from '@/records/stock'
import type {
  BatchWarning,
  WarnedGoods,
  GoodsStock,
  GoodsStockDetail,
  SkuStock,
  SkuStockRow,
  StockStats,
  StockStream,
} from '@/records/stockGoods'
import type {
  Batch,
  BatchDetail,
  InvetakOrders,
  SerialDetail,
  SerialNo,
  SerialPick,
  StockOrdersData,
  StockTransferOrders,
} from '@/records/stockForms'

type Paged<T> = Promise<ApiReply<{ data: T[]; total: number }>>
/** Lists are made for `pageRequest`, which adds the fields of paging. */
const pagedList =
  <T>(action: string) =>
  (query: object, options?: { hideLoading?: boolean }): Paged<T> =>
    get(action, query, options)

export const listWarehouse = () => get<Warehouse[]>('stockv2/warehouse/list')
export const getWarehouseDetail = (id: string) =>
  get<Warehouse>('stockv2/warehouse/detail', { id }, { hideLoading: true })

/** Names the stock orders of a document that can still be undone. */
export const getSimpleOrdersList = (ordersIds: readonly string[]) =>
  get<{ _id: string; orders_no: string }[]>('stockv2/orders/getSimpleOrdersList', { ordersIds })
/** Without an id a new one. */
export const saveWarehouse = (name: string, id?: string) =>
  post('stockv2/warehouse/save', { data: { name, sort: 100 }, ...(id && { id }) })
export const deleteWarehouse = (id: string) => post('stockv2/warehouse/delete', { id })
export const updateWarehouseLock = (id: string, locked: boolean) =>
  post('stockv2/warehouse/updateLock', { id, locked }, { hideLoading: true })

export const getStockStatsData = (warehouseId?: string) =>
  get<StockStats>('stockv2/report/getStockStatsData', warehouseId ? { warehouseId } : {}, { hideLoading: true })

export const listStockGoods = pagedList<GoodsStock>('stockv2/goods/listGoods')
export const listStockGoodsSkus = pagedList<SkuStockRow>('stockv2/goods/listGoodsSkus')
export const listStockGoodsStream = pagedList<StockStream>('stockv2/goods/listGoodsStream')
export const getStockGoodsDetail = (goodsId: string) =>
  get<GoodsStockDetail>('stockv2/goods/getGoodsDetail', { goodsId })
/** The stock of all combinations of a goods, or of one, in one warehouse or in all together. */
export const getGoodsSkuStockData = (query: { goodsId: string; goodsSkuId?: string; warehouseId?: string }) =>
  get<SkuStock[]>('stockv2/goods/getGoodsSkuStockData', { ...query, allSku: true }, { hideLoading: true })

/** Clears all stock of a goods, or one stock record. */
export const deleteStockGoods = (goodsId: string, stockId?: string) =>
  post('stockv2/goods/deleteGoods', { goodsId, ...(stockId && { stockId }) })

/** A stock record as typed, in cents, with what it was when it was loaded. */
export type StockCorrection = Pick<
  SkuStock,
  'stock_id' | 'sku_id' | 'unit' | 'warehouse_id' | 'cost_price' | 'remain_count'
> & { loaded_count: number; loaded_price: number }
export const updateGoodsStock = (goodsId: string, warehouseId: string, stockData: StockCorrection[]) =>
  post('stockv2/goods/updateGoodsStock', { goodsId, warehouseId, stockData })
/** `costPrice` is for a base unit and rounded, `unitPrice` what was typed for the shown unit. */
export const updateGoodsCostPrice = (data: {
  goodsId: string
  costPrice: number
  unit: string
  unitScale: number
  unitPrice: number
}) => post('stockv2/goods/updateGoodsCostPrice', data)

export const listGoodsWarn = pagedList<WarnedGoods>('stockv2/warning/listGoodsWarn')
export const listBatchWarn = pagedList<BatchWarning>('stockv2/warning/listBatchWarn')
export interface GoodsWarning {
  goodsId: string
  thresholdMax: number
  thresholdMin: number
}
export const updateGoodsWarn = (data: GoodsWarning & { enableWarn: boolean }) =>
  post('stockv2/warning/updateGoodsWarn', data)
export const batchUpdateGoodsWarn = (datas: GoodsWarning[]) =>
  post('stockv2/warning/batchUpdateGoodsWarn', { datas: { datas } })

export const listStockOrders = pagedList<StockOrders>('stockv2/orders/listOrders')
export const getStockOrders = (ordersId: string) => get<StockOrders>('stockv2/orders/getOrders', { ordersId })
/** Refused, with what stands in the way, when a stock order can't be taken back. */
export const listMovedOn = (ordersId: string) => get<[]>('stockv2/orders/listMovedOn', { ordersId })
export const deleteStockOrders = (ordersId: string) => post('stockv2/orders/deleteOrders', { ordersId })

export const intoStockOrders = (data: StockOrdersData) => post('stockv2/orders/intoOrders', { data }, { saves: 'new' })
export const outStockOrders = (data: StockOrdersData) => post('stockv2/orders/outOrders', { data }, { saves: 'new' })

/** Which goods are meant, where; `keyword` is a number. */
export interface TraceQuery {
  warehouseId: string
  goodsId: string
  goodsSkuId: string
  /** Many specs may share one price row. */
  goodsSpec: string
  keyword: string
}
export const querySerialNo = (query: TraceQuery) =>
  get<SerialPick & { state: number }>('stockv2/trace/querySerialNo', query)
export const listSerialNo = pagedList<SerialNo>('stockv2/trace/listSerialNo')
export const queryBatch = (query: TraceQuery) => get<Batch>('stockv2/trace/queryBatch', query)
/** Without fields of paging it answers all of them. */
export const listBatch = pagedList<Batch>('stockv2/trace/listBatch')
/** By its id, or by its goods and itself. */
export const getSerialDetail = (query: { id: string; sn: string; goodsId: string }) =>
  get<SerialDetail>('stockv2/trace/getSerialDetail', query)
export const getBatchDetail = (id: string) => get<BatchDetail>('stockv2/trace/getBatchDetail', { id })

export const listStockTransferOrders = pagedList<StockTransferOrders>('stockv2/transfer/listOrders')
export const saveStockTransferOrders = (data: object) =>
  post('stockv2/transfer/saveOrders', { data, ordersId: '' }, { saves: 'new' })
export const approvedStockTransferOrders = (ordersId: string) => post('stockv2/transfer/approvedOrders', { ordersId })
export const processStockTransferOrders = (ordersId: string) => post('stockv2/transfer/processOrders', { ordersId })
export const completeStockTransferOrders = (ordersId: string) => post('stockv2/transfer/completeOrders', { ordersId })
export const deleteStockTransferOrders = (ordersId: string, state?: number) =>
  post('stockv2/transfer/deleteOrders', { ordersId, state })

export const listInvetakOrders = pagedList<InvetakOrders>('stockv2/invetak/listOrders')
export const saveInvetakOrders = (data: object) =>
  post('stockv2/invetak/saveOrders', { data, ordersId: '' }, { saves: 'new' })
export const deleteInvetakOrders = (ordersId: string) => post('stockv2/invetak/deleteOrders', { ordersId })
