/** A member of the company, as others may see him. */
export interface Member {
  _id: string
  name: string
  member_name: string
}

/** The same as an administrator sees him in a list. */
export interface MemberRow extends Member {
  telephone?: string
  member_mobile?: string
  /** "creator" for the one who made the company. */
  role?: string
  role_name?: string
  /** 1 enabled, 0 shut out. */
  state?: number
  /** The account that works as this member, "" while none does. */
  user_id?: string
  create_time?: number
}

/** A member as his form edits him; the limit in cents. */
export interface MemberData {
  _id?: string
  name: string
  telephone: string
  remark: string
  state: number
  credit_amount: number | string
  available_amount: number
  auto_user_bind: number
  role_ids: string[]
  role_names: string[]
  /** Those of an administrator from before he became one. */
  former_roles: string[]
  area_ids: string[]
  area_names: string[]
  /** His own grants: prices, warehouses, and what is others'. */
  permissions: string[]
  /** "creator" for the one who made the company. */
  role_id?: string
  /** Goes back with a save, which is refused when somebody else has saved meanwhile. */
  update_time?: number
}

export interface Role {
  _id?: string
  name: string
  code: string
  remark: string
  permissions: string[]
  member_count?: number
  /** As with a member. */
  update_time?: number
}

/** What one party asks of another by a code or a link. */
export interface Scene {
  sceneId: string
  scene: string
  /** -1 when it can no longer be answered; `message` says why. */
  state: number
  message: string
}

export interface Invitation {
  company: { _id: string; name: string; logoUrl: string }
  member?: { name: string; telephone: string; work_no: string }
  /** The invited person works there already. */
  joined?: boolean
}
