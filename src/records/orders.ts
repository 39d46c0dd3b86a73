import type { Delivery } from './deliver'
import type { Batch } from './stockForms'

/** Business documents with goods lines, which move stock and are settled. */
export type TradeKind = 'sales' | 'sales-refund' | 'purchase' | 'purchase-refund'
/** These and those about money. */
export type OrdersType = TradeKind | 'receipt' | 'payment' | 'chargeoff' | 'dailyacc'

export type SoldBatch = Pick<Batch, 'bn' | 'quantity' | 'prod_date' | 'expire_date' | 'period_num'>

/** One goods line. Money is in cents on the wire, in yuan in the table of the forms. */
export interface OrdersLine {
  /** From the backend, as long as the line stands in its document. */
  line_id?: string
  /** Of a return: the line of the order that it takes back. */
  source_line?: string
  goods_id?: string
  /** The price row of the picked unit and combination. */
  goods_sku_id?: string
  goods_img?: string
  goods_no?: string
  goods_name: string
  goods_spec?: string
  goods_unit?: string
  /** In `goods_unit`; below 0 on goods that come back. */
  goods_cnt: number
  /** Base units in one `goods_unit` of this document, from the backend: boxes may hold more or less by now. */
  unit_scale?: number
  /** What one holds today, where the goods still has the unit. */
  today_scale?: number
  /** What the unit is called by now. */
  today_unit?: string
  goods_price: number
  total_money?: number
  remark?: string
  gift?: boolean
  biz_type?: 'return' | 'exchange'
  /** The quantity stays below 0, whatever is typed. */
  reverse?: boolean
  trace_type?: number
  /** What the goods costs everybody, and what share of that it costs here, in percent. */
  goods_ori_price?: number
  goods_rate?: number
  total_ori_money?: number
  /** Progress, from the backend: taken back by returns, and moved for good. */
  refund_cnt?: number
  /** What a line came to less what its returns were credited with: parts of a box come to more places than a count has. */
  left_money?: number
  stock_cnt?: number
  cost_price?: number
  /** Of a return: the batches that the customer still has from its order, in base units. */
  bn_list?: SoldBatch[]
  /** The numbered pieces that the customer has. */
  sn_list?: string[]
  /** The company's own columns. */
  [column: string]: unknown
}
export type OrdersGoods = OrdersLine

/** Customer or supplier as the document keeps him. */
export interface OrdersParty {
  id?: string
  name: string
  contact?: string
  telephone?: string
  address?: string
  sale_grade?: number
  /** In tenths: 9.5 is 95 %. */
  sale_discount_rate?: number | ''
}

export interface OrdersFee {
  name: string
  value: number
}

/** A code that was read off the goods sold. */
export interface OrdersIdentify {
  scan_type: string
  content: string
}

export interface OrdersLink {
  orders_id: string
  orders_no: string
}

/** What the forms of trade documents send. */
export interface OrdersData {
  /** Of a held document: the stored one that it changes. */
  _id?: string
  /** The id that a new document gets when it is saved: sent twice, it is still one document. */
  new_id?: string
  entry_id?: string
  orders_date: number
  orders_no?: string
  store_id?: string
  store?: OrdersParty
  supplier_id?: string
  supplier?: OrdersParty
  orders_goods?: OrdersLine[]
  sale_manid?: string
  remark?: string
  /** The remark of older records. */
  orders_remark?: string
  /** For the company's own eyes. */
  create_remark?: string
  create_uname?: string
  goods_total_count?: number
  goods_total_money?: number
  goods_original_money?: number
  goods_discount_money?: number
  orders_discount_money?: number
  /** Of a draft: fees and discount that are no numbers yet. */
  as_typed?: { fees?: { dataList: { name: string; value: string }[]; totalAmt: number }; discount: string | number }
  orders_extend_fees?: OrdersFee[]
  orders_extend_fee?: number
  orders_total_money: number
  orders_identifys?: OrdersIdentify[]
  /** Saving also approves the document and moves its goods here. */
  targetWarehouseId?: string
  orders_auto_amtzero?: boolean
  has_trace?: boolean
  /** Of a return: the order that it takes back, and why. */
  rel_orders_id?: string
  rel_orders?: OrdersLink & { orders_uname?: string }
  reason_type?: number
  reason_content?: string
  /** When the loaded record was last changed: a save over a newer one is refused. */
  update_time?: number
}

/** A trade document as the backend answers it. */
export interface Orders extends OrdersData {
  _id: string
  orders_no: string
  create_time?: number
  create_date?: number
  create_uid?: string
  approved_uname?: string
  state?: number
  /** 0 nothing moved, 9 nothing left to move, else a part. */
  stock_state?: number
  deliver_state?: number
  /** Whether any goods have moved for it, also when the stock orders have been cleared since. */
  has_moved?: boolean
  /** Whether a stock order stands that can be taken back. */
  has_booked?: boolean
  /** Whether whoever reads it has made or looks after its customer. */
  is_own_party?: boolean
  /** 0 nothing, 1 a part, 9 all is settled. */
  settle_state?: number
  settle_money?: number
  settle_discount_money?: number
  settle_chargeoff_money?: number
  unsettle_money?: number
  warehouse_ids?: string[]
  rel_warehouse_id?: string
  stock_orders_ids?: string[]
  stock_orders?: OrdersLink[]
  refund_orders_ids?: string[]
  refund_orders?: OrdersLink[]
  refund_total_money?: number
  /** What the order was let off as a whole, less what its returns were credited without. */
  left_discount_money?: number
  /** Of a sales order read by itself: who sells, and the parcels. */
  publisher?: OrdersParty
  deliver_orders?: Delivery[]
  /** The seller's settings of the page, when the document brings them along. */
  theme_data?: Record<string, any> | null
  settle_orders_ids?: string[]
  settle_orders?: OrdersLink[]
  /** Owed before this document, and with it. */
  prev_unsettle_money?: number
  total_unsettle_money?: number
  total_unsettle_count?: number
  /** The part of what was charged off that an advance has paid. */
  settle_advance_money?: number
  orders_inner_costs?: OrdersFee[]
  orders_inner_cost?: number
  /** For administrators only. */
  orders_cost_money?: number
  orders_profit_money?: number
  orders_profit_rate?: number
  /** Changes with all that a customer signs for. */
  version?: string
  signature_url?: string
  signature_time?: number
  /** Only on the phone: the row is being read again. */
  dataLoading?: boolean
}

/** What is added to a sales order after its goods have left. */
export type OrdersUpdateItem =
  | ({ type: 'bizInfo' } & Required<Pick<OrdersParty, 'name' | 'contact' | 'telephone' | 'address'>>)
  | { type: 'remark'; remark: string }
  | { type: 'fee' | 'cost'; items: OrdersFee[]; totalAmt: number }

/** A document that was put aside half entered. */
export interface PendingOrders {
  _id: string
  ordersType: TradeKind
  /** As the form would have sent it. */
  data: OrdersData
  /** The party's name. */
  remark: string
  create_date: number
}
