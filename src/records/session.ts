/** The logged-in account. */
export interface UserInfo {
  _id: string
  username?: string
  nickname?: string
  avatar?: string
  avatar_file?: { extname: string; name: string; url: string }
  mobile?: string
}

export type AppMode = 'stock' | 'simple'

/** The current company as its member sees it. */
export interface CompanyInfo {
  _id: string
  name: string
  logoUrl?: string
  /** Account of the creator. */
  create_uid: string
  member_id: string
  member_name?: string
  role?: string
  role_ids: string[]
  role_name?: string
  permissions: string[]
  /** Changes with all of these. */
  rights?: string
  app_mode: AppMode
}

export interface UserLocation {
  expire: number
  longitude: number | ''
  latitude: number | ''
  locaname: string
  address: string
}

/** A hand-written signature that an account keeps. */
export interface Signature {
  _id: string
  sign_url: string
  /** 1 for the one that is taken without asking. */
  is_default: number
  create_time: number
}
