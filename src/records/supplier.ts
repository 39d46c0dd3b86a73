export interface Supplier {
  _id: string
  name: string
  contact: string
  telephone: string
  address: string
  create_time: number
}
