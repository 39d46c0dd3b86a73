import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'

export interface Shop {
  id: string
  company: string
  name: string
  maker: string
  create_time: number
  update_time: number
  data: string
}

/** The shop that a buyer stands in: whose goods he sees follows from it, never from what his phone says of a company. */
export function findShop(db: Database, id: unknown): Shop {
  const shop =
    typeof id === 'string' &&
    db.one<Shop>(
      'select id, company, name, maker, create_time, update_time, data from shop where id = :id and deleted = 0',
      { id },
    )
  return shop || refuse('该店铺不存在或已关闭', 'shop-gone')
}

/** Opening is the operator's affair: all shops, or those that he names. */
export const isOpenShop = (openShops: boolean | readonly string[], id: string): boolean =>
  typeof openShops === 'boolean' ? openShops : openShops.includes(id)
