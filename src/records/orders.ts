/** Kinds of business documents. */
export type OrdersType =
  'sales' | 'sales-refund' | 'purchase' | 'purchase-refund' | 'receipt' | 'payment' | 'chargeoff' | 'dailyacc'

export interface OrdersGoods {
  goods_name: string
  goods_spec?: string
  goods_cnt: number
  goods_unit?: string
  /** For one unit, in cents like all money here. */
  goods_price: number
}

/** Customer or supplier as the document keeps him. */
export interface OrdersParty {
  name: string
  contact?: string
  telephone?: string
}

export interface Orders {
  _id: string
  orders_no: string
  orders_date: number
  state?: number
  store?: OrdersParty
  supplier?: OrdersParty
  remark?: string
  orders_remark?: string
  orders_goods?: OrdersGoods[]
  orders_total_money: number
  settle_money?: number
  settle_discount_money?: number
  settle_chargeoff_money?: number
  unsettle_money?: number
  /** 0 nothing, 1 a part, 9 all is settled. */
  settle_state?: number
}
