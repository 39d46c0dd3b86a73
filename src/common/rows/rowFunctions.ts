import { Decimal } from 'decimal.js'
import { piecesIn } from '../exact'
import { worthFor, type Worth } from '../goodsUtils/bought'
import { cent2yuan } from '../money'
import type { TableColumn } from '../tableColumns'
import { FormulaEvaluator } from './formulaEvaluator'
import { FormulaScript } from './formulaScript'
import { FormulaError, roundTo, toNumber, type Fields } from './values'

/** A goods line on screen: fields of the line and of the columns, money in yuan, private ones with "__". */
export type GoodsRow = Fields

export interface RowFunction {
  /** Fields that it reads. */
  usings: readonly string[]
  /** Fields that it may write beside the column's own. */
  writes: readonly string[]
  /** The column's new value, or null to leave it. */
  getValue(row: GoodsRow, column: TableColumn): unknown
}

const registry = new Map<string, RowFunction>()

/** The named calculations that a column may use. */
export const rowFunctions = {
  regFunc(
    name: string,
    usings: readonly string[] | null | undefined,
    getValue: RowFunction['getValue'],
    writes: readonly string[] = [],
  ): void {
    registry.set(name, { usings: usings ?? [], writes, getValue })
  },
  getFunc: (name: string): RowFunction | undefined => registry.get(name),
  getValue(name: string, ...values: Parameters<RowFunction['getValue']>): unknown {
    const found = registry.get(name)
    if (!found) throw new FormulaError(`未找到该计算函数，${name}`)
    return found.getValue(...values)
  },
}
const { regFunc } = rowFunctions

const METRES_IN_YARD = 0.9144
const exact = (value: unknown): Decimal => new Decimal(toNumber(value))
const rounded = (value: Decimal, digits: number): number =>
  value.toDecimalPlaces(digits, Decimal.ROUND_HALF_UP).toNumber()

export function writeField(row: GoodsRow, field: string, value: unknown): void {
  const next = field === 'goods_cnt' && row.reverse && value !== '' ? 0 - Math.abs(toNumber(value)) : value
  // What is no number, or divided by 0, would be stored as nothing.
  if (typeof next === 'number' && !Number.isFinite(next)) {
    throw new FormulaError('存在数据错误，请检查')
  }
  row[field] = next
}

function explained<T>({ label, valueArgs }: TableColumn, calculate: () => T): T {
  try {
    return calculate()
  } catch (error) {
    throw new FormulaError(`字段[${label}]，计算错误：${valueArgs}（${(error as Error).message}）`, { cause: error })
  }
}

/** Lets the column's own script go before the usual calculation. */
const orScript =
  (usual: RowFunction['getValue']): RowFunction['getValue'] =>
  (row, column) =>
    column.valueArgs
      ? explained(column, () => roundTo(toNumber(new FormulaScript(row).evaluate(column.valueArgs)), 3))
      : usual(row, column)

const AMOUNT = ['goods_cnt', 'goods_price']
const orWhenZero = (value: unknown, other: unknown): number => toNumber(toNumber(value) === 0 ? other : value)
const amount = (row: GoodsRow): number => toNumber(row.goods_cnt) * toNumber(row.goods_price)

regFunc(
  'comTotalMoneyFunc',
  AMOUNT,
  orScript((row) => roundTo(amount(row), 3)),
)
const scriptOnly = orScript(() => '')
regFunc('comExpressionFunc', AMOUNT, scriptOnly)
regFunc('comExpressionFuncV2', [], scriptOnly)

/** The size of a piece, "1.5*2", becomes its area before the script reads it. */
function totalSquare(row: GoodsRow, column: TableColumn): unknown {
  if (column.valueArgs && row.goods_spec) {
    const area = explained(column, () => new FormulaEvaluator(row).parse(row.goods_spec))
    row.goods_spec = typeof area === 'number' ? area || 0 : 0
  }
  return scriptOnly(row, column)
}
regFunc('comTotalSquareFunc', ['goods_spec', 'goods_cnt'], totalSquare, ['goods_spec'])

regFunc('comTotalSquareMoneyFunc', [...AMOUNT, 'total_square'], (row) =>
  roundTo(orWhenZero(row.total_square, row.goods_cnt) * toNumber(row.goods_price), 3),
)

function originalPrice(row: GoodsRow): unknown {
  if (toNumber(row.goods_ori_price) === 0) row.goods_ori_price = row.goods_price ?? ''
  return row.goods_ori_price
}
regFunc('comGoodsOriPrice', ['goods_price'], originalPrice, ['goods_ori_price'])

