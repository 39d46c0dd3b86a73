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

/** Cents with at most one decimal, or "" for a price that was left empty. */
export type Cents = number | ''
/** Yuan as typed into a form. */
export type YuanText = string

/** The four stored prices of a goods and of each of its price rows. */
export interface PriceLevel<P = Cents> {
  /** Wholesale price, the only required one. */
  price: P
  market_price: P
  /** Purchase price; missing for members who may not see it. */
  bid_price: P
  min_price: P
}

export interface GoodsUnit {
  unit: string
  /** How many base units one of it holds; 1 for the base unit. */
  scale: number
  /** "(=12个)", only on units other than the base. */
  unit_desc?: string
}

/** A spec dimension such as 颜色 with its values. */
export interface GoodsSpec {
  name: string
  /** `code` or else `_id` of the spec property that it was taken from. */
  code?: string
  values: string[]
  /** Only on the way to be saved: which stored value each of them was, so that a renamed one stays the same. */
  origins?: string[]
}

/** The prices of one unit, or of one spec combination in that unit. */
export interface GoodsSku<P = Cents> extends PriceLevel<P> {
  /** Missing until the row has been saved; the same for good after that. */
  sku_id?: string
  /** The combination, "红/S"; "" for the one row that serves all combinations. */
  name?: string
  skus?: string[]
  unit: string
  unit_desc?: string
  scale: number
  code?: string
  img?: string
  /** Place of the combination among all combinations. */
  zsort?: number
  /** Only on the edit pages: the prices that follow those of the base unit. */
  linked?: (keyof PriceLevel)[]
}

/** A price row as the backend answers it to a request that names a customer. */
export interface CustomerSku extends GoodsSku {
  biz_price?: number
  last_price?: number
}

export interface GoodsPack {
  name: string
  pack_unit: string
  /** The unit of the goods that is counted in the pack. */
  unit: string
  value: number
  /** "1箱=24瓶" */
  desc: string
  remark?: string
}

/** The row of an older record, one for each unit, in place of `unit_list` and `sku_datas`. */
export interface UnitPrice extends PriceLevel {
  unit: string
  scale: number
}

/** What the edit pages write. */
interface GoodsFields<P> extends PriceLevel<P> {
  name: string
  code: string
  /** The first of `imgs`. */
  img: string
  imgs: string[]
  desc: string
  remark: string
  /** The base unit, in which stock is counted. */
  unit: string
  scale: number
  /** Base unit first, at most three. */
  unit_list: GoodsUnit[]
  /** "个/箱(=12个)" */
  unit_desc: string
  sales_unit?: string
  purchase_unit?: string
  stock_unit?: string
  /** Free text of a goods without spec dimensions. */
  spec: string
  spec_list: GoodsSpec[]
  /** What its units and specs were called before. The backend keeps it. */
  renamed?: { units: Record<string, string>; specs: Record<string, string> }
  sku_datas: GoodsSku<P>[]
  /** Every combination has prices of its own. */
  sku_diff_price: boolean
  pack_list: GoodsPack[]
  /** Range of the wholesale prices in yuan, "5 ~ 60"; shown instead of `price` when not empty. */
  price_title: string
  /** The path of the category, top level first. */
  cids: string[]
  cid_names: string[]
  brand_id: string
  brand_name: string
  supplier_id: string
  supplier_name: string
  producer: string
  /** One of `TRACE_TYPES`. */
  trace_type: number
  sn_trace: boolean
  bn_trace: boolean
  /** Shelf life, and days before its end from which a batch counts as near it. */
  bn_period?: number | string
  bn_warning?: number | string
  cid?: string
  weight?: number | string
  volume?: number | string
  unit_type?: number | string
  unit_prices?: UnitPrice[]
  /** Sent back as it was read, so that nobody saves over what somebody else has changed since. */
  update_time?: number
}

/** A goods as it is sent to be saved. */
export type GoodsData = GoodsFields<Cents>

/** A goods on the edit page: the same fields with prices in yuan text. */
export type GoodsForm = GoodsFields<YuanText>

/** A goods as the backend answers it. */
export interface Goods extends GoodsData {
  _id: string
  /** The same as `_id`. */
  goods_id: string
  create_time: number
  sku_datas: CustomerSku[]
  /** Last prices for one base unit, in cents; `last_price` is the customer's when the request named one. */
  last_price?: number
  last_bid_price?: number
  /** The customer's own price in cents. */
  biz_price?: number
  /** What a base unit costs by the books, for those who may know it; by spec where there are several. */
  cost_price?: number
  cost_prices?: Record<string, number>
  /** In base units, like the bounds outside which it is warned of. */
  stock_num?: number
  remain_count?: number
  stock_warning_enable?: boolean
  stock_threshold_max?: number
  stock_threshold_min?: number
  is_top: boolean
  is_star: boolean
}

/** What the list of goods can be asked for, beside the fields of paging. */
export interface GoodsQuery {
  cid?: string
  keyword?: string
  sidx?: string
  sord?: string
  /** "bizsales": only goods of recent orders. */
  dataType?: string
  showFields?: string[]
  storeId?: string
  warehouseId?: string
  isStar?: boolean
  showSkus?: boolean
  showStock?: boolean
  /** At most 20 rows, for a search while typing. */
  simple?: boolean
  pageSize?: number
}

/** What is known of a retail barcode. */
export interface BarcodeGoods {
  /** Of the company's own goods that has it. */
  goods_id?: string
  name: string
  brand?: string
  manuName?: string
  spec?: string
  image?: string
}

/** New prices for all goods of a category; "" leaves a price as it is. */
export interface CategoryPrices extends PriceLevel {
  /** The path of the category, top level first. */
  categoryIds: string[]
  categoryName: string
}
