import type { OrdersType, TradeKind } from './orders'

export type SettleKind = 'receipt' | 'payment' | 'chargeoff'
/** 1 customer, 2 supplier, 3 member. */
export type BizType = 1 | 2 | 3

/** What all money documents have alike; money in cents. */
export interface MoneyRecord {
  _id: string
  orders_no: string
  orders_date: number
  settle_type: number
  /** 0 waits for its approval. */
  state?: number
  create_time?: number
  create_uname?: string
  actual_money: number
  vouchers?: string[]
  remark?: string
}

export interface Party {
  biz_type?: BizType | 0
  biz_id?: string
  biz_name?: string
  payer_type?: BizType
  payer_id?: string
  payer_name?: string
  payee_type?: BizType
  payee_id?: string
  payee_name?: string
}

/** A document that a receipt, payment or charge-off is about to settle. */
export interface SettleOrdersItem {
  orders_id: string
  orders_no: string
  orders_date: number
  orders_type: TradeKind
  orders_goods_cnt?: number
  orders_total_money: number
  settled_state: number
  settled_money: number
  settled_discount_money: number
  settled_chargeoff_money: number
  /** Below 0 when the money flows the other way. */
  unsettle_money: number
  /** The same turned round, where it flows the way of this document. */
  unsettle_return_money?: number
  /** What the last allocation gave the document of money and of the discount, and what it left open. */
  prepend_settle_money?: number
  prepend_discount_money?: number
  prepend_unsettle_money?: number
}

/** A document as a money document has settled it, or will once it is approved. */
export interface SettledOrders {
  orders_id?: string
  _id?: string
  orders_no: string
  orders_date?: number
  orders_type?: OrdersType
  orders_total_money?: number
  settle_money?: number
  /** Money that flows back, above 0. */
  settle_return_money?: number
  chargeoff_money?: number
  settle_chargeoff_money?: number
  discount_money?: number
  settle_state?: number
  settle_type?: number
  account_name?: string
}

/** A receipt, payment or charge-off. */
export interface SettleOrders extends MoneyRecord, Party {
  account_id?: string
  account_name?: string
  discount_money?: number
  /** Of an advance: what has been used of it, and whether that is all. */
  chargeoff_money?: number
  chargeoff_end?: boolean
  orders_list?: SettledOrders[]
}

/** One of them among all that have settled a document. */
export interface Settlement extends SettleOrders {
  orders_type: SettleKind
}

/** What their forms send. */
export interface SettleData {
  orders_no: string
  orders_date: number
  settle_type: number
  biz_type: number
  biz_id: string
  biz_name: string
  orders_list: SettleOrdersItem[]
  actual_money: number
  discount_money?: number
  account_id?: string
  account_name?: string
  vouchers: string[]
  remark: string
}

/** Money earned or spent beside trade; also an adjustment, or what a transfer did to one account. */
export interface DailyAccount extends MoneyRecord, Party {
  subject_id?: string
  subject_name?: string
  subject_list?: { name?: string; subject_name?: string; amount?: number; remark?: string }[]
  account_id?: string
  account_name?: string
  discount_money?: number
  chargeoff_money?: number
}

/** Money moved from one account to another. */
export interface AccTransfer extends MoneyRecord {
  account_id: string
  account_name: string
  rec_orders_date: number
  rec_account_id: string
  rec_account_name: string
  fee_money: number
  /** Who bears the fee: 0 the account that pays, 1 the one that receives. */
  fee_paytype: number
  orders_list?: SettledOrders[]
}

/** What income and expense are for, in two levels. */
export interface Subject {
  _id: string
  code: string
  name: string
  /** Code of the one above. */
  pid: string
  direction: 'credit' | 'debit'
  issys: boolean
  children: Subject[]
}

/** Where the business keeps money. */
export interface Account {
  _id: string
  code: string
  /** Its place among the built-in ones. */
  acc_id?: number
  name: string
  balance?: number
  /** What still moves it once it is approved; money that goes out is below 0. */
  waiting_amount?: number
  waiting_count?: number
}

export interface AccountStats {
  accId: string
  accNo: string
  name: string
  balance: number
  begin_balance: number
  receipt_amount: number
  payment_amount: number
  waiting_amount: number
  waiting_count: number
}

export interface AccountMonthStats {
  /** "2027-01" */
  date: string
  receipt_amount: number
  payment_amount: number
  balance: number
}
