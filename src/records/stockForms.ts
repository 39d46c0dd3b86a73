import type { GoodsUnit } from './goods'
import type { OrdersLine } from './orders'

/** A piece that a line moves. */
export interface SerialPick {
  sn: string
  remark: string
}

/** What a line moves into a batch or out of it. */
export interface BatchPick {
  bn: string
  /** In ms, or a picked day as "YYYY-MM-DD"; the same with `expire_date`. */
  prod_date?: number | string
  expire_date?: number | string
  /** Shelf life in days. */
  period_num?: number
  /** In the unit of the line. */
  quantity: number
  unit?: string
  /** Of a batch that is there already. */
  bn_id?: string
  /** Only while the form is open: the most that it may give, and its stock in words. */
  __max_quantity?: number
  __max_quantity_text?: string
}

/** What the stock-in and stock-out forms send; money in cents. */
export interface StockOrdersData {
  orders_date: number
  /** Above 0 into stock, below 0 out of it. */
  stk_type: number
  stk_name: string
  warehouse_id: string
  warehouse_name: string
  /** "2" is a supplier, anything else a customer. */
  biz_type: string
  biz_id: string
  biz_name: string
  /** The document whose goods are moved. */
  rel_orders_type: string
  rel_orders_id: string
  rel_orders_no: string
  goods_total_money: number
  total_money: number
  remark: string
  create_name: string
  orders_goods: object[]
}

export interface SerialNo {
  _id: string
  sn: string
  /** One of `SERIAL_STATES`. */
  state: number
  goods_id: string
  goods_name: string
  goods_spec: string
  warehouse_name: string
  remark: string
  create_time: number
}

/** A stock order that has moved a piece or a part of a batch. */
export interface TraceRecord {
  _id: string
  orders_id: string
  orders_no: string
  date: number
  create_time: number
  stk_type: number
  /** 1 into stock, -1 out of it: against its order when that was voided. */
  type: number
  /** In base units. */
  quantity: number
}

export interface SerialDetail extends SerialNo {
  records: TraceRecord[]
}

export interface BatchDetail extends Batch {
  /** Who has delivered it, where it came in for a purchase. */
  supplier_name: string
  records: TraceRecord[]
  sibling_batches: Batch[]
}

export interface Batch {
  _id: string
  bn: string
  /** In base units. */
  quantity: number
  /** One of `BATCH_STATES`. */
  state: number
  prod_date: number
  expire_date: number
  period_num: number
  goods_id: string
  goods: { name: string; spec: string; code: string; unit: string; unit_list: GoodsUnit[]; stock_unit?: string }
  warehouse_id: string
  warehouse_name: string
}

/** What transfers and stock-takings have alike. */
export interface WarehouseOrders {
  _id: string
  orders_no: string
  orders_date: number
  create_time: number
  create_uname: string
  state?: number
  remark: string
  /** In a stock-taking `stock_cnt` is what the books said. */
  orders_goods: OrdersLine[]
}

/** Goods on their way from one warehouse to another. */
export interface StockTransferOrders extends WarehouseOrders {
  out_warehouse_id: string
  into_warehouse_id: string
  out_warehouse_name: string
  into_warehouse_name: string
  /** Not told to those who may not see what goods are bought for. */
  orders_total_money?: number
}

/** What was counted in a warehouse. */
export interface InvetakOrders extends WarehouseOrders {
  warehouse_name: string
  /** The money is not told to those who may not see what goods are bought for. */
  overage_money?: number
  shortage_money?: number
}
