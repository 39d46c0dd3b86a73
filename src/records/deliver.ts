export interface ExpressCompany {
  name: string
  /** By which trackers know it; "" for any other one. */
  code: string
}

/** One parcel of a sales order. */
export interface Delivery {
  _id: string
  express_no: string
  /** In cents. */
  express_fee?: number
  express_name: string
  express_code?: string
  imgs: string[]
  remark: string
  create_uname?: string
  rel_type?: 'sales'
  /** The sales order. */
  rel_id?: string
}

/** What is sent to make a parcel, or with its id to change it. */
export type DeliveryForm = Omit<Delivery, '_id' | 'create_uname'> & { id: string }

/** Where a parcel has been, the newest step first. */
export interface CourierTrace {
  express_no: string
  shipper_code: string
  shipper_name: string
  location: string
  /** 0 nothing known, up to 6. */
  state: number | string
  traces: { Action: number; AcceptStation: string; AcceptTime: string }[]
}
