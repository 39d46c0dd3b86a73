import type { StoreLocation } from './store'

/** Where a visit was entered. */
export interface VisitLocation {
  longitude: number | ''
  latitude: number | ''
  locaname: string
  address: string
}

/** An entry of a customer's log: a visit, or one of his documents. */
export interface BizLog {
  _id: string
  log_type: 'visit' | 'sales' | 'sales-refund' | 'receipt' | 'payment'
  log_date: number
  store_id: string
  store_name: string
  /** Where the customer was then. */
  store_location?: StoreLocation | ''
  /** 1 in person, 2 by telephone, 3 in a chat. */
  vistype?: number
  content: string
  imgs?: string[]
  /** One to five stars. */
  attitude?: number
  location?: VisitLocation | ''
  create_uname: string
  create_time: number
  orders_id?: string
  /** In cents. */
  orders_money?: number
}

/** A photographed bill that a customer has signed. */
export interface Billdocs {
  _id: string
  store_id: string
  store_name: string
  orders_date: number
  content: string
  imgs: string[]
  create_uname: string
  create_time: number
}
