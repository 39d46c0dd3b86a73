/** A sales area, to which customers and members belong. */
export interface Area {
  _id: string
  name: string
  /** The areas below, once fetched. */
  children?: Area[]
}
