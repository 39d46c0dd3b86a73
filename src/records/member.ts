/** A member of the company, as others may see him. */
export interface Member {
  _id: string
  name: string
  member_name: string
}
