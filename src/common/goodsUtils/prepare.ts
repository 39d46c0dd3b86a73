import type { Cents, Goods, GoodsUnit } from '@/records/goods'
import { exact } from '../exact'
import { log } from '../log'
import { PRICE_FIELDS, scalePrice } from './prices'
import { baseRowOf } from './skus'

/** Every price that a goods can have; the last three are those of a customer. */
export const GOODS_PRICE_FIELDS = [
  'price',
  'market_price',
  'bid_price',
  'min_price',
  'grade_price',
  'biz_price',
  'last_price',
] as const
export type GoodsPriceField = (typeof GOODS_PRICE_FIELDS)[number]
export type GoodsPrices = { [field in GoodsPriceField]?: Cents }

/** A goods made ready for a picker: priced for one customer and expressed in one unit. */
export type PreparedGoods = Partial<Omit<Goods, GoodsPriceField | 'sku_datas'>> &
  GoodsPrices & {
    sku_datas?: PreparedSku[]
    /** It has specs or several units, so a choice is needed. */
    multi_sku?: boolean
    /** Unit and prices before the switch to another unit. */
    ori_price_data?: GoodsPrices & { unit?: string; spec?: string; scale: number }
    /** The one price to show, and to take for a line. */
    main_price?: number
    /** Stock in base units. */
    ori_stock_num?: number
  }
export type PreparedSku = GoodsPrices & {
  unit?: string
  scale?: number
  name?: string
  sku_id?: string
  skus?: string[]
}

const times = (price: unknown, scale: number): number => Number(scalePrice(Number(price) || 0, scale))

/** Of a record only the prices that it carries. */
const carriedPrices = (record: GoodsPrices): GoodsPrices =>
  Object.fromEntries(GOODS_PRICE_FIELDS.filter((field) => field in record).map((field) => [field, record[field]]))

/** All prices for as many units as `scale` says; `from` is how many the record's are for. */
export const scaleGoodsPrices = (record: GoodsPrices, scale = 1, from = 1): Record<GoodsPriceField, number> =>
  Object.fromEntries(
    GOODS_PRICE_FIELDS.map((field) => [field, Number(scalePrice(Number(record[field]) || 0, scale, from))]),
  ) as Record<GoodsPriceField, number>

/** Gives units and price rows to records that lack them, as older ones do. */
export function normalizeGoodsSkus<T extends PreparedGoods>(goods: T): T {
  const older = goods.unit_prices ?? []
  if (!goods.unit_list?.length) {
    goods.unit_list =
      older.length && !goods.spec_list?.length
        ? older.map(({ unit, scale }) => ({ unit, scale: scale || 1 }))
        : [{ unit: goods.unit ?? '', scale: 1 }]
  }
  if (!goods.sku_datas?.length && older.length) goods.sku_datas = older
  goods.multi_sku = !!goods.spec_list?.length || goods.unit_list.length > 1
  return goods
}

/** A crate that was given a wholesale price only is bought at what its pieces cost, not for nothing. */
export function completeUnitPrices({
  sku_datas: rows = [],
  unit_list: units = [],
  ...goods
}: PreparedGoods): PreparedSku[] {
  const baseUnit = units[0]?.unit ?? ''
  return rows.map((row) => {
    if (row.unit === baseUnit) return row
    const base: PreparedSku = baseRowOf(rows, row, baseUnit) ?? goods
    const missing = PRICE_FIELDS.filter((field) => !Number(row[field]) && Number(base[field]))
    const prices = missing.map((field) => [field, times(base[field], row.scale || 1)])
    return { ...row, ...Object.fromEntries(prices) }
  })
}

export interface PriceOptions {
  /** The price that counts: "price" for sales, "bid_price" for purchases and stock. */
  mainPriceName?: GoodsPriceField | ''
  /** The unit to express the goods in. */
  mainUnit?: string
  /** The customer whose prices the goods carries. */
  storeId?: string
  /** His discount in tenths: 9.5 is 95 %. */
  discountRate?: number
}

