/** A place on the map, in the coordinates of Chinese maps. */
export interface StoreLocation {
  longitude: number
  latitude: number
  name: string
  address: string
}

/** What the tax office knows a customer by. */
export interface StoreIdentity {
  business_name?: string
  business_no?: string
  bank_name?: string
  bank_accno?: string
}

/** A customer. */
export interface Store {
  _id: string
  name: string
  contact: string
  telephone: string
  address: string
  state: 0 | 1
  remark: string
  imgs: string[]
  /** Price grade; 9 takes the customer's own discount. */
  sale_grade: number
  /** In tenths: 9 is 90 % of the price. */
  sale_discount_rate: number | string
  /** In cents; 0 and "" are no limit. */
  max_debt_amount: number | string
  area_ids: string[]
  area_names: string[]
  cate_ids: string[]
  cate_names: string[]
  /** The same names, as lists of customers call them. */
  cates_names: string[]
  tag_ids: string[]
  tags: string[]
  location: StoreLocation | ''
  identity: StoreIdentity
  /** Account that made the record. */
  create_uid: string
  /** The member who looks after the customer, and his name. */
  create_mid: string
  create_uname: string
  /** The company's creator has entered him, and nobody else looks after him. */
  is_common: boolean
  create_time: number
  update_time?: number
  is_top: boolean
  last_visit_date?: number
}

/** A category, tag, route or member, with how many customers belong to it. */
export interface StoreGroup {
  _id: string
  name: string
  rel_count?: number
}

/** How business goes with one customer; money in cents, time as days with their fractions. */
export interface StoreHomeStats {
  last_visit_day: number | ''
  last_visit_uname: string
  last_sales_amount: number
  last_sales_day: number | ''
  net_should_count: number
  net_should_amount: number
  net_unsettle_count: number
  net_unsettle_amount: number
  /** Advances that have not been used up. */
  unchargeoff_amount: number
}
