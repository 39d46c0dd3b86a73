import { cent2yuan, formatPrice } from '@/common/money'
import type { Goods } from '@/records/goods'

/** The selling price in yuan: "5.00 ~ 60.00" where units or specs are priced apart, else "12.50". */
export const priceText = ({ price_title, price }: Pick<Goods, 'price_title' | 'price'>): string =>
  price_title
    ? price_title
        .split(' ~ ')
        .map((yuan) => formatPrice(yuan))
        .join(' ~ ')
    : cent2yuan(price)
