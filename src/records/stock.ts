export interface Warehouse {
  _id: string
  name: string
  sort: number
  /** 1 open, 2 locked. */
  state: number
}

/** A line of a stock order: how many of its unit it names, whatever the order does with them. */
export interface StockOrdersLine {
  goods_id: string
  goods_img: string
  goods_name: string
  goods_spec: string
  goods_unit: string
  /** What the unit held then, where it holds something else by now: "24瓶". */
  unit_size?: string
  goods_cnt: number
  remark: string
  trace_type: number
  snlist?: { sn: string; remark: string }[]
  /** Quantities in the unit of the line. */
  bnlist?: { batch_id: string; bn: string; prod_date: number; expire_date: number; quantity: number }[]
}

/** Goods that have come into a warehouse or left it. */
export interface StockOrders {
  _id: string
  orders_no: string
  orders_date: number
  create_time: number
  /** One of `STOCK_TYPES`; older records carry `opt_type`. */
  stk_type?: number
  opt_type?: number
  state: number
  warehouse_name: string
  create_uname: string
  remark?: string
  /** The document whose goods were moved. */
  rel_orders_type: string
  rel_orders_id: string
  rel_orders_no?: string
  biz_name?: string
  rel_extend: { name: string }
  orders_goods: StockOrdersLine[]
}
