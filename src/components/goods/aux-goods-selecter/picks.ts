import { exact } from '@/common/exact'
import {
  completeUnitPrices,
  getGoodsStockNum,
  getGoodsStockNumText,
  isSameUnit,
  normalizeGoodsSkus,
  prepareGoodsPrices,
  saidSpecs,
  weightIn,
  type PreparedGoods,
} from '@/common/goodsUtils'
import { cent2yuan } from '@/common/money'
import { editLine } from '@/components/goods/aux-goods-sku-popup/lines'
import type { Goods } from '@/records/goods'
import type { GoodsRow, SelectedGoods } from '@/records/selected'

export type PickMode = 'sales' | 'purchase' | 'stock'

export const mainPriceOf = (mode: PickMode) => (mode === 'sales' ? 'price' : 'bid_price')

interface View {
  mode: PickMode
  /** Whole goods in their base unit. */
  onlySelectBase?: boolean
  storeId?: string
  discountRate?: number
}

/** A goods together with its stock in the unit that it is shown in. */
export type ListedGoods = PreparedGoods & { stock_num_text: string }

/** Tells the stock of a goods in the unit of one of its lines: 30 pieces are 2.5 crates, "2箱6个". */
export function withStock<T extends { unit?: string }>(goods: PreparedGoods, line: T) {
  const stock = getGoodsStockNum(goods, line.unit)
  return { ...line, stock_num: Number(stock) || 0, stock_num_text: getGoodsStockNumText(goods, line.unit) }
}

/** Puts a goods of the backend into the unit of the form, at the customer's price. */
export function prepareGoods(record: Goods, { mode, onlySelectBase, storeId, discountRate }: View): ListedGoods {
  const goods: PreparedGoods = normalizeGoodsSkus({ ...record })
  // A scanned crate comes in its own unit, while prices and stock are those of a piece.
  goods.unit = goods.unit_list![0]!.unit
  goods.sku_datas = completeUnitPrices(goods)
  const mainUnit = (!onlySelectBase && goods[`${mode}_unit`]) || goods.unit
  prepareGoodsPrices(goods, { mainPriceName: mainPriceOf(mode), mainUnit, storeId, discountRate })
  goods.ori_stock_num = record.stock_num ?? 0
  return withStock(goods, goods)
}

/** What the card of a goods shows: once it is picked, the unit, spec and price of its first paid line. Its stock is today's. */
export function cardOf(goods: ListedGoods, lines: SelectedGoods[]): ListedGoods {
  const line = lines.find(({ gift }) => !gift) ?? lines[0]
  if (!line) return goods
  const { sku_datas, ori_stock_num } = goods
  return withStock(goods, { ...goods, ...line, sku_datas, ori_stock_num } as ListedGoods)
}

/** Packs and several lines are not to be counted in one box. */
export const isCountable = (lines: SelectedGoods[]): boolean => lines.length === 1 && !lines[0]!.pack_name

const one = (goods: ListedGoods): SelectedGoods => ({
  ...(goods as SelectedGoods),
  goods_num: 1,
  goods_price: Number(cent2yuan(goods.main_price)),
})

/** One more of a goods that needs no choice; gifts and packs that were picked of it stay. */
export function oneMore(goods: ListedGoods, lines: SelectedGoods[] = []): SelectedGoods[] {
  const plain = lines.find(({ gift, pack_name }) => !gift && !pack_name)
  if (!plain) return [...lines, one(goods)]
  return lines.map((line) => (line === plain ? editLine(line, 'goods_num', (line.goods_num ?? 0) + 1) : line))
}

/**
 * What is picked of a goods after a tap on its card or on the button there. Without an answer the user has to choose
 * unit and spec first.
 */
export function tapped(
  goods: ListedGoods,
  lines: SelectedGoods[],
  place: 'box' | 'btn',
  onlySelectBase = false,
): SelectedGoods[] | undefined {
  if (onlySelectBase) return lines.length ? [] : [one(goods)]
  return goods.multi_sku || place === 'box' ? undefined : oneMore(goods, lines)
}

/** After a count was typed; 0 takes the goods out. */
export const counted = (lines: SelectedGoods[], count: number): SelectedGoods[] =>
  count > 0 ? lines.map((line) => (isCountable(lines) ? editLine(line, 'goods_num', count) : line)) : []

/**
 * The unit in which a line counts and the goods don't come, "" where there is none: 4 斤 are no 4 袋. A piece of whatever
 * goods stood there before is one of these.
 */
export function otherUnit({ unit_list: units = [] }: PreparedGoods, line: GoodsRow = {}): string {
  const { goods_unit: unit = '', unit_scale } = line.goods_unit ? line : (line.__article ?? {})
  return Number(unit_scale) === 1 || units.some((one) => isSameUnit(one.unit, unit)) ? '' : unit
}

/** What one of such a unit is of these goods: a kg 2斤, a 托 40箱. */
function madeOf({ unit_list: units = [], pack_list: packs = [] }: PreparedGoods, other: string) {
  const isSold = (name: string) => units.some(({ unit }) => unit === name)
  const pack = packs.find(({ pack_unit, unit }) => other && pack_unit === other && isSold(unit))
  if (pack) return { unit: pack.unit, share: Number(pack.value) || 1 }
  const weighed = units.find(({ unit }) => weightIn(other, unit))
  return weighed && { unit: weighed.unit, share: weightIn(other, weighed.unit) }
}

/**
 * The unit and specs to begin with: those that a scanned code stands for, else those of the line that the goods are for,
 * else those shown.
 */
export function startOf(goods: PreparedGoods, code = '', line: GoodsRow = {}) {
  const unit: string = line.goods_unit || line.__article?.goods_unit || ''
  const row = code && (goods as Partial<Goods>).sku_datas?.find((sku) => sku.code === code)
  if (row) return { unit: row.unit, skus: row.skus }
  const other = otherUnit(goods, line)
  const known = other ? madeOf(goods, other) : goods.unit_list?.find((one) => isSameUnit(one.unit, unit))
  const said = line.goods_spec ? saidSpecs(goods.spec_list ?? [], String(line.goods_spec)) : undefined
  // Who types "XL" over 酒红/M may well mean 酒红/XL.
  const own = line.goods_sku_id ? goods.sku_datas?.find((sku) => sku.sku_id === line.goods_sku_id) : undefined
  return {
    unit: known?.unit ?? goods.unit,
    skus: said?.values.map((value, place) => value || own?.skus?.[place] || '') ?? goods.spec?.split('/'),
    note:
      said && !said.isWhole && goods.spec_list?.length
        ? `规格“${line.goods_spec}”不明确，请选择`
        : other && `没有单位“${other}”，请核对数量`,
  }
}

/** How many of the goods, and at which price, has been typed into the line that they are for. */
export function wantedIn(goods: PreparedGoods, line: GoodsRow = {}) {
  const { goods_cnt, goods_price, __typed } = line
  const other = otherUnit(goods, line)
  const isPriced = __typed?.includes('goods_price') && goods_price !== '' && !other
  const share = madeOf(goods, other)?.share ?? 1
  return {
    count: exact(goods_cnt).abs().times(share).toNumber() || share,
    price: isPriced ? Number(goods_price) || 0 : undefined,
  }
}
