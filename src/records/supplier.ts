/**
 * Describes a supplier with contact, tax and bank details; `state` and `invoice` are numeric
 * flags, not booleans.
 */
export interface Supplier {
  _id: string
  code: string
  name: string
  contact: string
  telephone: string
  address: string
  state: 0 | 1
  /** Value-added tax in percent, as typed. */
  added_tax: string
  invoice: 0 | 1
  identify_no: string
  bank_name: string
  bank_account: string
  delivery_type: number | ''
  remark: string
  create_time: number
  update_time?: number
}
