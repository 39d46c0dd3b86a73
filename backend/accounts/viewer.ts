import type { Database } from '../database/index.ts'
import type { Member } from './members.ts'

/** Who looks at the records of a company: a member, or somebody outside who was given a link. */
export interface Viewer {
  db: Database
  company: string
  /** "" for somebody outside. */
  account: string
  member: Member
}

const OUTSIDER: Member = {
  id: '',
  name: '',
  role: '',
  roleIds: [],
  roleName: '',
  permissions: [],
  isCreator: false,
  isAdmin: false,
}

/** A customer with a link sees what is his, and holds no right at all. */
export const outsider = (db: Database, company: string): Viewer => ({ db, company, account: '', member: OUTSIDER })
