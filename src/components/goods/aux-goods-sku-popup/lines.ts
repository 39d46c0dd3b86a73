import { Decimal } from 'decimal.js'
import { exact } from '@/common/exact'
import type { GoodsPriceField, PreparedGoods } from '@/common/goodsUtils'
import { cent2yuan, yuan2cent } from '@/common/money'
import type { GoodsPack } from '@/records/goods'
import type { SelectedGoods } from '@/records/selected'
import { findPrices } from './selection'

/** The prices that a sale may take, as the user chooses among them. */
const PRICE_KINDS = [
  { field: 'market_price', name: '零售价' },
  { field: 'price', name: '批发价' },
  { field: 'grade_price', name: '等级价' },
  { field: 'biz_price', name: '指定价' },
  { field: 'last_price', name: '最后售价' },
] as const

export const priceKinds = (selection: SelectedGoods) =>
  PRICE_KINDS.filter(({ field }) => field === 'price' || Number(selection[field]) > 0)

/** A price made for the customer goes before the one for all. */
const startKind = ({ biz_price, grade_price }: PreparedGoods): GoodsPriceField =>
  Number(biz_price) ? 'biz_price' : Number(grade_price) ? 'grade_price' : 'price'

/** The price that one of this unit and spec begins with: in a sale that of the customer. */
export const priceFor = (
  priceName: GoodsPriceField,
  goods: PreparedGoods,
  unit: string,
  skus: readonly string[],
): GoodsPriceField => (priceName === 'price' ? startKind(findPrices(goods, unit, skus)) : priceName)

const COPIED = [
  'brand_id',
  'brand_name',
  'cid',
  'cid_names',
  'producer',
  'supplier_id',
  'supplier_name',
  'last_bid_price',
  'weight',
  'volume',
  'unit_type',
  'trace_type',
  'bn_period',
  'unit_list',
  'cost_price',
  'cost_prices',
] as const

/** One of the chosen unit and spec, at the price of the chosen kind or else the plain one. */
export function selectGoods(
  goods: PreparedGoods,
  unit: string,
  skus: string[],
  kind: GoodsPriceField,
): SelectedGoods & { main_price: number; goods_price: number } {
  const { sku_id, ...prices } = findPrices(goods, unit, skus)
  const main_price = prices[kind] || (kind === 'bid_price' ? 0 : prices.price)
  const entry = goods.unit_list?.find((other) => other.unit === unit)
  return {
    ...Object.fromEntries(COPIED.filter((field) => field in goods).map((field) => [field, goods[field]])),
    _id: goods._id ?? goods.goods_id,
    name: goods.name ?? '',
    img: goods.img ?? '',
    code: goods.code ?? '',
    unit,
    unit_desc: entry?.unit_desc ?? '',
    scale: Number(entry?.scale) || 1,
    spec: skus.join('/') || goods.spec || '',
    skus: [...skus],
    sku_id,
    sku_name: skus.join('/'),
    ...prices,
    main_price,
    goods_num: 1,
    goods_price: Number(cent2yuan(main_price)),
  }
}

/** So many of them, and at a price in yuan that was typed before they were chosen. */
export const asTyped = (selection: ReturnType<typeof selectGoods>, goods_num: number, price?: number) => ({
  ...selection,
  goods_num,
  ...(price !== undefined && { goods_price: price, main_price: yuan2cent(price), is_priced: true }),
})

/** Whether a combination is to be had at all is asked once: it has no price row though others have. */
export const isUnsure = (goods: PreparedGoods, { unit, sku_id, sku_name }: SelectedGoods, lines: SelectedGoods[]) =>
  !!goods.sku_diff_price &&
  !!sku_name &&
  !sku_id &&
  !lines.some((line) => line.unit === unit && line.sku_name === sku_name)

const product = (one: unknown, other: unknown): number => exact(one).times(exact(other)).toDecimalPlaces(3).toNumber()

const priced = (line: SelectedGoods): SelectedGoods => ({
  ...line,
  total_money: product(line.goods_price, line.goods_num),
})

/** Lines that were chosen before, to go on with. */
export const startLines = (lines: SelectedGoods[]): SelectedGoods[] =>
  lines.map((line) => priced({ ...line, goods_price: line.goods_price ?? Number(cent2yuan(line.main_price)) }))

/** Counts a line that is there already, else appends the new one. */
function put(
  lines: SelectedGoods[],
  added: SelectedGoods,
  more: (line: SelectedGoods) => Partial<SelectedGoods>,
): SelectedGoods[] {
  const found = lines.find(
    (line) =>
      line.unit === added.unit &&
      (line.spec ?? '') === added.spec &&
      !!line.gift === !!added.gift &&
      line.pack_name === added.pack_name &&
      line.pack_unit === added.pack_unit,
  )
  if (!found) return [...lines, priced(added)]
  return lines.map((line) => (line === found ? priced({ ...line, ...more(line) }) : line))
}

const counted = ({ goods_num = 1 }: SelectedGoods): number => exact(goods_num).plus(1).toNumber()

export const addLine = (lines: SelectedGoods[], selection: SelectedGoods): SelectedGoods[] =>
  put(lines, selection, (line) => ({ goods_num: counted(line), goods_price: selection.goods_price }))

export const addGift = (lines: SelectedGoods[], selection: SelectedGoods): SelectedGoods[] =>
  put(lines, { ...selection, goods_price: 0, gift: true }, (line) => ({ goods_num: counted(line) }))

export function addPack(lines: SelectedGoods[], selection: SelectedGoods, pack: GoodsPack): SelectedGoods[] {
  const { name: pack_name, pack_unit, value: pack_scale, desc: pack_desc } = pack
  const added = { ...selection, pack_name, pack_unit, pack_scale, pack_desc, pack_num: 1, goods_num: pack_scale }
  return put(lines, added, ({ pack_num = 0 }) => ({
    pack_num: pack_num + 1,
    goods_num: product(pack_num + 1, pack_scale),
    goods_price: selection.goods_price,
  }))
}

export type LineCell = 'goods_num' | 'pack_num' | 'goods_price' | 'total_money'

/** A line after one of its figures was typed: the others follow, the unit price only the subtotal. */
export function editLine(line: SelectedGoods, cell: LineCell, value: number): SelectedGoods {
  if (cell === 'pack_num') {
    const pack_num = Math.max(1, Math.trunc(value))
    return priced({ ...line, pack_num, goods_num: product(pack_num, line.pack_scale) })
  }
  if (cell === 'goods_num') return priced({ ...line, goods_num: value })
  if (cell === 'goods_price') return priced({ ...line, goods_price: value, is_priced: true })
  // Nothing costs nothing, whatever one of it may cost.
  if (!line.goods_num) return priced(line)
  const goods_price = exact(value).div(exact(line.goods_num)).toDecimalPlaces(3).toNumber()
  return { ...line, total_money: value, goods_price, is_priced: true }
}

/** In cents. */
export const totalOf = (lines: SelectedGoods[]): number =>
  yuan2cent(
    lines
      .reduce((sum, line) => sum.plus(exact(line.goods_price).times(exact(line.goods_num))), new Decimal(0))
      .toNumber(),
  )

/** The lines as a document takes them: each at the price that it has now. */
export const takeLines = (lines: SelectedGoods[]): SelectedGoods[] =>
  lines.map((line) => ({ ...line, main_price: yuan2cent(line.goods_price) }))
