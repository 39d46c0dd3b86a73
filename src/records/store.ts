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
