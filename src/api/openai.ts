import { post } from '@/common/http'

export interface OrderedGoods {
  text: string
  name: string
  /** Null when none was written. */
  quantity: number | null
  unit: string
  /** "" when no goods or several fit. */
  goods_id: string
}

/** Reads an order: `content` is its text, or the id of an uploaded picture. */
export const parseOrder = (type: 'text' | 'image', content: string) =>
  post<{ goods: OrderedGoods[] }>(
    'openai/api/parseOrder',
    { type, content },
    { target: 'tessel-common', writes: false },
  )
