import { Decimal } from 'decimal.js'
import {
  getPriceTitle,
  keptCombinations,
  mapPrices,
  noPrices,
  summarizeSkus,
  toCents,
  toYuanText,
  withOrigins,
} from '@/common/goodsUtils'
import type { Goods, GoodsData, GoodsForm, GoodsPack, GoodsSku, GoodsSpec, GoodsUnit, YuanText } from '@/records/goods'
import { followBase, markLinks } from './links'
import { hasPrices } from './prices'
import { fillCombinations, followUnits, newSku, sortSkus } from './rows'

/** What the page of the units answers. */
export interface UnitSettings {
  baseUnit: string
  listUnit: GoodsUnit[]
  salesUnit: string
  purchaseUnit: string
  stockUnit: string
}

export const newGoodsForm = (): GoodsForm => ({
  name: '',
  code: '',
  img: '',
  imgs: [],
  desc: '',
  remark: '',
  unit: '',
  scale: 1,
  unit_list: [],
  unit_desc: '',
  spec: '',
  spec_list: [],
  sku_datas: [],
  sku_diff_price: false,
  pack_list: [],
  ...noPrices(),
  price_title: '',
  cids: [],
  cid_names: [],
  brand_id: '',
  brand_name: '',
  supplier_id: '',
  supplier_name: '',
  producer: '',
  trace_type: 0,
  sn_trace: false,
  bn_trace: false,
})

/** "个/箱(=12个)" */
export const unitsText = (units: GoodsUnit[]): string =>
  units.map(({ unit, unit_desc = '' }) => unit + unit_desc).join('/')

/** "1箱=24瓶" */
export const packText = ({ pack_unit, value, unit }: Pick<GoodsPack, 'pack_unit' | 'unit'> & { value: unknown }) =>
  `1${pack_unit}=${value}${unit}`

/** A stored goods as the edit page holds it, with prices in yuan text. */
export function goodsToForm(goods: Partial<Goods>): GoodsForm {
  const { _id, ...fields } = goods
  const form = { ...newGoodsForm(), ...fields } as Omit<GoodsForm, 'sku_datas'>
  const older = goods.unit_prices ?? []
  if (!goods.unit_list?.length) {
    form.unit_list = older.map(({ unit, scale }) => ({ unit, scale }))
    form.unit_desc ||= older
      .map(({ unit, scale }) => (Number(scale) === 1 ? unit : `(${unit}=${scale}${form.unit})`))
      .join('/')
  }
  const chosen: GoodsSku[] = goods.sku_datas?.length
    ? goods.sku_datas
    : older.length
      ? older
      : [{ ...mapPrices(goods, (price) => price ?? ''), unit: form.unit, scale: 1 }]
  const rows = chosen.map((row) => ({ ...row, ...mapPrices(row, toYuanText) }))
  return {
    ...form,
    ...mapPrices(goods, toYuanText),
    spec_list: withOrigins(form.spec_list),
    sku_datas: markLinks(rows, form.unit),
    price_title: titleOf(rows, form.unit),
    sku_diff_price: goods.sku_diff_price ?? rows.length > (goods.unit_list?.length ?? 0),
  }
}

/** A copy is another goods: a scanned code must go on finding the first one. */
export const copyOf = (form: GoodsForm): GoodsForm => ({
  ...form,
  code: '',
  update_time: undefined,
  sku_datas: form.sku_datas.map((row) => ({ ...row, code: '' })),
})

const basePrices = (rows: GoodsSku<YuanText>[], unit: string) =>
  mapPrices(rows.find((row) => row.unit === unit) ?? noPrices(), (price) => price ?? '')

/** What one piece costs: the price of a box beside it would be taken for that of a piece. */
const titleOf = (rows: readonly GoodsSku<YuanText>[], unit: string): string =>
  getPriceTitle(rows.filter((row) => row.unit === unit))

/** Once empty the title stays so until prices are set. */
function renewTitle(form: GoodsForm): void {
  if (form.price_title) form.price_title = titleOf(form.sku_datas, form.unit.trim())
}

/** Takes new units, and brings along whatever else names a unit. */
function changeUnits(form: GoodsForm, baseUnit: string, units: GoodsUnit[]): void {
  const before = form.unit_list
  const oldBase = before[0]?.unit ?? form.unit
  const base = units[0]?.unit ?? baseUnit
  const isKnown = (name: string) => units.some(({ unit }) => unit === name)
  form.unit = baseUnit
  form.unit_list = units
  form.unit_desc = unitsText(units)
  for (const field of ['sales_unit', 'purchase_unit', 'stock_unit'] as const) {
    if (form[field] && !isKnown(form[field])) form[field] = base
  }
  form.pack_list = form.pack_list.map((pack) => {
    if (pack.unit !== oldBase && isKnown(pack.unit)) return pack
    // A pack of 2 crates still holds 24 bottles when there are no crates any more.
    const scale = before.find(({ unit }) => unit === pack.unit)?.scale ?? 1
    const moved = { ...pack, unit: base, value: new Decimal(pack.value).times(scale).toNumber() }
    return { ...moved, desc: packText(moved) }
  })
  resetUnitSkuDatas(form, before)
}

/** The price rows follow the units of the form; `before` are the units that it had. */
export function resetUnitSkuDatas(form: GoodsForm, before: GoodsUnit[] = []): void {
  if (!form.sku_datas.length) return
  form.sku_datas = followUnits(form.sku_datas, form.unit_list, before)
  renewTitle(form)
}

