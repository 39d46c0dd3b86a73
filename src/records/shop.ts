export type DeliverType = 'takeself' | 'takeout' | 'delivery'
/** [longitude, latitude], or an empty list where none is known. */
export type ShopPoint = number[]

export interface ShopStyles {
  /** The shop's own; without one it has that of all shops. */
  mainColor?: string
  bgImages: string[]
  bgFilter: boolean
}

export interface ShopConfig {
  /** Without it the shop only shows its goods. */
  enableOrder: boolean
  enableStock: boolean
  deliverTypes: DeliverType[]
  notices: string[]
}

export interface BizTime {
  /** 1 is Monday, 0 Sunday. */
  weeks: number[]
  /** "08:00" and "22:00" */
  times: string[]
}

/** What a trader says of his shop. */
export interface ShopForm {
  _id?: string
  name: string
  contact: string
  telephone: string
  introduction: string
  imgs: string[]
  locaname: string
  location: ShopPoint
  address: string
  biz_times: BizTime[]
  biz_type: number | ''
  biz_imgs: string[]
}

export interface Shop extends ShopForm {
  _id: string
  /** 0 waits for the operator's review. */
  state: number
  styles?: Partial<ShopStyles>
  config?: Partial<ShopConfig>
}
export type ShopRow = Pick<Shop, '_id' | 'name' | 'address' | 'telephone' | 'location' | 'state'>

export interface ShopCategory {
  _id: string
  name: string
  /** "" at the top level. */
  pid: string
}

export interface ShopSku {
  sku_id: string
  /** The spec values, "红/S". */
  name: string
  skus: string[]
  unit: string
  price: number
  market_price: number
}

/** A goods as strangers may see it. Money in cents. */
export interface ShopGoods {
  _id: string
  goods_id: string
  name: string
  img: string
  imgs: string[]
  code: string
  desc: string
  unit: string
  unitdesc: string
  unit_list: { unit: string; unit_desc: string; scale: number }[]
  spec: string
  spec_list: { name: string; values: string[] }[]
  sku_datas: ShopSku[]
  /** There are more price rows than a list carries. */
  sku_datas_hasNext?: boolean
  price: number
  market_price: number
  /** In base units. */
  stock_num?: number
  is_top: boolean
  /** The buyer has a price of his own, which all prices here are. */
  is_store_price?: boolean
  store_prices?: { price: number }[]
}

/** A line of the cart, and of the order that it becomes. Money in cents. */
export type CartLine = {
  goods_id: string
  goods_name: string
  goods_no: string
  goods_img: string
  goods_sku_id: string
  goods_unit: string
  goods_unitdesc: string
  /** Base units in one `goods_unit`, as the buyer has seen it. */
  unit_scale?: number
  goods_spec: string
  goods_cnt: number
  goods_price: number
  total_money: number
  remark: string
  /** The trader has no price for this combination and says it himself. */
  unpriced?: boolean
}

export interface UserAddress {
  _id: string
  name: string
  /** "1" 男, "2" 女 */
  gender: string
  telephone: string
  location: ShopPoint
  locaname: string
  address: string
}
export type AddressForm = Omit<UserAddress, '_id'>
/** Whom an order goes to. */
export type ShopParty = Partial<AddressForm> & { name: string; contact?: string }

export interface ShopOrdersForm {
  orders_no: string
  orders_date: number
  deliver_type: DeliverType
  store_id: string
  store: ShopParty
  orders_goods: CartLine[]
  orders_remark: string
  /** For pick-up. */
  telephone: string
  goods_total_count: number
  goods_total_money: number
  goods_original_money: number
  goods_discount_money: number
  orders_discount_money: number
  orders_extend_fee: number
  orders_total_money: number
}

export interface ShopOrders extends ShopOrdersForm {
  _id: string
  /** 0 waits for the trader. */
  state: number
  shop_id: string
  shop: Pick<Shop, '_id' | 'name' | 'address' | 'location'>
  create_uname: string
  remark: string
  settle_state: number
  settle_money: number
  settle_discount_money: number
}
