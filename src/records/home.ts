export interface HomeLink {
  /** "page" opens a page of the app, anything else a web page. */
  type?: string
  url?: string
  title?: string
}

export interface HomeTile<Code = string> {
  title: string
  /** Caption under the title. */
  value: string
  icon: string
  color: string
  url: string
  permission?: Code | Code[]
  /** Who may do this has a better way there. */
  unless?: Code
}

export interface HomeData<Code = string> {
  noticeData: { show: boolean; list: (HomeLink & { text: string })[] }
  bannerData: (HomeLink & { img: string })[]
  navbarData: HomeTile<Code>[]
}
