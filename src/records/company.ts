/** What a company tells about itself. */
export interface Company {
  _id?: string
  name: string
  contact: string
  telephone: string
  address: string
  logoUrl: string
  /** A value of the list of trades. */
  trade: number | ''
  signUrl: string
  admin_name: string
  create_time?: number
}
