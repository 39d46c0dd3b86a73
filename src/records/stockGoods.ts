import type { GoodsSpec, GoodsUnit } from './goods'

/** What there is of a goods, expressed in one of its units; prices are cents for that unit. */
export interface UnitStockStats extends GoodsUnit {
  cost_price: number
  price: number
  bid_price: number
  market_price: number
  remain_count: number
  /** Promised to documents that still have to send it. */
  holding_count: number
}

/** The stock of a goods. `unit` is the one in which its figures are told; lists switch it. */
export interface GoodsStock extends UnitStockStats {
  _id: string
  name: string
  img: string
  code: string
  unit_list: GoodsUnit[]
  /** In base units. */
  stock_num: number
  /** Of all that is there, in cents. */
  cost_amount: number
  sales_amount: number
  profit_amount: number
  profit_rate: number
  unit_stats: UnitStockStats[]
  create_time: number
}

/** The stock of one combination in one warehouse. */
export interface SkuStockRow extends GoodsStock {
  goods_id: string
  skuInfo?: { name: string }
  warehouseInfo?: { name: string }
}

export interface WarehouseStock {
  _id: string
  warehouse_name: string
  /** In base units. */
  remain_count: number
  cost_amount: number
}

export interface GoodsStockDetail extends WarnedGoods {
  spec_list: GoodsSpec[]
  trace_type: number
  stocks: WarehouseStock[]
}

/** A stock record as it is corrected: quantities in base units, the cost in cents for one. */
export interface SkuStock {
  /** "" where there is no record yet. */
  stock_id: string
  sku_id: string
  sku_name: string
  unit: string
  warehouse_id: string
  cost_price: number
  /** The same for so many base units that it is exact, for those who may see it: cents. */
  cost?: { cents: number; pieces: number }
  remain_count: number
  holding_count: number
  cost_amount: number
  /** The goods no longer has this combination; both names are read. */
  expire?: boolean
  expired?: boolean
}

/** A movement of a goods. */
export interface StockStream {
  _id: string
  orders_id: string
  stk_type: number
  goods_cnt: number
  goods_unit: string
  orders_no: string
  orders_date: number
  create_time: number
}

/** Cost value, kinds and quantities of the whole stock or of one warehouse. */
export interface StockStats {
  stock_remain_cost: number
  stock_goodstype_count: number
  stock_remain_count: number
  stock_holding_count?: number
}

/** A goods outside its bounds, which are in base units. */
export interface WarnedGoods extends GoodsStock {
  stock_warning_enable: boolean
  stock_threshold_max: number
  stock_threshold_min: number
}

/** A batch near its end. */
export interface BatchWarning {
  _id: string
  bn: string
  quantity: number
  expire_date: number
  goods: { name: string; spec: string; img: string }
  warehouse_name: string
  residue_days: number | null
  warn_days: number
  expired: boolean
  unit_list: GoodsUnit[]
  stock_unit: string
  goods_unit: string
}