/** Prices a goods for a customer, switches it to the wanted unit and settles on its main price. */
export function prepareGoodsPrices(
  goods: PreparedGoods,
  { mainPriceName = 'price', mainUnit = '', storeId, discountRate = 0 }: PriceOptions = {},
): void {
  const hasDiscount = discountRate > 0
  // Rounded only once it is that of the unit sold: 600 pieces at 7.77 less 12 % are 4102.56.
  const gradePrice = (price?: Cents): number => exact(price).times(discountRate).div(10).toNumber()
  if (hasDiscount) goods.grade_price = gradePrice(goods.price)
  goods.sku_datas ??= []
  for (const sku of goods.sku_datas) {
    const scale = sku.scale || 1
    if (!Number(sku.last_price)) sku.last_price = times(goods.last_price, scale)
    if (hasDiscount) sku.grade_price = gradePrice(sku.price)
    // A row with a customer's price of its own keeps it, even 0.
    if (storeId && !('biz_price' in sku) && Number(goods.biz_price) > 0) sku.biz_price = times(goods.biz_price, scale)
  }
  const base = { unit: goods.unit, spec: goods.spec, scale: goods.scale || 1, ...carriedPrices(goods) }
  goods.ori_price_data = base
  if (mainUnit && mainUnit !== goods.unit) {
    const sku = goods.sku_datas.find(({ unit }) => unit === mainUnit)
    const unit = goods.unit_list?.find((entry) => entry.unit === mainUnit)
    if (sku) Object.assign(goods, { unit: sku.unit, scale: sku.scale }, carriedPrices(sku))
    else if (unit) Object.assign(goods, { unit: mainUnit, scale: unit.scale }, scaleGoodsPrices(base, unit.scale))
  }
  if (!mainPriceName) return
  const preferred = mainPriceName === 'price' ? [goods.biz_price, goods.grade_price] : []
  goods.main_price = times(preferred.find((price) => Number(price) > 0) ?? goods[mainPriceName], 1)
}

const GRAMS = new Map([
  ['kg', 1000],
  ['公斤', 1000],
  ['千克', 1000],
  ['斤', 500],
])
const gramsIn = (unit = ''): number => GRAMS.get(unit.toLowerCase()) ?? 0
/** How many of the other unit weigh as much as one of the first: a kg is 2斤. 0 where that isn't known. */
export const weightIn = (unit = '', other = ''): number =>
  gramsIn(unit) && gramsIn(other) && gramsIn(unit) / gramsIn(other)
/** 5kg are 5公斤. */
export const isSameUnit = (one = '', other = ''): boolean => one === other || weightIn(one, other) === 1

const unitsOf = ({ unit_list: units, unit = '' }: PreparedGoods): GoodsUnit[] =>
  units?.length ? units : [{ unit, scale: 1 }]
const shownUnit = (goods: PreparedGoods, unit: string): string => unit || goods.ori_price_data?.unit || goods.unit || ''

/** The stock of a goods in a unit with at most two decimals: 10 pieces are 0.83 crates of 12. */
export function getGoodsStockNum(goods: PreparedGoods, unit = ''): number | string {
  const units = unitsOf(goods)
  const wanted = shownUnit(goods, unit)
  const found = units.find((entry) => entry.unit === wanted)
  if (found) {
    return exact(goods.ori_stock_num)
      .div(found.scale || 1)
      .toDecimalPlaces(2)
      .toNumber()
  }
  log('log', 'common/goodsUtils', 'getGoodsStockNum', new Error(`商品[${goods.name}]不存在单位, ：${wanted}`))
  return `${goods.ori_stock_num ?? 0}${units[0]!.unit}`
}

export const getGoodsStockNumText = (goods: PreparedGoods, unit = ''): string =>
  formatStockNumText(goods.ori_stock_num, unitsOf(goods), shownUnit(goods, unit))

export interface UnitCount {
  unit: string
  scale: number
  value: number
}

/** A quantity in whole units, the largest first: 30 pieces are 2 crates of 12 and 6 pieces. */
export function splitStockNumByUnits(quantity = 0, units: GoodsUnit[] = [], unit = ''): UnitCount[] {
  if (!units.length) return [{ unit, scale: 1, value: quantity }]
  let rest = Math.abs(quantity)
  return [...units]
    .sort((one, other) => other.scale - one.scale)
    .map(({ unit, scale }) => {
      const count = Math.floor(rest / scale)
      rest -= count * scale
      return { unit, scale, value: quantity < 0 && count ? -count : count }
    })
}

/** A stock of 30 个 read in 箱 (12 个) as figures with their units: 2 箱 and 6 个. */
export function stockNumParts(quantity = 0, units: GoodsUnit[] = [], unit = ''): { value: string; unit: string }[] {
  if (!quantity) return [{ value: '0', unit }]
  const known = units.length ? units : [{ unit, scale: 1 }]
  const scale = unit ? known.find((entry) => entry.unit === unit)?.scale : 1
  if (!scale) log('error', 'common/goodsUtils', 'formatStockNumText error', new Error(`单位不存在,：${unit}`))
  if (!scale || Number(scale) === 1) return [{ value: exact(quantity).toFixed(), unit }]
  const counts = splitStockNumByUnits(quantity, known, unit).filter(({ value }) => value)
  return counts.map(({ value, unit }, place) => ({
    value: (quantity < 0 && !place ? '-' : '') + Math.abs(value),
    unit,
  }))
}

/** Stock as people count it: 30 个 read in 箱 (12 个) are "2箱6个". */
export const formatStockNumText = (quantity = 0, units: GoodsUnit[] = [], unit = ''): string =>
  stockNumParts(quantity, units, unit)
    .map(({ value, unit }) => value + unit)
    .join('')
