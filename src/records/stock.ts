export interface Warehouse {
  _id: string
  name: string
  sort: number
  /** 1 open, 2 locked. */
  state: number
}
