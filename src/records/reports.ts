/** Money is in cents, shares are in percent. */

/** What one customer, supplier or member was billed, has settled and still owes over a period. */
export interface SettleStats {
  biz_id: string
  biz_name: string
  total_amount: number
  total_count: number
  net_settled_amount: number
  net_settled_discount: number
  net_settled_count: number
  net_unsettle_amount: number
  net_unsettle_count: number
  /** Of a member: what was paid out for him. */
  payment_amount: number
  unsettle_amount: number
  /** Of one customer or supplier: what was paid ahead and no order has used up, whatever the days. */
  advance_amount?: number
}

export interface ArrearsTotals {
  total_amount: number
  total_count: number
  settled_amount: number
  settled_discount: number
  unsettle_amount: number
}

export interface AssetTotals {
  net_assets_amount: number
  accounts_receivable_amount: number
  accounts_payable_amount: number
}

/** What was billed and settled in one month, "2027-01". */
export interface SettleMonth {
  date: string
  total: number
  settled: number
  discount: number
  chargeoff: number
  open: number
}

/** Money that came in and went out on one day or in one month. */
export interface MoneyDate {
  date: string
  receipt_amount: number
  payment_amount: number
}

export interface MoneyGroup {
  _id: string | number
  /** Of receipts and payments. */
  settle_type?: number
  /** Of daily entries. */
  name?: string
  actual_amount: number
}
/** A side that the member may not know is missing. */
export interface MoneyStats {
  receipt_amount?: number
  receipt_count?: number
  receipt_datas?: MoneyGroup[]
  payment_amount?: number
  payment_count?: number
  payment_datas?: MoneyGroup[]
}

/** Orders and returns of a hub, and what is left of them. */
export interface HubTotals {
  total_amount: number
  orders_total_amount: number
  orders_total_count: number
  refund_total_amount: number
  refund_total_count: number
}

/** What the member may not know is missing. */
export interface HomeTotals {
  sales_total_amount?: number
  sales_total_count?: number
  purchase_total_amount?: number
  purchase_total_count?: number
  biz_net_amount?: number
  sales_last_uptime?: number
  purchase_last_uptime?: number
}

export type SalesReportKind = 'store' | 'goods' | 'category' | 'brand' | 'member'

interface SalesFigures {
  /** Orders of a customer or member, base units of goods. */
  total_count: number
  total_amount: number
  total_rate: number
  /** For administrators only. */
  total_cost_amount?: number
  total_profit_amount?: number
  total_profit_rate?: number
}

interface OrdersSum {
  orders_amount: number
  orders_count: number
}

/** One customer, goods, category, brand or member of a sales report. */
export interface SalesStatsRow extends SalesFigures {
  biz_id?: string
  biz_name?: string
  store_name?: string
  supplier_name?: string
  member_name?: string
  goods_id?: string
  goods_name?: string
  goods_code?: string
  goods_unit?: string
  goods_price?: number
  category_id?: string
  category_name?: string
  brand_id?: string
  brand_name?: string
  /** Stands for all that belongs to no goods. */
  unknown?: boolean
  orders?: OrdersSum
  refund?: OrdersSum
  total_goods_amount?: number
  total_extentfee_amount?: number
  total_discount_amount?: number
  /** The part of the discounts that was let off while money was collected: the total isn't lowered by it. */
  total_waived_amount?: number
  sales_amount?: number
  sales_count?: number
  gift_count?: number
  refund_amount?: number
  refund_count?: number
}

/** A row of a drill-down: also by date or by customer. */
export interface SalesStatsDetailRow extends SalesStatsRow {
  _id?: string
  date?: string
  date_type?: 'day' | 'month' | 'year'
}

export interface SalesStats {
  cates_count: number
  total_amount: number
  total_count: number
  total_cost_amount?: number
  total_profit_amount?: number
  details: SalesStatsRow[]
}

export interface ProfitReportRow {
  date: string
  sales_total_amount: number
  sales_total_count: number
  sales_discount_amount: number
  /** The part of the discounts that was let off while money was collected: the sales aren't lowered by it. */
  sales_waived_amount: number
  sales_extend_fee: number
  refund_total_amount: number
  refund_total_count: number
  refund_extend_fee: number
  /** What the member may not know is missing. */
  sales_total_cost?: number
  sales_profit_amount?: number
  sales_profit_rate?: number
  refund_total_cost?: number
}

export interface PurchaseReportRow {
  date: string
  sales_total_amount: number
  sales_total_count: number
  sales_extend_fee: number
  /** What the member may not know is missing. */
  purchase_total_amount?: number
  purchase_total_count?: number
  interest_amount?: number
}
