/*
 * Decides whether a goods can be saved and answers with the first objection found. The checks run
 * from the basic fields through prices and units to specs, packs and shelf life, and each returns
 * at once, so the user reads one message at a time. The goods itself is left unchanged.
 */
import type { GoodsData } from '@/records/goods'
import { PRICE_FIELDS, PRICE_NAMES } from './prices'
import { countCombinations } from './skus'

export const MOST_UNITS = 3
export const MOST_SPECS = 3
export const MOST_PACKS = 5
/** More could neither be priced nor counted by people. */
export const MOST_COMBINATIONS = 2000

/**
 * Empty values count as 0, and NaN fails both comparisons, so neither passes.
 */
export const isAbove0 = (value: unknown): boolean => Number(value) > 0 && Number(value) < Infinity
/**
 * Number.isFinite converts nothing: the text "12" is refused here although isAbove0 accepts it.
 */
const isPriceOrEmpty = (value: unknown): boolean => value === '' || (Number.isFinite(value) && Number(value) >= 0)
const hasRepeats = (texts: string[]): boolean => new Set(texts).size < texts.length

/** Why a goods cannot be saved, in words for the user; "" when it can. */
export function validatForm(goods: GoodsData): string {
  const { name, unit, unit_list: units, spec_list: specs, sku_datas: rows, pack_list: packs } = goods
  // Base unit rows are what other units and combinations fall back on for missing prices.
  if (specs.length && !rows.some((row) => row.unit === unit)) return '多规格价格未设置'
  if (!name.trim()) return '请填写商品名称'
  if (!unit) return '请填写商品单位'
  if (Number(goods.price) < 0) return '商品批发价不能为负数'
  if (![goods, ...rows].every(({ price }) => isAbove0(price))) return '请检查商品价格数据，批发价格必需设置'
  // A missing price counts as empty; the first failing field names the message.
  const wrong = PRICE_FIELDS.find((field) => ![goods, ...rows].every((prices) => isPriceOrEmpty(prices[field] ?? '')))
  if (wrong) return `请检查商品价格数据，${PRICE_NAMES[wrong]}必需是不小于零的数字`
  if (units.length > MOST_UNITS) return '最大允许三个单位'
  if (hasRepeats(units.map((row) => row.unit))) return '单位已存在，禁止重复添加'
  if (units.some((row) => !row.unit)) return '单位必需设置'
  if (!units.every(({ scale }) => isAbove0(scale))) return '换算关系必需设置'
  if (specs.length > MOST_SPECS) return '最多允许设置三个规格'
  if (specs.some((spec) => !spec.name)) return '规格名称不能为空'
  if (specs.some(({ values }) => !values.length)) return '每个规格下至少填写一个具体规格'
  if (specs.some(({ values }) => hasRepeats(values))) return '规格值重复，禁止重复添加'
  if (countCombinations(specs) > MOST_COMBINATIONS) return `规格组合过多，最多${MOST_COMBINATIONS}种`
  if (packs.length > MOST_PACKS) return '最多允许设置五个包装方案'
  if (packs.some((pack) => !pack.name || !pack.pack_unit || !pack.unit || !isAbove0(pack.value))) {
    return '请检查包装方案，名称、单位和数量必需设置'
  }
  if (![goods.bn_period, goods.bn_warning].every((days) => Number(days ?? 0) >= 0)) return '保质期和预警天数必需是数字'
  return ''
}
