/** One goods of an order that was read from a text or a photo. */
export interface OrderedGoods {
  /** As it was written. */
  text: string
  name: string
  /** Null where it isn't plain what was meant: the name is then all that was written. */
  quantity: number | null
  unit: string
  /** "" when no goods or several fit. */
  goods_id: string
}
