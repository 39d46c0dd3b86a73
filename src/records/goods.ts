export interface GoodsCategory {
  _id: string
  name: string
  /** Parent category, "" at the top level. */
  pid: string
  children?: GoodsCategory[]
}

export interface GoodsBrand {
  _id: string
  name: string
}

export interface MeasureUnit {
  _id?: string
  name: string
}

/** A spec property offered when specs are set; the built-in ones have no id. */
export interface GoodsProp {
  _id?: string
  pid?: string
  code: string
  name: string
  values: string[]
}