/** The price rows follow the spec dimensions of the form, when every combination has prices of its own. */
export function resetSpecSkuDatas(form: GoodsForm): void {
  if (form.sku_diff_price) {
    const base = form.unit_list[0] ?? { unit: form.unit.trim(), scale: 1 }
    const isBase = ({ unit }: GoodsSku<YuanText>) => unit === base.unit
    const others = form.sku_datas.filter((row) => !isBase(row))
    const named = new Set(fillCombinations([], form.spec_list, base).map(({ name }) => name))
    form.sku_datas = [
      ...fillCombinations(form.sku_datas.filter(isBase), form.spec_list, base),
      ...others.filter(({ name }) => (named.size ? named.has(name) : !name)),
    ]
    renewTitle(form)
  }
  if (!form.spec_list.length) form.price_title = ''
}

/** Units that hold another count from now on though their price was typed for them: it does not follow. */
export const resizedUnits = (
  { unit_list: before, sku_datas: rows }: GoodsForm,
  units: readonly GoodsUnit[],
): string[] =>
  units
    .slice(1)
    .filter(({ unit, scale }) => {
      const old = before.find((one) => one.unit === unit)
      const isOwn = rows.some((row) => row.unit === unit && hasPrices(row) && !row.linked?.includes('price'))
      return old && Number(old.scale) !== Number(scale) && isOwn
    })
    .map(({ unit }) => unit)

/** Takes the answer of the page of the units. True when prices have to be set again, since the base unit is another. */
export function applyUnits(form: GoodsForm, answer: UnitSettings): boolean {
  const mustReprice = form.sku_datas.length > 0 && form.unit.trim() !== answer.baseUnit.trim()
  if (answer.salesUnit) form.sales_unit = answer.salesUnit
  if (answer.purchaseUnit) form.purchase_unit = answer.purchaseUnit
  if (answer.stockUnit) form.stock_unit = answer.stockUnit
  changeUnits(form, answer.baseUnit, answer.listUnit)
  return mustReprice
}

/** The base unit was typed into the form of a goods with one unit. */
export const applyTypedUnit = (form: GoodsForm): void =>
  changeUnits(form, form.unit, [{ unit: form.unit.trim(), scale: 1 }])

/** Takes the answer of the page of the specs. True when prices have to be set again. */
export function applySpecs(form: GoodsForm, specList: GoodsSpec[]): boolean {
  // Nothing was set and nothing taken away: what was typed as spec stays.
  if (!specList.length && !form.spec_list.length) return false
  const mustReprice = form.sku_datas.length > 0
  // A renamed value keeps its rows. Without colours a size would have those of each colour.
  const isLess = specList.length < form.spec_list.length
  const kept = isLess ? new Map<string, string[]>() : keptCombinations(form.spec_list, specList)
  form.sku_datas = form.sku_datas.map((row) => {
    const skus = kept.get(row.name ?? '')
    return skus ? { ...row, name: skus.join('/'), skus } : row
  })
  form.spec = ''
  form.spec_list = specList
  resetSpecSkuDatas(form)
  return mustReprice
}

/** Takes price rows that the price page or the popup of the unit prices has answered. */
export function applySkus(form: GoodsForm, rows: GoodsSku<YuanText>[], skuDiffPrice = false): void {
  const baseUnit = form.unit_list[0]?.unit ?? form.unit.trim()
  form.sku_datas = markLinks(sortSkus(rows, form.unit_list), baseUnit)
  form.sku_diff_price = skuDiffPrice
  form.price_title = titleOf(form.sku_datas, baseUnit)
  Object.assign(form, basePrices(form.sku_datas, baseUnit))
}

/** Prices were typed into the form of a goods without spec dimensions: the row of the base unit takes them, linked ones follow. */
export function applyTypedPrices(form: GoodsForm): void {
  const base = form.unit_list[0]?.unit ?? form.unit.trim()
  const prices = mapPrices(form, (price) => price ?? '')
  const typed = form.sku_datas.map((row) => (!row.unit || row.unit === base ? { ...row, ...prices } : row))
  form.sku_datas = followBase(typed, base)
  form.price_title = titleOf(form.sku_datas, base)
}

/** The form as it is sent to be saved, with prices in cents. `validatForm` tells whether it may be sent. */
export function getPostData(form: GoodsForm): GoodsData {
  const unit = form.unit.trim()
  const base = { unit, scale: 1 }
  const units = [base, ...form.unit_list.slice(1)]
  const rows = followUnits(form.sku_datas, units, form.unit_list)
  if (!form.spec_list.length) {
    const typed = mapPrices(form, (price) => price ?? '')
    const own = rows.find((row) => row.unit === unit)
    if (own) Object.assign(own, typed)
    else rows.unshift(newSku(base, typed))
  }
  const skus: GoodsSku[] = followBase(rows, unit).map(({ linked: _, ...row }) => ({
    ...row,
    ...mapPrices(row, toCents),
  }))
  const period = Math.abs(Number(form.bn_period ?? 0))
  const warning = Math.abs(Number(form.bn_warning ?? 0))
  return {
    ...form,
    unit,
    scale: 1,
    unit_list: units,
    unit_desc: unit === form.unit_list[0]?.unit ? form.unit_desc : unitsText(units),
    sku_datas: skus,
    ...summarizeSkus(skus, unit),
    trace_type: (form.sn_trace ? 1 : 0) + (form.bn_trace ? 2 : 0),
    ...((period > 0 || warning > 0) && { bn_period: period, bn_warning: warning }),
  }
}
