import { getGoods } from '@/api/goodsv2'
import { cent2yuan } from '@/common/money'
import { $hasPermission } from '@/app/authorize'
import type { GoodsRow } from '@/records/selected'
import { mainPriceOf, prepareGoods, type PickMode } from '../../goods/aux-goods-selecter/picks'
import { priceFor, selectGoods } from '../../goods/aux-goods-sku-popup/lines'

interface Buyer {
  mode: Exclude<PickMode, 'stock'>
  storeId: string
  discountRate: number
}

/** Gives a line the price that the goods selector would propose, in yuan; one that the member may not see stays empty. */
export type Pricing = (line: GoodsRow) => GoodsRow

export async function proposePrices(lines: readonly GoodsRow[], buyer: Buyer): Promise<Pricing> {
  const ids = [...new Set(lines.map(({ goods_id }) => goods_id).filter(Boolean))] as string[]
  const storeId = buyer.mode === 'sales' ? buyer.storeId : ''
  const records = new Map(
    await Promise.all(ids.map(async (id) => [id, (await getGoods(id, { storeId })).data] as const)),
  )
  return (line) => {
    const record = records.get(line.goods_id ?? '')
    if (!record) return line
    const goods = prepareGoods(record, { ...buyer, storeId })
    const [unit, specs] = [line.goods_unit ?? '', goods.spec_list?.length ? (line.goods_spec ?? '').split('/') : []]
    // Renamed since the line was written, they have no price under their old names: it is none of 0.
    const isKnownUnit = goods.unit_list?.some((one) => one.unit === unit) ?? unit === goods.unit
    if (!isKnownUnit || !(goods.spec_list ?? []).every(({ values }, place) => values.includes(specs[place]!)))
      return line
    const kind = priceFor(mainPriceOf(buyer.mode), goods, unit, specs)
    const { main_price = 0, price } = selectGoods(goods, unit, specs, kind)
    const scale = goods.unit_list?.find((one) => one.unit === unit)?.scale
    const isKnown = buyer.mode === 'sales' || $hasPermission('bid-price')
    return {
      ...line,
      // The price is that of today's box.
      ...(scale && { unit_scale: Number(scale) }),
      goods_price: isKnown ? Number(cent2yuan(main_price)) : '',
      ...(buyer.mode === 'sales' && { goods_ori_price: Number(cent2yuan(Number(price) || 0)) }),
    }
  }
}

export const isAt = (line: GoodsRow, pricing: Pricing): boolean =>
  Number(pricing(line).goods_price) === Number(line.goods_price)

/** A gift, also one that only its price tells of. */
export const isFree = ({ gift, goods_price = '' }: GoodsRow): boolean =>
  !!gift || (goods_price !== '' && !Number(goods_price))