/** 1托 is 40箱. Where the 箱 were typed last they hold, and the 托 follow: 50 are 1.25. */
const countInPacks = orScript((row) => {
  if (!row.pack_unit) return null
  const scale = orWhenZero(row.pack_scale, 1)
  const packs = roundTo(toNumber(row.goods_cnt) / scale, 2)
  if (row.__counted === 'goods_cnt') row.pack_num = packs
  // 4.17 packs of 12 are 50 pieces, and not 50.04.
  return row.__counted !== 'pack_num' && toNumber(row.pack_num) === packs
    ? null
    : roundTo(toNumber(row.pack_num) * scale, 2)
})
regFunc('comPackGoodsCntFunc', ['pack_unit', 'pack_scale'], (row, column) =>
  column.valueArgs && row.__counted === 'goods_cnt' ? null : countInPacks(row, column),
)

/** A discount that was typed sets the price, but never of a gift or of goods without a list price. */
function discountRate(row: GoodsRow): number {
  const listed = exact(row.goods_ori_price)
  if (listed.isZero()) return 0
  if (row.__triggerField !== 'goods_rate' || row.gift) return rounded(exact(row.goods_price).times(100).div(listed), 2)
  const rate = toNumber(row.goods_rate)
  if (rate !== 0) writeField(row, 'goods_price', rounded(listed.times(rate).div(100), 3))
  return rate
}
regFunc('comGoodsRateFunc', ['goods_ori_price', 'goods_price'], discountRate, ['goods_price'])

regFunc('bhGoodsCntFunc', [], ({ goods_cnt_items: items, goods_cnt }) => {
  if (!Array.isArray(items) || !items.length) return goods_cnt ?? null
  return roundTo(
    items.reduce<number>((sum, item) => sum + toNumber(item), 0),
    2,
  )
})
regFunc('bhSizeCntFunc', ['goods_cnt'], ({ goods_cnt }) =>
  toNumber(goods_cnt) === 0 ? '0' : roundTo(toNumber(goods_cnt) / METRES_IN_YARD, 2),
)
regFunc('bhTotalMoneyFunc', AMOUNT, (row) => roundTo(amount(row) / METRES_IN_YARD, 2))
regFunc('bhMa2MiCntFunc', ['goods_cnt'], ({ goods_cnt }) => roundTo(METRES_IN_YARD * toNumber(goods_cnt), 2))
regFunc('bhMiTotalMoneyFunc', AMOUNT, (row) => roundTo(amount(row) * METRES_IN_YARD, 2))

regFunc('stPDDiffCntFunc', ['stock_cnt', 'goods_cnt'], (row) =>
  roundTo(toNumber(row.goods_cnt) - toNumber(row.stock_cnt), 3),
)

/** 24 bottles of a crate for 40.00 are worth that, though none of them costs 1.667. */
regFunc('stPDTotalMoneyFunc', AMOUNT, (row) =>
  row.cost
    ? cent2yuan(worthFor(row.cost as Worth, piecesIn(toNumber(row.scale) || 1, toNumber(row.goods_cnt))))
    : roundTo(amount(row), 3),
)

const leaves = (gross: number, part: number): number => rounded(exact(gross).minus(part), 2)

/** The part of the gross weight that was typed stands; the other part is what it leaves. */
function typedWeight(row: GoodsRow, typed: string, other: string): unknown {
  const gross = toNumber(row.weight)
  const part = toNumber(row[typed])
  if (part === 0) return 0
  row[other] = part >= gross ? 0 : leaves(gross, part)
  return part >= gross ? gross : row[typed]
}

function frameWeight(row: GoodsRow): unknown {
  if (row.__triggerField === 'frame_weight') return typedWeight(row, 'frame_weight', 'net_weight')
  const [gross, net] = [toNumber(row.weight), toNumber(row.net_weight)]
  return gross === 0 || net === 0 || net >= gross ? 0 : leaves(gross, net)
}
regFunc('sxFrameWeightFunc', ['weight'], frameWeight, ['net_weight'])

function netWeight(row: GoodsRow): unknown {
  if (row.__triggerField === 'net_weight') return typedWeight(row, 'net_weight', 'frame_weight')
  const gross = toNumber(row.weight)
  return gross === 0 ? 0 : leaves(gross, toNumber(row.frame_weight))
}
regFunc('sxNetWeightFunc', ['weight', 'frame_weight'], netWeight, ['frame_weight'])
