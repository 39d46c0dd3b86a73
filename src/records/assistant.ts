/** One goods of an order that was read from a text or a photo. */
export interface OrderedGoods {
  /** As it was written, without what was taken back. */
  text: string
  name: string
  /** Null when none was written. */
  quantity: number | null
  unit: string
  /** "" when no goods or several fit. */
  goods_id: string
}
