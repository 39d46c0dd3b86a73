import { cent2yuan } from '@/common/money'
import type { Goods } from '@/records/goods'

/** The selling price in yuan: "5 ~ 60" where units or specs are priced apart, else "12.50". */
export const priceText = ({ price_title, price }: Pick<Goods, 'price_title' | 'price'>): string =>
  price_title || cent2yuan(price)
