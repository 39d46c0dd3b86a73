/** What the operator of the server has set for the app; "" where he has not. */
export interface AppConfig {
  telephone: string
  /** Registration number of the website. */
  icp: string
  /** The guide to the app. */
  helpUrl: string
  /** The back office for computers. */
  officeUrl: string
  /** Where each system's store page is. */
  download: { android: string; ios: string }
  /** The pictures of maps, for `{x}`, `{y}` and `{z}` in GCJ-02, and whom to credit. */
  map?: { url: string; credit: string }
}

export interface AppPlatform {
  /** Whether the app can be had for it. */
  active: boolean
  homeUrl: string
  downloadUrl: string
}

export interface AppShare {
  /** Picture of the download page. */
  bgImage: string
  /** Codes that lead to the customer service and to the group of all users. */
  serviceCodeUrl: string
  starCodeUrl: string
  android: AppPlatform
  ios: AppPlatform
  harmonyos?: AppPlatform
}
