import { post } from '@/common/http'
import type { OrderedGoods } from '@/records/assistant'

/** Reads an order: `content` is its text, or the id of an uploaded picture. */
export const parseOrder = (type: 'text' | 'image', content: string, until: AbortSignal) =>
  post<{ goods: OrderedGoods[] }>(
    'openai/api/parseOrder',
    { type, content },
    // The user waits for it: without a connection he soon hears so.
    { target: 'tessel-common', writes: false, retry: 1, until },
  )
