/** A customer. */
export interface Store {
  _id: string
  name: string
  contact: string
  telephone: string
  address: string
  /** Account that made the record. */
  create_uid: string
  /** The member who looks after the customer, and his name. */
  create_mid: string
  create_uname: string
  create_time: number
}

/** A category, tag, route or member with the number of its customers. */
export interface StoreGroup {
  _id: string
  name: string
  rel_count: number
}

interface MapPlace {
  longitude: number
  latitude: number
  name?: string
  locaname?: string
  address?: string
}

/** An entry of the business log: a visit, or a document of the customer. Money in cents. */
export interface BizLog {
  _id: string
  log_type: 'visit' | 'sales' | 'sales-refund' | 'receipt' | 'payment'
  log_date: number
  store_id: string
  store_name: string
  store_location?: MapPlace
  /** 1 in person, 2 by telephone, 3 by WeChat. */
  vistype?: 1 | 2 | 3
  content: string
  imgs?: string[]
  attitude?: number
  location?: MapPlace | ''
  create_uname: string
  create_time: number
  orders_id?: string
  orders_money?: number
  orders_total_money?: number
  actual_money?: number
}

/** A photographed paper document of a customer. */
export interface Billdocs {
  _id: string
  store_id: string
  store_name: string
  orders_date: number
  content: string
  imgs: string[]
  create_uname: string
  member_name: string
  create_time: number
}
