import type { Goods } from './goods'

/** The seven prices that a goods can have, in cents for the unit that was chosen. */
export interface ChosenPrices {
  price?: number | ''
  market_price?: number | ''
  bid_price?: number | ''
  min_price?: number | ''
  grade_price?: number | ''
  biz_price?: number | ''
  last_price?: number | ''
}

/** A goods as the pickers hand it to a document form: in one unit and spec, with what one of it costs there. */
export interface SelectedGoods extends ChosenPrices, Partial<Omit<Goods, keyof ChosenPrices | 'sku_datas'>> {
  _id?: string
  /** The price row that the prices come from; "" when they were worked out. */
  sku_id?: string
  sku_name?: string
  /** One chosen value for each spec. */
  skus?: string[]
  /** In cents: what the line is to cost for one unit. */
  main_price?: number
  /** In the chosen unit; 1 when absent. */
  goods_num?: number
  /** Its price was typed: 0 then means for nothing, also from who may not see prices. */
  is_priced?: boolean
  /** Unit and spec were asked for, and the question showed what had been typed into its line. */
  is_asked?: boolean
  /** In yuan. */
  goods_price?: number
  total_money?: number
  gift?: boolean
  pack_name?: string
  pack_unit?: string
  /** Units in one pack. */
  pack_scale?: number
  pack_num?: number
  pack_desc?: string
  /** In the shown unit, and in words: "3箱2瓶". */
  stock_num?: number
  stock_num_text?: string
  /** In an exchange: the one that goes out for it, where goods have specs. */
  goes_out?: SelectedGoods
}

/** A line of the goods table while it is entered: money in yuan, and what only the screen knows behind "__". */
export interface GoodsRow {
  goods_id?: string
  goods_sku_id?: string
  goods_name?: string
  goods_no?: string
  goods_img?: string
  goods_spec?: string
  goods_unit?: string
  goods_cnt?: number | string
  goods_price?: number | string
  total_money?: number | string
  remark?: string
  gift?: boolean
  biz_type?: string
  reverse?: boolean
  trace_type?: number
  /** The fields that were typed since its name was. */
  __typed?: string[]
  /** The name that is meant as it stands, though goods are called like it. */
  __as_typed?: string
  /** The company's own columns. */
  [column: string]: any
}
